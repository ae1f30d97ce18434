/*
 * Takes a new player through a list of steps, one at a time, with the profile's tutorial index as
 * the lasting progress. Nothing starts before the voice manager has loaded. A step runs from
 * StartTutorial until FinishCurrentTutorial, called by its finish event or by its own handle
 * method; finishing saves the profile and then either switches the object off or returns to Init,
 * which reads the index again. The character and the arrow's target are derived from the running
 * step and the current window, and OnLateFrame places the arrow.
 */
#include "game/hangar/tutorials/TutorialsController.h"

#include <algorithm>

#include "engine/content/Template.h"
#include "engine/interface/Selectable.h"
#include "engine/interface/UIRect.h"
#include "game/app/Events.h"
#include "game/audio/voice/VoiceEventKey.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/profile/VehicleUpgrades.h"
#include "game/ports/ITutorialsModel.h"
#include "game/progression/leaderboards/ScoresController.h"
#include "game/ui/localization/LabelLocalizationAgent.h"

using namespace engine;

ENGINE_MEMBERS(TutorialsController::ArrowTarget) {
    members.Required("screen", &ArrowTarget::screen);
    members.Field("target", &ArrowTarget::target);
    members.Field("side", &ArrowTarget::side);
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
    // Without a profile ClearIfUseless returns true, so OnCreate stops before it subscribes to
    // anything and the controller stays idle.
    members.OptionalService(&TutorialsController::profile);
    members.Service(&TutorialsController::tutorialsModel);
}

// --- Steps

void TutorialsController::OnCreate() {
    // Comes first because it also sets currentTutorialIndex, which UpdateCharacter and UpdateArrow
    // use to index the list.
    if (ClearIfUseless()) return;
    uiFrame = GetObject().GetInParents<UIFrame>();
    messageAgent = messageWrapper->GetInChildren<LabelLocalizationAgent>(true);
    auto* windowLayer = uiFrame->GetObject().GetInChildren<WindowUILayer>(true);
    // The arrow goes when a transition blocks the screen, and its target is chosen anew for the
    // window that is current at the unblocking.
    windowLayer->RequestScreenBlock.Add(this, &TutorialsController::OnMenuTransitionStarted);
    windowLayer->RequestScreenUnblock.Add(this, &TutorialsController::UpdateArrow);
    subscriptions.Add(EventId::VoiceManagerLoaded, {this, &TutorialsController::Init});
    UpdateCharacter();
    UpdateArrow();
}

void TutorialsController::OnEnable() {
    // Gives a step that could not start earlier another chance. One that has already started is
    // ignored by StartTutorial, so enabling the object repeats nothing.
    if (isVoiceManagerReady) StartTutorial(tutorials[currentTutorialIndex]);
}

// Returns true when there is nothing to run. With 5 steps, index 4 selects the last one, while
// index 5 reports completion to the model and removes the object.
bool TutorialsController::ClearIfUseless() {
    if (!profile) return true;
    if (profile->TutorialIndex() < std::ssize(tutorials)) {
        currentTutorialIndex = profile->TutorialIndex();
        return false;
    }
    // Cleared first, so that no event reaches the controller while it is being taken down.
    subscriptions.Clear();
    tutorialsModel->SetAllTutorialsCompleted();
    GetObject().SetActive(false);
    GetObject().Destroy();
    return true;
}

// Runs on the voice manager's event and again after each step that doesn't delay the next one.
void TutorialsController::Init(EventId, EventInfo*) {
    isVoiceManagerReady = true;
    if (ClearIfUseless()) return;
    if (ScoresController::Instance) ScoresController::Instance->SetActive(false);
    StartTutorial(tutorials[currentTutorialIndex]);
}

void TutorialsController::StartTutorial(Tutorial& step) {
    // A step turned away here or by its window list keeps started false, so a later OnEnable or
    // Init can try it again.
    if (step.started || !GetObject().IsActive()) return;
    const auto& windows = step.windowsForStartingTutorial;
    if (!windows.empty() &&
        std::ranges::none_of(windows, [this](const auto& window) { return IsCurrentWindow(window); }))
        return;

    // Both the flag and the subscription must be in place before handleMethod runs, since that may
    // finish the step at once, and finishing removes the subscription.
    step.started = true;
    if (step.finishEventId != EventId::Null)
        subscriptions.Add(step.finishEventId, {this, &TutorialsController::FinishCurrentTutorial});
    LogInfo("Starting tutorial {0}", step.name);
    step.handleMethod();
    // By now handleMethod may have finished this step and, through Init, started the next. Going
    // on would put this step's message over the new one and announce it under the wrong index.
    if (step.isCompleted) return;

    if (!step.messageLocKey.key.empty()) {
        messageAgent->SetKey(step.messageLocKey.key);
        messageAgent->LocalizeLabel();
    }
    Dispatcher::Send(EventId::TutorialStarted, ItemEvent{currentTutorialIndex});
    UpdateCharacter();
    UpdateArrow();
    if (step.voiceEventKey != VoiceEventKey::None)
        Dispatcher::Send(EventId::VoiceRequired, VoiceEvent{step.voiceEventKey});
}

