#pragma once

#include "game/hud/InterfaceModuleBase.h"

/// Shows the turret's angle to the hull while they are not aligned. It can serve as the button that centres the turret.
class ModuleTurretRotationIndicator : public InterfaceModuleBase {
    ENGINE_CLASS(ModuleTurretRotationIndicator)
public:
    ENGINE_NESTED_ENUM(AlphaState, Idle = 0, Wait = 1, Increase = 2, Decrease = 3)

    AlphaState State() const { return state; }
    /// Active while the turret turns or the indicator is still fading.
    void HandleActivity() { SetActive(state != AlphaState::Idle || rotating); }

protected:
    void OnCreate() override;
    void OnFrame() override;

private:
    void SetState(AlphaState value);
    bool IsTurretDeviating() const;
    void OnMainVehicleAppeared(EventId, EventInfo*);
    void OnTurretRotation(EventId id, EventInfo* info);
    void ApplySettings(EventId, EventInfo*);

    engine::Handle<engine::SceneObject> turretIndicator;
    float permissibleDeviation = 4;                        // degrees
    float increaseAlphaSpeed = 3, decreaseAlphaSpeed = 1;  // opacity per second
    float waitingTime = 2;                                 // seconds at full opacity

    engine::Handle<engine::UIGroup> group;
    engine::Handle<engine::SceneObject> turret, body;
    AlphaState state = AlphaState::Idle;
    float waitCounter = 0;
    bool rotating = false;
};
