#pragma once

#include "engine/content/Template.h"
#include "game/ui/windows/ISplashScreen.h"

class SimpleProgressBar;
namespace engine {
class Container;
class Label;
}  // namespace engine

/// Its picture is chosen by chance each time it comes up.
class SplashScreen : public engine::Component, public ISplashScreen {
    ENGINE_CLASS(SplashScreen)
public:
    /// While a picture is up, only the advice changes.
    void SetActive(bool show, std::string_view advice = {}) override;
    void ShowWaitingIndicator(bool show) override;
    void ShowAssetBundlesDownloadBar(bool show) override;
    void SetDownloadInfo(float progress, std::string_view info) override;

    /// Whether a picture covers the scene.
    bool IsShown() const;
    bool IsWaiting() const;
    std::string Advice() const;

protected:
    void OnCreate() override;

private:
    void CreateRandomSplash();

    engine::Container* container = nullptr;
    engine::Handle<SimpleProgressBar> downloadBundlesProgressBar;
    engine::Handle<engine::Label> downloadBundlesProgressText, lblSplashAdvice;
    engine::Handle<engine::SceneObject> waitingIndicator;
    std::vector<std::shared_ptr<engine::Template>> splashScreens;
    engine::Handle<engine::SceneObject> splashParent;  // active while a picture is up
    engine::Handle<engine::SceneObject> currentSplash;
};
