/*
 * Listens to the event bus and turns each subscribed event into analytics events through a few
 * shared formats. OnCreate subscribes, OnEvent picks the payload type and format by event id, and
 * the result goes to AnalyticsWrapper. Two things are remembered between events: the latest battle
 * lesson, needed when a battle is left, and the open event chains. The chains are static, so code
 * without access to the component can open one; finalizing it comes back here through
 * EventChainCompleted.
 */
#include "game/services/analytics/AnalyticsDispatcher.h"

#include "game/app/Events.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/IBattleController.h"
#include "game/ports/IEntity.h"
#include "game/ports/ISceneLauncher.h"
#include "game/server/IManager.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/services/analytics/BattleEndActions.h"
#include "game/util/Conversion.h"
#include "game/util/EnumExtensions.h"

using EnumExtensions::ToFriendlyString;

ENGINE_MEMBERS(AnalyticsDispatcher, engine::Component) {
    // The service pointers start as null and the handlers use them directly, so they have to be
    // filled before the first event arrives.
    members.Service(&AnalyticsDispatcher::profile);
    members.Service(&AnalyticsDispatcher::http);
    members.Service(&AnalyticsDispatcher::battle);
    members.Service(&AnalyticsDispatcher::sceneLauncher);
}

void AnalyticsDispatcher::OnCreate() {
    using enum EventId;
    // An id has to be in this list and in the switch of OnEvent: without the first it never gets
    // there, without the second it is ignored.
    for (const EventId id :
         {BattleLessonStarted, BattleLessonAccomplished, TutorialCompleted, PlayerFled, BattleEnd,
          TroubleDisconnect, RealtimeDisconnectWithCause, ProfileServerChoosed, RewardedVideoClicked,
          ConsumableUsed, ConsumableBought, VipConsumableClicked, VipAccountPurchased, DailyBonusTaken,
          FortuneWheelRolled, ConsumableKitBought, CamouflageBought, StickerBought})
        subscriptions.Add(id, {this, &AnalyticsDispatcher::OnEvent});
    EventChainCompleted.Add(this, &AnalyticsDispatcher::OnEventChainCompleted);
}

void AnalyticsDispatcher::OnDestroy() {
    // EventChainCompleted is static and outlives the component, so a handler left on it would be
    // called on a destroyed object.
    EventChainCompleted.Remove(this, &AnalyticsDispatcher::OnEventChainCompleted);
}

void AnalyticsDispatcher::OnEvent(EventId id, EventInfo* info) {
    // The payload is read only in the cases that call these, since its type depends on the id.
    // Events such as PlayerFled do not touch `info` at all.
    const auto number = [&] { return info->As<ItemEvent>().id; };
    const auto text = [&] { return info->As<TextEvent>().text; };
    switch (id) {
        case EventId::BattleLessonStarted:
            // Sends nothing by itself; LogBattleLeft needs the lesson later.
            lesson = static_cast<BattleLessons>(number());
            return;
        case EventId::BattleLessonAccomplished:
            return LogProgress(Category::BattleLessons, Action::Completed, Subject::BattleLesson,
                               ToFriendlyString(static_cast<BattleLessons>(number())));
        case EventId::TutorialCompleted:
            return LogProgress(Category::Tutorials, Action::Completed, Subject::Tutorial, number());
        case EventId::PlayerFled:
            return LogBattleLeft(Action::LeftBattleManually);
        case EventId::BattleEnd:
            return LogBattleLeft(BattleEndAction(number()));
        case EventId::TroubleDisconnect:
            // Goes straight to LogAction, so a lesson in progress gets no event of its own here,
            // unlike in the two cases above.
            return LogAction(Category::LeaveBattle, Action::LeftBattleDisconnected);
        case EventId::RealtimeDisconnectWithCause:
            return LogSubject(Category::RealtimeDisconnect, Subject::RealtimeDisconnectCause, text());
        case EventId::ProfileServerChoosed:
            // The region comes from the server connection, not from the event.
            return LogSubject(Category::ChooseServer, Subject::Region, http->Region());
        case EventId::RewardedVideoClicked:
            return LogProgress(Category::RewardedVideo, Action::Clicked, Subject::State, text());
        case EventId::ConsumableUsed: {
            const auto use = info->As<ConsumableUsedEvent>();
            // The event carries the id of the player who used the consumable; use by others in the
            // battle is not reported.
            if (use.playerId == battle->MyPlayerId()) LogConsumableUsed(use.consumableId);
            return;
        }
        case EventId::ConsumableBought:
            return LogSubject(Category::ConsumableBuying, Subject::ConsumableID, number());
        case EventId::VipConsumableClicked:
            // Reports the click only. The chain that a later purchase completes is opened
            // separately, by StartEventChain.
            return LogSubject(Category::VIPConsumableClicked, Subject::ConsumableID, number());
        case EventId::VipAccountPurchased:
            // The purchase is reported in any case; a second event follows only if a chain is
            // open.
            LogAction(Category::VIPAccountBuying, Action::Bought);
            return TryFinalizeEventChain(Category::VIPAccountBoughtAfterVIPConsumableClicked);
        case EventId::DailyBonusTaken:
            return LogProgress(Category::DailyBonus, Action::Taken, Subject::Day, number());
        case EventId::FortuneWheelRolled:
            return LogProgress(Category::FortuneWheel, Action::Rolled, Subject::Reward,
                               static_cast<Entities::EntityTypes>(number()));
        case EventId::ConsumableKitBought:
            return LogSubject(Category::ConsumableKitBuying, Subject::KitID, number());
        case EventId::CamouflageBought:
            return LogBodykitBought(Category::CamouflageBuying, Subject::CamouflageID, number());
        case EventId::StickerBought:
            return LogBodykitBought(Category::StickerBuying, Subject::StickerID, number());
        default:
            return;
    }
}

