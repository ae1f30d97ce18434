#pragma once

#include <string_view>

/// The loading screen.
class ISplashScreen {
public:
    virtual ~ISplashScreen() = default;
    virtual void SetActive(bool show, std::string_view advice = {}) = 0;
    /// The spinner can also be shown alone, above a running scene.
    virtual void ShowWaitingIndicator(bool show) = 0;
    /// Hiding it clears advice and progress.
    virtual void ShowAssetBundlesDownloadBar(bool show) = 0;
    virtual void SetDownloadInfo(float progress, std::string_view info) = 0;  // 0 to 1
};
