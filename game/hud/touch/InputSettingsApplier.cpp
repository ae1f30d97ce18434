#include "game/hud/touch/InputSettingsApplier.h"

#include "engine/system/Preferences.h"
#include "game/ui/input/DefaultPlayerInputSettings.h"

using engine::Preferences;

ENGINE_MEMBERS(InputSettingsApplier, engine::Component) {
    members.Required("definition", &InputSettingsApplier::definition);
    members.Field("applyEvents", &InputSettingsApplier::applyEvents);
    members.Service(&InputSettingsApplier::defaultSettings);
    members.Operation("ApplyBaseSettings", &InputSettingsApplier::ApplyBaseSettings);
    members.Operation("SaveSettings", &InputSettingsApplier::SaveSettings);
    members.Operation("ResetSettings", &InputSettingsApplier::ResetSettings);
}

ENGINE_MEMBERS(AdvancedSettingsUserInput, InputSettingsApplier) {}

namespace {

using Keys = DefaultPlayerInputSettings;

constexpr std::pair<std::string_view, float TouchSettings::*> kSliders[] = {
    {Keys::TURRET_SENSITIVITY_PREFS_KEY, &TouchSettings::turretSensitivity},
    {Keys::SENSITIVITY_X_PREFS_KEY, &TouchSettings::sensitivityX},
    {Keys::SENSITIVITY_Y_PREFS_KEY, &TouchSettings::sensitivityY},
    {Keys::DEADZONE_X_PREFS_KEY, &TouchSettings::deadZoneX},
    {Keys::DEADZONE_Y_PREFS_KEY, &TouchSettings::deadZoneY},
};

TouchSettings Load(TouchSettings values) {
    const Preferences& stored = Preferences::Current();
    values.turretTypeIndex = stored.GetInt(Keys::TURRET_TYPE_PREFS_KEY, values.turretTypeIndex);
    for (const auto& [key, value] : kSliders)
        values.*value = stored.GetFloat(key, values.*value);
    return values;
}

void Store(const TouchSettings& values) {
    Preferences& stored = Preferences::Current();
    stored.SetInt(Keys::TURRET_TYPE_PREFS_KEY, values.turretTypeIndex);
    for (const auto& [key, value] : kSliders)
        stored.SetFloat(key, values.*value);
    stored.TryFlush();
}

}  // namespace

void InputSettingsApplier::OnStart() {
    for (const EventId id : applyEvents)
        subscriptions.Add(id, {this, &InputSettingsApplier::OnEvent});
    ApplyBaseSettings();
}

TouchSettings InputSettingsApplier::Defaults() const {
    const DefaultPlayerInputSettings& asset = *defaultSettings;
    return {asset.turretTypeIndex, asset.turretSensitivity, asset.sensitivityX,
            asset.sensitivityY,    asset.deadZoneX,         asset.deadZoneY};
}

void InputSettingsApplier::ApplyBaseSettings() {
    TouchSettings values = Load(Defaults());
    if (definition->UseThreshold()) {
        for (float* value : {&values.sensitivityX, &values.sensitivityY})
            *value = defaultSettings->sensitivityThreshold.Lerp(*value);
        for (float* value : {&values.deadZoneX, &values.deadZoneY})
            *value = defaultSettings->deadZoneThreshold.Lerp(*value);
    }
    definition->Apply(values);
}

void InputSettingsApplier::SaveSettings() {
    Store(definition->GetChanged());
}

void InputSettingsApplier::ResetSettings() {
    Store(Defaults());
    ApplyBaseSettings();
}
