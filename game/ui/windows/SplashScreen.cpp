/*
 * Runs one object that carries the loading background, the waiting spinner, the advice and the
 * download bar, so its active state and canvas order depend on several of them. Showing raises the
 * canvas, starts the reading time and creates a random background. Hiding removes the background
 * but keeps the object active while the advice is still being read; a routine then clears the text
 * and leaves the object on only for the spinner.
 */
#include "game/ui/windows/SplashScreen.h"

#include "engine/base/Random.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Label.h"
#include "engine/interface/Tween.h"
#include "engine/services/Container.h"
#include "game/ui/widgets/SimpleProgressBar.h"

using engine::Tween;

ENGINE_MEMBERS(SplashScreen, engine::Component) {
    members.Service(&SplashScreen::container);
    members.Required("downloadBundlesProgressBar", &SplashScreen::downloadBundlesProgressBar);
    members.Required("downloadBundlesProgressText", &SplashScreen::downloadBundlesProgressText);
    members.Required("lblSplashAdvice", &SplashScreen::lblSplashAdvice);
    members.Required("waitingIndicator", &SplashScreen::waitingIndicator);
    members.Field("splashScreens", &SplashScreen::splashScreens);
    members.Field("splashParent", &SplashScreen::splashParent);
}

namespace {

constexpr double kAdviceSeconds = 7;  // to read it; loading is much shorter
constexpr int kAboveAll = 900, kBelowWindows = -1;

}  // namespace

void SplashScreen::OnCreate() {
    ShowAssetBundlesDownloadBar(false);
}

bool SplashScreen::IsShown() const {
    return splashParent->IsActiveInTree();
}
bool SplashScreen::IsWaiting() const {
    return waitingIndicator->IsActiveInTree();
}
std::string SplashScreen::Advice() const {
    return lblSplashAdvice->GetText();
}

void SplashScreen::SetActive(bool show, std::string_view advice) {
    if (show) {
        lblSplashAdvice->SetText(advice);
        // Advice set at second 100 counts as being read until 107; another call at 103 moves that
        // to 110. This comes before the early return, so new advice gets its full time even when
        // the background stays.
        adviceEnd = engine::World::Current().RealTime() + kAdviceSeconds;
        if (splashParent->IsActive() && currentSplash) return;
    }
    splashParent->SetActive(show);
    // Advice that outlasts the background moves to the lower order, so it doesn't cover the
    // windows.
    GetObject().Get<engine::Canvas>()->SetOrder(show ? kAboveAll : kBelowWindows);
    GetObject().SetActive(show || IsAdviceBeingRead());
    if (!show && IsAdviceBeingRead()) StartRoutine(EndAdvice());
    // Runs on hiding as well as before a new background is made, so two never lie over each other.
    if (currentSplash) currentSplash->DestroyNow();
    if (!show) return;
    CreateRandomSplash();
    // Else it would begin with the progress of the last time.
    downloadBundlesProgressBar->GetObject().SetActive(false);
    downloadBundlesProgressText->SetText("");
}

bool SplashScreen::IsAdviceBeingRead() const {
    return !Advice().empty() && engine::World::Current().RealTime() < adviceEnd;
}

engine::Routine SplashScreen::EndAdvice() {
    // Also ends when the background is shown again: that call has set new advice and the active
    // state, and going on would wipe both.
    co_await engine::Until([this] { return IsShown() || !IsAdviceBeingRead(); });
    if (IsShown()) co_return;
    lblSplashAdvice->SetText("");
    GetObject().SetActive(IsWaiting());
}

void SplashScreen::CreateRandomSplash() {
    // With no backgrounds configured, the screen is shown without one.
    if (splashScreens.empty()) return;
    const int chosen = engine::Random::Shared().Int(0, static_cast<int>(splashScreens.size()));
    currentSplash = container->Create(*splashScreens[static_cast<std::size_t>(chosen)], splashParent.Get());
    currentSplash->SetAsFirstChild();  // drawn beneath the others
}

void SplashScreen::ShowWaitingIndicator(bool show) {
    // The spinner raises the canvas only when it is shown alone; with the background active,
    // SetActive has already done so.
    if (show && !splashParent->IsActive()) {
        lblSplashAdvice->SetText("");  // it would lie over the windows
        GetObject().Get<engine::Canvas>()->SetOrder(kAboveAll);
    }
    // While the background is active, hiding the spinner must not switch off the whole object.
    // Otherwise the object stays on as long as there is advice to read.
    if (!splashParent->IsActive()) GetObject().SetActive(show || IsAdviceBeingRead());
    waitingIndicator->SetActive(show);
}

void SplashScreen::ShowAssetBundlesDownloadBar(bool show) {
    downloadBundlesProgressBar->GetObject().SetActive(show);
    if (show) return;
    lblSplashAdvice->SetText("");
    downloadBundlesProgressText->SetText("");
}

void SplashScreen::SetDownloadInfo(float progress, std::string_view info) {
    SimpleProgressBar& bar = *downloadBundlesProgressBar;
    // An inactive bar counts as 0, so progress left from an earlier download isn't the starting
    // point.
    const float before = bar.GetObject().IsActive() ? bar.Progress() : 0;
    bar.GetObject().SetActive(true);
    // A running tween has to stop first, or it would overwrite the progress set next.
    Tween::Kill(bar);
    // From 0.2 to 0.5 the bar stays at 0.2 and the tween takes it up; from 0.5 to 0.2 it drops to
    // 0.2 at once, without a tween.
    bar.SetProgress(std::min(before, progress));
    if (progress > before)
        Tween::Run(bar, 0.3f,
                   [&bar, before, progress](float fraction) {
                       bar.SetProgress(engine::Lerp(before, progress, fraction));
                   })
            .Ease(engine::Easing::OutCubic)
            .Unscaled();
    downloadBundlesProgressText->SetText(info);
}
