/*
 * Leads a new player through the menus in steps, each of which runs from StartTutorial to
 * FinishCurrentTutorial. The first step waits for the VoiceManagerLoaded event, which calls Init.
 * Progress lives in the profile: finishing a step records it there, and ClearIfUseless reads the
 * index of the next one back, or removes the object when no step is left. The character with its
 * message and the arrow have no state of their own; they are worked out from the running step and
 * the current window.
 */
#include "game/tutorial/TutorialsController.h"

#include <algorithm>

#include "engine/content/Template.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/profile/VehicleUpgrades.h"
#include "game/progression/leaderboards/ScoresController.h"
#include "game/tutorial/ITutorialsModel.h"
#include "game/ui/localization/LabelLocalizationAgent.h"

using namespace engine;

ENGINE_MEMBERS(TutorialsController::ArrowTarget) {
    members.Required("target", &ArrowTarget::target);
    members.Required("screen", &ArrowTarget::screen);
}

ENGINE_MEMBERS(TutorialsController::Tutorial) {
    members.Field("name", &Tutorial::name);
    members.Field("messageLocKey", &Tutorial::messageLocKey);
    members.Field("voiceEventKey", &Tutorial::voiceEventKey);
    members.Field("finishEventId", &Tutorial::finishEventId);
    members.Field("delayNextTutorial", &Tutorial::delayNextTutorial);
    members.Field("arrowTargets", &Tutorial::arrowTargets);
    members.Event("handleMethod", &Tutorial::handleMethod);
    members.Field("windowsForStartingTutorial", &Tutorial::windowsForStartingTutorial);
}

ENGINE_MEMBERS(TutorialsController, engine::Component) {
    members.Required("mainMenu", &TutorialsController::mainMenu);
    members.Required("messageWrapper", &TutorialsController::messageWrapper);
    members.Required("characterWrapper", &TutorialsController::characterWrapper);
    members.Required("arrow", &TutorialsController::arrow);
    members.Required("tutorials", &TutorialsController::tutorials);
    members.Operation("EnterNameHandle", &TutorialsController::EnterNameHandle);
    members.Operation("VehicleUpgradeHandle", &TutorialsController::VehicleUpgradeHandle);
    members.Operation("BuyCamouflageHandle", &TutorialsController::BuyCamouflageHandle);
    members.OptionalService(&TutorialsController::profile);
    members.Service(&TutorialsController::tutorialsModel);
}

// --- Steps

void TutorialsController::OnCreate() {
    // Without a profile, or with all steps done, nothing below is set up and no event is
    // subscribed to.
    if (ClearIfUseless()) return;
    uiFrame = GetObject().GetInParents<UIFrame>();
    messageAgent = messageWrapper->GetInChildren<LabelLocalizationAgent>(true);
    auto* windowLayer = uiFrame->GetObject().GetInChildren<WindowUILayer>(true);
    // The arrow hides while the screen is blocked for a transition and is placed again when the
    // block ends.
    windowLayer->RequestScreenBlock.Add(this, &TutorialsController::OnMenuTransitionStarted);
    windowLayer->RequestScreenUnblock.Add(this, &TutorialsController::UpdateArrow);
    subscriptions.Add(EventId::VoiceManagerLoaded, {this, &TutorialsController::Init});
    // No step has started yet, so these two calls hide the character, the message and the arrow.
    UpdateCharacter();
    UpdateArrow();
}

void TutorialsController::OnEnable() {
    // Before the voice manager is ready this does nothing, and Init makes the first start instead.
    if (isVoiceManagerReady) StartTutorial(tutorials[currentTutorialIndex]);
}

// True tells the caller to stop. A missing profile only stops it, while a finished tutorial also
// destroys the object.
bool TutorialsController::ClearIfUseless() {
    if (!profile) return true;
    // The index counts from zero: with 5 steps, 4 is the last one to run and 5 means that all are
    // done.
    if (profile->TutorialIndex() < std::ssize(tutorials)) {
        currentTutorialIndex = profile->TutorialIndex();
        return false;
    }
    subscriptions.Clear();
    tutorialsModel->SetAllTutorialsCompleted();
    GetObject().SetActive(false);
    GetObject().Destroy();
    return true;
}

// Serves as the event's handler and is also called directly after a step without a delay, to go on
// with the next.
void TutorialsController::Init(EventId, EventInfo*) {
    isVoiceManagerReady = true;
    if (ClearIfUseless()) return;
    if (ScoresController::Instance) ScoresController::Instance->SetActive(false);
    StartTutorial(tutorials[currentTutorialIndex]);
}

