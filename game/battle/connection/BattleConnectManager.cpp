/*
 * Follows a battle's link to the room service through one state value, which room callbacks, bus
 * handlers and two routines read and change. OnDisconnected ignores a disconnection, gives up,
 * goes to the hangar or sets ReconnectNeeded, which the Reconnect routine turns into a new
 * attempt. Since the state tells an intended disconnection from a lost line, ToHangar,
 * ReturnToLobby and ForcedDisconnecting set it before they disconnect. On the master client, the
 * places of dropped players are read from the room's properties, changed and written back whole,
 * so the next master finds them there.
 */
#include "game/battle/connection/BattleConnectManager.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/input/Devices.h"
#include "engine/rooms/RoomClient.h"
#include "engine/scene/World.h"
#include "game/app/Events.h"
#include "game/battle/BattleController.h"
#include "game/battle/network/RealtimePropertyKey.h"
#include "game/battle/score/BattleStatisticsManager.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/server/BattleServer.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/ISplashScreen.h"
#include "game/ui/windows/MessageBox.h"
#include "game/vehicle/TankData.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;
namespace RoomKey = Vequor::Constants::RealtimePropertyKey;

ENGINE_MEMBERS(Disconnect::BattleConnectManager, engine::Component) {
    members.Service(&BattleConnectManager::profile);
    members.Service(&BattleConnectManager::battleServer);
    members.Service(&BattleConnectManager::splashScreen);
    members.Service(&BattleConnectManager::messageBox);
    members.Service(&BattleConnectManager::http);
    members.Service(&BattleConnectManager::battleController);
}

namespace Disconnect {
namespace {

RoomClient& Client() {
    return RoomClient::Current();
}

int CountPlayers() {
    const Room* room = Client().CurrentRoom();
    return room ? static_cast<int>(room->players.size()) : 0;
}

/// Whoever is in the room again keeps his place until his vehicle has appeared.
int CountAbsent(const std::vector<PlayerDisconnectInfo>& places) {
    const std::vector<RoomPlayerRef>& players = Client().CurrentRoom()->players;
    return static_cast<int>(std::ranges::count_if(places, [&](const PlayerDisconnectInfo& place) {
        return std::ranges::count(players, std::to_string(place.InnerId), &RoomPlayer::userId) == 0;
    }));
}

/// The room service makes the player with the lowest number master, but first one with a vehicle. 0 when this client is
/// alone.
int GetNextMasterId() {
    // With this client as 1, player 2 without a vehicle and player 4 with one, the result is 4; if
    // neither had a vehicle it would be 2. The list must be in ascending order of numbers for
    // this.
    int first = 0;
    for (const RoomPlayerRef& player : Client().CurrentRoom()->players) {
        if (player->isLocal) continue;
        if (BattleController::vehicles->ContainsVehicle(player->number)) return player->number;
        if (first == 0) first = player->number;
    }
    return first;
}

/// What the player reads when coming back would be in vain; empty for other causes.
std::string_view FinalMessage(DisconnectCause cause) {
    switch (cause) {
        case DisconnectCause::ServerEnded:
            return "HostHasLeft";
        case DisconnectCause::OtherVersion:
            return "OtherGameVersion";
        default:
            return {};
    }
}

/// Only these two keys: sending the whole table would put back stale values of bots and pick-ups.
void PublishReservedPlaces(const std::vector<PlayerDisconnectInfo>& places) {
    // The array is replaced as a whole, so the caller must pass all places that are to remain.
    // Each entry is a copy in an object of its own. Array and count go out in one call, so that
    // they agree.
    Value list = places.empty() ? Value() : Value::List();
    for (const PlayerDisconnectInfo& place : places)
        list.Add(std::make_shared<PlayerDisconnectInfo>(place));
    Client().SetRoomProperties(
        Value::Table({{RoomKey::RESERVED_PLACES_ARRAY, list},
                      {RoomKey::RESERVED_PLACES_COUNT, static_cast<int>(places.size())}}));
}

void HideReconnectMessage() {
    MessageBox::Hide(IMessageBox::Type::Question);  // first: the other message follows it
    MessageBox::HideHardMessage();
}

}  // namespace

bool BattleConnectManager::IsMasterClient() {
    return RoomClient::Exists() && Client().IsMaster() && Client().IsConnectedAndReady();
}

bool BattleConnectManager::IsEnabled() {
    return GameData::isReconnectEnabled && !Client().IsOffline();
}

void BattleConnectManager::OnCreate() {
    Instance = this;
    Client().AddListener(*this);
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &BattleConnectManager::OnMainVehicleAppeared});
    subscriptions.Add(EventId::NowImMaster, {this, &BattleConnectManager::OnImMaster});
    subscriptions.Add(EventId::VehicleJoinedBattle, {this, &BattleConnectManager::OnVehicleConnected});
    subscriptions.Add(EventId::NormalDisconnectNotice, {this, &BattleConnectManager::OnDisconnectRequest});
    subscriptions.Add(EventId::MasterDisconnectAnswer,
                      {this, &BattleConnectManager::OnMasterDisconnectResponse});
}

