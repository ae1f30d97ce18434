/*
 * Builds the two ordered lists of tank lessons, one for touch screens and one for keyboard and
 * mouse. Each lesson is a coroutine that begins by setting its prompt and voice line, then waits
 * for a check to end. The keyboard part has no goals of its own: it shows a key hint and awaits
 * the checks of battleTutorial, so a goal changed there changes for both forms. The lists differ
 * in order too, since the turret lesson comes after the bonus on touch screens and before it with
 * keys.
 */
#include "game/tutorial/BattleTutorialTanks.h"

#include "game/battle/BattleController.h"
#include "game/hud/controls/GUIControlGroups.h"
#include "game/ui/input/KeyNames.h"
#include "game/ui/input/KeymapActions.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;
using Lesson = BattleTutorial::BattleLessons;

namespace {

template <class... Routines>
std::vector<Routine> ListOf(Routines... routines) {
    // A braced list would copy its elements, so the routines are moved in one by one. The comma
    // fold runs from left to right, which keeps the lessons in the order of the arguments.
    std::vector<Routine> list;
    (list.push_back(std::move(routines)), ...);
    return list;
}

// Both parameters are taken by value, so they live in the coroutine while it waits. The hint is
// destroyed afterwards and thus serves one lesson only. If the check ends at once, the hint goes
// at once too.
Routine WithHint(Handle<SceneObject> hint, Routine check) {
    hint->SetActive(true);
    co_await std::move(check);
    hint->Destroy();
}

}  // namespace

// --- Touch

ENGINE_MEMBERS(BattleTutorialTanks, BattleTutorial) {
    members.Field("goalAngleTurretLesson", &BattleTutorialTanks::goalAngleTurretLesson);
    members.Required("swipeLessonTip", &BattleTutorialTanks::swipeLessonTip);
}

void BattleTutorialTanks::OnCreate() {
    BattleTutorial::OnCreate();
    // Hidden until RotateTurretLesson passes it to WithHint.
    swipeLessonTip->SetActive(false);
}

std::vector<Routine> BattleTutorialTanks::GetLessonsRoutines() {
    return ListOf(GreetingsCommander(), MoveLesson(), PickUpBonusLesson(), RotateTurretLesson(), FireLesson(),
                  KillEnemiesLesson(), ShowReminder());
}

Routine BattleTutorialTanks::RotateTurretLesson() {
    BeginLesson(Lesson::Turret, "tutorialMessage_87", VoiceEventKey::TurretLessonTouch);
    RevealControls(GUIControlGroups::UpDownJoystick());  // the area that takes the swipes
    co_await WithHint(swipeLessonTip, CheckIfTurretLessonIsDone());
}

Routine BattleTutorialTanks::CheckIfTurretLessonIsDone() {
    const VehicleController* player = BattleController::MyVehicle();
    const Handle<SceneObject> turret = player ? player->Turret() : nullptr;
    // Without a turret the check ends but the lesson is not accomplished, so the sequence can't
    // hang here.
    if (!turret) co_return;
    // Steering alone changes one of the two: the turret either turns with the hull or holds its aim.
    const Quaternion onHull = turret->LocalRotation(), inWorld = turret->Rotation();
    // Both angles must reach the goal. With 35 degrees, a hull that turns by 90 and carries the
    // turret along gives 0 on the hull and 90 in the world, so the wait goes on; a turret turned
    // by 40 on a standing hull gives 40 twice and ends it. The handle is tested again after each
    // frame, because the turret may vanish during the wait.
    while (turret && (Angle(onHull, turret->LocalRotation()) < goalAngleTurretLesson ||
                      Angle(inWorld, turret->Rotation()) < goalAngleTurretLesson))
        co_await NextFrame();
    if (turret) AccomplishLesson();
}

// --- Keyboard and mouse

ENGINE_MEMBERS(BattleTutorialTanksPC, BattleTutorialPCPart) {
    members.Required("battleTutorial", &BattleTutorialTanksPC::battleTutorial);
    members.Required("moveButtons", &BattleTutorialTanksPC::moveButtons);
    members.Required("rotateButtons", &BattleTutorialTanksPC::rotateButtons);
    members.Required("fireButton", &BattleTutorialTanksPC::fireButton);
}

std::vector<Routine> BattleTutorialTanksPC::GetLessonsRoutines() {
    return ListOf(battleTutorial->GreetingsCommander(), MoveLesson(), RotateTurretLesson(),
                  battleTutorial->PickUpBonusLesson(), FireLesson(), battleTutorial->KillEnemiesLesson(),
                  battleTutorial->ShowReminder());
}

Routine BattleTutorialTanksPC::MoveLesson() {
    using namespace KeymapActions;
    constexpr auto kNegative = engine::AxisDirection::Negative;
    const auto& input = engine::InputPlayer::Get();
    // Each axis gives two keys, one for either direction. The prompt receives the names as a list,
    // so their order here must match the order in which its text uses them.
    battleTutorial->BeginLesson(
        Lesson::Move, "tutorialMessageKey_86", VoiceEventKey::TankMoveLessonButtons,
        {KeyName(input.KeyFor(MOVE_FORWARD_BACKWARD)), KeyName(input.KeyFor(TURN_LEFT_RIGHT, kNegative)),
         KeyName(input.KeyFor(MOVE_FORWARD_BACKWARD, kNegative)), KeyName(input.KeyFor(TURN_LEFT_RIGHT))});
    co_await WithHint(moveButtons, battleTutorial->CheckIfMoveLessonIsDone());
}

Routine BattleTutorialTanksPC::RotateTurretLesson() {
    battleTutorial->BeginLesson(Lesson::Turret, "tutorialMessageKey_87", VoiceEventKey::TurretLessonButtons);
    co_await WithHint(rotateButtons, battleTutorial->CheckIfTurretLessonIsDone());
}

Routine BattleTutorialTanksPC::FireLesson() {
    battleTutorial->BeginLesson(Lesson::Fire, "tutorialMessageKey_9", VoiceEventKey::FireLessonButtons);
    co_await WithHint(fireButton, battleTutorial->CheckIfFireLessonIsDone());
}
