/*
 * Takes one off the count each second in Step(), which writes the rest on the label or, at 0,
 * stops and raises OnStop.
 */
#include "game/hud/score/Counter.h"

#include "engine/interface/Label.h"

ENGINE_MEMBERS(Counter, engine::Component) {}

void Counter::OnCreate() {
    label = GetObject().Get<engine::Label>();
    GetObject().SetActive(false);
}

void Counter::StartTimer(int count, bool showCounter) {
    GetObject().CreateNow();  // else its first activation would hide it again
    StopTimer();
    countAtStart = count;
    // One too many, as the direct Step() below takes it off at once: a count of 5 writes 5 now and
    // ends 5 seconds later.
    currentCount = count + 1;
    isActive = true;
    GetObject().SetActive(showCounter);
    CallEvery({this, &Counter::Step}, 1, 1);
    Step();
}

void Counter::StopTimer() {
    CancelAllCalls();
    isActive = false;
}

void Counter::MoveToEnd() {
    if (!isActive) return;
    currentCount = 0;
    Step();
}

void Counter::Step() {
    if (--currentCount > 0) {
        label->SetText(std::to_string(currentCount));
        return;
    }
    label->SetText("");
    // Before OnStop, so that a listener can start a new count.
    StopTimer();
    OnStop();
}
