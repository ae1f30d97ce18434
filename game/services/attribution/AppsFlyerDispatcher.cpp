/*
 * Listens to the event bus for progress, purchases and battle endings and passes them to
 * VequorAppsFlyerImpl under the attribution service's event names. OnCreate subscribes to a fixed
 * list of ids, and OnEvent decides by id how to read the payload and what to send. A new event
 * therefore needs both an entry in that list and a case in the switch.
 */
#include "game/services/attribution/AppsFlyerDispatcher.h"

#include "game/app/Events.h"
#include "game/model/IProfile.h"
#include "game/model/records/BattleLessons.h"
#include "game/services/analytics/BattleEndActions.h"
#include "game/services/attribution/VequorAppsFlyerImpl.h"
#include "game/util/EnumExtensions.h"

using namespace AFInAppEventType;
using engine::Value;

ENGINE_MEMBERS(AppsFlyerDispatcher, engine::Component) {
    members.Service(&AppsFlyerDispatcher::profile);
}

namespace {

// Both ends of the range are included: {LEVEL_UP, 2, 10} covers levels 2 to 10, and
// {BOUGHT_VEHICLE_ID, 2, 2} only vehicle 2.
struct Milestones {
    std::string_view prefix;
    int firstId, lastId;
};
constexpr Milestones kMilestones[] = {
    {BOUGHT_VEHICLE_ID, 2, 2}, {BOUGHT_CAMOUFLAGE_ID, 1, 1}, {BOUGHT_STICKER_ID, 1, 1}, {LEVEL_UP, 2, 10}};

// The service's own standard events
constexpr std::string_view kTutorialCompletion = "af_tutorial_completion",
                           kLevelAchieved = "af_level_achieved";

void Track(std::string_view name, const char* parameter, engine::FormatArg value) {
    // The value is formatted to text because TrackRichEvent expects a table of strings.
    VequorAppsFlyerImpl::TrackRichEvent(name, Value::Table({{parameter, engine::Format("{0}", value)}}));
}

}  // namespace

void AppsFlyerDispatcher::OnCreate() {
    using enum EventId;
    for (const EventId id :
         {TutorialCompleted, BattleLessonAccomplished, PlayerLevelChanged, VehicleBought, PlayerFled,
          BattleEnd, TroubleDisconnect, RealtimeDisconnectWithCause, CamouflageBought, StickerBought})
        subscriptions.Add(id, {this, &AppsFlyerDispatcher::OnEvent});
}

void AppsFlyerDispatcher::OnEvent(EventId id, EventInfo* info) {
    // Read only when a case calls it, since not every event carries an ItemEvent:
    // RealtimeDisconnectWithCause has a TextEvent.
    const auto number = [&] { return info->As<ItemEvent>().id; };
    switch (id) {
        case EventId::TutorialCompleted:
            return Track(kTutorialCompletion, "af_content_id", number());
        // Lessons share the tutorial's event name and are told apart by content id, which is the
        // lesson's name here and a number there.
        case EventId::BattleLessonAccomplished:
            return Track(kTutorialCompletion, "af_content_id",
                         EnumExtensions::ToFriendlyString(static_cast<BattleLessons>(number())));
        // The level comes from the profile, not from the payload. Level 5 sends the standard event
        // and "level_up_5"; level 11 sends only the standard event.
        case EventId::PlayerLevelChanged:
            VequorAppsFlyerImpl::TrackRichEvent(
                kLevelAchieved, Value::Table({{"af_level", std::to_string(profile->Level())},
                                              {"af_score", std::to_string(profile->Experience())}}));
            return TrackRichEventWithID(LEVEL_UP, profile->Level());
        case EventId::VehicleBought:
            Track(VEHICLE_BOUGHT, "vehicle_id", number());
            return TrackRichEventWithID(BOUGHT_VEHICLE_ID, number());
        case EventId::PlayerFled:
            return VequorAppsFlyerImpl::TrackRichEvent(LEFT_BATTLE_MANUALLY);
        case EventId::BattleEnd:
            return Track(BATTLE_END, "cause", BattleEndAction(number()));
        // Reported as another cause of the same battle end event, with a fixed action because no
        // cause number is read here.
        case EventId::TroubleDisconnect:
            return Track(BATTLE_END, "cause", AnalyticsEnums::Action::LeftBattleDisconnected);
        case EventId::RealtimeDisconnectWithCause:
            return Track(REALTIME_DISCONNECT, "cause", info->As<TextEvent>().text);
        case EventId::CamouflageBought:
            return TrackRichEventWithID(BOUGHT_CAMOUFLAGE_ID, number());
        case EventId::StickerBought:
            return TrackRichEventWithID(BOUGHT_STICKER_ID, number());
        default:
            return;
    }
}

void AppsFlyerDispatcher::TrackRichEventWithID(std::string_view eventType, int id) {
    // An id outside its prefix's range is dropped silently: camouflage 1 sends
    // "bought_camouflage_id_1", camouflage 2 sends nothing.
    for (const auto& [prefix, firstId, lastId] : kMilestones) {
        if (prefix == eventType && id >= firstId && id <= lastId)
            VequorAppsFlyerImpl::TrackRichEvent(engine::Format("{0}{1}", eventType, id));
    }
}
