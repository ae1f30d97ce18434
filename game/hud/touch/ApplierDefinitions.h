// The targets of the six touch settings: the sliders of a settings screen, or the HUD's own controls.
#pragma once

#include "engine/interface/Slider.h"
#include "game/settings/ToggleList.h"
#include "game/ui/input/KeymapTouchJoystickHandler.h"

struct TouchSettings {
    ENGINE_RECORD(TouchSettings)
    int turretTypeIndex = 0;  // a Settings::TypeJoystick
    float turretSensitivity = 0;
    float sensitivityX = 0, sensitivityY = 0;  // of the movement joystick
    float deadZoneX = 0, deadZoneY = 0;
};

class IInputSettingApplierDefinition : public engine::Object {
    ENGINE_CLASS(IInputSettingApplierDefinition)
public:
    /// Whether it takes the joystick's values mapped into their ranges, not the slider positions.
    virtual bool UseThreshold() const = 0;
    virtual void Apply(const TouchSettings& values) = 0;
    /// The edited values; throws an Error for a read-only target.
    virtual TouchSettings GetChanged() const = 0;
};

class TouchJoystickApplierDefinition : public IInputSettingApplierDefinition {
    ENGINE_CLASS(TouchJoystickApplierDefinition)
public:
    bool UseThreshold() const override { return true; }
    void Apply(const TouchSettings& values) override;
    TouchSettings GetChanged() const override {
        throw engine::Error("the HUD has no controls to edit its settings");
    }

private:
    /// A more sensitive turret joystick is smaller, so the same drag deflects it further.
    static constexpr float BASE_FLOAT_JOYSTICK_SCALE = 1.5f;

    engine::Handle<KeymapTouchJoystickHandler> touchJoystickHandler;  // of the movement joystick
    // The turret controls; optional.
    engine::Handle<engine::SceneObject> floatingJoystick, floatingSpeedJoystick;
};

class JoystickSlidersApplierDefinition : public IInputSettingApplierDefinition {
    ENGINE_CLASS(JoystickSlidersApplierDefinition)
public:
    bool UseThreshold() const override { return false; }
    void Apply(const TouchSettings& values) override;
    TouchSettings GetChanged() const override;

private:
    engine::Handle<engine::Slider> moveXSensitivity, moveXDeadZone, moveYSensitivity, moveYDeadZone,
        turretSensitivity;
    ToggleList turretTypes;
};