/// However the scene ends, the client doesn't stay in its room and no message without a button stays up.
void BattleConnectManager::OnDestroy() {
    if (RoomClient::Exists()) Client().Disconnect();
    if (reconnection.IsRunning() && !World::Current().IsQuitting()) HideReconnectMessage();
}

// --- Room callbacks as bus events

void BattleConnectManager::OnConnected() {
    state = CatcherState::Connected;
}

void BattleConnectManager::OnRoomCreated() {
    Dispatcher::Send(EventId::NowImMaster, SwitchEvent{true});
}

// The creator of a room is announced by OnRoomCreated, and OnImMaster then starts the expiry
// routine. A running expiry therefore shows that the role is already known, and NowImMaster isn't
// sent twice.
void BattleConnectManager::OnRoomJoined() {
    state = CatcherState::InRoom;
    // Who enters a room that has just been emptied is its master from the start, without a change.
    if (Client().IsMaster() && !expiry.IsRunning())
        Dispatcher::Send(EventId::NowImMaster, SwitchEvent{false});
    Dispatcher::Send(EventId::RealtimeJoinedRoom, EventInfo_SimpleEvent());
}

void BattleConnectManager::OnMasterChanged(const RoomPlayerRef& master) {
    const Room& room = *Client().CurrentRoom();
    if (master->isLocal)
        Dispatcher::Send(EventId::NowImMaster, SwitchEvent{false});
    else if (room.previousMaster == room.localPlayer)  // the server may have taken the role away
        Dispatcher::Send(EventId::SwitchMasterFromMe, EventInfo_SimpleEvent());
}

// LeftRoom means leaving for good. A drop that will be repaired, or the way back to the lobby,
// stays silent here.
void BattleConnectManager::OnRoomLeft() {
    if (state == CatcherState::ForcedDisconnect) Dispatcher::Send(EventId::LeftRoom, EventInfo_SimpleEvent());
}

void BattleConnectManager::OnPlayerEntered(const RoomPlayerRef& player) {
    playersCount = CountPlayers();
    Dispatcher::Send(EventId::NewPlayerConnected, PlayerEvent{player->number});
}

// The vehicle is looked up before PlayerDisconnected goes out, since a listener may remove it, and
// the reserved place needs its profile and team. A player without a vehicle gets no place.
void BattleConnectManager::OnPlayerLeft(const RoomPlayerRef& player) {
    playersCount = CountPlayers();
    if (IsEnabled()) {
        if (const VehicleController* vehicle = BattleController::vehicles->TryGetVehicle(player->number))
            CatchOthersDisconnect(vehicle->data);
    }
    Dispatcher::Send(EventId::PlayerDisconnected, PlayerEvent{player->number});
}

