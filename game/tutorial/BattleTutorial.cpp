/*
 * Leads a player through a training battle: one routine awaits the lessons in turn, then records
 * the tutorial as accomplished and ends the battle. A lesson announces itself by an event, shows a
 * prompt and then waits, either polling a value such as the distance driven or watching a flag
 * that an event handler sets. Meanwhile an arrow before the camera can point to the nearest
 * target. The lessons start once the battle HUD is initialized, with the controls hidden until a
 * lesson reveals them. Since they run outside this component, its destruction and the end of the
 * battle must stop them.
 */
#include "game/tutorial/BattleTutorial.h"

#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"
#include "engine/scene/World.h"
#include "game/app/Events.h"
#include "game/app/RoutineHelper.h"
#include "game/audio/voice/VoiceEventKey.h"
#include "game/battle/BattleController.h"
#include "game/battle/bonuses/BonusDispatcher.h"
#include "game/battle/bonuses/BonusItem.h"
#include "game/battle/score/BattleStatisticsManager.h"
#include "game/bots/BotDispatcher.h"
#include "game/hud/BattleGUI.h"
#include "game/hud/controls/GUIControlGroups.h"
#include "game/model/IProfile.h"
#include "game/ports/IHangarController.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/tweens/TweenBase.h"
#include "game/ui/windows/IMessageBox.h"
#include "game/util/MiscTools.h"
#include "game/vehicle/VehicleController.h"
#include "game/vehicle/camera/CameraBehaviour.h"

using namespace engine;

namespace {

constexpr float DIRECTION_CHECK_TIME = 1, CHECK_IF_DONE_RATE = 0.5f;  // seconds
constexpr float kGreetingTime = 4, kReminderTime = 10;                // seconds
// A fixed share of what is left: with a still target 90% of the angle remains after one step and
// about 35% after ten, so the arrow starts fast and settles gently.
constexpr float kArrowTurnRate = 0.1f;                                // of the way, at each physics step
constexpr float kArrowTilt = 25;                                      // degrees

void RequestVoice(VoiceEventKey voice) {
    Dispatcher::Send(EventId::VoiceRequired, VoiceEvent{voice});
}

/// The object of the eligible candidate that is nearest to the player; null without one.
template <class Candidates, class Eligible>
SceneObject* ClosestTo(const VehicleController& player, const Candidates& candidates, Eligible isEligible) {
    SceneObject* closest = nullptr;
    // Starting from infinity lets the first eligible candidate win. Of two at the same distance
    // the earlier one stays.
    float shortest = INFINITY;
    for (const auto& candidate : candidates) {
        if (!candidate || !isEligible(*candidate)) continue;
        const float distance = Distance(player.GetObject().Position(), candidate->GetObject().Position());
        if (distance >= shortest) continue;
        closest = &candidate->GetObject();
        shortest = distance;
    }
    return closest;
}

// Null when there is no vehicle, no dispatcher or no bonus of the map; GuideUntil then hides the
// arrow and searches again later.
SceneObject* GetClosestBonus() {
    const VehicleController* player = BattleController::MyVehicle();
    if (!player || !BonusDispatcher::Instance) return nullptr;
    return ClosestTo(*player, BonusDispatcher::Instance->BonusItems(),
                     [](const BonusItem& item) { return item.IsMapBonus(); });
}

// Skips vehicles that aren't available, so the arrow moves on to another enemy at the next search.
SceneObject* GetClosestEnemy() {
    const VehicleController* player = BattleController::MyVehicle();
    if (!player) return nullptr;
    return ClosestTo(*player, BattleController::vehicles->GetVehicleEnemies(*player),
                     [](const VehicleController& enemy) { return !enemy.IsMain() && enemy.IsAvailable(); });
}

}  // namespace

ENGINE_MEMBERS(BattleTutorialPCPart, engine::Component) {}

