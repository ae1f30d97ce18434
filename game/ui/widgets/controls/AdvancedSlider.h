#pragma once

#include "engine/interface/Slider.h"

/// A slider that plus and minus buttons can step.
class AdvancedSlider : public engine::Slider {
    ENGINE_CLASS(AdvancedSlider)
public:
    void AddValue(float amount) { SetValue(Value() + amount); }
};
