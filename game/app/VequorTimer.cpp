#include "game/app/VequorTimer.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

#include "engine/base/Log.h"
#include "game/app/Clock.h"
#include "game/app/Dispatcher.h"
#include "game/app/Events.h"
#include "game/model/IServerClock.h"
#include "game/ports/IBattleController.h"

using engine::LogWarning;

ENGINE_MEMBERS(VequorTimer, engine::Component) {
    members.Service(&VequorTimer::clock);
    members.OptionalService(&VequorTimer::battle);
    members.Field("showLogs", &VequorTimer::showLogs);
}

namespace {

using Handlers = std::vector<VequorTimer::Handler>;

// Keyed by the second in which they are due. They survive scene changes, like the timer.
std::map<std::int64_t, Handlers> handlersByTime;
std::int64_t lastTime = -1;  // of the latest tick

std::string DateText(std::int64_t time) {
    return Clock::UnixTimeStampToDateTime(static_cast<double>(time)).ToText();
}

// The handlers being called now: no longer in the map, but Unsubscribe must still reach them.
Handlers ringing;
std::int64_t ringingTime = -1;

void Remove(std::int64_t time, Handlers& handlers, const VequorTimer::Handler& handler) {
    const auto known = std::find(handlers.begin(), handlers.end(), handler);
    if (known == handlers.end()) return;
    *known = {};
    if (VequorTimer::ShowLogs()) engine::LogInfo("Timer Unsubscribe on time {0}", DateText(time));
}

void ClearEmpty() {
    for (auto entry = handlersByTime.begin(); entry != handlersByTime.end();) {
        std::erase_if(entry->second, [](const VequorTimer::Handler& handler) { return !handler; });
        entry = entry->second.empty() ? handlersByTime.erase(entry) : std::next(entry);
    }
}

/// The second that has been reached. The clock may have been put back since the latest tick.
std::int64_t SecondReached(const IServerClock* clock) {
    return clock ? std::min(lastTime, static_cast<std::int64_t>(std::ceil(clock->Now()))) : lastTime;
}

/// Removes the entry first, so that a failing handler is not run again.
void Run(std::int64_t time) {
    auto due = handlersByTime.extract(time);
    if (!due) return;
    ringing = std::move(due.mapped());
    ringingTime = time;
    for (const VequorTimer::Handler& next : ringing) {
        try {
            const VequorTimer::Handler handler = next;  // the call may unsubscribe it
            handler();
        } catch (...) {
            engine::LogCurrentException("a timer handler");
        }
    }
    ringing.clear();
    ringingTime = -1;
    if (VequorTimer::ShowLogs()) engine::LogError("Timer Unsubscribe on time {0}", DateText(time));
}

}  // namespace

bool VequorTimer::ShowLogs() {
    return Instance && Instance->showLogs;
}

void VequorTimer::Subscribe(std::int64_t timeToRing, const Handler& handler,
                            bool timeToRingIsServerBuggedTime) {
    if (timeToRingIsServerBuggedTime) timeToRing += Clock::YEAR_SECONDS;
    if (timeToRing <= SecondReached(Instance ? Instance->clock : nullptr)) {
        engine::LogError("Can't Subscribe on passed time {0}!", timeToRing);
        return;
    }
    Handlers& handlers = handlersByTime[timeToRing];
    if (std::find(handlers.begin(), handlers.end(), handler) != handlers.end()) {
        LogWarning("Ignore second subscribe to Timer!");
        return;
    }
    if (ShowLogs()) engine::LogInfo("Timer Subscribe on time {0}", DateText(timeToRing));
    handlers.push_back(handler);
}

void VequorTimer::Unsubscribe(std::int64_t timeToRing, const Handler& handler) {
    if (timeToRing == ringingTime) Remove(ringingTime, ringing, handler);
    const auto found = handlersByTime.find(timeToRing);
    if (found != handlersByTime.end()) Remove(found->first, found->second, handler);
    ClearEmpty();
}

void VequorTimer::Unsubscribe(const Handler& handler) {
    Remove(ringingTime, ringing, handler);
    for (auto& [time, handlers] : handlersByTime)
        Remove(time, handlers, handler);
    ClearEmpty();
}

void VequorTimer::OnStart() {
    Instance = this;
    CallEvery({this, &VequorTimer::Tick}, 0, 1);
}

void VequorTimer::OnDestroy() {
    handlersByTime.clear();
    lastTime = -1;
}

void VequorTimer::Tick() {
    const bool isInBattle = battle && IBattleController::PlayerInBattle;
    Dispatcher::Send(EventId::TimerTick,
                     AmountEvent{isInBattle ? static_cast<int>(battle->TimeRemaining()) : 0});

    lastTime = static_cast<std::int64_t>(std::ceil(clock->Now()));
    if (handlersByTime.empty()) return;
    if (showLogs) LogWarning("OnHangarTimerTick = {0}", DateText(lastTime));

    // Seconds that passed without a tick come first. A handler may register later seconds and remove any.
    std::vector<std::int64_t> due;
    for (auto entry = handlersByTime.begin(); entry != handlersByTime.end() && entry->first <= lastTime;
         ++entry)
        due.push_back(entry->first);
    if (showLogs && !due.empty() && due.front() < lastTime) engine::LogInfo("Invoking missed delegates");
    for (const std::int64_t time : due)
        Run(time);
}
