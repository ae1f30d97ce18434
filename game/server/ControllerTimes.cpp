/*
 * Splits the time of a battle among the input kinds: Start clears the counts, Activate moves the
 * clock from one kind to the next, and Stop turns the sums into fractions.
 */
#include "game/server/ControllerTimes.h"

using engine::ControllerKind;

void ControllerTimes::Start(double now, ControllerKind active) {
    *this = {};
    startTime = now;
    Activate(now, active);
}

void ControllerTimes::Activate(double now, ControllerKind kind) {
    if (isMouseActive && kind == ControllerKind::Custom) return;
    for (std::size_t i = 0; i < kKinds.size(); ++i) {
        ControllerTime& time = times[i];
        if (time.isActive) time.activeTime += now - time.lastActivationTime;
        time.isActive = kKinds[i] == kind;
        if (time.isActive) time.lastActivationTime = now;
    }
    isMouseActive = kind == ControllerKind::Mouse;
}

engine::Value ControllerTimes::Stop(double now, ControllerKind active) {
    Activate(now, active);
    engine::Value fractions = engine::Value::Table();
    for (std::size_t i = 0; i < kKinds.size(); ++i) {
        // Also keeps out a division by zero, as nothing has accumulated when now equals startTime.
        // For example, 30 of 120 seconds give 0.25.
        if (times[i].activeTime > 1e-6)
            fractions.Set(NameOf(kKinds[i]), static_cast<float>(times[i].activeTime / (now - startTime)));
    }
    return fractions;
}
