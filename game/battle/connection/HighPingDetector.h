#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engine/rooms/Room.h"
#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"

namespace Disconnect {
class BattleConnectManager;
}

/// Watches the own ping during a battle. It warns the player, leaves the battle when the ping stays too high, and hands
/// the master role to a player with a better connection. Pings are in milliseconds; the limits are GameData's.
class HighPingDetector : public engine::Component {
    ENGINE_CLASS(HighPingDetector)
public:
    ENGINE_NESTED_ENUM(ReasonForSwitching, AveragePing = 1, MaxPing = 2, Pause = 3)

    // Player properties
    static constexpr const char* PING_PROPERTY = "Ping";
    static constexpr const char* AVERAGE_PING_PROPERTY = "AveragePing";
    static constexpr const char* READY_TO_TAKE_MASTERY = "ReadyToTakeMastery";
    /// Stands for a ping that wasn't published.
    static constexpr int NULL_PING = 10000;

    struct Successor {
        engine::RoomPlayerRef player;
        int ping;
    };

    /// Whether this client is the master and not alone.
    static bool IsCanSwitchMaster();
    /// Before a pause: hands the master role to anybody with an acceptable ping.
    static void ForceSwitchMasterFromMe();
    /// The other player with the lowest average ping or, with `isFilterMaxPing`, with the lowest current ping below the
    /// master's limit. `isReadiness` takes only players whose vehicle has appeared.
    static std::optional<Successor> FindPlayerWithMinPing(bool isFilterMaxPing, bool isReadiness);
    /// Whether a pause leaves the connection, and so the battle, alone.
    static bool KeepsConnectionInBackground();

    static int GetPingPlayer(const engine::RoomPlayer& player, bool isAveragePing);
    static bool GetReadinessPlayer(const engine::RoomPlayer& player);
    /// Rounded half to even.
    static int AveragePing(std::span<const int> listPings);

protected:
    void OnCreate() override;
    void OnPause(bool paused) override;

private:
    static void SwitchMasterFromMe(const Successor& successor, ReasonForSwitching reason);
    static void SendPing(int ping, bool isAveragePing);
    static void SendReadyToTakeMastery(bool ready);

    void OnMainVehicleAppeared(EventId, EventInfo*);
    void OnBeforeReconnecting(EventId, EventInfo*) { StopAllRoutines(); }
    void OnImMaster(EventId, EventInfo*) { pings.clear(); }
    void OnNotInBattle(EventId, EventInfo*);

    engine::Routine Detecting();
    engine::Routine CheckPingToSwitchMaster();
    void CheckHighPingRun(int ping);
    void CheckAveragePing(int ping);

    Dispatcher::Subscriptions subscriptions;
    Disconnect::BattleConnectManager* connection = nullptr;
    bool isEnabled = true;      // false during a pause
    std::vector<int> pings;     // for the next average
    std::vector<int> maxPings;  // the current run above the master's limit
    int stepMP = 0;             // its length in passes; negative during the hold-off after a hand-over
};
