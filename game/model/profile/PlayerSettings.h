// What the player chooses in the settings windows. A setting is declared once, here: its default is the member's, and ForEach
// gives its key. Under that key it is stored, and controls bind to it as "SettingsForm.KEY".
#pragma once

#include <string_view>
#include <type_traits>

#include "engine/base/Members.h"
#include "game/model/profile/ProfileOptions.h"

/// A pointer to a member as a type, so that code can be generated for each setting.
template <auto member>
constexpr std::integral_constant<decltype(member), member> SettingOf = {};

/// Kept with the profile on the game server, which stores the keys in its own list (servers/game/features/Profile.cpp).
struct PlayerSettings {
    ENGINE_RECORD(PlayerSettings)
    bool invert = true;  // the steering in reverse
    bool sliderControl = true;
    bool fireOnDoubleTap = false;
    bool hideMyFlag = false;
    bool voiceDisabled = false;
    bool pushForDailyBonus = true, pushForUpgrade = true, pushForFuel = true;
    ::AvatarOption avatarOption = ::AvatarOption::ShowEverything;
    ::ControlOption controlOption = ::ControlOption::Joystick;
    int autoAimingType = 1;  // 0 is off

    template <class Visitor>
    static void ForEach(Visitor visit) {
        visit("Invert", SettingOf<&PlayerSettings::invert>);
        visit("SliderControl", SettingOf<&PlayerSettings::sliderControl>);
        visit("FireOnDoubleTap", SettingOf<&PlayerSettings::fireOnDoubleTap>);
        visit("HideMyFlag", SettingOf<&PlayerSettings::hideMyFlag>);
        visit("VoiceDisabled", SettingOf<&PlayerSettings::voiceDisabled>);
        visit("PushForDailyBonus", SettingOf<&PlayerSettings::pushForDailyBonus>);
        visit("PushForUpgrade", SettingOf<&PlayerSettings::pushForUpgrade>);
        visit("PushForFuel", SettingOf<&PlayerSettings::pushForFuel>);
        visit("AvatarOption", SettingOf<&PlayerSettings::avatarOption>);
        visit("ControlOption", SettingOf<&PlayerSettings::controlOption>);
        visit("AutoAimingType", SettingOf<&PlayerSettings::autoAimingType>);
    }
};

/// Kept in the preferences of the device.
struct DeviceSettings {
    ENGINE_RECORD(DeviceSettings)
    bool mouseControlledCamera = true;
    bool cruiseControl = true;
    bool turretButtonActive = true;  // the HUD's button that centres the turret
    float cameraDistance = 1;        // 0 is the vehicle's camera end point, 1 the place of its camera anchor

    template <class Visitor>
    static void ForEach(Visitor visit) {
        visit("MouseControlledCamera", SettingOf<&DeviceSettings::mouseControlledCamera>);
        visit("CruiseControl", SettingOf<&DeviceSettings::cruiseControl>);
        visit("TurretButtonActive", SettingOf<&DeviceSettings::turretButtonActive>);
        visit("CamToTankScrollValue", SettingOf<&DeviceSettings::cameraDistance>);
    }
};
