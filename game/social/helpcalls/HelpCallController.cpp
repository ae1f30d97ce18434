/*
 * Sends the player's own help call and keeps the list of calls from others. Server options switch
 * the feature on and subscribe the two channel handlers; profile data is handed to the messenger
 * to be parsed for broadcast messages. A received message is decoded, checked, capped in time and
 * then listed, merged into a known call or used to end one. A timer ends each listed call through
 * its OnExpired event, which also takes it off the list. The queries for chat and map window read
 * that same list in the options model.
 */
#include "game/social/helpcalls/HelpCallController.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/rooms/RoomClient.h"
#include "engine/scene/Timer.h"
#include "game/battle/BattleController.h"
#include "game/battle/connection/BattleConnectManager.h"
#include "game/battle/network/RealtimePropertyKey.h"
#include "game/battle/prolong/IProlongBattleController.h"
#include "game/model/IProfile.h"
#include "game/model/IServerDataSource.h"
#include "game/model/catalogue/MapInfo.h"
#include "game/model/catalogue/VehicleInfo.h"
#include "game/ports/ISceneLauncher.h"
#include "game/social/helpcalls/IHelpCallOptionsModel.h"
#include "game/util/CollectionExtensions.h"
#include "game/util/JsonPrefs.h"
#include "game/util/MiscTools.h"
#include "game/vehicle/VehicleController.h"

using engine::Value;
using namespace VQ::Broadcast;
using VQ::Models::Player;

namespace {

constexpr const char* kMarker = "HelpCall";  // tells a call from other broadcast messages
constexpr float kRetrySeconds = 2;
// Widens the cap that Receive puts on an expiry, so a sender whose clock runs slightly ahead does
// not have his call shortened.
constexpr double kClockToleranceSeconds = 5;  // between two clients

// The call must have a Player, which is dereferenced unchecked. The keys and value types have to
// stay in step with FromMessage, which reads them back in the other client.
BroadcastMessage ToMessage(const HelpCall& call) {
    const Player& caller = *call.Player;
    const VQ::Models::Social social = caller.Social.value_or(VQ::Models::Social{});
    return BroadcastMessage(Value::Table({{kMarker, ""},
                                          {"roomName", call.RoomName},
                                          {"mapId", call.MapId},
                                          {"vehicleGroup", call.VehicleGroup},
                                          {"vehicleId", call.VehicleId},
                                          {"expirationTime", call.ExpirationTime},
                                          {"gameMode", call.GameMode},
                                          {"playerId", caller.Id},
                                          {"playerNickName", caller.NickName},
                                          {"teamId", call.TeamId},
                                          {"socialPlatform", engine::NameOf(social.Platform)},
                                          {"socialUid", social.Uid},
                                          {"isVip", caller.IsVip},
                                          {"score", caller.Score}}));
}

HelpCallPtr FromMessage(const BroadcastMessage& message) {
    const auto number = [&message](std::string_view key) { return message.GetValue<int>(key); };
    const auto text = [&message](std::string_view key) { return message.GetValue<std::string>(key); };
    // The platform travels by its name, not its number; Undefined is handed over as the fallback.
    const auto platform = MiscTools::GetParsedEnumValue(text("socialPlatform"), SocialPlatform::Undefined);
    auto caller = Player::Create(number("playerId"), text("playerNickName"), number("score"), platform,
                                 text("socialUid"), 0, message.GetValue<bool>("isVip"), std::nullopt);
    return std::make_shared<HelpCall>(text("roomName"), number("mapId"), number("vehicleGroup"),
                                      number("vehicleId"), message.GetValue<double>("expirationTime"),
                                      number("gameMode"), number("teamId"), std::move(caller));
}

/// It is untrusted input from another client, and the chat, the map window and the matchmaker rely on it.
bool IsPlausible(const HelpCall& call) {
    // An expiry of 0 or less has to pass, since it is a withdrawal. NaN must not: std::min in
    // Receive would keep it, it would not count as a withdrawal, and since NaN differs even from
    // itself the timer would take the call for updated and never end it.
    const auto mode = static_cast<GameData::GameMode>(call.GameMode);
    return GameData::allMapsDic.Has(static_cast<MapId>(call.MapId)) &&
           (call.TeamId == 0 || call.TeamId == 1) &&
           (mode == GameData::GameMode::Deathmatch || mode == GameData::GameMode::Team) &&
           std::isfinite(call.ExpirationTime);
}

}  // namespace

