/*
 * Reports a battle to the game server over HTTP and reads back its result. StartBattle obtains the
 * battle's number; from then on, what happens is written as JSON events into one queue, which
 * OnFrame sends in batches. A copy of the queue lies in the preferences, from which SendUnsent
 * delivers it after a failure or a restart. PrepareToBattle must come before each StartBattle,
 * since it empties the queue and raises battleNumber, by which late replies to an earlier battle
 * are recognized and dropped. The end travels as an event too, and the reply to its batch carries
 * the result.
 */
#include "game/server/BattleServer.h"

#include "engine/base/Culture.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/input/InputPlayer.h"
#include "engine/rooms/RoomClient.h"
#include "engine/scene/World.h"
#include "engine/system/Preferences.h"
#include "engine/system/Secrets.h"
#include "game/app/Events.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/profile/VehicleUpgrades.h"
#include "game/ports/IBattleController.h"
#include "game/ports/IBattleEntry.h"
#include "game/ports/IBattleStatistics.h"
#include "game/ports/IScoreCounter.h"
#include "game/ports/IStatTable.h"
#include "game/ports/IVehicleController.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/IMessageBox.h"
#include "game/util/CollectionExtensions.h"
#include "game/util/JsonPrefs.h"

using namespace engine;
using VehicleParameter = VehicleInfo::VehicleParameter;

ENGINE_MEMBERS(BattleServer, engine::Component) {
    members.Service(&BattleServer::profile);
    members.Service(&BattleServer::scoreCounter);
    members.Service(&BattleServer::battleStatistics);
    members.Service(&BattleServer::battleEntry);
    members.Service(&BattleServer::messageBox);
    members.Service(&BattleServer::http);
    members.Service(&BattleServer::battle);
    members.Service(&BattleServer::statTable);
}

