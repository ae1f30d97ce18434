#pragma once

#include "engine/interface/Selectable.h"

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
