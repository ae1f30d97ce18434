#pragma once

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"

class IProfile;

/// The battle slots of the main menu. It removes its object until the player is through the hangar's tutorials.
class ConsumablesPanelMainMenu : public engine::Component {
    ENGINE_CLASS(ConsumablesPanelMainMenu)
protected:
    void OnCreate() override;

private:
    void UpdateElements(EventId, EventInfo*);

    IProfile* profile = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