namespace {

// The first is the pause between batches, and also the one before an unsent report is tried again.
// The second is the shorter pause after a failed request.
constexpr double kSendSeconds = 20, kRetrySeconds = 2;
// They come on top of the first attempt, so the start is requested four times at most.
constexpr int kRetries = 3;            // of a battle's start and end
constexpr double kMaxEndSeconds = 10;  // no retry of the end begins later
// How often a running battle is copied to the preferences, apart from the copy that each event
// makes.
constexpr float kKeepSeconds = 10;
constexpr const char* kRoomClientVersion = "2.23";  // the version reported to the server's statistics
constexpr std::string_view kLeftByPlayer = "NormalDisconnectForUserRequest";

// Takes the key rather than computing it, because another player may have logged in between the
// request and its reply. The flush follows at once, so that the deletion isn't lost if the game
// ends soon after.
void ForgetUnsent(const std::string& key) {
    Preferences::Current().Delete(key);
    Preferences::Current().TryFlush();
}

/// A report that the server would refuse again.
bool IsUnwanted(const Http::IResponse& response) {
    // An internal server error may pass, and so may a failure that is no refusal at all. In both
    // cases the report is kept for another attempt.
    return response.IsRefused() && response.ServerError() != Http::Error::InternalServerError;
}

std::int64_t TimeStamp() {
    return Value(GameData::CurrentTimeStamp()).ToLong();
}
// Events can also be described without a room client; they then carry 0.
int Ping() {
    return RoomClient::Exists() ? RoomClient::Current().Ping() : 0;
}
/// The server expects these numbers as strings.
std::string NumberText(float value) {
    return Format("{0}", value);
}

// The counters that events carry, by the names of the battle's statistics.
constexpr std::pair<const char*, const char*> kStats[] = {{"shoots", "Shoots"},
                                                          {"shootsSaclos", "Shoots_SACLOS"},
                                                          {"shootsIrcm", "Shoots_IRCM"},
                                                          {"shootsAtgw", "Shoots_ATGW"},
                                                          {"shootsAgs", "Shoots_AGS"},
                                                          {"shootsMachinegun", "Shoots_MachineGun"},
                                                          {"hits", "Hits"},
                                                          {"hitsSaclos", "Hits_SACLOS"},
                                                          {"hitsAtgw", "Hits_ATGW"},
                                                          {"hitsAgs", "Hits_AGS"},
                                                          {"hitsMachinegun", "Hits_MachineGun"},
                                                          {"hitsLandmine", "Hits_Landmine"},
                                                          {"takenHits", "TakenHits"},
                                                          {"takenHitsSaclos", "TakenHits_SACLOS"},
                                                          {"takenHitsAtgw", "TakenHits_ATGW"},
                                                          {"takenHitsAgs", "TakenHits_AGS"},
                                                          {"takenHitsMachinegun", "TakenHits_MachineGun"},
                                                          {"takenHitsLandmine", "TakenHits_Landmine"},
                                                          {"givenDamage", "GivenDamage"},
                                                          {"takenDamage", "TakenDamage"},
                                                          {"givenDamageSaclos", "GivenDamage_SACLOS"},
                                                          {"givenDamageAtgw", "GivenDamage_ATGW"},
                                                          {"givenDamageAgs", "GivenDamage_AGS"},
                                                          {"givenDamageMachinegun", "GivenDamage_MachineGun"},
                                                          {"givenDamageLandmine", "GivenDamage_Landmine"},
                                                          {"takenDamageSaclos", "TakenDamage_SACLOS"},
                                                          {"takenDamageAtgw", "TakenDamage_ATGW"},
                                                          {"takenDamageAgs", "TakenDamage_AGS"},
                                                          {"takenDamageMachinegun", "TakenDamage_MachineGun"},
                                                          {"takenDamageLandmine", "TakenDamage_Landmine"}};

// Gives the names in random order, or none if the section is missing or no list. An entry without
// a name or a country ends the reading, and the names before it are returned in the server's
// order.
BotNames ReadBotNames(const JsonPrefs& response) {
    BotNames names;
    if (!response.Contains("bots")) {
        LogError("There is no 'bots' section in parsed data");
    } else if (!response.Contains("bots/names")) {
        LogError("There is no 'names' section in parsed data");
    } else if (const Value list = response.Value("bots/names"); !list.IsList()) {
        LogError("Invalid bot names format!");
    } else {
        for (const Value& entry : list.Items()) {
            if (!entry.Has("name") || !entry.Has("countryCode")) {
                LogError("Error while parsing separate bot name");
                return names;
            }
            names.push_back(
                {ToText(entry["name"]), Culture::Invariant().Lower(ToText(entry["countryCode"]))});
        }
        ListExtensions::Shuffle(names);
    }
    return names;
}

// The present value is passed along as the fallback, so a key that the server leaves out keeps the
// default of BonusDispatcher.
Http::BonusDispatcher ReadBonusOptions(const JsonPrefs& options) {
    Http::BonusDispatcher read;
    const auto chance = [&options](const char* key, int& value) { value = options.ValueInt(key, value); };
    chance("bonusesInRoom", read.bonusesInRoom);
    read.bonusRefreshInterval = options.ValueFloat("bonusRefreshInterval", read.bonusRefreshInterval);
    chance("healthBonusChance", read.healthBonusChance);
    chance("fuelBonusChance", read.fuelBonusChance);
    chance("attackBonusChance", read.attackBonusChance);
    chance("reloadBonusChance", read.reloadBonusChance);
    chance("speedupBonusChance", read.speedupBonusChance);
    chance("landmineBonusChance", read.landmineBonusChance);
    chance("missileBonusChance", read.missileBonusChance);
    return read;
}

}  // namespace

void BattleServer::OnCreate() {
    subscriptions.Add(EventId::ItemTaken, {this, &BattleServer::OnItemTaken});
    subscriptions.Add(EventId::ServerDataReceived, {this, &BattleServer::OnPlayerKnown});
    subscriptions.Add(EventId::AfterHangarInit,
                      {this, &BattleServer::OnPlayerKnown});  // perhaps he has logged in
}
void BattleServer::OnStart() {
    // Events store the battle by themselves. This call keeps the copy's statistics fresh while
    // nothing happens, and has no effect outside a running battle.
    CallEvery({this, &BattleServer::KeepRunningBattle}, kKeepSeconds, kKeepSeconds);
}
// A running battle is stored with an end of its own, see StoreUnsent. The report of an ended one
// was already stored by EndBattle, so only the flush is left to do.
void BattleServer::OnQuit() {
    if (isBattleRunning) StoreUnsent();
    Preferences::Current().TryFlush();
}
void BattleServer::OnDestroy() {
    subscriptions.Clear();
    // The statistics are dropped here. What counts is that the input player no longer calls an
    // object that is gone.
    StopTracking();
}

