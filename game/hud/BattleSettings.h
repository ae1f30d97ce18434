#pragma once

#include "engine/interface/Slider.h"
#include "game/app/Dispatcher.h"
#include "game/settings/SettingsForm.h"

class IProfile;
class IRegularMotionCameraSettings;

/// The settings panel over the battle's HUD. Sliders act at once; ApplyBattleSettings stores everything, and closing drops what
/// was not applied. It closes when the score table or the chat commands appear.
class BattleSettings : public engine::Component {
    ENGINE_CLASS(BattleSettings)
public:
    static constexpr float DEFAULT_TURRET_ROTATION_SENSITIVITY = 0.5f;
    inline static engine::Handle<BattleSettings> Instance;

    /// Shows or hides the panel, and sends OnBattleSettingsChangeVisibility. Nothing happens outside a battle.
    static void SetActive(bool isShown);
    static bool OnScreen() { return Instance && Instance->GetObject().IsActive(); }
    /// 0..1, of the turret and the mouse camera; the default outside a battle.
    static float TurretRotationSensitivity() {
        return Instance ? Instance->turretRotationSensitivity : DEFAULT_TURRET_ROTATION_SENSITIVITY;
    }

    void SetTurretRotationSensitivity(float sensitivity);
    /// 0 is the vehicle's camera end point, 1 the place of its camera anchor. Nothing happens before the vehicle is there.
    void SetCamToTankDistance(float fraction);
    void ApplyBattleSettings();
    void Close() { SetActive(false); }

protected:
    void OnCreate() override;

private:
    void ShowStoredValues();
    void DropEdits();
    void GetCamToTankDistance();
    void OnMainVehicleAppeared(EventId, EventInfo*);
    void OnOtherPanelVisibility(EventId id, EventInfo* info);

    engine::Handle<SettingsForm> form;
    engine::Handle<engine::Slider> turretRotationSensitivitySlider;
    engine::Handle<engine::SceneObject> disableVoiceToggle;
    engine::Handle<engine::SceneObject> turretButton;        // the option; pointless while the mouse aims
    engine::Handle<engine::Toggle> turretControlTypeToggle;  // optional; on is TypeJoystick::Speed

    IRegularMotionCameraSettings* cameraSettings = nullptr;
    IProfile* profile = nullptr;
    Dispatcher::Subscriptions subscriptions;

    float turretRotationSensitivity = DEFAULT_TURRET_ROTATION_SENSITIVITY;
    engine::Handle<engine::SceneObject> cameraAnchor, cameraEndPoint;  // of the player's vehicle
    engine::Vector3 camToTankFarthestPos;
};
