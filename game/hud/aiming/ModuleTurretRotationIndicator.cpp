/*
 * Turns an indicator with the turret and fades it in while turret and hull point in different
 * directions. Turret events switch the module on. OnFrame then drives the opacity through
 * Increase, Wait and Decrease back to Idle, where HandleActivity switches the module off unless
 * the turret still turns. Nothing moves until MainVehicleAppeared has supplied the turret and the
 * body.
 */
#include "game/hud/aiming/ModuleTurretRotationIndicator.h"

#include "engine/interface/Canvas.h"
#include "engine/scene/World.h"
#include "game/app/Events.h"
#include "game/battle/BattleController.h"
#include "game/model/IProfile.h"
#include "game/vehicle/VehicleController.h"

ENGINE_MEMBERS(ModuleTurretRotationIndicator, InterfaceModuleBase) {
    using Self = ModuleTurretRotationIndicator;
    members.Required("turretIndicator", &Self::turretIndicator);
    members.Field("permissibleDeviation", &Self::permissibleDeviation);
    members.Field("increaseAlphaSpeed", &Self::increaseAlphaSpeed);
    members.Field("decreaseAlphaSpeed", &Self::decreaseAlphaSpeed);
    members.Field("waitingTime", &Self::waitingTime);
}

void ModuleTurretRotationIndicator::OnCreate() {
    using Self = ModuleTurretRotationIndicator;
    SetActive(false);
    // Before the battle tutorial is completed the module stays hidden and subscribes to nothing.
    // The turret then stays empty too, so OnFrame returns at once.
    if (!profile->IsBattleTutorialCompleted()) return;
    group = GetObject().Get<engine::UIGroup>();
    group->SetOpacity(0);
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &Self::OnMainVehicleAppeared});
    subscriptions.Add(EventId::OnStatTableChangeVisibility, {this, &Self::HideWhileWindowIsShown});
    subscriptions.Add(EventId::StartTurretRotation, {this, &Self::OnTurretRotation});
    subscriptions.Add(EventId::StopTurretRotation, {this, &Self::OnTurretRotation});
    subscriptions.Add(EventId::BattleSettingsSubmited, {this, &Self::ApplySettings});
    // The handler ignores both arguments, so it can be called directly. It needs the group that
    // was fetched above.
    ApplySettings(EventId::Manual, nullptr);
}

void ModuleTurretRotationIndicator::OnFrame() {
    if (!turret || !body) return;
    // The turret's yaw becomes a roll of the opposite sign: 30 degrees of yaw give a z rotation of
    // -30.
    turretIndicator->SetRotation(engine::Quaternion::Euler(0, 0, -turret->LocalEulerAngles().y));

    const float seconds = engine::World::Current().DeltaTime();
    switch (state) {
        case AlphaState::Idle:
            if (IsTurretDeviating()) SetState(AlphaState::Increase);
            break;
        case AlphaState::Increase:
            // At the default speed of 3 a full fade-in takes about a third of a second.
            group->SetOpacity(group->Opacity() + seconds * increaseAlphaSpeed);
            if (group->Opacity() >= 1) SetState(AlphaState::Wait);
            break;
        case AlphaState::Wait:
            waitCounter += seconds;
            if (waitCounter >= waitingTime) SetState(AlphaState::Decrease);
            break;
        case AlphaState::Decrease:
            group->SetOpacity(group->Opacity() - seconds * decreaseAlphaSpeed);
            // Wait does not look at the deviation, so it is tested here. A turret that is still
            // turned away goes back to Increase from the present opacity: a frame of 0.02 seconds
            // lowers it from 1 to 0.98, and the next one brings it back to full.
            if (IsTurretDeviating()) {
                SetState(AlphaState::Increase);
            } else if (group->Opacity() <= 0) {
                SetState(AlphaState::Idle);
                HandleActivity();
            }
            break;
    }
}

void ModuleTurretRotationIndicator::SetState(AlphaState value) {
    // Only a real change resets the counter, so each Wait starts from zero.
    if (std::exchange(state, value) != value) waitCounter = 0;
}

bool ModuleTurretRotationIndicator::IsTurretDeviating() const {
    // The comparison is strict: with the default of 4, exactly 4 degrees still count as aligned.
    return engine::Angle(turret->Forward(), body->Forward()) > permissibleDeviation;
}

void ModuleTurretRotationIndicator::OnMainVehicleAppeared(EventId, EventInfo*) {
    const VehicleController* const vehicle = BattleController::MyVehicle();
    if (!vehicle) return;
    turret = vehicle->Turret();
    body = vehicle->Body();
}

void ModuleTurretRotationIndicator::OnTurretRotation(EventId id, EventInfo* info) {
    if (!turret || info->As<PlayerEvent>().playerId != BattleController::MyPlayerId()) return;
    // One handler serves both events, and the id tells the start from the stop.
    rotating = id == EventId::StartTurretRotation;
    HandleActivity();
}

void ModuleTurretRotationIndicator::ApplySettings(EventId, EventInfo*) {
    group->SetAcceptsPointer(profile->SettingsOfDevice().turretButtonActive);
}