void BattleConnectManager::OnMainVehicleAppeared(EventId, EventInfo*) {
    state = CatcherState::InBattle;
    lastRoomName = Client().CurrentRoom()->name;
    playersCount = CountPlayers();
}

// --- Losing the connection

void BattleConnectManager::OnDisconnected(DisconnectCause cause) {
    // A disconnection on request in Sleep is one like that of ReturnToLobby, and in CannotConnect
    // ToHangar is already dealing with it, so neither needs a reaction.
    const bool isHangarsConnection = state == CatcherState::Sleep && cause == DisconnectCause::ByRequest;
    if (isHangarsConnection || state == CatcherState::CannotConnect) return;
    const bool isLeaving =
        state == CatcherState::ForcedDisconnect || state == CatcherState::WaitingMasterResponse;
    if (const std::string_view message = FinalMessage(cause); !message.empty() && !isLeaving)
        return ToHangar(NameOf(cause), message);
    // Whoever fights alone, and expects nobody back, has nothing to come back to.
    const bool isAlone = !reconnection.IsRunning() && playersCount + std::ssize(ReservedPlaces()) <= 1;
    // One player counted and no reserved place make 1, so he is alone; a dropped opponent with a
    // reserved place makes it 2, and coming back is worthwhile. During a reconnection the test is
    // off, so a failed attempt isn't taken for an empty battle.
    if (!IsEnabled() || isLeaving || isAlone) return GiveUp();

    BattleStatisticsManager::BattleStats()["RealtimeDisconnect"] = 1;
    http->ReportStats("battle", "ConnectionFail",
                      {{"tankId", std::to_string(profile->InstalledVehicle())},
                       {"DisconnectCause", std::string(NameOf(cause))}});
    // Coming back would only throw out the player's other session, or be refused again.
    if (cause == DisconnectCause::SameUser || cause == DisconnectCause::ClosedByMaster) return GiveUp();

    // The snapshot is taken once per drop: a failed attempt arrives here in another state and with
    // firstConnect false, so it passes both branches and the stored vehicle data stays as it was.
    if (state == CatcherState::InBattle && BattleController::MyVehicle()) {
        LogWarning("<color=orange>Disconnected from Realtime! Try reconnect! </color>");
        BeforeReconnect();
    } else if (firstConnect) {
        return GiveUp();  // before the own spawn
    }
    state = CatcherState::ReconnectNeeded;
    firstConnect = false;
    // OnRoomJoined takes a running expiry as proof that the master role is already announced.
    // CheckBusyList may be in the middle of its two-second wait and would still count as running,
    // so it is stopped here.
    expiry.Stop();
    Dispatcher::Send(EventId::BeforeReconnecting, EventInfo_SimpleEvent());
    if (!reconnection.IsRunning()) reconnection = StartRoutine(Reconnect());
}

// Records the vehicle as it was at the drop. The tank data is a copy, so refilling its armor
// doesn't touch the vehicle itself. Armor below 1 counts as dead, and the player then comes back
// with maxArmor.
void BattleConnectManager::BeforeReconnect() {
    VehicleController& vehicle = *BattleController::MyVehicle();
    vehicle.CancelAllEffects();  // first: the record is what he comes back with
    myLastPosition = vehicle.GetObject().Position();
    myLastRotation = vehicle.GetObject().Rotation();
    myLastTankData = std::make_shared<TankData>(vehicle.data);
    myLastPlayerStat = vehicle.Statistics();
    respawnAfterReconnect = !vehicle.IsAvailable() || vehicle.Armor() < 1;  // its death was on its way
    if (respawnAfterReconnect) myLastTankData->armor = myLastTankData->maxArmor;
}

