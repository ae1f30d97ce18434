// Ranges of numbers, as content stores them: {"min": 0.5, "max": 3}.
#pragma once

#include <limits>
#include <string>

#include "engine/base/Members.h"

/// Of a delay in seconds.
struct DelayRange {
    ENGINE_RECORD(DelayRange)
    float min = 0, max = 0;

    /// In steps of 0.1, from the whole seconds of `min` (inclusive) to those of `max` (exclusive).
    float RandWithinRange() const;
};

namespace Vequor::Range {

class Range {
public:
    ENGINE_RECORD(Range)
    float min = std::numeric_limits<float>::lowest(), max = std::numeric_limits<float>::max();

    Range() = default;
    Range(float min, float max) : min(min), max(max) {}

    /// From `min` to `max` for 0..1, and the same from `max` to `min`.
    float Lerp(float f) const { return engine::Lerp(min, max, f); }
    float InversLerp(float f) const { return engine::Lerp(max, min, f); }
    bool IsInRange(float value) const { return min <= value && value <= max; }
    float Diff() const { return max - min; }
    float Clamp(float value) const { return engine::Clamp(value, min, max); }
    /// `max` for a number above 0, `min` for one below.
    float GetBySignNumber(float value, float defaultValue = 0) const;
    Range Abs() const { return {std::abs(min), std::abs(max)}; }
    float Random() const;
    /// Both bounds, truncated.
    std::pair<int, int> GetIntMinMAx() const {
        return {engine::TruncateToInt(min), engine::TruncateToInt(max)};
    }
    /// "[0,5;3]", in the player's culture.
    std::string ToString() const;

    friend bool operator==(const Range&, const Range&) = default;
    friend Range operator+(Range a, Range b) { return {a.min + b.min, a.max + b.max}; }
    friend Range operator-(Range a, Range b) { return {a.min - b.min, a.max - b.max}; }
    friend Range operator*(Range a, Range b) { return {a.min * b.min, a.max * b.max}; }
    friend Range operator/(Range a, Range b) { return {a.min / b.min, a.max / b.max}; }
};

}  // namespace Vequor::Range

namespace MathF {

/// The radius of an ellipse at that angle from the major axis, in degrees. Takes the semi-axes.
float RadiusEllipse(float bigAxis, float littleAxis, float angle);

}  // namespace MathF
