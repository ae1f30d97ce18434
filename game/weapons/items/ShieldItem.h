#pragma once

#include "engine/content/Template.h"
#include "game/app/Dispatcher.h"
#include "game/battle/BattleItem.h"

namespace engine {
class Renderer;
}

/// Stays on its owner's body for the consumable's duration, or until he is killed. It is only the looks: the
/// consumable's effects protect.
class ShieldItem : public BattleItem {
    ENGINE_CLASS(ShieldItem)
public:
    void OnRealtimeInstantiate(const engine::MessageInfo& info) override;

protected:
    /// Once it is on the body.
    virtual void GenerateShield() {}

private:
    engine::Routine SetUpWhenVehiclesAreKnown();
    void Disappearing();
    void OnVehicleKilled(EventId, EventInfo* info);
    void OnVehicleLeftGame(EventId, EventInfo* info);
    /// A bot's shield has disappeared while the room had no master to destroy it.
    void OnIamMaster(EventId, EventInfo*);

    Dispatcher::Subscriptions subscriptions;
};

/// Armour plates on a tank's sides.
class ShieldItemVL : public ShieldItem {
    ENGINE_CLASS(ShieldItemVL)
protected:
    void GenerateShield() override;

private:
    engine::Renderer* CreatePart(engine::Vector3 localPosition, float scale, bool isMirrored);

    std::shared_ptr<engine::Template> shieldPartTemplate;  // the left plate
    bool left = true, right = true;
};