HelpCallController::HelpCallController(BroadcastMessenger& broadcastMessenger, IProfile& profile,
                                       IServerDataSource& serverDataSource,
                                       IHelpCallOptionsModel& helpCallOptionsModel,
                                       IProlongBattleController& prolongBattleController,
                                       ISceneLauncher& sceneLauncher)
    : broadcastMessenger(broadcastMessenger),
      profile(profile),
      serverDataSource(serverDataSource),
      helpCallOptionsModel(helpCallOptionsModel),
      prolongBattleController(prolongBattleController),
      sceneLauncher(sceneLauncher) {}

void HelpCallController::Initialize() {
    prolongBattleController.OnProlongGame.Add(this, &HelpCallController::OnProlongGame);
    // Each subscription made here has its counterpart in Dispose; the two lists must be changed
    // together.
    serverDataSource.GameServerDataProcessor().Subscribe({this, &HelpCallController::ReadOptions});
    serverDataSource.ProfileServerDataProcessor().Subscribe({this, &HelpCallController::ReadProfile});
    serverDataSource.ProfileServerChangesProcessor().Subscribe({this, &HelpCallController::ReadProfile});
}

void HelpCallController::Dispose() {
    prolongBattleController.OnProlongGame.Remove(this, &HelpCallController::OnProlongGame);
    serverDataSource.GameServerDataProcessor().Unsubscribe({this, &HelpCallController::ReadOptions});
    serverDataSource.ProfileServerDataProcessor().Unsubscribe({this, &HelpCallController::ReadProfile});
    serverDataSource.ProfileServerChangesProcessor().Unsubscribe({this, &HelpCallController::ReadProfile});
}

void HelpCallController::ReadOptions(Value& options) {
    if (!options.Has(GAME_DATA_JSONSTRING)) return;
    // The messenger gets its settings even when help calls turn out to be off.
    broadcastMessenger.ParseBroadcastSettings(JsonPrefs(options));
    helpCallOptionsModel.SetIsEnabled(
        CollectionExtensions::ExtractOrDefault<bool>(options[GAME_DATA_JSONSTRING], HELP_MODE_JSONSTRING));
    if (!helpCallOptionsModel.IsEnabled()) return;

    const auto subscribeOnce = [this](const BroadcastMessenger::Handler& handler, Channel channel) {
        broadcastMessenger.Unsubscribe(handler, {channel});  // the options come again after a new log-in
        broadcastMessenger.Subscribe(handler, {channel});
    };
    subscribeOnce({this, &HelpCallController::HelpHandlerCountry}, Channel::Country);
    subscribeOnce({this, &HelpCallController::HelpHandlerFriend}, Channel::Friends);
    // The callback is first set once the feature is enabled, which is why the chat agent tests it
    // before calling.
    MessageClick = [this] { OnMessageClick(); };
}

void HelpCallController::ReadProfile(Value& data) {
    broadcastMessenger.ParseBroadcastMessages(JsonPrefs(data));
}

// --- The player's own call

