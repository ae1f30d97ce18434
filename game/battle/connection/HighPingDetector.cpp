/*
 * Watches this client's ping in two loops that start when the own vehicle appears and end once the
 * connection is gone. Detecting judges the player's own line: it switches an alarm on and off and
 * disconnects when too many samples of one window are too high. CheckPingToSwitchMaster publishes
 * pings as player properties and, on the master, hands the role over after a run of high pings or
 * to a player with a clearly lower average. Neither loop measures while isEnabled is false.
 */
#include "game/battle/connection/HighPingDetector.h"

#include <algorithm>
#include <numeric>

#include "engine/base/Log.h"
#include "engine/rooms/RoomClient.h"
#include "game/app/Events.h"
#include "game/battle/BattleController.h"
#include "game/battle/connection/BattleConnectManager.h"
#include "game/model/GameData.h"
#include "game/util/EnumExtensions.h"

using namespace engine;

ENGINE_MEMBERS(HighPingDetector, engine::Component) {
    members.Service(&HighPingDetector::connection);
}

namespace {

constexpr float kHoldOff = 5;  // seconds after a hand-over in which high pings don't count

/// How many passes of the master check make up that time; 0 switches the check off.
int PassesIn(float seconds) {
    // With checks every 0.5 seconds, 3 seconds make 6 passes; an interval as long as the time or
    // longer gives 0. The division is defined because the loop behind both callers runs only while
    // intervalCP is above 0.
    return GameData::intervalCP < seconds ? RoundToInt(seconds / GameData::intervalCP) : 0;
}

}  // namespace

void HighPingDetector::OnCreate() {
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &HighPingDetector::OnMainVehicleAppeared});
    subscriptions.Add(EventId::BeforeReconnecting, {this, &HighPingDetector::OnBeforeReconnecting});
    subscriptions.Add(EventId::NowImMaster, {this, &HighPingDetector::OnImMaster});
    subscriptions.Add(EventId::RealtimeJoinedRoom, {this, &HighPingDetector::OnNotInBattle});
    subscriptions.Add(EventId::OnExitToHangar, {this, &HighPingDetector::OnNotInBattle});
}

bool HighPingDetector::KeepsConnectionInBackground() {
    return GameData::AllowBackgroundConnection && RoomClient::Current().settings.backgroundSeconds > 0.1f;
}

void HighPingDetector::OnPause(bool paused) {
    if (KeepsConnectionInBackground()) isEnabled = !paused;
}

void HighPingDetector::OnMainVehicleAppeared(EventId, EventInfo*) {
    if (RoomClient::Current().IsOffline()) return;
    SendReadyToTakeMastery(true);
    StartRoutine(Detecting());
    StartRoutine(CheckPingToSwitchMaster());
}

void HighPingDetector::OnNotInBattle(EventId, EventInfo*) {
    if (RoomClient::Current().IsOffline()) return;
    // Until the own vehicle has appeared, this client isn't chosen where readiness is asked for,
    // and the average from an earlier battle is overwritten.
    SendPing(NULL_PING, true);
    SendReadyToTakeMastery(false);
}

// --- The own connection

Routine HighPingDetector::Detecting() {
    RoomClient& client = RoomClient::Current();
    if (GameData::pingDetectionInterval <= 0) co_return;
    const int samples =
        std::max(RoundToInt(GameData::pingDetectionPeriod / GameData::pingDetectionInterval), 1);
    // A period of 10 seconds and an interval of 1 give 10 samples and a limit of 4, so the fifth
    // high ping in a window disconnects. At least one sample is assumed above, which keeps the
    // clamp's range valid; with just one, the limit can't be exceeded.
    const int failureLimit = std::clamp(samples / 2 - 1, 1, samples);
    bool isAlarmOn = false;
    while (client.IsConnectedAndReady()) {
        // When the inner loop sees a pause it ends the window, and counting starts from zero
        // afterwards.
        if (!isEnabled) co_await NextFrame();
        int failures = 0;
        for (int sample = 1; sample <= samples && isEnabled && client.IsConnectedAndReady(); ++sample) {
            if (client.Ping() > GameData::MaxPing() && ++failures > failureLimit) {
                LogWarning(
                    "<color=orange>[HighPingDetector] Disconnect due to high ping! Max ping={0}; Last "
                    "ping={1}</color>",
                    GameData::MaxPing(), client.Ping());
                // The master just drops: his role passes on, and he can come back as an ordinary player.
                if (BattleConnectManager::IsMasterClient())
                    client.Disconnect();
                else
                    connection->ForcedDisconnect();
                co_return;
            }
            // Judged only from the middle of the window on. With 10 samples, three high ones among
            // the first five give 3 > 2 and set off the alarm, while two don't. isAlarmOn outlives
            // the window, so the event goes out on changes only.
            const bool isMostlyHigh = failures > sample / 2;
            if (isMostlyHigh != isAlarmOn && sample >= samples / 2) {
                isAlarmOn = isMostlyHigh;
                Dispatcher::Send(EventId::HighPingAlarm, SwitchEvent{isAlarmOn});
            }
            co_await Seconds(GameData::pingDetectionInterval);
        }
    }
}

// --- The master role

Routine HighPingDetector::CheckPingToSwitchMaster() {
    while (RoomClient::Current().IsConnectedAndReady() && GameData::intervalCP > 0) {
        if (isEnabled) {
            CheckHighPingRun(RoomClient::Current().Ping());
            CheckAveragePing(RoomClient::Current().Ping());
        }
        co_await RealSeconds(GameData::intervalCP);
    }
}

