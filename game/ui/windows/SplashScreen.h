#pragma once

#include "engine/content/Template.h"
#include "game/ui/windows/ISplashScreen.h"

class SimpleProgressBar;
namespace engine {
class Container;
class Label;
}  // namespace engine

/// The loading screen, with a random background each time.
class SplashScreen : public engine::Component, public ISplashScreen {
    ENGINE_CLASS(SplashScreen)
public:
    /// While it is shown, only the advice changes. The advice stays over the new scene until there was time to read it.
    void SetActive(bool show, std::string_view advice = {}) override;
    void ShowWaitingIndicator(bool show) override;
    void ShowAssetBundlesDownloadBar(bool show) override;
    void SetDownloadInfo(float progress, std::string_view info) override;

    /// Whether the background covers the scene.
    bool IsShown() const;
    bool IsWaiting() const;
    std::string Advice() const;

protected:
    void OnCreate() override;

private:
    void CreateRandomSplash();
    bool IsAdviceBeingRead() const;
    engine::Routine EndAdvice();

    engine::Container* container = nullptr;
    engine::Handle<SimpleProgressBar> downloadBundlesProgressBar;
    engine::Handle<engine::Label> downloadBundlesProgressText, lblSplashAdvice;
    engine::Handle<engine::SceneObject> waitingIndicator;
    std::vector<std::shared_ptr<engine::Template>> splashScreens;
    engine::Handle<engine::SceneObject> splashParent;  // active while the background is shown
    engine::Handle<engine::SceneObject> currentSplash;
    double adviceEnd = 0;  // World::RealTime
};
