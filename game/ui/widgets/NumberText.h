// Number formatting for widgets.
#pragma once

#include <cmath>
#include <string>

#include "engine/base/Culture.h"
#include "engine/base/Format.h"
#include "engine/base/Math.h"

/// Rounds half to even.
inline double RoundToDigits(double value, int digits) {
    const double scale = std::pow(10.0, digits);
    return engine::Round(value * scale) / scale;
}

/// In the device's culture. `format` is "N0", "F1" or another one of engine::Format; empty for the shortest form.
inline std::string NumberText(double value, const std::string& format = {}) {
    return engine::Format(engine::Culture::Device(), format.empty() ? "{0}" : "{0:" + format + "}", {value});
}