// --- Event formats

void AnalyticsDispatcher::LogProgress(Category category, Action action, Subject subject, SubjectId id) const {
    // The third daily bonus at level 12 gives the category "Daily Bonus ", the action "Taken ",
    // the label "Day 3" and the value 12.
    AnalyticsWrapper::LogEvent(AnalyticsEventParameters()
                                   .SetCategory(category)
                                   .SetAction(action)
                                   .SetLabel(subject, id)
                                   .SetValue(profile->Level()));
}

void AnalyticsDispatcher::LogAction(Category category, Action action) const {
    // The level takes the label here, as in "Player Level 12", and the event's value stays 0.
    AnalyticsWrapper::LogEvent(AnalyticsEventParameters().SetCategory(category).SetAction(action).SetLabel(
        Subject::PlayerLevel, profile->Level()));
}

void AnalyticsDispatcher::LogSubject(Category category, Subject subject, SubjectId id) const {
    AnalyticsWrapper::LogEvent(AnalyticsEventParameters()
                                   .SetCategory(category)
                                   .SetAction(subject, id)
                                   .SetLabel(Subject::PlayerLevel, profile->Level()));
}

void AnalyticsDispatcher::LogBattleLeft(Action action) const {
    LogAction(Category::LeaveBattle, action);
    // `lesson` is not cleared when a battle ends, so the tutorial check keeps an old lesson out of
    // the reports on ordinary battles.
    if (profile->IsBattleTutorial() && lesson)
        LogProgress(Category::BattleLessons, action, Subject::BattleLesson, ToFriendlyString(*lesson));
}

void AnalyticsDispatcher::LogConsumableUsed(int consumableId) const {
    AnalyticsEventParameters event;
    event.SetCategory(Category::ConsumableUsage)
        .SetAction(Subject::ConsumableID, consumableId)
        .SetValue(profile->Level());
    // One use sends two events. SetLabel replaces only the label, so the second keeps the
    // category, action and value set above.
    AnalyticsWrapper::LogEvent(event.SetLabel(Subject::GameMode, GameData::Mode()));
    // LoadingScene stands for the map when no current one is known.
    const MapId map = sceneLauncher->CurrentMap().value_or(MapId::LoadingScene);
    AnalyticsWrapper::LogEvent(event.SetLabel(Subject::MapName, map));
}

void AnalyticsDispatcher::LogBodykitBought(Category category, Subject subject, int id) const {
    AnalyticsEventParameters event;
    event.SetCategory(category).SetAction(Action::Bought, subject, id);
    // Two events again, alike but for the label: first the vehicle, then the player's level.
    AnalyticsWrapper::LogEvent(event.SetLabel(Subject::VehicleID, profile->InstalledVehicle()));
    AnalyticsWrapper::LogEvent(event.SetLabel(Subject::PlayerLevel, profile->Level()));
}

// --- Chains

void AnalyticsDispatcher::StartEventChain(Category key, std::vector<engine::Value> args) {
    // The key is stored in the chain as well, because handlers receive only the chain and tell it
    // apart by that.
    events.try_emplace(key, EventChain{key, std::move(args)});
}

void AnalyticsDispatcher::TryFinalizeEventChain(Category key) {
    // Taken out of the map before the handlers run, so one of them may open the same chain again.
    // `open` keeps the chain alive until they are done.
    if (const auto open = events.extract(key)) EventChainCompleted(open.mapped());
}

void AnalyticsDispatcher::OnEventChainCompleted(const EventChain& chain) {
    // Chains with other keys pass without a report. This one has to be opened with the
    // consumable's id as its first argument, as at() throws on an empty list.
    if (chain.key == Category::VIPAccountBoughtAfterVIPConsumableClicked)
        LogSubject(chain.key, Subject::ConsumableID, ToText(chain.args.at(0)));
}