ENGINE_MEMBERS(BattleTutorial, engine::Component) {
    members.Field("goalDistanceMoveLesson", &BattleTutorial::goalDistanceMoveLesson);
    members.Field("goalShoots", &BattleTutorial::goalShoots);
    members.Field("botsCountToSpawn", &BattleTutorial::botsCountToSpawn);
    members.Field("goalBotKills", &BattleTutorial::goalBotKills);
    members.Field("delayBetweenLessons", &BattleTutorial::delayBetweenLessons);
    members.Field("skipBtnShowDelay", &BattleTutorial::skipBtnShowDelay);
    // OnCreate uses the button, the message and the arrow without checking them, so they can't be
    // optional.
    members.Required("btnSkipLesson", &BattleTutorial::btnSkipLesson);
    members.Required("arrow", &BattleTutorial::arrow);
    members.Required("tutorMessage", &BattleTutorial::tutorMessage);
    members.Required("lblTutorMessage", &BattleTutorial::lblTutorMessage);
    members.Required("battleTutorialPCPart", &BattleTutorial::battleTutorialPCPart);
    members.Service(&BattleTutorial::profile);
    members.Service(&BattleTutorial::cameraTransform, VehicleParams::CameraTransform);
    members.Service(&BattleTutorial::botDispatcher);
    members.Service(&BattleTutorial::messageBox);
}

// --- Start and end

void BattleTutorial::OnCreate() {
    Instance = this;
    btnSkipLesson->GetObject().SetActive(false);
    btnSkipLesson->onClick.Add(this, &BattleTutorial::OnSkipClick);
    tutorMessage->GetObject().SetActive(false);
    arrow->SetActive(false);
    // Taken before GuideUntil hangs the arrow on the camera. TurnArrow starts from this offset
    // each time, so its corrections don't add up.
    arrowOffset = arrow->LocalPosition();

    subscriptions.Add(EventId::BattleLessonStarted, {this, &BattleTutorial::OnBattleLessonStarted});
    subscriptions.Add(EventId::BattleEnd, {this, &BattleTutorial::OnBattleEnd});
    subscriptions.Add(EventId::VehicleKilled, {this, &BattleTutorial::CountBotKills});
    subscriptions.Add(EventId::OnExitToHangar, {this, &BattleTutorial::Complete});
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &BattleTutorial::OnMainVehicleAppeared});
    OnMainVehicleAppeared();  // the vehicle may have loaded faster than the tutorial
    // Init switches the HUD's controls off, so it has to wait until they exist. Depending on which
    // was faster, that is now or at the event.
    if (BattleGUI::IsInitialized)
        Init();
    else
        subscriptions.Add(EventId::BattleGUIIntialized, {this, &BattleTutorial::Init},
                          Dispatcher::LOW_PRIORITY);
}

void BattleTutorial::OnDestroy() {
    // The lessons use this object's members and would otherwise go on after it is gone.
    lessons.Stop();
}

/// The lessons run on the app-wide host, so that they go on while a window hides the HUD.
void BattleTutorial::Init(EventId, EventInfo*) {
    subscriptions.Remove(EventId::BattleGUIIntialized);
    // The player starts without controls; the lessons give them back one group at a time.
    GUIControlGroups::SetActiveEverything(false);
    lessons = RoutineHelper::Play(Tutorial());
}

Routine BattleTutorial::Tutorial() {
    co_await Seconds(delayBetweenLessons);
    // The two sets of lessons differ by platform, but share the loop below. Their order in the
    // vector is the order of play.
    std::vector<Routine> routines = BattleGUI::IsTargetPlatformForShowingJoysticks()
                                        ? GetLessonsRoutines()
                                        : battleTutorialPCPart->GetLessonsRoutines();
    for (Routine& lesson : routines) {
        // A lesson has to finish before the prompt slides out, and the pause leaves time for that
        // before the next prompt slides in.
        co_await std::move(lesson);
        ShowTutorMessage(false);
        co_await Seconds(delayBetweenLessons);
    }
    // Comes before EndBattle, so that the profile and the battle's statistics already hold the
    // result when the battle ends.
    Complete();
    BattleController::EndBattle(BattleController::EndBattleCause::FinishedTutorial);
}