// Returns everything to the state before a battle. The queue of the previous one is emptied, but
// its copy in the preferences stays until the server has settled it.
void BattleServer::PrepareToBattle() {
    // Must come before SendUnsent, which passes over the report of a battle that is still running.
    isBattleRunning = false;
    SendUnsent();
    battleId = -1;
    // Kept for the whole battle, so that its end is treated like its start even if the profile's
    // answer changes in between.
    isTraining = profile->IsBattleTutorial();
    // Requests remember the number they were sent under. From here on, replies to the previous
    // battle are ignored, so the flags below can be reset while its requests are still on their
    // way.
    ++battleNumber;
    eventsCounter = 0;
    goldSinceReport = silverFound = 0;
    events.clear();
    eventsSendingCount = 0;
    isSendingActive = false;
    isWaitingForBattleEnd = false;
    onFinished = {};
    bonusOptions = {};
    result = {};
}

// --- The start

Value BattleServer::DescribeBattle(const Room& room, const VehicleUpgrades& vehicleUpgrades,
                                   const VehicleInfo::Parameters& parameters,
                                   const OrderedMap<int, int>& consumables, bool isCreateRoom) const {
    const auto parameter = [&parameters](VehicleParameter which) { return NumberText(parameters[which]); };
    Value taken = Value::Table();
    for (const auto& [id, count] : consumables)
        taken.Set(std::to_string(id), std::to_string(count));
    const Value& map = room.properties["mp"];
    return Value::Table({{"tank", vehicleUpgrades.ToDictionary()},
                         {"room", Value::Table({{"name", room.name},
                                                {"maxPlayers", room.maxPlayers},
                                                {"isOpen", room.IsOpen()},
                                                {"isVisible", room.IsVisible()},
                                                {"summary", room.Summary()}})},
                         {"map", NameOf(static_cast<MapId>(map.ToInt()))},
                         {"mapId", map},
                         {"player", Value::Table({{"teamId", battleEntry->MatchedTeam()},
                                                  {"isVip", profile->IsPlayerVIP()},
                                                  {"isNewbie", profile->IsNewbie()},
                                                  {"level", profile->Level()},
                                                  {"armor", parameter(VehicleParameter::Armor)},
                                                  {"damage", parameter(VehicleParameter::Damage)},
                                                  {"rocketDamage", parameter(VehicleParameter::RocketDamage)},
                                                  {"rof", parameter(VehicleParameter::RoF)},
                                                  {"ircmRof", parameter(VehicleParameter::IRCMRoF)},
                                                  {"speed", parameter(VehicleParameter::Speed)}})},
                         {"level", room.properties["lv"]},
                         {"mode", room.properties["gm"]},
                         {"fuel", profile->FuelRequired()},
                         {"rtkVersion", kRoomClientVersion},
                         {"protocolVersion", battleEntry->RealtimeRoomVersion()},
                         {"isCreateRoom", isCreateRoom},
                         {"consumablesInBattle", taken},
                         {"timeStarted", isBattleBegin ? 0 : -1},
                         {"ping", Ping()}});
}

