#pragma once

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"

class IProfile;

/// The main menu's button: hidden until the level from which the server shows scores.
class LeaderboardButton : public engine::Component {
    ENGINE_CLASS(LeaderboardButton)
protected:
    void OnCreate() override;

private:
    void UpdateVisibility(EventId = EventId::Manual, EventInfo* = nullptr);

    IProfile* profile = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
