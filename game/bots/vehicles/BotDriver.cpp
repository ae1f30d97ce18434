/*
 * Starts, runs and ends the AI of a bot vehicle and passes on its output. Start only launches a
 * routine, so the AI appears later; until then, and after Stop, the controls read zero and
 * critical hits are ignored.
 */
#include "game/bots/vehicles/BotDriver.h"

#include "engine/services/Container.h"
#include "game/bots/BotSettings.h"
#include "game/bots/ai/TankBotAI.h"
#include "game/vehicle/VehicleController.h"

BotDriver::BotDriver(VehicleController& vehicle) : vehicle(vehicle) {}

BotDriver::~BotDriver() = default;

void BotDriver::Start(BotBehaviours kind) {
    // Clears a pending start as well as an old AI, so two quick calls leave one AI, of the latter
    // kind.
    Stop();
    starting = vehicle.StartRoutine(StartWhenSettingsAreLoaded(kind));
}

// A player may become master while he is still loading.
engine::Routine BotDriver::StartWhenSettingsAreLoaded(BotBehaviours kind) {
    while (!BotSettings::Instance)
        co_await engine::NextFrame();
    ai = vehicle.Services().Make<TankBotAI>(vehicle, kind);
    ai->Start();
}

void BotDriver::Stop() {
    // Must end too, or a start still waiting for settings would create an AI after the stop.
    starting.Stop();
    ai.reset();
}

void BotDriver::Update() {
    if (vehicle.IsMine()) {
        if (ai) ai->MyBotUpdate();
        return;
    }
    vehicle.MoveClone();
    if (vehicle.IsAvailable()) vehicle.AnimateClone();
    vehicle.StoreCloneRotation();
}

void BotDriver::OnCritHit(VehicleController& attacker) const {
    if (ai) ai->CurrentBehaviour().OnCritHit(attacker);
}

float BotDriver::XAxisControl() const {
    return ai ? ai->XAxisControl() : 0;
}

float BotDriver::YAxisControl() const {
    return ai ? ai->YAxisControl() : 0;
}

bool BotDriver::FireButtonPressed() const {
    return ai && ai->FireButtonPressed();
}
