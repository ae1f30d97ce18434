// A keyframed function of one variable: volume by distance, grip by slope.
#pragma once

#include <vector>

#include "engine/base/Fields.h"

namespace engine {

class Curve {
public:
    /// A keyframe with its incoming and outgoing tangents.
    struct Key {
        float time = 0, value = 0, slopeIn = 0, slopeOut = 0;
        friend bool operator==(const Key&, const Key&) = default;
    };

    /// Without keys it is 0 everywhere.
    Curve() = default;
    explicit Curve(std::vector<Key> keys);
    static Curve Linear(float fromTime, float fromValue, float toTime, float toValue);
    /// Flat tangents at both ends.
    static Curve EaseInOut(float fromTime, float fromValue, float toTime, float toValue);

    /// Cubic Hermite interpolation, clamped to the first and last key.
    float At(float time) const;
    /// Sorted by time.
    const std::vector<Key>& Keys() const { return keys; }
    friend bool operator==(const Curve&, const Curve&) = default;

private:
    std::vector<Key> keys;
};

/// In content: a list of keys, each [time, value, slope in, slope out], or [time, value] for flat tangents.
void ReadField(const Value& stored, Curve& field, FieldReader& reader);
Value WriteField(const Curve& field);

}  // namespace engine