// `finished` gets true when the server has begun the battle, and false when it has refused or the
// retries are used up. It isn't called at all if the next battle is prepared before the reply.
void BattleServer::StartBattle(const Room& room, const VehicleUpgrades& vehicleUpgrades,
                               const VehicleInfo::Parameters& vehicleParameters,
                               const OrderedMap<int, int>& consumables, bool isCreateRoom, bool roomWasFulled,
                               Finished finished) {
    SendUnsent();  // if it failed a moment ago: this battle's report will take its place
    // Set before the description, which derives timeStarted from it: 0 for a full room, where the
    // battle begins at once, and -1 for one that still waits. In the second case StartTimer
    // reports the time later.
    isBattleBegin = roomWasFulled;
    // Built once and sent unchanged by the retries, timestamp included, since a repeated request
    // must look the same to be recognized.
    WebForm form;
    form.Add("timestamp", std::to_string(TimeStamp()));
    form.Add("json",
             WriteJson(DescribeBattle(room, vehicleUpgrades, vehicleParameters, consumables, isCreateRoom)));
    SendStart(form, std::move(finished), kRetries);
}

void BattleServer::SendStart(const WebForm& form, Finished finished, int retries) {
    const auto request = http->CreateRequest("/battle/start");
    request->Form() = form;
    // The reply may come after this object is destroyed; the handle then tests as false, where a
    // plain pointer would dangle.
    const Handle<BattleServer> self = this;
    http->StartAsyncRequest(
        request,
        [self, finished, number = battleNumber](Http::IResponse& response) {
            if (!self || self->battleNumber != number) return;
            // Comes before ReadStart, which may set isBattleRunning. In a running training battle
            // UpdateBalance does nothing.
            self->UpdateBalance();
            self->ReadStart(response);
            if (finished) finished(true);
        },
        [self, form, finished, retries, number = battleNumber](Http::IResponse& response) {
            if (!self || self->battleNumber != number) return;
            // A refusal is an answer and is accepted as such. Only a request without one is
            // repeated.
            if (!response.IsRefused() && retries > 0)
                self->StartRoutine(self->RepeatStart(form, finished, retries - 1));
            else if (finished)
                finished(false);
        });
}

/// The server may have begun the battle without a response. It recognizes the same request, and begins it once.
Routine BattleServer::RepeatStart(WebForm form, Finished finished, int retries) {
    // Read before the wait, to notice a new battle that was prepared during it. The form is a
    // copy, because the callback that started this routine is gone by the time it resumes.
    const int number = battleNumber;
    co_await RealSeconds(kRetrySeconds);
    if (battleNumber == number) SendStart(form, std::move(finished), retries);
}

void BattleServer::ReadStart(Http::IResponse& response) {
    const JsonPrefs data(response.Data());
    // PrepareToBattle sets -1 too, so a reply without a number leaves the battle as unnumbered as
    // before.
    battleId = data.ValueInt("battleId", -1);
    if (data.Contains("options"))
        bonusOptions = ReadBonusOptions(JsonPrefs(data.Value("options/BonusDispatcher")));
    botNames = ReadBotNames(data);
    isBattleRunning = IsRecorded();
    // The first batch leaves twenty seconds from now. OnFrame counts down.
    canSendEvents = kSendSeconds;

    // Ends a tracking that an earlier battle may have left, so that the handler isn't registered
    // twice.
    StopTracking();
    isTracking = true;
    controllerTimes.Start(World::Current().RealTime(), InputPlayer::Get().LastActiveController());
    InputPlayer::Get().LastActiveControllerChanged.Add({this, &BattleServer::OnControllerChanged});
}

void BattleServer::OnControllerChanged(ControllerKind kind) {
    controllerTimes.Activate(World::Current().RealTime(), kind);
}
// Can be called at any time. Only the first call after a start returns statistics; the others
// return an empty table and leave the input player alone.
Value BattleServer::StopTracking() {
    if (!std::exchange(isTracking, false)) return Value::Table();
    InputPlayer& input = InputPlayer::Get();
    input.LastActiveControllerChanged.Remove({this, &BattleServer::OnControllerChanged});
    return controllerTimes.Stop(World::Current().RealTime(), input.LastActiveController());
}

// --- What happens