void BattleTutorial::Complete(EventId, EventInfo*) {
    // Asked before the flag is set, since setting it changes the answer. This function runs at the
    // end of the lessons and again on the exit to the hangar, and the second time there is nothing
    // new to save.
    const bool isNews = profile->IsBattleTutorial();
    profile->AccomplishedTutorials().Set("battleTutorial", true);
    if (isNews) profile->SaveToServer();  // a first hangar doesn't save
    BattleStatisticsManager::BattleStats()["ProperEndBattle"] = 1;
    IHangarController::HangarReenter();
}

void BattleTutorial::OnBattleEnd(EventId, EventInfo*) {
    // Neither the routine nor the arrow ends with this object's activity: the one runs on another
    // host and the other may hang on the camera. So both are stopped here by themselves.
    lessons.Stop();
    arrow->SetActive(false);
    GetObject().SetActive(false);
}

void BattleTutorial::OnBattleLessonStarted(EventId, EventInfo* info) {
    // Hears the event that BeginLesson sends. The button stays hidden until the driving lesson has
    // run for the set delay, so an earlier lesson can't be skipped.
    if (info->As<ItemEvent>().id == static_cast<int>(BattleLessons::Move))
        CallLater({this, &BattleTutorial::ShowSkipButton}, skipBtnShowDelay);
}

void BattleTutorial::ShowSkipButton() {
    btnSkipLesson->GetObject().SetActive(true);
}

void BattleTutorial::OnSkipClick() {
    // The answer may come after the tutorial is destroyed, so the callback holds a handle and
    // tests it before use.
    messageBox->Show(IMessageBox::Type::Question, Localizer::GetText("lblSkipTutorialConfirm"),
                     [self = Handle(this)](IMessageBox::Answer answer) {
                         if (self && answer == IMessageBox::Answer::Yes) self->Skip();
                     });
}

void BattleTutorial::Skip() {
    if (BattleController::IsBattleFinished()) return;  // by the last lesson, while the question was open
    Dispatcher::Send(EventId::BattleTutorialSkipping);
    BattleController::EndBattle(BattleController::EndBattleCause::FinishedTutorial);
    BattleController::Instance->ExitToHangar(true);  // without the table, which would hold only him
}

void BattleTutorial::OnMainVehicleAppeared(EventId, EventInfo*) {
    // Applies the remembered state to whichever vehicle is there. A vehicle that appears before
    // the firing lesson gets its gun locked, and one that appears later gets it unlocked.
    if (VehicleController* player = BattleController::MyVehicle()) player->SetPrimaryFireIsOn(isGunUnlocked);
}

// --- Prompts

void BattleTutorial::BeginLesson(BattleLessons lesson, std::string_view promptKey, VoiceEventKey voice,
                                 const std::vector<std::string>& promptParameters) {
    // Kept for AccomplishLesson, which has no parameter and reports whichever lesson began last.
    currentBattleLesson = lesson;
    Dispatcher::Send(EventId::BattleLessonStarted, ItemEvent{static_cast<int>(lesson)});
    SetTutorialMessage(promptKey, voice, promptParameters);
}

void BattleTutorial::AccomplishLesson() {
    Dispatcher::Send(EventId::BattleLessonAccomplished, ItemEvent{static_cast<int>(currentBattleLesson)});
}

void BattleTutorial::SetTutorialMessage(std::string_view key, VoiceEventKey voice,
                                        const std::vector<std::string>& parameters) {
    lblTutorMessage->SetText(Localizer::PassParams(Localizer::GetText(key), parameters));
    ShowTutorMessage(true);
    RequestVoice(voice);
}

