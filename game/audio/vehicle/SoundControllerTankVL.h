#pragma once

#include "game/app/Dispatcher.h"
#include "game/audio/vehicle/SoundControllerBase.h"
#include "game/vehicle/VehicleStateDispatcher.h"

class TankControllerVL;

/// Sounds the engine, tracks, turret drive and reload of the local player's tank; on every other tank it stays
/// silent. It sits on the object of the tank controller, which has the clips.
class SoundControllerTankVL : public SoundControllerBase {
    ENGINE_CLASS(SoundControllerTankVL)
protected:
    void OnStart() override;
    void OnFrame() override;

private:
    bool IsAudioSourcesSet() const { return !audioWrappers.empty(); }
    bool IsOwn(int playerId) const;
    void SetAudioSources();
    void SwitchSoundsByEngineState();
    void SwitchSoundsByRotationState();

    void OnVehicleJoinedBattle(EventId id, EventInfo* info);
    void OnEngineStateChanged(EventId id, EventInfo* info);
    void OnRotationStateChanged(EventId id, EventInfo* info);
    void OnWeaponReloaded(EventId id, EventInfo* info);
    void OnTurretRotation(EventId id, EventInfo* info);
    void OnVehicleKilled(EventId id, EventInfo* info);
    void OnVolumeChanged(EventId id, EventInfo* info);

    engine::Handle<TankControllerVL> tankController;
    Dispatcher::Subscriptions subscriptions;
    AudioWrapper *idleAudio = nullptr, *accelerationAudio = nullptr, *caterpillarAudio = nullptr,
                 *reverseAudio = nullptr, *turretAudio = nullptr;
    EngineState currentEngineState = EngineState::None;
    VehicleRotationState currentRotationState = VehicleRotationState::None;
};