void BattleServer::StartTimer(int secondsFromStart) {
    // Reports the beginning once per battle. If the room was full at the start, the flag is
    // already set and nothing is sent.
    if (std::exchange(isBattleBegin, true)) return;
    DoRequest("/battle/begin", Value::Table({{"timeStarted", secondsFromStart}}));
}
void BattleServer::Kill(int victimId, int experience) {
    if (profile->IsBattleTutorial()) return;
    DoRequest("/battle/kill", Value::Table({{"victimId", victimId}, {"experience", experience}}));
}
// Unlike kills and taken items, deaths are reported in the tutorial as well.
void BattleServer::Death(int killerId) {
    DoRequest("/battle/death", Value::Table({{"killerId", killerId}}));
}
void BattleServer::UseConsumable(int consumableId) {
    DoRequest("/battle/useConsumable", Value::Table({{"consumableId", consumableId}}));
}
// The price is passed on with a minus, as an expense that the server hasn't heard of yet. After 3
// gold found and 5 spent since the last batch, goldSinceReport is -2.
void BattleServer::BuyRespawnBonus(BonusType type, int gold) {
    DoRequest("/battle/buyBonus",
              Value::Table({{"type", NameOf(type)}, {"price", VQ::Price::Gold(gold).ToDictionary()}}), -gold);
}
void BattleServer::BuyGameProlongation(int gold) {
    DoRequest("/battle/buyProlongation",
              Value::Table({{"duration", GameData::ProlongTimeAddition},
                            {"price", VQ::Price::Gold(gold).ToDictionary()}}),
              -gold);
}
void BattleServer::BuyHastenRespawn(int gold) {
    DoRequest("/battle/buyHastenRespawn", Value::Table(), -gold);
}
void BattleServer::OnItemTaken(EventId, EventInfo* info) {
    const auto taken = info->As<ItemTakenEvent>();
    // The event also tells what other players take, which is not for this player's report.
    if (taken.takerId != battle->MyPlayerId() || profile->IsBattleTutorial()) return;
    // Silver is summed up until the end of the battle is sent, whereas gold is settled with each
    // batch; see SendEvents.
    if (taken.type == BonusType::Silver) silverFound += taken.amount;
    DoRequest("/battle/takeItem", Value::Table({{"item", NameOf(taken.type)}, {"amount", taken.amount}}),
              taken.type == BonusType::Gold ? taken.amount : 0);
}

// A counter that was never set reads as 0.
int BattleServer::Counter(std::string_view name) const {
    const int* value = battleStatistics->BattleStats().Find(name);
    return value ? *value : 0;
}

Value BattleServer::CurrentStats() const {
    // There may be no vehicle at the moment. The odometer then falls back to the counted mileage,
    // and the armor to 0.
    const IVehicleController* vehicle = battle->MyVehicle();
    Value stats =
        Value::Table({{"odometer", vehicle ? Value(vehicle->Odometer()) : Value(Counter("Mileage"))}});
    for (const auto& [key, name] : kStats)
        stats.Set(key, Counter(name));
    stats.Set("clientArmor ", vehicle ? vehicle->Armor() : 0);  // the server's key contains the space
    return stats;
}

// Takes the statistics at the time of the event, not of its sending. The number comes from
// eventsCounter, which only DoRequest raises, so the end that StoreUnsent adds for a running
// battle bears the number that the next event will get.
std::string BattleServer::DescribeEvent(std::string_view path, Value data) const {
    data.Set("stats", CurrentStats());
    data.Set("ping", Ping());
    data.Set("timestamp", TimeStamp());
    data.Set("timeInBattle", Value(battle->TimeInBattleStage()).ToInt());
    data.Set("timeInBattleRealtime", Value(battle->TimeInBattleRealtime()).ToInt());
    data.Set("path", path);
    data.Set("eventId", eventsCounter);
    return WriteJson(data);
}

// Only queues the event; OnFrame sends it. The counter is raised after the description, which
// makes the first event number 0, and the copy is stored last, so that it contains the new event.
void BattleServer::DoRequest(std::string_view path, Value data, int gold) {
    goldSinceReport += gold;
    events.push_back(DescribeEvent(path, std::move(data)));
    ++eventsCounter;
    KeepRunningBattle();
}

