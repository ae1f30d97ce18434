#pragma once

#include <map>

#include "engine/content/Template.h"
#include "engine/scene/Task.h"
#include "game/app/Dispatcher.h"
#include "game/hud/minimap/MinimapTankIcon.h"

class Map;

/// The map from above with an icon for each vehicle in play. Its image is the sprite "minimap_SCENE", and covers the
/// position and scale of the scene's Map.
class Minimap : public engine::Component {
    ENGINE_CLASS(Minimap)
public:
    void UpdateMap();

    void ShowIcon(int playerId);
    void HideIcon(int playerId, bool removeItem);
    bool IsVisible(int playerId) const;
    /// The marker of who last hit the own vehicle.
    void ShowAttacker(int attackerId);
    void HideAttacker(int attackerId);

protected:
    void OnCreate() override;
    void OnStart() override;

private:
    MinimapTankIcon* Find(int playerId) const;

    void OnMainVehicleAppeared(EventId, EventInfo*);
    void OnVehicleAvailabilityChanged(EventId, EventInfo* info);
    void OnVehicleLeftTheGame(EventId, EventInfo* info);
    void OnVehicleTakesDamage(EventId, EventInfo* info);
    void OnBattleChatCommand(EventId, EventInfo* info);

    engine::TemplateOf<MinimapTankIcon> itemTemplate;

    Dispatcher::Subscriptions subscriptions;
    std::map<int, engine::Handle<MinimapTankIcon>> items;  // by player id
    Map* map = nullptr;
    int lastAttackerId = 0;
    bool mainVehAppeared = false;
};
