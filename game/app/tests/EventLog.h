/*
 * Subscribes to one event on construction and appends the payload of each such event, cast to
 * Info, to a vector.
 */
#pragma once

#include <vector>

#include "game/app/Dispatcher.h"

/// Collects the payloads of one event.
template <class Info>
class EventLog {
public:
    explicit EventLog(EventId id) { subscriptions.Add(id, {this, &EventLog::OnEvent}); }
    std::vector<Info> events;

private:
    void OnEvent(EventId, EventInfo* info) { events.push_back(info->As<Info>()); }
    Dispatcher::Subscriptions subscriptions;
};