/// Before the battle has ended, only this class knows what the server's figures lack. While a batch is on its way, nobody does.
void BattleServer::UpdateBalance() {
    if (!battle->IsOpen() || eventsSendingCount > 0) return;
    if (isTraining && isBattleRunning) return;  // what is found in it, the server never hears of
    profile->SetUnreported(goldSinceReport, silverFound);
}

// --- The end

Value BattleServer::DescribeEnd(std::string_view disconnectCause, const Value& controllerStats) const {
    // The controller statistics are passed in, because obtaining them ends the tracking.
    // StoreUnsent describes the end of a battle that may well go on, and gives none.
    Value end = Value::Table({{"place", statTable->MyVehicleRank()},
                              {"isProperBattleEnd", Counter("ProperEndBattle")},
                              {"isRealtimeDisconnect", Counter("RealtimeDisconnect")},
                              {"isEnoughPlayers", statTable->IsEnoughPlayers()},
                              {"disconnectCause", disconnectCause.empty() ? Value() : Value(disconnectCause)},
                              {"controllerStats", controllerStats}});
    if (battle->IsTeamMode()) {
        end.Set("myTeamScore", scoreCounter->FriendTeamScore());
        end.Set("enemyTeamScore", scoreCounter->EnemyTeamScore());
    }
    return end;
}

void BattleServer::EndBattle(std::string_view disconnectCause, Finished finished) {
    // Comes before the early return, so a battle that isn't recorded is calculated too, and before
    // StoreUnsent, which notes the total played time as it is after this battle.
    if (!isTraining) battleStatistics->CalcOverallBattleStatistics();
    if (!IsRecorded()) {
        if (finished) finished(false);
        return;
    }
    // Decides whether EndFailed shows a message: only when the battle was finished properly or the
    // player left it himself.
    isEndMeant = Counter("ProperEndBattle") == 1 || disconnectCause == kLeftByPlayer;
    // A negative countdown makes OnFrame send as soon as no other batch is on its way.
    canSendEvents = -1;
    // While this is set, neither success nor failure of a batch restarts the countdown, so the
    // next one leaves without a pause.
    isWaitingForBattleEnd = true;
    sendEventsRetryCount = kRetries;
    lastEndRetry = World::Current().RealTime() + kMaxEndSeconds;
    onFinished = std::move(finished);
    // Must come before DoRequest. In a battle that still counts as running, the copy stored there
    // would get a second end behind the real one.
    isBattleRunning = false;
    DoRequest("/battle/end", DescribeEnd(disconnectCause, StopTracking()));
    // Stored before anything is sent, so that the report survives if the game is closed before the
    // reply. DoRequest no longer does it, as the battle isn't running any more.
    StoreUnsent();
    Preferences::Current().TryFlush();
}

void BattleServer::OnFrame() {
    if (!IsRecorded()) return;
    // Unscaled time, so that a paused or slowed game doesn't hold up the reports.
    canSendEvents -= World::Current().UnscaledDeltaTime();
    if (canSendEvents < 0 && !isSendingActive && !events.empty()) SendEvents();
}

// Gets the number as a parameter, because SendUnsent also reports battles other than the current
// one. The caller adds the events.
std::shared_ptr<Http::IRequest> BattleServer::NewReport(int battle) const {
    auto request = http->CreateRequest("/battle/events");
    request->Form().Add("timestamp", std::to_string(TimeStamp()));
    request->Form().Add("battleId", std::to_string(battle));
    return request;
}

void BattleServer::SendEvents() {
    const auto request = NewReport(battleId);
    bool isEnd = false;
    for (const std::string& event : events) {
        request->Form().Add("events[]", event);
        // The end is recognized by its path in the written JSON, so this relies on slashes being
        // written without an escape.
        isEnd |= event.find("/battle/end") != event.npos;
    }
    // The events stay queued until the server has accepted them, and new ones may join meanwhile.
    // If 5 are sent and 2 are added on the way, EventsSent removes the first 5 and keeps the 2.
    eventsSendingCount = events.size();
    // What the batch contains counts as reported from here on; the sum starts anew for the events
    // that follow.
    goldSinceReport = 0;
    // Silver stays unreported in all batches before the one with the end.
    if (isEnd) silverFound = 0;
    isSendingActive = true;
    const Handle<BattleServer> self = this;
    http->StartAsyncRequest(
        request,
        [self, isEnd, number = battleNumber](Http::IResponse& response) {
            if (self && self->battleNumber == number) self->EventsSent(response, isEnd);
        },
        [self, isEnd, number = battleNumber](Http::IResponse& response) {
            if (self && self->battleNumber == number) self->EventsFailed(response, isEnd);
        });
}