void TutorialsController::FinishCurrentTutorial(EventId, EventInfo*) {
    Tutorial& step = tutorials[currentTutorialIndex];
    // Set before the updates below, so that RunningTutorial returns null and the character and
    // arrow disappear.
    step.isCompleted = true;
    subscriptions.Remove(step.finishEventId);
    // Recorded before Init, which takes the next step from the profile's index.
    profile->AccomplishedTutorials().Set(step.name, true);
    profile->SaveToServer();
    Dispatcher::Send(EventId::TutorialCompleted, ItemEvent{currentTutorialIndex});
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
    if (profile->NickEntered() || profile->NickRejected()) FinishCurrentTutorial();
}

/// A module on its way counts: no other can be bought until it has arrived.
void TutorialsController::VehicleUpgradeHandle() {
    for (const auto& [id, vehicle] : profile->VehicleUpgrades()) {
        const auto isUpgraded = [](const auto& module) { return module.second >= 1; };
        // Returns at the first match, because FinishCurrentTutorial may already have moved on to
        // the next step, and a second call would finish that one too. Levels of 0 and 1 in one
        // vehicle are a match, two zeros are not.
        if (vehicle->IsWaitingForAnyModule() || std::ranges::any_of(vehicle->moduleLevels, isUpgraded))
            return FinishCurrentTutorial();
    }
}

void TutorialsController::BuyCamouflageHandle() {
    if (PlayerHasCamouflage()) FinishCurrentTutorial();
}

/// The free vehicle comes with one camouflage, which the player has not chosen.
bool TutorialsController::PlayerHasCamouflage() const {
    // With the free vehicle installed, one owned camouflage gives false and two give true.
    if (profile->InstalledVehicle() == GameData::CurGameFreeVehicleId())
        return profile->InstalledVehicleUpgrades()->ownedCamouflages.Size() > 1;
    // With another vehicle installed, a single camouflage on any vehicle of the profile is enough.
    return std::ranges::any_of(profile->VehicleUpgrades(), [](const auto& vehicle) {
        return !vehicle.second->ownedCamouflages.IsEmpty();
    });
}

// --- Character and arrow

bool TutorialsController::IsCurrentWindow(const UIFrame::Screen& window) const {
    // False also while there is no current window, which FindVisibleControl relies on through
    // OnLateFrame's check.
    return uiFrame->CurrentWindow() && uiFrame->CurrentWindow()->ScreenId() == UIFrame::IdOf(window);
}

const TutorialsController::Tutorial* TutorialsController::RunningTutorial() const {
    const Tutorial& step = tutorials[currentTutorialIndex];
    return step.started && !step.isCompleted ? &step : nullptr;
}

void TutorialsController::UpdateCharacter() {
    const Tutorial* step = RunningTutorial();
    const bool isShown = step && !step->messageLocKey.key.empty() && IsCurrentWindow(mainMenu);
    characterWrapper->SetActive(isShown);
    messageWrapper->SetActive(isShown);
}

void TutorialsController::UpdateArrow() {
    // Drops the control found for the previous window too, so OnLateFrame has to look for the new
    // one.
    HideArrow();
    const Tutorial* step = RunningTutorial();
    if (!step) return;
    const auto found = std::ranges::find_if(
        step->arrowTargets, [this](const ArrowTarget& target) { return IsCurrentWindow(target.screen); });
    // Points into the step's own list, so the tutorials must not be changed while an arrow is set.
    // The first entry for the window wins, and the arrow stays hidden until OnLateFrame finds its
    // control.
    if (found != step->arrowTargets.end()) arrowTarget = &*found;
}

void TutorialsController::HideArrow() {
    arrowTarget = nullptr;
    pointedControl = nullptr;
    arrow->SetActive(false);
}

/// In the current window, else in a panel that is shown with it.
SceneObject* TutorialsController::FindVisibleControl(std::string_view name) const {
    for (const SceneObject* root : {&uiFrame->CurrentWindow()->GetObject(), &uiFrame->GetObject()}) {
        for (const Selectable* control : root->GetAllInChildren<Selectable>()) {
            if (control->GetObject().Name() == name) return &control->GetObject();
        }
    }
    return nullptr;
}

/// Keeps the arrow on its control. The sprite points down, and its pivot is its tip.
void TutorialsController::OnLateFrame() {
    if (!arrowTarget || !IsCurrentWindow(arrowTarget->screen)) return;
    // The control is kept between frames and searched for again once it is gone or hidden. While
    // none is found the arrow is off, but the search is repeated each frame.
    if (!pointedControl || !pointedControl->IsActiveInTree())
        pointedControl = FindVisibleControl(arrowTarget->target);
    arrow->SetActive(bool(pointedControl));
    if (!pointedControl) return;

    // For a control from (100, 200) to (300, 260) the tip is at (200, 260) for Above, (100, 230)
    // for Left and (300, 230) for Right. Turning the sprite by 90 degrees makes it point right,
    // towards the control from its left side.
    const Rect control = UIRect::Of(*pointedControl)->ScreenRect();
    Vector2 tip = control.Center();
    float angle = 0;
    switch (arrowTarget->side) {
        case ArrowSide::Above:
            tip.y = control.Max().y;
            break;
        case ArrowSide::Left:
            tip.x = control.Min().x;
            angle = 90;
            break;
        case ArrowSide::Right:
            tip.x = control.Max().x;
            angle = -90;
            break;
    }
    arrow->SetPose({tip.x, tip.y, arrow->Position().z}, Quaternion::Euler(0, 0, angle));
}

void TutorialsController::OnMenuTransitionStarted() {
    UpdateCharacter();
    HideArrow();
}
