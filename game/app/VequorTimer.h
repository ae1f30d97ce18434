#pragma once

#include <cstdint>

#include "engine/base/Delegate.h"
#include "engine/scene/Component.h"

class IBattleController;
class IServerClock;

/// The heartbeat of the application: each second it sends TimerTick, with the seconds left in the battle, and runs what
/// was registered for a second of server time, also for one that passed during a pause. A handler that fails is logged,
/// and the others still run.
class VequorTimer : public engine::Component {
    ENGINE_CLASS(VequorTimer)
public:
    using Handler = engine::Delegate<void()>;

    /// Null until GameData has started.
    inline static engine::Handle<VequorTimer> Instance;

    /// Calls the handler once, when server time (seconds since 1970) reaches that value. Past times and duplicate
    /// registrations are rejected. With `timeToRingIsServerBuggedTime` the time counts from 1971.
    static void Subscribe(std::int64_t timeToRing, const Handler& handler,
                          bool timeToRingIsServerBuggedTime = false);
    static void Unsubscribe(std::int64_t timeToRing, const Handler& handler);
    /// Removes all registrations of the handler.
    static void Unsubscribe(const Handler& handler);
    static bool ShowLogs();

protected:
    void OnStart() override;
    void OnDestroy() override;

private:
    void Tick();

    const IServerClock* clock = nullptr;
    const IBattleController* battle = nullptr;
    bool showLogs = false;
};