void TutorialsController::StartTutorial(Tutorial& step) {
    if (step.started || !GetObject().IsActive()) return;
    const auto& windows = step.windowsForStartingTutorial;
    // An empty list lets the step start in any window. Otherwise the step stays unstarted outside
    // the listed windows, and a later call can try again.
    if (!windows.empty() &&
        std::ranges::none_of(windows, [this](const auto& window) { return IsCurrentWindow(window); }))
        return;

    // Set before the handler runs, so that no second call can start the step again.
    step.started = true;
    // Subscribed before the handler is called, because the handler may finish the step and
    // FinishCurrentTutorial then removes this subscription.
    if (step.finishEventId != EventId::Null)
        subscriptions.Add(step.finishEventId, {this, &TutorialsController::FinishCurrentTutorial});
    LogInfo("Starting tutorial {0}", step.name);
    step.handleMethod();
    // The handler finds the goal already reached when, for example, the player has an upgraded
    // module. FinishCurrentTutorial may then have started the next step already, and going on
    // would put this step's message and voice over it.
    if (step.isCompleted) return;

    if (!step.messageLocKey.key.empty()) {
        messageAgent->SetKey(step.messageLocKey.key);
        messageAgent->LocalizeLabel();
    }
    Dispatcher::Send(EventId::TutorialStarted, EventInfo_I(currentTutorialIndex));
    UpdateCharacter();
    UpdateArrow();
    if (step.voiceEventKey != VoiceEventKey::None)
        Dispatcher::Send(EventId::VoiceRequired, EventInfo_I(static_cast<int>(step.voiceEventKey)));
}

void TutorialsController::FinishCurrentTutorial(EventId, EventInfo*) {
    Tutorial& step = tutorials[currentTutorialIndex];
    // From here on RunningTutorial returns null, so the updates below hide the character and the
    // arrow.
    step.isCompleted = true;
    subscriptions.Remove(step.finishEventId);
    // The profile must know of the step before Init asks it for the index. With the old index
    // StartTutorial would find the step started and return.
    profile->AccomplishedTutorials().Set(step.name, true);
    profile->SaveToServer();
    Dispatcher::Send(EventId::TutorialCompleted, EventInfo_I(currentTutorialIndex));
    LogInfo("Finish tutorial {0}", step.name);
    UpdateCharacter();
    UpdateArrow();
    if (step.delayNextTutorial)
        GetObject().SetActive(false);
    else
        Init();
}

// --- Goals

void TutorialsController::EnterNameHandle() {
    // A rejected name ends the step as well as an accepted one.
    if (profile->NickEntered() || profile->NickRejected()) FinishCurrentTutorial();
}

/// A module on its way counts: no other can be bought until it has arrived.
void TutorialsController::VehicleUpgradeHandle() {
    // The return at the first match matters: a second call of FinishCurrentTutorial could finish
    // the step that the first one has just started.
    for (const auto& [id, vehicle] : profile->VehicleUpgrades()) {
        const auto isUpgraded = [](const auto& module) { return module.second >= 1; };
        if (vehicle->IsWaitingForAnyModule() || std::ranges::any_of(vehicle->moduleLevels, isUpgraded))
            return FinishCurrentTutorial();
    }
}

void TutorialsController::BuyCamouflageHandle() {
    if (PlayerHasCamouflage()) FinishCurrentTutorial();
}

/// The free vehicle comes with one camouflage, which the player has not chosen.
bool TutorialsController::PlayerHasCamouflage() const {
    // One camouflage gives 1 > 1, which is false; with a second one the goal is reached.
    if (profile->InstalledVehicle() == GameData::CurGameFreeVehicleId())
        return profile->InstalledVehicleUpgrades()->ownedCamouflages.Size() > 1;
    return std::ranges::any_of(profile->VehicleUpgrades(), [](const auto& vehicle) {
        return !vehicle.second->ownedCamouflages.IsEmpty();
    });
}

// --- Character and arrow

bool TutorialsController::IsCurrentWindow(const UIFrame::Screen& window) const {
    return uiFrame->CurrentWindow() && uiFrame->CurrentWindow()->ScreenId() == UIFrame::IdOf(window);
}

// Null both before the step has started and after it is completed, so callers need one test for
// either case.
const TutorialsController::Tutorial* TutorialsController::RunningTutorial() const {
    const Tutorial& step = tutorials[currentTutorialIndex];
    return step.started && !step.isCompleted ? &step : nullptr;
}

void TutorialsController::UpdateCharacter() {
    const Tutorial* step = RunningTutorial();
    // A step without a message keeps the character hidden, and so does any window other than the
    // main menu.
    const bool isShown = step && !step->messageLocKey.key.empty() && IsCurrentWindow(mainMenu);
    characterWrapper->SetActive(isShown);
    messageWrapper->SetActive(isShown);
}

void TutorialsController::UpdateArrow() {
    // Hidden first, so it stays hidden when no target below matches the current window.
    arrow->SetActive(false);
    const Tutorial* step = RunningTutorial();
    if (!step) return;
    // The first target on the current window wins, so the order of arrowTargets decides when
    // several share a screen.
    for (const ArrowTarget& candidate : step->arrowTargets) {
        if (!IsCurrentWindow(candidate.screen)) continue;
        // As the target's child it stays in place when the screen's size changes.
        arrow->SetParent(candidate.target.Get(), KeepTransform::Local);
        return arrow->SetActive(true);
    }
}

void TutorialsController::OnMenuTransitionStarted() {
    UpdateCharacter();
    arrow->SetActive(false);
}