void HelpCallController::SendHelpCall() {
    const VehicleController* vehicle = BattleController::MyVehicle();
    const engine::Room* room = engine::RoomClient::Current().CurrentRoom();
    const std::optional<MapId> map = sceneLauncher.CurrentMap();
    // Vehicle, room and map are all needed to describe the call; if one is missing, nothing is
    // sent.
    if (!vehicle || !room || !map) return;
    auto caller =
        Player::Create(profile.ID(), profile.PlayerName(), profile.Experience(), vehicle->data.socialPlatform,
                       vehicle->data.socialUID, 0, profile.IsPlayerVIP(), std::nullopt);
    SendHelpCall(std::make_shared<HelpCall>(
        room->name, static_cast<int>(*map), vehicle->VehicleGroup(), profile.InstalledVehicle(),
        GameData::CorrectedCurrentTimeStamp() + GameData::ProlongTimeAddition,
        room->properties[Vequor::Constants::RealtimePropertyKey::GAME_MODE].ToInt(), vehicle->data.teamId,
        std::move(caller)));
}

void HelpCallController::SendHelpCall(const HelpCallPtr& call) {
    if (!helpCallOptionsModel.IsEnabled()) return;
    // The retry holds the call itself but only a handle to the controller, so a pending timer does
    // not keep the controller alive. It goes on only while this very object is still the current
    // call: once a newer call has replaced it, the old one is no longer sent.
    const auto retry = [self = engine::Handle(this), call] {
        engine::LogError("HelpCall Sending Failed, try again later");
        if (self && self->myHelpCall == call && call->IsLive()) self->SendHelpCall(call);
    };
    broadcastMessenger.SendMessage(
        {}, [retry](Http::IResponse&) { engine::Timer::Start(kRetrySeconds, retry); }, ToMessage(*call),
        ActionArea::Battle, {Channel::Country, Channel::Friends});
    // A withdrawal has expiry 0 and so leaves no current call behind, while any other call becomes
    // the one that StopHelpCall will end.
    myHelpCall = call->ExpirationTime > 0 ? call : nullptr;
}

void HelpCallController::StopHelpCall() {
    // The member is cleared first, so a second stop, or a stop without a call, sends nothing.
    const HelpCallPtr call = std::exchange(myHelpCall, nullptr);
    if (!call) return;
    // Zero tells the receivers to end the call. It also changes the object that a pending retry
    // holds, so that retry finds it no longer live.
    call->ExpirationTime = 0;
    SendHelpCall(call);
}

// --- The calls of others

void HelpCallController::Receive(const BroadcastMessage& message, SenderArea sender) {
    if (!message.HasKey(kMarker)) return;
    const HelpCallPtr call = FromMessage(message);
    if (!IsPlausible(*call))
        return engine::LogWarning("An invalid help call is ignored: {0}", call->ToString());
    // No call may last longer here than a fresh one plus the tolerance. With an addition of 60, at
    // time 1000 an expiry of 5000 becomes 1065, while 1040 stays and a withdrawal's 0 stays 0.
    call->ExpirationTime =
        std::min(call->ExpirationTime, GameData::CorrectedCurrentTimeStamp() + GameData::ProlongTimeAddition +
                                           kClockToleranceSeconds);
    HandleNewHelpCall(call, sender);
}

void HelpCallController::HandleNewHelpCall(HelpCallPtr helpCall, SenderArea sender) {
    // The player's own call is not listed, even if a channel brings it back to him.
    if (helpCall->PlayerId() == profile.ID()) return;
    // Read now, because helpCall may be replaced below by the listed object, which still has the
    // old expiry.
    const double expiry = helpCall->ExpirationTime;
    const HelpCallPtr listed = FindListed(*helpCall);
    if (expiry <= 0) {
        // Raises OnExpired, through which Unlist and the other subscribers let go of the call. The
        // local pointer keeps it alive until they are done.
        if (listed) listed->Dispose();
        return;
    }
    if (listed) {
        // The object already listed is kept, since others hold pointers to it and are subscribed
        // to its event. Only its channels and expiry are refreshed; map, vehicle and mode stay as
        // first received.
        helpCall = listed;
    } else {
        helpCall->OnExpired.Add(this, &HelpCallController::Unlist);
        helpCallOptionsModel.HelpCalls().Add(helpCall);
    }
    // The channels add up: a call that came through Country (1) and then Friends (2) ends with 3.
    helpCall->SenderArea |= static_cast<int>(sender);
    helpCall->ExpirationTime = expiry;
    // Each update starts a further timer and the earlier ones still run, so each remembers the
    // expiry it was started for. If a call due at 1060 is prolonged to 1090, the first timer sees
    // the difference and does nothing, and the second ends the call.
    engine::Timer::Start(static_cast<float>(expiry - GameData::CorrectedCurrentTimeStamp()),
                         [self = engine::Handle(this), helpCall, expiry] {
                             const bool wasUpdated = helpCall->ExpirationTime != expiry;
                             // The pointer comparison covers a call that was withdrawn meanwhile,
                             // perhaps with a new object listed for the same caller and room: the
                             // old timer must not end anything then.
                             if (self && !wasUpdated && self->FindListed(*helpCall) == helpCall)
                                 helpCall->Dispose();
                         });
    // Raised for updates as well as for new calls, so subscribers must cope with a call they
    // already know.
    OnNewHelpCall(helpCall);
}