void HighPingDetector::CheckHighPingRun(int ping) {
    const auto restart = [this](int step) {
        stepMP = step;
        maxPings.clear();
    };
    const int countStepsMP = PassesIn(GameData::timeMP);
    if (countStepsMP == 0 || !IsCanSwitchMaster()) return restart(0);
    // Below zero this is the hold-off after a hand-over: at 0.5 seconds per pass it starts at -10,
    // and pings are ignored until it reaches 0. From there it counts high pings in a row, and with
    // a timeMP of 3 seconds it leads to the search at 6.
    if (++stepMP < 0) return;
    if (ping <= GameData::maxPingToSwitchMaster) return restart(0);
    maxPings.push_back(ping);
    if (stepMP < countStepsMP) return;

    const std::optional<Successor> successor = FindPlayerWithMinPing(true, true);
    if (successor) {
        SwitchMasterFromMe(*successor, ReasonForSwitching::MaxPing);
        // The average of the bad run is published before restart empties maxPings. Without a
        // successor the count returns to 0, so a full run must pass before the next search.
        SendPing(AveragePing(maxPings), true);
    }
    restart(successor ? -RoundToInt(kHoldOff / GameData::intervalCP) : 0);
    pings.clear();
}

void HighPingDetector::CheckAveragePing(int ping) {
    const int countPingsForAP = PassesIn(GameData::intervalAP);
    if (countPingsForAP == 0) return;
    // With an intervalAP of 10 seconds and 0.5 per pass, the 21st call averages the 20 pings
    // before it and begins the next list with its own. A successor must be better by at least
    // deltaAP, so small differences don't move the role.
    if (std::ssize(pings) >= countPingsForAP) {
        const int averagePing = AveragePing(pings);
        SendPing(averagePing, true);
        pings.clear();
        const auto successor = IsCanSwitchMaster() ? FindPlayerWithMinPing(false, true) : std::nullopt;
        if (successor && averagePing - successor->ping >= GameData::deltaAP)
            SwitchMasterFromMe(*successor, ReasonForSwitching::AveragePing);
    }
    pings.push_back(ping);
    SendPing(ping, false);
}

bool HighPingDetector::IsCanSwitchMaster() {
    return BattleConnectManager::IsMasterClient() && RoomClient::Current().IsInRoom() &&
           RoomClient::Current().CurrentRoom()->players.size() > 1;
}

void HighPingDetector::ForceSwitchMasterFromMe() {
    if (!IsCanSwitchMaster()) return;
    if (const auto successor = FindPlayerWithMinPing(true, false))
        SwitchMasterFromMe(*successor, ReasonForSwitching::Pause);
}

std::optional<HighPingDetector::Successor> HighPingDetector::FindPlayerWithMinPing(bool isFilterMaxPing,
                                                                                   bool isReadiness) {
    const auto findLowest = [&](bool isAveragePing) {
        std::optional<Successor> best;
        const Room* room = RoomClient::Current().CurrentRoom();
        if (!room) return best;
        for (const RoomPlayerRef& player : room->players) {
            if (player->isLocal || !BattleController::vehicles->ContainsVehicle(player->number) ||
                (isReadiness && !GetReadinessPlayer(*player)))
                continue;
            const int ping = GetPingPlayer(*player, isAveragePing);
            if (!best || ping < best->ping) best = {player, ping};
        }
        return best;
    };
    // With the filter, current pings decide and even the best must be under the limit, or the role
    // would go to a player no better off. Without it averages decide, and current pings step in
    // when the lowest average is NULL_PING.
    if (isFilterMaxPing) {
        const auto best = findLowest(false);
        return best && best->ping < GameData::maxPingToSwitchMaster ? best : std::nullopt;
    }
    const auto best = findLowest(true);
    return best && best->ping == NULL_PING ? findLowest(false) : best;
}

void HighPingDetector::SwitchMasterFromMe(const Successor& successor, ReasonForSwitching reason) {
    LogInfo(
        "<color=yellow>[HighPingDetector] Switch master based on the ={0}= to \"{1}\" (average ping: "
        "{2})</color>",
        EnumExtensions::ToFriendlyString(reason), successor.player->name, successor.ping);
    RoomClient::Current().SetMaster(successor.player->number);
    Dispatcher::Send(EventId::SwitchMasterFromMe, EventInfo_SimpleEvent());
}

// --- Player properties

void HighPingDetector::SendPing(int ping, bool isAveragePing) {
    RoomClient::Current().SetPlayerProperties(
        Value::Table({{isAveragePing ? AVERAGE_PING_PROPERTY : PING_PROPERTY, ping}}));
}

void HighPingDetector::SendReadyToTakeMastery(bool ready) {
    RoomClient::Current().SetPlayerProperties(Value::Table({{READY_TO_TAKE_MASTERY, ready}}));
}

/// Nobody can bid for the master role with a lower ping than the server has measured.
int HighPingDetector::GetPingPlayer(const RoomPlayer& player, bool isAveragePing) {
    const std::map<int, int>& measured = RoomClient::Current().CurrentRoom()->pings;
    const auto ping = measured.find(player.number);
    if (ping == measured.end()) return NULL_PING;
    // Measured 80 and published 30 give 80; measured 80 and published 120 give 120.
    return std::max(
        ping->second,
        player.properties[isAveragePing ? AVERAGE_PING_PROPERTY : PING_PROPERTY].ToInt(NULL_PING));
}

bool HighPingDetector::GetReadinessPlayer(const RoomPlayer& player) {
    return player.properties[READY_TO_TAKE_MASTERY].ToBool();
}

int HighPingDetector::AveragePing(std::span<const int> listPings) {
    if (listPings.empty()) return NULL_PING;
    return RoundToInt(std::accumulate(listPings.begin(), listPings.end(), 0.0) /
                      static_cast<double>(listPings.size()));
}
