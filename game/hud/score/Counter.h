#pragma once

#include "engine/base/Delegate.h"
#include "game/hud/Widgets.h"

/// Counts seconds down on the label of its object. It goes on while the object is inactive.
class Counter : public engine::Component {
    ENGINE_CLASS(Counter)
public:
    /// Raised when the count reaches 0.
    engine::Event<> OnStop;

    bool IsActive() const { return isActive; }
    int CountAtStart() const { return countAtStart; }
    int CurrentCount() const { return currentCount; }

    /// Shows `count`, `count` - 1, ... 1, in place of a running count.
    void StartTimer(int count, bool showCounter);
    /// Without OnStop; the label keeps its text.
    void StopTimer();
    /// Ends a running count at once, with OnStop.
    void MoveToEnd();

protected:
    void OnCreate() override;

private:
    void Step();

    engine::Handle<engine::Label> label;
    bool isActive = false;
    int countAtStart = 0, currentCount = 0;
};