/// The tween slides out when it is played enabled, and in when it is played disabled.
void BattleTutorial::ShowTutorMessage(bool show) {
    // Must be set before Play, which takes its direction from it. The object is activated as well,
    // because OnCreate left it hidden.
    tutorMessage->SetEnabled(!show);
    tutorMessage->GetObject().SetActive(true);
    tutorMessage->Play();
}

void BattleTutorial::RevealControls(const ObjectList& controls) {
    // The controls are activated first, so that their tweens play on visible objects. A control
    // without a tween simply appears.
    MiscTools::SetObjectsActivity(controls, true);
    for (const auto& control : controls) {
        if (auto* tween = control->Get<TweenBase>()) tween->Play();
    }
}

// --- The arrow

Routine BattleTutorial::GuideUntil(const bool& isDone, TargetSearch search) {
    // Hung on the camera, the arrow follows the view by itself; its position and rotation are then
    // corrected at each step in TurnArrow.
    arrow->SetParent(cameraTransform, KeepTransform::Local);
    arrow->SetLocalRotation({});
    // A handle, because the target may be destroyed between two searches, for instance a bonus
    // that was taken. It then tests as empty and the arrow hides.
    Handle<SceneObject> target;
    double nextSearch = 0;
    // The flag is a reference to a member that an event handler changes while this routine sleeps.
    // A copy would never change, and a temporary would be gone after the first wait.
    while (!isDone) {
        // The search goes through all candidates, so it runs at once and then about once a second,
        // while the arrow turns at each physics step. Found at 12.3 s, a target is kept until 13.3
        // s.
        if (const double now = World::Current().Time(); now >= nextSearch) {
            target = search();
            nextSearch = now + DIRECTION_CHECK_TIME;
        }
        arrow->SetActive(bool(target));
        if (target) TurnArrow(*target);
        co_await NextPhysicsStep();
    }
    // Not reached when the routine is stopped from outside, which is why OnBattleEnd hides the
    // arrow too.
    arrow->SetActive(false);
}

void BattleTutorial::TurnArrow(const SceneObject& target) {
    // The camera's pitch is cancelled, so that the arrow doesn't sink into the ground.
    arrow->SetLocalPosition(Quaternion::Euler({-cameraTransform->LocalEulerAngles().x, 0, 0}) * arrowOffset);
    // It turns like a compass needle on a dial that leans towards the player: pointing down at a near target, it
    // would be seen edge-on.
    // It is seen on the player's tank, so it shows the way from there, not from where it floats before the camera.
    const VehicleController* player = BattleController::MyVehicle();
    // Without a vehicle the arrow's own position has to do.
    const Vector3 start = player ? player->GetObject().Position() : arrow->Position();
    // Only the horizontal part counts: a target on a hill doesn't tip the arrow upwards.
    const Vector3 heading = ProjectOnPlane(target.Position() - start, Vector3::Up());
    // The right-hand rotation applies first: the arrow is laid along the heading, then leaned
    // about the camera's right axis.
    const Quaternion wanted =
        Quaternion::AngleAxis(-kArrowTilt, cameraTransform->Right()) * Quaternion::LookRotation(heading);
    arrow->SetRotation(Slerp(arrow->Rotation(), wanted, kArrowTurnRate));
}

// --- Lessons

Routine BattleTutorial::GreetingsCommander() {
    // The prompt goes out without a voice, and the greeting is requested separately after it.
    BeginLesson(BattleLessons::Greetings, "tutorialMessage_5", VoiceEventKey::None);
    RequestVoice(VoiceEventKey::GreetingsComander);
    co_await Seconds(kGreetingTime);
    AccomplishLesson();
}

Routine BattleTutorial::MoveLesson() {
    BeginLesson(BattleLessons::Move, "tutorialMessage_86", VoiceEventKey::TankMoveLessonJoystick);
    RevealControls(GUIControlGroups::MoveJoystick());
    co_await CheckIfMoveLessonIsDone();
}