HelpCallPtr HelpCallController::FindListed(const HelpCall& call) const {
    for (const HelpCallPtr& listed : helpCallOptionsModel.HelpCalls()) {
        if (*listed == call) return listed;
    }
    return nullptr;
}

void HelpCallController::Unlist(HelpCall& call) {
    // The lookup is by room and caller. It finds the right entry because HandleNewHelpCall lists
    // at most one call for each such pair.
    helpCallOptionsModel.HelpCalls().Remove(FindListed(call));
}

std::vector<HelpCallPtr> HelpCallController::GetHelpCallsBySender(
    std::initializer_list<SenderArea> receiverAreas) const {
    // A copy, so that filtering leaves the shared list untouched.
    std::vector<HelpCallPtr> calls = helpCallOptionsModel.HelpCalls().Items();
    std::erase_if(calls, [&](const HelpCallPtr& call) {
        // One common channel is enough. All (3) matches a call with either bit, and an empty set
        // of areas yields no calls.
        return std::ranges::none_of(receiverAreas,
                                    [&](SenderArea area) { return call->ContainsSenderArea(area); });
    });
    return calls;
}

bool HelpCallController::Fits(const HelpCall& call, GameData::GameMode gameMode) const {
    const std::shared_ptr<VehicleInfo> vehicle = profile.InstalledVehicleInfo();
    // Without an installed vehicle no call fits. The time is checked too, since a call may stay
    // listed for a moment after its expiry, until its timer has run.
    return vehicle && call.VehicleGroup == vehicle->vehicleGroup &&
           call.GameMode == static_cast<int>(gameMode) && call.IsLive();
}

HelpCallPtr HelpCallController::FindMostSuitableHelpCall(const RoomFilter& action,
                                                         const MapInfo& mapInfo) const {
    HelpCallPtr fromLastRoom;
    for (const HelpCallPtr& call : helpCallOptionsModel.HelpCalls()) {
        // The caller's room filter comes last, so it is asked only about calls that already fit by
        // map, vehicle group, mode and time.
        if (call->MapId != static_cast<int>(mapInfo.id) || !Fits(*call, GameData::Mode()) ||
            !action(call->RoomName))
            continue;
        // The first fitting call into a room other than the last one wins at once. A call into the
        // last room is only remembered: with fitting calls into rooms A (the last) and B the
        // result is B, with A alone it is A, and with none it is null.
        if (!BattleConnectManager::Instance ||
            call->RoomName != BattleConnectManager::Instance->LastRoomName())
            return call;
        if (!fromLastRoom) fromLastRoom = call;
    }
    return fromLastRoom;
}

bool HelpCallController::AnyHelpCallAvailableForGameMode(const RoomFilter& action,
                                                         GameData::GameMode gameMode) const {
    return std::ranges::any_of(helpCallOptionsModel.HelpCalls(), [&](const HelpCallPtr& call) {
        return Fits(*call, gameMode) && action(call->RoomName);
    });
}
