/*
 * Does the room's master duties in answer to events: assigns teams to newcomers, closes the room
 * when it grows old and publishes the team sizes. Requests and recounts are ignored on clients
 * that aren't the master, while prolonging a battle is announced by the client itself. The results
 * go into room and player properties, so a client that becomes master later can carry on from
 * them.
 */
#include "game/battle/matchmaking/RoomMaster.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/rooms/RoomClient.h"
#include "game/battle/BattleEvents.h"
#include "game/battle/connection/BattleConnectManager.h"
#include "game/battle/matchmaking/MatchMaker.h"
#include "game/battle/network/RealtimePropertyKey.h"
#include "game/battle/network/SpawnEvents.h"
#include "game/model/GameData.h"
#include "game/vehicle/TankData.h"

using namespace engine;
using Matchmaking::RoomCountryInfo;
namespace RoomKey = Vequor::Constants::RealtimePropertyKey;

namespace {

constexpr const char* kCallsForHelpUntil = "help";  // a player's property: a time on the room service's clock

}  // namespace

RoomMaster::RoomMaster(Component& host, IMatchMaker& matchMaker) : host(host), matchMaker(matchMaker) {
    subscriptions.Add(EventId::FirstRequestToMaster, {this, &RoomMaster::OnFirstRequestToMaster});
    subscriptions.Add(EventId::NowImMaster, {this, &RoomMaster::OnImMaster}, Dispatcher::RAISED_PRIORITY);
    subscriptions.Add(EventId::GameProlonged, {this, &RoomMaster::OnGameProlonged});
    subscriptions.Add(EventId::VehicleJoinedBattle, {this, &RoomMaster::RecalcCountryMembers});
    subscriptions.Add(EventId::VehicleLeftTheGame, {this, &RoomMaster::RecalcCountryMembers});
}

void RoomMaster::OnFirstRequestToMaster(EventId, EventInfo* info) {
    if (!BattleConnectManager::IsMasterClient()) return;
    const auto record = info->As<EventInfo_U>().Item(0).AsObject<TankData>();
    // The record comes from another client. Its playerId is also the address of the reply, so a
    // mismatch would give a team to somebody who hasn't asked.
    if (record->playerId != Dispatcher::Sender() || !IsRecordOfItsPlayer(*record)) {
        LogWarning("The team request of player {0} is dropped: it names somebody else", Dispatcher::Sender());
        return;
    }
    const int team = matchMaker.GetTeamForNewPlayer(*record);
    // The team is stored before the reply goes out, so that CountTeamMembers counts the player
    // while he is on his way. A negative team isn't stored but is still sent, which tells him that
    // there is no place.
    if (team >= 0 && GameData::IsTeamMode())
        RoomClient::Current().SetRoomProperties(
            Value::Table({{RoomKey::TEAM_OF_PLAYER + std::to_string(record->profileId), team}}));
    Dispatcher::Send(EventId::TakeYourTeamId, TeamEvent{team}, Dispatcher::ToSpecific, record->playerId);
}

void RoomMaster::OnImMaster(EventId, EventInfo* info) {
    RoomClient& client = RoomClient::Current();
    // Once set, the flag stays set, even if a later event carries false.
    isRoomCreator |= info->As<SwitchEvent>().isOn;
    // Normally the creator stamps the room; if he left before that, it would otherwise never close.
    if (client.CurrentRoom()->properties[RoomKey::CREATION_TIME].GetKind() != Value::Kind::Double)
        client.SetRoomProperties(Value::Table({{RoomKey::CREATION_TIME, client.NetworkTime()}}));
    // Stopping the earlier watch keeps two loops from running when this client becomes master
    // again.
    ageWatch.Stop();
    ageWatch = host.StartRoutine(CheckIfRoomIsOld());
}

/// An old room is closed to newcomers, but whoever prolongs his battle calls them for help.
Routine RoomMaster::CheckIfRoomIsOld() {
    // Clients' estimates of the clock differ a little, so a new room can seem to lie just ahead.
    constexpr double kClockTolerance = 5;
    RoomClient& client = RoomClient::Current();
    // The loop ends by itself when the client loses the role or leaves, and OnImMaster starts a
    // new one. The room is fetched anew on each pass because it may change during the wait.
    while (BattleConnectManager::IsMasterClient() && client.IsInRoom()) {
        const Room& room = *client.CurrentRoom();
        const double now = client.NetworkTime(),
                     age = now - room.properties[RoomKey::CREATION_TIME].ToDouble();
        // The lifetime is in minutes: if it is 10, ages from -5 to 600 seconds count as new, and
        // 601 doesn't.
        const bool isNew = age >= -kClockTolerance && age <= GameData::BattleRoomLifetime * 60;
        const bool takesNewcomers =
            isNew || std::ranges::any_of(room.players, [now](const RoomPlayerRef& player) {
                return player->properties[kCallsForHelpUntil].ToDouble() > now;
            });
        // Requests are sent only on a change, not every second. Visibility alone is compared, so a
        // fresh room, visible but still closed, isn't opened here.
        if (room.IsVisible() != takesNewcomers) {
            client.SetRoomVisible(takesNewcomers);
            client.SetRoomOpen(takesNewcomers);
        }
        co_await Seconds(1);
    }
}

void RoomMaster::OnGameProlonged(EventId, EventInfo*) {
    RoomClient& client = RoomClient::Current();
    // The new time replaces the old one, so prolonging twice counts from the second call and
    // doesn't add up.
    client.SetPlayerProperties(
        Value::Table({{kCallsForHelpUntil, client.NetworkTime() + GameData::ProlongTimeAddition}}));
}

void RoomMaster::RecalcCountryMembers(EventId, EventInfo*) {
    RoomClient& client = RoomClient::Current();
    if (!BattleConnectManager::IsMasterClient() || !client.IsInRoom()) return;
    auto teams = RoomCountryInfo::ReadTeams(client.CurrentRoom()->properties);
    if (!teams) return;
    // Recounting everything, bots included, keeps the numbers from drifting as adding and
    // subtracting per event could. The records read above keep their country names; only the sizes
    // change.
    const std::array<int, 2> members = MatchMaker::CountTeamMembers();
    for (std::size_t team = 0; team < members.size(); ++team)
        (*teams)[team].players = members[team];
    client.SetRoomProperties(Value::Table({{RoomKey::COUNTRY_INFO, RoomCountryInfo::ToValue(*teams)}}));
}
