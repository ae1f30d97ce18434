#pragma once

#include "game/app/Dispatcher.h"

/// The warning about a slow connection.
class HighPingInformer : public engine::Component {
    ENGINE_CLASS(HighPingInformer)
protected:
    void OnCreate() override;

private:
    void OnHighPingAlarm(EventId, EventInfo* info);
    void OnBattleEnd(EventId, EventInfo*);

    Dispatcher::Subscriptions subscriptions;
};