void BattleServer::EventsSent(Http::IResponse& response, bool isEnd) {
    isSendingActive = false;
    // If the battle has ended while this batch was on its way, the events behind it, the end among
    // them, leave on the next frame.
    if (!isWaitingForBattleEnd) canSendEvents = kSendSeconds;
    // Set to 0 before UpdateBalance, which returns while a batch counts as being on its way.
    const auto sent = static_cast<std::ptrdiff_t>(std::exchange(eventsSendingCount, 0));
    events.erase(events.begin(), events.begin() + sent);
    UpdateBalance();
    if (isEnd) EndSucceeded(response);
}

// Keeps the events, so the next batch contains them again together with any newer ones.
// eventsSendingCount stays set as well, which holds back UpdateBalance until a batch has been
// accepted.
void BattleServer::EventsFailed(Http::IResponse& response, bool isEnd) {
    isSendingActive = false;
    if (!isWaitingForBattleEnd) canSendEvents = kRetrySeconds;
    // Without the end in it, a batch is repeated without limit. With it, both the count and the
    // time must allow another try: after failures 3, 6 and 11 seconds from the end, the first two
    // are followed by a retry, and the third gives up because ten seconds have passed.
    if (!isEnd || (sendEventsRetryCount-- > 0 && World::Current().RealTime() < lastEndRetry)) return;
    // Nothing is lost by this, as EndBattle has stored the same events for SendUnsent.
    events.clear();
    eventsSendingCount = 0;
    EndFailed(response);
}

void BattleServer::EndSucceeded(Http::IResponse& response) {
    // The copy from EndBattle has served its purpose; left in place, it would be sent once more.
    ForgetUnsent(UnsentKey());
    isWaitingForBattleEnd = false;
    profile->SaveToServer();  // the player's totals, should he close the game now
    // The server has accepted the end at this point. A reply that can't be read is therefore only
    // logged, and `finished` still gets true.
    try {
        result.Load(JsonPrefs(response.Data()));
    } catch (...) {
        LogCurrentException("reading the result of a battle");
    }
    // Empties the member before the call, so that the callback can prepare the next battle and
    // isn't called a second time.
    if (const Finished finished = std::exchange(onFinished, {})) finished(true);
}

void BattleServer::EndFailed(Http::IResponse& response) {
    isWaitingForBattleEnd = false;
    result.isPending = !IsUnwanted(response);
    // The stored copy takes over from here. SendUnsent plans its own further attempts as long as
    // the report isn't settled.
    CallLater({this, &BattleServer::SendUnsent}, kSendSeconds);
    LogError("Battle result load failed! {0} {1}", response.ErrorText(), MaskSecrets(response.Text()));
    if (const Finished finished = std::exchange(onFinished, {})) finished(false);
    const std::string_view reason = result.isPending ? "lblResultPending" : "RealtimeDisconnect";
    if (isEndMeant) messageBox->Show(IMessageBox::Type::Info, Localizer::GetText(reason));
}

// --- Unsent reports

/// The server takes a report from the battle's player alone, so it waits for him when somebody else has logged in.
std::string BattleServer::UnsentKey() const {
    return Format("UnsentBattle{0}", profile->ID());
}

