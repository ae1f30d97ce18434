/*
 * Evaluates curves through sorted keys and converts them to and from stored lists. The constructor
 * sorts, and At relies on that order for its binary search, so keys must enter a curve through the
 * constructor.
 */
#include "engine/base/Curve.h"

#include <algorithm>

namespace engine {

Curve::Curve(std::vector<Key> keys) : keys(std::move(keys)) {
    std::ranges::stable_sort(this->keys, {}, &Key::time);
}

Curve Curve::Linear(float fromTime, float fromValue, float toTime, float toValue) {
    // Equal times would divide by zero; the slope is then 0 and the curve jumps between the
    // values.
    const float slope = fromTime == toTime ? 0 : (toValue - fromValue) / (toTime - fromTime);
    return Curve({{fromTime, fromValue, slope, slope}, {toTime, toValue, slope, slope}});
}
Curve Curve::EaseInOut(float fromTime, float fromValue, float toTime, float toValue) {
    return Curve({{fromTime, fromValue}, {toTime, toValue}});
}

float Curve::At(float time) const {
    if (keys.empty()) return 0;
    const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
    if (next == keys.begin()) return keys.front().value;
    if (next == keys.end()) return keys.back().value;
    // Here a.time <= time < b.time, so length is above 0 even when other keys share a time; the
    // last of those applies from that time on.
    const Key &a = next[-1], &b = next[0];
    const float length = b.time - a.time;
    const float t = (time - a.time) / length, t2 = t * t, t3 = t2 * t;
    // Slopes are per unit of time while t runs from 0 to 1, hence the factor length. With flat
    // slopes from 0 to 10, t = 0.25 gives 0.15625 * 10 = 1.5625.
    return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * length * a.slopeOut +
           (3 * t2 - 2 * t3) * b.value + (t3 - t2) * length * b.slopeIn;
}

void ReadField(const Value& stored, Curve& field, FieldReader&) {
    if (!stored.IsList()) ThrowWrongField(stored, "a list of keys");
    std::vector<Curve::Key> keys;
    for (const Value& key : stored.Items()) {
        const bool isLevel = key.Size() == 2;
        if (!key.IsList() || (!isLevel && key.Size() != 4) ||
            !std::ranges::all_of(key.Items(), [](const Value& part) { return part.IsNumber(); }))
            ThrowWrongField(key, "[time, value] or [time, value, slope before, slope after]");
        keys.push_back({key[0].ToFloat(), key[1].ToFloat(), key[2].ToFloat(), key[3].ToFloat()});
    }
    // Assigned last, so a wrong key leaves the old curve in place.
    field = Curve(std::move(keys));
}
Value WriteField(const Curve& field) {
    Value list = Value::List();
    for (const Curve::Key& key : field.Keys())
        list.Add(Value::List({key.time, key.value, key.slopeIn, key.slopeOut}));
    return list;
}

}  // namespace engine
