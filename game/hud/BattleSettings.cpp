/*
 * Runs the in-battle settings panel, from loading stored values into the controls to saving them
 * again. ShowStoredValues fills the controls, the setters act on the turret sensitivity and the
 * camera at once, and ApplyBattleSettings writes the result to the preferences, the form and the
 * profile. Closing goes through the static SetActive, which reloads the stored values first, so
 * edits survive only if they were applied before. The camera part stays idle until
 * MainVehicleAppeared delivers an anchor to measure.
 */
#include "game/hud/BattleSettings.h"

#include "engine/system/Preferences.h"
#include "game/app/Events.h"
#include "game/audio/voice/VoiceSwitcher.h"
#include "game/battle/BattleController.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/settings/Settings.h"
#include "game/ui/input/DefaultPlayerInputSettings.h"
#include "game/vehicle/VehicleController.h"
#include "game/vehicle/camera/BattleCameraSettings.h"

using engine::Preferences;
using Defaults = DefaultPlayerInputSettings;

// The slider and the type toggle are plain fields and are tested for null before use. The required
// members are dereferenced without a test.
ENGINE_MEMBERS(BattleSettings, engine::Component) {
    using Self = BattleSettings;
    members.Required("form", &Self::form);
    members.Field("turretRotationSensitivitySlider", &Self::turretRotationSensitivitySlider);
    members.Required("disableVoiceToggle", &Self::disableVoiceToggle);
    members.Required("turretButton", &Self::turretButton);
    members.Field("turretControlTypeToggle", &Self::turretControlTypeToggle);
    members.Service(&Self::cameraSettings);
    members.Service(&Self::profile);
    members.Operation("SetTurretRotationSensitivity", &Self::SetTurretRotationSensitivity);
    members.Operation("SetCamToTankDistance", &Self::SetCamToTankDistance);
    members.Operation("ApplyBattleSettings", &Self::ApplyBattleSettings);
    members.Operation("Close", &Self::Close);
}

void BattleSettings::OnCreate() {
    Instance = this;
    subscriptions.Add(EventId::OnStatTableChangeVisibility, {this, &BattleSettings::OnOtherPanelVisibility});
    subscriptions.Add(EventId::OnBattleChatCommandsChangeVisibility,
                      {this, &BattleSettings::OnOtherPanelVisibility});
    // Runs after the camera has attached to the vehicle.
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &BattleSettings::OnMainVehicleAppeared},
                      Dispatcher::LOW_PRIORITY);
    // Fills the controls only. The camera distance follows in OnMainVehicleAppeared, because there
    // may be no vehicle to measure yet.
    ShowStoredValues();
}

void BattleSettings::ShowStoredValues() {
    const Preferences& stored = Preferences::OfDevice();
    SetTurretRotationSensitivity(
        stored.GetFloat(Defaults::TURRET_SENSITIVITY_PREFS_KEY, DEFAULT_TURRET_ROTATION_SENSITIVITY));
    form->Load();
    disableVoiceToggle->SetActive(VoiceSwitcher::IsCurrentLanguageAvailable());
    turretButton->SetActive(!profile->MouseControlledCamera());
    if (!turretControlTypeToggle) return;
    const auto type = static_cast<VQ::Settings::TypeJoystick>(stored.GetInt(Defaults::TURRET_TYPE_PREFS_KEY));
    turretControlTypeToggle->SetOn(type == VQ::Settings::TypeJoystick::Speed);
    turretControlTypeToggle->GetObject().SetActive(GameData::IsMobilePlatform());
}

/// Everything is then as it was last applied.
void BattleSettings::DropEdits() {
    // ShowStoredValues itself sets no camera distance, so the next line puts the camera back
    // separately.
    ShowStoredValues();
    SetCamToTankDistance(form->OfDevice().cameraDistance);
}

void BattleSettings::SetActive(bool isShown) {
    if (!Instance) return;
    // OnScreen must be asked before the object is switched off below. Hiding a panel that is
    // already hidden therefore skips the reload, but still sends the event.
    if (!isShown && OnScreen()) Instance->DropEdits();
    Instance->GetObject().SetActive(isShown);
    Dispatcher::Send(EventId::OnBattleSettingsChangeVisibility, SwitchEvent{isShown});
}

void BattleSettings::OnOtherPanelVisibility(EventId id, EventInfo* info) {
    // The score table closes the panel even when it is hidden, which sends the visibility event
    // again. The chat commands close it only while it is on screen.
    if (info->As<SwitchEvent>().isOn && (id == EventId::OnStatTableChangeVisibility || OnScreen())) Close();
}

void BattleSettings::SetTurretRotationSensitivity(float sensitivity) {
    // The clamped value is both kept and shown: an input of 1.4 is stored as 1, and the slider
    // moves to 1.
    turretRotationSensitivity = engine::Clamp01(sensitivity);
    if (turretRotationSensitivitySlider)
        turretRotationSensitivitySlider->SetValueSilently(turretRotationSensitivity);
}

void BattleSettings::OnMainVehicleAppeared(EventId, EventInfo*) {
    GetCamToTankDistance();
    SetCamToTankDistance(form->OfDevice().cameraDistance);
}

// Measures each new anchor once. Suppose the end point is at 0 and the anchor at 10: a fraction of
// 0.5 moves the anchor to 5, and a second measurement would take 5 as the farthest place, so the
// same fraction would then give 2.5.
void BattleSettings::GetCamToTankDistance() {
    const VehicleController* vehicle = BattleController::MyVehicle();
    // An anchor that was measured before has been moved since.
    if (!vehicle || !vehicle->ForCam() || cameraAnchor == vehicle->ForCam()) return;
    cameraAnchor = vehicle->ForCam();
    cameraEndPoint = vehicle->CameraEndPoint();
    camToTankFarthestPos = cameraAnchor->LocalPosition();
}

void BattleSettings::SetCamToTankDistance(float fraction) {
    if (!cameraAnchor || !cameraEndPoint) return;
    const engine::Vector3 nearest = cameraEndPoint->LocalPosition();
    // Interpolates between the two places. With nearest (0, 2, -4), farthest (0, 6, -12) and a
    // fraction of 0.25, the anchor goes to (0, 3, -6). The fraction is not clamped here.
    cameraAnchor->SetLocalPosition(nearest + (camToTankFarthestPos - nearest) * fraction);
    cameraSettings->SetCamToTankDistance(fraction);
}

void BattleSettings::ApplyBattleSettings() {
    Preferences& stored = Preferences::OfDevice();
    stored.SetFloat(Defaults::TURRET_SENSITIVITY_PREFS_KEY, turretRotationSensitivity);
    if (turretControlTypeToggle)
        stored.SetInt(Defaults::TURRET_TYPE_PREFS_KEY, turretControlTypeToggle->IsOn());
    form->Save();
    profile->SaveToServer();  // the player may close the game before he returns to the hangar
    // Sent last, because listeners read the settings again when it arrives, as the turret rotation
    // indicator does from the profile.
    Dispatcher::Send(EventId::BattleSettingsSubmited, EventInfo_SimpleEvent());
}
