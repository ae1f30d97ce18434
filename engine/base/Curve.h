// A value that changes along a line: volume by distance, grip by slope.
#pragma once

#include <vector>

#include "engine/base/Fields.h"

namespace engine {

class Curve {
public:
    /// A point of the curve, with its slopes before and after it.
    struct Key {
        float time = 0, value = 0, slopeIn = 0, slopeOut = 0;
        friend bool operator==(const Key&, const Key&) = default;
    };

    /// Without keys it is 0 everywhere.
    Curve() = default;
    explicit Curve(std::vector<Key> keys);
    static Curve Linear(float fromTime, float fromValue, float toTime, float toValue);
    /// Level at both ends.
    static Curve EaseInOut(float fromTime, float fromValue, float toTime, float toValue);

    /// Cubic between two keys; before the first and after the last the value stays.
    float At(float time) const;
    /// In the order of their times.
    const std::vector<Key>& Keys() const { return keys; }
    friend bool operator==(const Curve&, const Curve&) = default;

private:
    std::vector<Key> keys;
};

/// In content: a list of keys, each [time, value, slope before, slope after], or [time, value] where it is level.
void ReadField(const Value& stored, Curve& field, FieldReader& reader);
Value WriteField(const Curve& field);

}  // namespace engine
