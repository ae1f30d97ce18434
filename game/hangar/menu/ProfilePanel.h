#pragma once

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"

class IProfile;
class SimpleProgressBar;
namespace engine {
class Label;
}

/// Shows the player's name, level, money and fuel. Every widget is optional.
class ProfilePanel : public engine::Component {
    ENGINE_CLASS(ProfilePanel)
protected:
    void OnCreate() override;
    void OnStart() override { Show(); }

private:
    void OnProfileChanged(EventId, EventInfo*) { Show(); }
    void Show();
    /// Until the next unit of fuel; empty with a full tank.
    std::string RefuellingTime() const;

    engine::Handle<engine::Label> playerName, level, silver, gold, fuel, fuelTime;
    engine::Handle<SimpleProgressBar> levelProgress;
    IProfile* profile = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
