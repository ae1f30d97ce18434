#pragma once

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"

class IProfile;

namespace AFInAppEventType {
inline constexpr std::string_view VEHICLE_BOUGHT = "vehicle_bought",
                                  LEFT_BATTLE_MANUALLY = "left_battle_manually", BATTLE_END = "battle_end",
                                  REALTIME_DISCONNECT = "realtime_disconnect";
// Prefixes of an id
inline constexpr std::string_view BOUGHT_VEHICLE_ID = "bought_vehicle_id_",
                                  BOUGHT_CAMOUFLAGE_ID = "bought_camouflage_id_",
                                  BOUGHT_STICKER_ID = "bought_sticker_id_", LEVEL_UP = "level_up_";
}  // namespace AFInAppEventType

/// Translates event bus events into events of the install-attribution service.
class AppsFlyerDispatcher : public engine::Component {
    ENGINE_CLASS(AppsFlyerDispatcher)
public:
    /// Sends "level_up_5", but only for the ids that are milestones of that prefix.
    static void TrackRichEventWithID(std::string_view eventType, int id);

protected:
    void OnCreate() override;

private:
    void OnEvent(EventId id, EventInfo* info);

    IProfile* profile = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
