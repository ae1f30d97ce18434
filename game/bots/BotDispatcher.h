// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/base/OrderedMap.h"
#include "engine/scene/Component.h"
#include "game/bots/BotBehaviours.h"

class VehicleController;

/// Fills the room with bots.
class BotDispatcher : public engine::Component {
public:
    inline static engine::Handle<BotDispatcher> Instance;
    inline static engine::OrderedMap<BotBehaviours, int> botTypePriorities;

    static bool IsBotId(int playerId) { return playerId >= 900; }
    void RemoveBot(VehicleController&, bool) {}
};
