/*
 * Declares a splash screen that keeps its state in plain fields, written through ISplashScreen and
 * read back through the getters.
 */
#pragma once

#include <string>

#include "engine/scene/Component.h"
#include "game/ui/ISplashScreen.h"

/// Knows what it shows; there is no picture yet.
class SplashScreen : public engine::Component, public ISplashScreen {
    ENGINE_CLASS(SplashScreen)
public:
    void SetActive(bool show, std::string_view advice) override;
    void ShowWaitingIndicator(bool show) override { isWaiting = show; }
    void ShowAssetBundlesDownloadBar(bool show) override;
    void SetDownloadInfo(float progress, std::string_view info) override;

    bool IsShown() const { return isShown; }
    bool IsWaiting() const { return isWaiting; }
    const std::string& Advice() const { return advice; }

private:
    // The flags are independent: hiding the screen ends neither the waiting nor the download
    // state.
    bool isShown = false, isWaiting = false, isDownloading = false;
    std::string advice, downloadInfo;
    // The value last reported, stored as it came.
    float downloadProgress = 0;
};
