// Small additions to the toolkit's controls.
#pragma once

#include "engine/interface/Slider.h"

/// A slider that plus and minus buttons can step.
class AdvancedSlider : public engine::Slider {
    ENGINE_CLASS(AdvancedSlider)
public:
    void AddValue(float amount) { SetValue(Value() + amount); }
};

/// A toggle with one event for each direction.
class TriggeringToggle : public engine::Toggle {
    ENGINE_CLASS(TriggeringToggle)
public:
    engine::ActionList<> OnToggled, OnUntoggled;

protected:
    void OnCreate() override { onValueChanged.Add(this, &TriggeringToggle::Trigger); }

private:
    void Trigger(bool isOn) { isOn ? OnToggled() : OnUntoggled(); }
};

/// Follows the pointer while it is dragged.
class DraggableItem : public engine::Component, public engine::DragHandler {
    ENGINE_CLASS(DraggableItem)
public:
    void OnDrag(engine::PointerEvent& event) override;
};
