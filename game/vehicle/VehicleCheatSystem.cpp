/*
 * Turns key presses into commands for a vehicle. Bots share one static freeze flag, which the
 * first bot to see the key flips and each bot then applies to itself; a second static flag blocks
 * further flips until the late tick. A player's vehicle is respawned, moved, turned or slowed
 * directly.
 */
#include "game/vehicle/VehicleCheatSystem.h"

#include "engine/base/Log.h"
#include "engine/input/Devices.h"
#include "engine/physics/RigidBody.h"
#include "game/bots/ai/BotAI.h"
#include "game/bots/vehicles/TankBotControllerVL.h"

using namespace engine;
using BotCheats = VehicleController::VehicleBotCheatSystem;
using PlayerCheats = VehicleController::VehiclePlayerCheatSystem;

namespace {

bool WentDown(Key key) {
    return Devices::Get().Keys().WentDown(key);
}

}  // namespace

void BotCheats::Initialize() {
    // Applies the shared flag a little later, so a bot that appears while the others are frozen
    // freezes too.
    initialFreeze = Timer::Start(1, [this] { SetBotFreezeState(freezeBots); });
}

void BotCheats::SetFreezeBots(bool freeze) {
    // Reads and clears the permission in one step; LateTick grants it again.
    if (!std::exchange(canChangefreezeBots, false)) return;
    freezeBots = freeze;
    LogError(freeze ? "Bots frozen" : "Unfreezing bots...");
}

void BotCheats::SetBotFreezeState(bool freeze) {
    // Unfreezing must not make an unavailable bot's body dynamic.
    vehicle.Rb().SetKinematic(freeze || !vehicle.IsAvailable());
    ::BotAI* const ai = vehicle.BotAI();
    if (ai && freeze) ai->StopBotAIRoutines();
    if (ai && !freeze) ai->StartBotAIRoutines();
}

void BotCheats::CheatInput() {
    if (WentDown(Key::M)) vehicle.Explode();
    if (WentDown(Key::Comma)) dynamic_cast<TankBotControllerVL&>(vehicle).TryToUseConsumable();
    if (WentDown(Key::Period)) dynamic_cast<TankControllerVL&>(vehicle).DoPrimaryFireAsync();
    if (WentDown(Key::H)) {
        // With the flag false, the first bot sets it to true. The second asks for false, but is
        // refused, and both go on to apply true.
        SetFreezeBots(!freezeBots);
        vehicle.SetEnabled(!freezeBots);
        SetBotFreezeState(freezeBots);
    }
}

void PlayerCheats::CheatInput() {
    if (WentDown(Key::R)) vehicle.MakeRespawn(false, true);
    MoveOrTurn();
    if (WentDown(Key::Keypad1)) ActivateDeactivateSlowpoke();
}

void PlayerCheats::MoveOrTurn() {
    constexpr float kJump = 50, kTurn = 45;
    constexpr std::pair<Key, Vector3> kMoves[] = {{Key::Keypad8, {0, 0, kJump}},
                                                  {Key::Keypad2, {0, 0, -kJump}},
                                                  {Key::Keypad4, {-kJump, 0, 0}},
                                                  {Key::Keypad6, {kJump, 0, 0}}};
    constexpr std::pair<Key, float> kTurns[] = {{Key::Keypad1, -kTurn}, {Key::Keypad3, kTurn}};
    RigidBody& body = vehicle.Rb();
    for (const auto& [key, offset] : kMoves) {
        // The offset is rotated into the vehicle's own axes, so 8 moves it the way it faces. The
        // return lets one key act per frame.
        if (WentDown(key)) return body.SetPosition(body.Position() + body.Rotation() * offset);
    }
    for (const auto& [key, yaw] : kTurns) {
        // Multiplying from the left turns it about the world's vertical axis, even on a slope.
        if (WentDown(key)) return body.SetRotation(Quaternion::Euler(0, yaw, 0) * body.Rotation());
    }
}

void PlayerCheats::ActivateDeactivateSlowpoke() {
    constexpr float kSlowdown = 5;
    slowpokeActivated = !slowpokeActivated;
    // A rate of 10 drops to 2 and returns to 10. A change made in between is scaled up as well.
    vehicle.SetROF(slowpokeActivated ? vehicle.ROF() / kSlowdown : vehicle.ROF() * kSlowdown);
    LogInfo(slowpokeActivated ? "*** Slowpoke mode activated ***" : "*** Slowpoke mode disactivated ***");
}