// Replaces the player's previous copy, so there is one stored report per player at most. It only
// sets the text; flushing is left to the callers.
void BattleServer::StoreUnsent() const {
    Value list = Value::List();
    for (const std::string& event : events)
        list.Add(event);
    Value report = Value::Table({{"battleId", battleId}});
    // A running battle is only ever read back after the game was closed in it, which was its end.
    if (isBattleRunning) {
        // Brings the counters up to date before they are copied below.
        battleStatistics->UpdateBattleStats();
        // Added to the stored list alone and not to `events`, so the battle goes on and the next
        // copy gets a fresh end.
        list.Add(DescribeEvent("/battle/end", DescribeEnd("FailureDisconnect", {})));
    } else {
        // The total as it is after this battle, by which CountUnsaved later tells whether the
        // battle was saved with the player's totals.
        report.Set("playedTime", PlayedTime());
    }
    Value stats = Value::Table();
    for (const auto& [name, count] : battleStatistics->BattleStats())
        stats.Set(name, count);
    // Without these statistics CountUnsaved returns at once, which keeps training battles out of
    // the totals.
    if (!isTraining) report.Set("battleStats", stats);
    report.Set("events", list);
    Preferences::Current().SetText(UnsentKey(), WriteJson(report));
}

void BattleServer::KeepRunningBattle() {
    if (!isBattleRunning) return;
    StoreUnsent();
    // In the background, because this happens with each event and shouldn't hold up a frame.
    Preferences::Current().FlushInBackground();
}

/// In all battles. It tells whether the player's totals contain one that has ended.
int BattleServer::PlayedTime() const {
    const int* time = battleStatistics->OverallBattleStats().Find("TotalPlayedTime");
    return time ? *time : 0;
}

/// Adds a battle to the player's totals that was never ended, or whose end was never saved.
void BattleServer::CountUnsaved(const Value& report) {
    const Value& battleStats = report["battleStats"];
    // Only reports of ended battles have a playedTime. If it is 500 and the totals show 500 or
    // more, they already contain the battle; if they show 480, its end was never saved and the
    // counters are added. A report without it comes from a battle that was cut off, and is added
    // in any case.
    if (!battleStats.IsTable() || (report.Has("playedTime") && PlayedTime() >= report["playedTime"].ToInt()))
        return;
    IBattleStatistics::Counters counters;
    for (const auto& [key, count] : battleStats.Members())
        counters.Set(key, count.ToInt());
    battleStatistics->AddToOverallBattleStats(counters);
    profile->SaveSoon();
}

/// The server deduplicates reports by their numbers, and pays once.
void BattleServer::SendUnsent() {
    const std::string key = UnsentKey(), stored = Preferences::Current().GetText(key);
    if (stored.empty() || isSendingUnsent) return;
    const JsonPrefs unsent(stored);
    if (isBattleRunning && unsent.ValueInt("battleId") == battleId) return;  // a new log-in during the battle
    const auto request = NewReport(unsent.ValueInt("battleId"));
    const Value list = unsent.ValueObjectList("events");
    for (const Value& event : list.Items())
        request->Form().Add("events[]", event.ToText());

    isSendingUnsent = true;
    const Handle<BattleServer> self = this;
    // Shared by both callbacks. The stored report is dealt with before `self` is checked, so that
    // a delivered one is forgotten even if this object is gone.
    const auto finish = [self, key, stored](bool isSettled) {
        // A battle that has ended since then has a report of its own.
        if (isSettled && Preferences::Current().GetText(key) == stored) ForgetUnsent(key);
        if (!self) return;
        self->isSendingUnsent = false;
        // Removes an attempt that is already planned, so that there is one at most.
        self->CancelCall({self.Get(), &BattleServer::SendUnsent});
        if (!isSettled) self->CallLater({self.Get(), &BattleServer::SendUnsent}, kSendSeconds);
    };
    http->StartAsyncRequest(
        request,
        [finish, self, key, stored](Http::IResponse&) {
            finish(true);
            if (self) self->UpdateBalance();
            // The totals are those of whoever is logged in now, so the battle is added only if
            // that is still its player. The captured text is used because the stored one may
            // already be deleted.
            if (self && self->UnsentKey() == key) self->CountUnsaved(ParseJson(stored));
        },
        [finish, self, key](Http::IResponse& response) {
            // A refusal settles the report only while its own player is logged in. For anybody
            // else the server would refuse it anyway, so it is kept.
            finish(IsUnwanted(response) && self && self->UnsentKey() == key);
        });
}
