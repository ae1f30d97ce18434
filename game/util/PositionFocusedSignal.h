#pragma once

#include <functional>
#include <utility>

#include "engine/base/Math.h"

/// The point that the battle camera and turrets aim at has changed.
class PositionFocusedSignal {
public:
    PositionFocusedSignal(bool hasFocus, const void* sender,
                          std::function<engine::Vector3()> focusPositionGetter = {})
        : hasFocus(hasFocus), sender(sender), focusPositionGetter(std::move(focusPositionGetter)) {}

    bool HasFocus() const { return hasFocus; }
    /// The current point; forward when there is no focus.
    engine::Vector3 FocusPosition() const {
        return hasFocus && focusPositionGetter ? focusPositionGetter() : engine::Vector3::Forward();
    }
    bool CheckForSender(const void* object) const { return sender == object; }

private:
    bool hasFocus;
    const void* sender;
    std::function<engine::Vector3()> focusPositionGetter;
};
