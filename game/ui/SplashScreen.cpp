/*
 * Records what the splash screen is told to show.
 */
#include "game/ui/SplashScreen.h"

ENGINE_MEMBERS(SplashScreen, engine::Component) {}

void SplashScreen::SetActive(bool show, std::string_view text) {
    advice = text;
    isShown = show;
}
void SplashScreen::ShowAssetBundlesDownloadBar(bool show) {
    isDownloading = show;
    // Hiding the bar clears the advice too, but keeps the last progress.
    if (show) return;
    advice.clear();
    downloadInfo.clear();
}
void SplashScreen::SetDownloadInfo(float progress, std::string_view info) {
    // A progress report turns the download state on by itself.
    isDownloading = true;
    downloadProgress = progress;
    downloadInfo = info;
}
