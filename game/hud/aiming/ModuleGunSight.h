#pragma once

#include "game/hud/InterfaceModuleBase.h"

/// Marks where the own gun would hit. It glides over short distances and jumps over long ones.
class ModuleGunSight : public InterfaceModuleBase {
    ENGINE_CLASS(ModuleGunSight)
public:
    ENGINE_NESTED_ENUM(States,
                       Static = 0,  // it follows the line of fire
                       Target = 1)  // the aiming controller places it on a vehicle

    States State() const { return state; }
    void SetState(States value);
    void SetActive(bool active) override;
    /// Also before the module was ever active.
    void HideGunSight();
    /// Switches only its graphics.
    void ChangeVisibility(bool isVisible);

    void SetGunSight(engine::Vector3 worldPosition, float sqrDistance);
    /// In pixels.
    void SetGunSight(engine::Vector2 screenPosition);
    engine::Vector2 WorldToScreenPos(engine::Vector3 worldPosition) const;

protected:
    void OnCreate() override;
    void OnLateFrame() override;

private:
    static constexpr float kRayLength = 2000;
    /// The sight shows while the point this far in front of the muzzle is in view.
    static constexpr float kVisibilityProbe = 10;

    void OnMainVehicleAppeared(EventId, EventInfo*) { ShowWithoutGliding(); }
    void OnTargetAimed(EventId, EventInfo* info);
    void OnVehicleKilled(EventId, EventInfo* info);
    void OnVehicleRespawned(EventId, EventInfo* info);
    void ShowWithoutGliding();

    float staticSpeed = 5;    // the share of the remaining distance per second
    float lerpMaxDist = 200;  // pixels
    ObjectList gunSightGraphics;
    engine::Handle<engine::SceneObject> targetMark;  // shown while a vehicle is aimed at; optional

    States state = States::Static;
    bool visibility = true, isActive = false;
    bool isAwaked = false, instantlySetPosition = false;
};
