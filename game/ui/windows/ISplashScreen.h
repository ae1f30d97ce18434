#pragma once

#include <string_view>

/// The cover over everything while the game loads.
class ISplashScreen {
public:
    virtual ~ISplashScreen() = default;
    virtual void SetActive(bool show, std::string_view advice = {}) = 0;
    /// The indicator may also turn alone, above a running scene.
    virtual void ShowWaitingIndicator(bool show) = 0;
    /// Hiding it clears advice and progress.
    virtual void ShowAssetBundlesDownloadBar(bool show) = 0;
    virtual void SetDownloadInfo(float progress, std::string_view info) = 0;  // 0 to 1
};
