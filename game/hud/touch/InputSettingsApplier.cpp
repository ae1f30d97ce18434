/*
 * Loads the touch settings over the defaults, maps them if the definition asks for it, and hands
 * them to the definition's controls. Saving goes the other way, from the controls to the
 * preferences. Appliers meet only in those preferences, so one shows what another has saved when
 * it next applies them, at start or on one of its events.
 */
#include "game/hud/touch/InputSettingsApplier.h"

#include "game/ui/input/DefaultPlayerInputSettings.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/IMessageBox.h"
#include "game/util/StoredRecord.h"

ENGINE_MEMBERS(InputSettingsApplier, engine::Component) {
    members.Required("definition", &InputSettingsApplier::definition);
    members.Field("applyEvents", &InputSettingsApplier::applyEvents);
    members.Service(&InputSettingsApplier::defaultSettings);
    members.Service(&InputSettingsApplier::messageBox);
    members.Operation("ApplyBaseSettings", &InputSettingsApplier::ApplyBaseSettings);
    members.Operation("SaveSettings", &InputSettingsApplier::SaveSettings);
    members.Operation("OnResetClick", &InputSettingsApplier::OnResetClick);
}

ENGINE_MEMBERS(AdvancedSettingsUserInput, InputSettingsApplier) {}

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
    // Starting from the defaults gives every field a value before the preferences are read.
    TouchSettings values = Defaults();
    LoadPreferences(values);
    if (definition->UseThreshold()) {
        // Stored values are positions within a range: 0.5 becomes its middle. Only the local copy
        // is mapped, so the preferences keep the position.
        for (float* value : {&values.sensitivityX, &values.sensitivityY})
            *value = defaultSettings->sensitivityThreshold.Lerp(*value);
        for (float* value : {&values.deadZoneX, &values.deadZoneY})
            *value = defaultSettings->deadZoneThreshold.Lerp(*value);
    }
    definition->Apply(values);
}

void InputSettingsApplier::SaveSettings() {
    // A read-only definition throws in GetChanged, before anything is stored.
    StorePreferences(definition->GetChanged());
}

void InputSettingsApplier::OnResetClick() {
    messageBox->Show(IMessageBox::Type::Question, Localizer::GetText("SettingsResetConfirmation"),
                     [self = engine::Handle(this)](IMessageBox::Answer answer) {
                         // The answer comes later, when this component may be gone; the handle is
                         // tested so that nothing is reset then.
                         if (self && answer == IMessageBox::Answer::Yes) self->ResetSettings();
                     });
}

void InputSettingsApplier::ResetSettings() {
    // Storing must come first, since ApplyBaseSettings reads the preferences again. Defaults() is
    // virtual, so a subclass resets to its own values.
    StorePreferences(Defaults());
    ApplyBaseSettings();
}