/// Only connects: the game manager joins the room again and spawns the vehicle.
Routine BattleConnectManager::Reconnect() {
    messageBox->Show(IMessageBox::Type::Hard, Localizer::GetText("RealtimeReconnect"));
    splashScreen->ShowWaitingIndicator(true);
    co_await Seconds(RECONNECT_DELAY);

    // The clock starts after the first delay and runs over all attempts together. It is read once
    // per pass, and a pass can hold the two-second wait below, so the limit may be overrun by
    // about that much.
    const double start = World::Current().Time();
    bool hasAsked = false;
    while (state != CatcherState::InRoom && state != CatcherState::InBattle) {
        const double seconds = World::Current().Time() - start;
        if (seconds > GameData::reconnectTimeout) co_return ToHangar("Reconnection failed");
        if (seconds > kPatience && !std::exchange(hasAsked, true)) AskWhetherToGiveUp();
        const auto& keys = Devices::Get().Keys();
        // Game time stays the same within a frame, so equal values mean that the question was
        // declined in this very frame. Without the test, the Escape that closed it could also
        // cancel the reconnection.
        const bool hasJustDeclined = World::Current().Time() == declinedAt;  // by the same key
        if (state == CatcherState::Reconnecting && !hasJustDeclined &&
            (keys.WentDown(Key::Escape) || keys.WentDown(Key::Back)))
            co_return ToHangar("Reconnection cancelled", {});
        // The first attempt starts about 2.5 seconds after the drop: 0.5 from the delay above and
        // 2 from here. When an attempt fails, OnDisconnected sets ReconnectNeeded again, which
        // leads back to this branch.
        if (state == CatcherState::ReconnectNeeded) {  // also after an attempt that failed
            co_await Seconds(RECONNECT_REPEAT_INTERVAL);
            state = CatcherState::Reconnecting;
            Client().Connect();
        }
        co_await NextFrame();
    }
    HideReconnectMessage();
    splashScreen->ShowWaitingIndicator(false);
}

/// The player's own line may come back, but a host whose machine has died never does.
void BattleConnectManager::AskWhetherToGiveUp() {
    // The answer may come when this component is gone, hence the handle. Connecting goes on behind
    // the question, so declining only has to put the waiting message back.
    const auto answered = [self = Handle(this)](IMessageBox::Answer answer) {
        if (!self) return;
        if (answer == IMessageBox::Answer::Yes) return self->ToHangar("Reconnection cancelled", {});
        self->declinedAt = World::Current().Time();
        self->messageBox->Show(IMessageBox::Type::Hard, Localizer::GetText("RealtimeReconnect"));
    };
    HideReconnectMessage();
    messageBox->Show(IMessageBox::Type::Question, Localizer::GetText("HostIsSilent"), answered);
}

void BattleConnectManager::OnJoinFailed(JoinError, std::string_view) {
    // The game manager finds another room for a new battle, but the one that was lost can't be replaced.
    if (firstConnect)
        Dispatcher::Send(EventId::JoinRoomFailed, EventInfo_SimpleEvent());
    else
        ToHangar("RoomWasDestroyedWhileReconnecting", "NoRoomForReconnect");
}

// CannotConnect is set first, so that OnDisconnected returns at once for the Disconnect() below
// instead of starting another reconnection. Reconnect itself calls this method and so has to
// return straight after it, as its routine has been stopped.
void BattleConnectManager::ToHangar(std::string_view cause, std::string_view messageKey) {
    state = CatcherState::CannotConnect;
    reconnection.Stop();
    Client().Disconnect();
    HideReconnectMessage();
    if (!messageKey.empty()) messageBox->Show(IMessageBox::Type::Info, Localizer::GetText(messageKey));
    BattleStatisticsManager::BattleStats()["ConnectionFailed"] = 1;
    BattleStatisticsManager::BattleStats()["RealtimeDisconnect"] = 1;
    Dispatcher::Send(EventId::RealtimeDisconnectWithCause, TextEvent{std::string(cause)});
    battleServer->EndBattle(cause, {});
    battleController->ExitToHangar(false);
}