Routine BattleTutorial::CheckIfMoveLessonIsDone() {
    const Handle<VehicleController> player = BattleController::MyVehicle();
    // Without a vehicle the lesson ends without being reported as accomplished, and the next one
    // follows.
    if (!player) co_return;
    Vector3 last = player->GetObject().Position();
    // The wait stands in the loop's step, so the first pass measures nothing and the goal is
    // tested again after each half second. Pieces between samples are added up: 3 forward and 3
    // back in separate samples count as 6, but within one sample as 0.
    for (float driven = 0; driven < goalDistanceMoveLesson; co_await Seconds(CHECK_IF_DONE_RATE)) {
        if (!player) co_return;
        const Vector3 position = player->GetObject().Position();
        // The exchange hands out the previous position and stores the new one for the next sample.
        driven += Distance(std::exchange(last, position), position);
    }
    AccomplishLesson();
}

Routine BattleTutorial::PickUpBonusLesson() {
    BeginLesson(BattleLessons::PickUpBonus, "tutorialMessage_8", VoiceEventKey::BonusPickUpLesson);
    // Listens during this lesson alone, so a bonus taken earlier doesn't count.
    subscriptions.Add(EventId::ItemTaken, {this, &BattleTutorial::OnPickUpBonus});
    co_await GuideUntil(bonusLessonIsDone, GetClosestBonus);
    subscriptions.Remove(EventId::ItemTaken);
    AccomplishLesson();
}

void BattleTutorial::OnPickUpBonus(EventId, EventInfo* info) {
    // Bonuses taken by others are ignored. GuideUntil sees the flag at its next physics step.
    if (info->As<ItemTakenEvent>().takerId == BattleController::MyPlayerId()) bonusLessonIsDone = true;
}

Routine BattleTutorial::FireLesson() {
    BeginLesson(BattleLessons::Fire, "tutorialMessage_9", VoiceEventKey::FireLessonJoystick);
    RevealControls(GUIControlGroups::PrimaryFireBtn());
    co_await CheckIfFireLessonIsDone();
}

Routine BattleTutorial::CheckIfFireLessonIsDone() {
    // Set before the call below, which passes it on to the vehicle already in battle; vehicles
    // that appear later get it through the event.
    isGunUnlocked = true;
    OnMainVehicleAppeared();
    MiscTools::SetObjectsActivity(GUIControlGroups::GunSight(), true);
    // Compares the battle's total and not the shots since the lesson began; the gun has been
    // locked until now.
    while (BattleStatisticsManager::BattleStats()["Shoots"] < goalShoots)
        co_await NextFrame();
    AccomplishLesson();
}

Routine BattleTutorial::KillEnemiesLesson() {
    // The bots come one per frame, before the prompt, so the arrow has enemies to find from its
    // first search.
    for (int bot = 0; bot < botsCountToSpawn; ++bot) {
        botDispatcher->StartRoutine(botDispatcher->CreateBotForCurrentProject());
        co_await NextFrame();
    }
    BeginLesson(BattleLessons::KillEnemies, "tutorialMessage_11", VoiceEventKey::KillEnemiesLesson);
    co_await GuideUntil(allBotsDead, GetClosestEnemy);
    AccomplishLesson();
}

/// The player's own death counts too: who can't beat the bots still gets through.
void BattleTutorial::CountBotKills(EventId, EventInfo*) {
    // Counts from the tutorial's creation, not from the lesson's start. With a goal of 2 the first
    // kill leaves the flag false and the second sets it.
    allBotsDead = ++botKills >= goalBotKills;
}

Routine BattleTutorial::ShowReminder() {
    // A prompt without a lesson: it sends no start or accomplishment, and the last lesson stays
    // the current one.
    SetTutorialMessage("tutorialMessage_82", VoiceEventKey::TanksAndFlightHealthbarLesson);
    co_await Seconds(kReminderTime);
}
