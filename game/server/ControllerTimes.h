#pragma once

#include <array>

#include "engine/base/Value.h"
#include "engine/input/InputSettings.h"

/// For how long each kind of input was in use during a battle. Times are seconds of real time.
class ControllerTimes {
public:
    void Start(double now, engine::ControllerKind active);
    /// Touch controls don't count while the mouse is in use, because it operates them.
    void Activate(double now, engine::ControllerKind kind);
    /// The fraction of the time per kind of controller, without those that weren't used.
    engine::Value Stop(double now, engine::ControllerKind active);

private:
    static constexpr std::array kKinds = {engine::ControllerKind::Keyboard, engine::ControllerKind::Mouse,
                                          engine::ControllerKind::Joystick, engine::ControllerKind::Custom};
    struct ControllerTime {
        bool isActive = false;
        double activeTime = 0, lastActivationTime = 0;
    };

    double startTime = 0;
    bool isMouseActive = false;
    std::array<ControllerTime, kKinds.size()> times;  // in the order of the kinds
};