/// The battle controller ends the battle on TroubleDisconnect.
void BattleConnectManager::GiveUp() {
    const bool isIntended = battleController->NormalDisconnect();
    // Ends the wait in ForcedDisconnecting on its next frame instead of after the full three
    // seconds.
    if (state == CatcherState::WaitingMasterResponse)
        state = CatcherState::ForcedDisconnect;  // no answer will come
    if (isIntended) return;
    BattleStatisticsManager::BattleStats()["RealtimeDisconnect"] = 1;
    if (reconnection.IsRunning()) HideReconnectMessage();
    reconnection.Stop();
    LogWarning(
        "<color=orange>Disconnected from Realtime! Disconnect due to communication problems! Last ping = "
        "{0} </color>",
        Client().Ping());
    Dispatcher::Send(EventId::RealtimeDisconnectWithCause,
                     TextEvent{"Disconnect due to communication problems"});
    Dispatcher::Send(EventId::TroubleDisconnect, EventInfo_SimpleEvent());
}

// --- Leaving in order

void BattleConnectManager::ReturnToLobby() {
    state = CatcherState::Sleep;  // else the disconnection would count as a lost line
    Client().Disconnect();
    Client().Connect();
}

void BattleConnectManager::ForcedDisconnect(std::function<void()> afterDisconnectCallback) {
    if (afterDisconnectCallback) afterDisconnect.push_back(std::move(afterDisconnectCallback));
    if (!leaving.IsRunning()) leaving = StartRoutine(ForcedDisconnecting());
}

Routine BattleConnectManager::ForcedDisconnecting() {
    if (Client().IsInRoom()) {
        state = CatcherState::WaitingMasterResponse;  // first, since a lone master answers himself at once
        const PlayerEvent notice{Client().LocalPlayer()->number};
        // A leaving master tells the player expected to follow him, because that client will
        // decide about the reserved place. With nobody else there, next is 0 and the notice goes
        // to the master, that is to himself, whose answer ends the wait.
        if (const int next = IsMasterClient() ? GetNextMasterId() : 0)
            Dispatcher::Send(EventId::NormalDisconnectNotice, notice, Dispatcher::ToSpecific, next);
        else
            Dispatcher::Send(EventId::NormalDisconnectNotice, notice, Dispatcher::ToMaster);
    }
    const double deadline = World::Current().Time() + MAX_MASTER_RESPONSE_WAITING;
    do
        co_await NextFrame();
    while (state == CatcherState::WaitingMasterResponse && World::Current().Time() < deadline);

    // Set in any case, since the wait may have run out without an answer. OnDisconnected then
    // takes the disconnection as intended.
    state = CatcherState::ForcedDisconnect;
    Client().Disconnect();
    // A callback may call ForcedDisconnect again. This routine is still running then, so no other
    // starts, and the outer loop finds the new callback. Taking the list out first keeps the inner
    // loop from walking a vector that grows.
    while (!afterDisconnect.empty()) {
        for (const auto& callback : std::exchange(afterDisconnect, {}))
            callback();
    }
}

// Runs on the master or on the player expected to follow him, so it doesn't ask for the role. The
// leaver is noted before the answer goes out, because he disconnects on receiving it and
// CatchOthersDisconnect must find the note by then.
void BattleConnectManager::OnDisconnectRequest(EventId, EventInfo* info) {
    const int leaver = info->As<PlayerEvent>().playerId;
    normalDisconnect.insert(leaver);
    Dispatcher::Send(EventId::MasterDisconnectAnswer, EventInfo_SimpleEvent(), Dispatcher::ToSpecific,
                     leaver);
}

void BattleConnectManager::OnMasterDisconnectResponse(EventId, EventInfo*) {
    if (state == CatcherState::WaitingMasterResponse) state = CatcherState::ForcedDisconnect;
}

// --- Reserved places

