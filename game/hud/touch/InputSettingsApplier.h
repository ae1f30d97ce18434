#pragma once

#include "engine/base/Inline.h"
#include "game/app/Dispatcher.h"
#include "game/hud/touch/ApplierDefinitions.h"

class DefaultPlayerInputSettings;
class IMessageBox;

/// Moves the touch settings between the stored preferences and the controls of its definition.
class InputSettingsApplier : public engine::Component {
    ENGINE_CLASS(InputSettingsApplier)
public:
    /// Stored values to the controls.
    void ApplyBaseSettings();
    /// The controls' values to the preferences.
    void SaveSettings();
    /// Stores and applies the defaults.
    void ResetSettings();
    /// Asks before that.
    void OnResetClick();

protected:
    void OnStart() override;
    virtual TouchSettings Defaults() const;

private:
    void OnEvent(EventId, EventInfo*) { ApplyBaseSettings(); }

    engine::Inline<IInputSettingApplierDefinition> definition;
    std::vector<EventId> applyEvents;  // it applies the settings at start and on each of these
    DefaultPlayerInputSettings* defaultSettings = nullptr;
    IMessageBox* messageBox = nullptr;
    Dispatcher::Subscriptions subscriptions;
};

/// For a settings screen with fixed defaults of its own, whatever DefaultPlayerInputSettings says.
class AdvancedSettingsUserInput : public InputSettingsApplier {
    ENGINE_CLASS(AdvancedSettingsUserInput)
protected:
    TouchSettings Defaults() const override { return {0, 0.5f, 0.5f, 0.5f, 0.07f, 0.3f}; }
};
