#pragma once

#include "engine/scene/Component.h"

/// Shows a number in the label on the same object, scaled, rounded and without its sign: 0.256 as "26%".
class TextValueRenderer : public engine::Component {
    ENGINE_CLASS(TextValueRenderer)
public:
    float Value() const { return value; }
    void SetValue(float newValue);

private:
    int multiplier = 100;
    int digits = 0;      // after the decimal point
    std::string prefix;  // appended to the number, despite its name
    float value = 0;
};