std::vector<PlayerDisconnectInfo> BattleConnectManager::ReservedPlaces() {
    std::vector<PlayerDisconnectInfo> places;
    if (const Room* room = Client().CurrentRoom()) {
        for (const Value& place : room->properties[RoomKey::RESERVED_PLACES_ARRAY].Items()) {
            if (place.HoldsObject<PlayerDisconnectInfo>())
                places.push_back(*place.AsObject<PlayerDisconnectInfo>());
        }
    }
    return places;
}

std::optional<PlayerDisconnectInfo> BattleConnectManager::GetDisconnectInfoForPlayer(int profileId) {
    const std::vector<PlayerDisconnectInfo> places = ReservedPlaces();
    const auto place = std::ranges::find(places, profileId, &PlayerDisconnectInfo::InnerId);
    return place == places.end() ? std::nullopt : std::optional(*place);
}

void BattleConnectManager::CatchOthersDisconnect(const TankData& leaver) {
    // A mark in normalDisconnect or kicked is erased as it is read, so it excuses one departure
    // only. The role is tested first, so a client that isn't master keeps its marks.
    if (!IsMasterClient() || leaver.playerId == lastMasterId || normalDisconnect.erase(leaver.playerId) ||
        kicked.erase(leaver.profileId))
        return;
    std::vector<PlayerDisconnectInfo> places = ReservedPlaces();
    // The deadline is in network time, so that CheckBusyList on a later master can judge it too.
    // At network time 100 with a timeout of 60 it is 160.
    places.push_back(
        {.InnerId = leaver.profileId,
         .ReconnectTill = static_cast<float>(Client().NetworkTime() + GameData::reconnectTimeout),
         .TeamId = leaver.teamId});
    PublishReservedPlaces(places);
}

void BattleConnectManager::OnVehicleConnected(EventId, EventInfo* info) {
    if (!IsMasterClient() || !IsEnabled()) return;
    const VehicleController* vehicle =
        BattleController::vehicles->TryGetVehicle(info->As<PlayerEvent>().playerId);
    std::vector<PlayerDisconnectInfo> places = ReservedPlaces();
    if (!vehicle || vehicle->IsBot() || places.empty()) return;

    // By profile id: a player who comes back has a new number in the room.
    const int profileId = vehicle->data.profileId;
    if (std::erase_if(places,
                      [&](const PlayerDisconnectInfo& place) { return place.InnerId == profileId; })) {
        PublishReservedPlaces(places);
    } else if (CountPlayers() + CountAbsent(places) > Client().CurrentRoom()->maxPlayers) {
        // With maxPlayers at 10, nine players including the newcomer and two absent make 11, so he
        // must go; with one absent the sum is 10 and he stays. He is marked before the connection
        // is closed, so that his departure doesn't earn him a reserved place.
        kicked.insert(profileId);
        Client().CloseConnection(vehicle->data.playerId);
        http->ReportStats("battle", "KickedByMaster",
                          {{"tankId", std::to_string(profileId)}, {"DisconnectCause", "Excess in room"}});
    }
}

void BattleConnectManager::OnImMaster(EventId, EventInfo*) {
    // The role can be announced again while the old loop waits; stopping it first leaves a single
    // loop.
    expiry.Stop();
    expiry = StartRoutine(CheckBusyList());
}

Routine BattleConnectManager::CheckBusyList() {
    co_await Seconds(0.5f);
    while (IsMasterClient() && Client().IsInRoom()) {
        // The list is read anew on each pass, since it may have changed during the wait. A place
        // can outlive its time by about two seconds, and the event goes out only when something
        // was removed.
        std::vector<PlayerDisconnectInfo> places = ReservedPlaces();
        const double now = Client().NetworkTime();
        if (std::erase_if(places,
                          [now](const PlayerDisconnectInfo& place) { return place.ReconnectTill < now; })) {
            PublishReservedPlaces(places);
            Dispatcher::Send(EventId::RoomBusyListTrimmed, EventInfo_SimpleEvent());
        }
        co_await Seconds(2);
    }
}

}  // namespace Disconnect
