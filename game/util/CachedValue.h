#pragma once

#include <cstdint>
#include <utility>

#include "engine/scene/World.h"

/// A value that is computed once per frame:
///     return speed.IsUpdated() ? speed.LastValue : speed.GetUpdatedValue(MeasureSpeed());
template <class T>
class CachedValueFrame {
public:
    T LastValue = {};

    bool IsUpdated() const { return lastFrameUpdated == engine::World::Current().FrameCount(); }
    const T& GetUpdatedValue(T value) {
        lastFrameUpdated = engine::World::Current().FrameCount();
        return LastValue = std::move(value);
    }

private:
    std::int64_t lastFrameUpdated = -1;
};

/// Detects changes of a value.
template <class T>
class CachedValue {
public:
    CachedValue() = default;
    CachedValue(T value) : lastValue(std::move(value)), isFirstSet(false) {}
    operator const T&() const { return lastValue; }

    /// Also true for the very first value.
    bool SetAndCheckValueUpdated(const T& value) {
        if (!std::exchange(isFirstSet, false) && lastValue == value) return false;
        lastValue = value;
        return true;
    }

private:
    T lastValue = {};
    bool isFirstSet = true;
};
