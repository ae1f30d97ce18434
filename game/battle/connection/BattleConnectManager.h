#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/rooms/RoomListener.h"
#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/battle/connection/PlayerDisconnectInfo.h"

class BattleController;
class BattleServer;
class IMessageBox;
class IProfile;
class ISplashScreen;
class PlayerStat;
class TankData;
namespace Http {
class IManager;
}

namespace Disconnect {

ENGINE_ENUM(CatcherState, Sleep = 0, InBattle = 1, InRoom = 2, Connected = 3, Reconnecting = 4,
            ReconnectNeeded = 5, CannotConnect = 6, WaitingMasterResponse = 7, ForcedDisconnect = 8)

/// Watches the connection of a battle scene. It turns room callbacks into bus events, reconnects after a drop, leaves in
/// an orderly way and, on the master client, reserves the places of players who dropped.
class BattleConnectManager : public engine::Component, public engine::RoomListener {
    ENGINE_CLASS(BattleConnectManager)
public:
    inline static engine::Handle<BattleConnectManager> Instance;

    /// Whether this client runs the bots, the pick-ups and the room's rules now.
    static bool IsMasterClient();
    /// Whether drops are repaired at all.
    static bool IsEnabled();
    /// Whether the room service was ever reached for this battle.
    bool HasConnected() const { return state != CatcherState::Sleep; }
    bool InBattle() const { return state == CatcherState::InBattle; }
    bool Reconnecting() const {
        return state == CatcherState::Reconnecting || state == CatcherState::ReconnectNeeded;
    }

    /// Tells the master that this player leaves for good, disconnects, then runs the callback.
    void ForcedDisconnect(std::function<void()> afterDisconnectCallback = {});

    /// Leaves a room in which this player has no vehicle yet.
    void ReturnToLobby();

    // --- What survives a reconnection
    /// False from the first drop on.
    bool FirstConnect() const { return firstConnect; }
    /// Empty until the own vehicle has appeared.
    const std::string& LastRoomName() const { return lastRoomName; }
    engine::Vector3 MyLastPosition() const { return myLastPosition; }
    engine::Quaternion MyLastRotation() const { return myLastRotation; }
    /// Null before the first drop.
    const std::shared_ptr<TankData>& MyLastTankData() const { return myLastTankData; }
    const std::shared_ptr<PlayerStat>& MyLastPlayerStat() const { return myLastPlayerStat; }
    /// The own vehicle was out of play at the drop.
    bool RespawnAfterReconnect() const { return respawnAfterReconnect; }
    void StoreValue(std::string_view valueName, engine::Value value) {
        storeForReconnect.Set(valueName, value);
    }
    /// None when nothing is stored under that name.
    const engine::Value& GetStoredValue(std::string_view valueName) const {
        return storeForReconnect[valueName];
    }

    // --- Reserved places
    /// Those of the current room; malformed entries are skipped.
    static std::vector<PlayerDisconnectInfo> ReservedPlaces();
    static std::optional<PlayerDisconnectInfo> GetDisconnectInfoForPlayer(int profileId);
    /// A master who left on purpose, and so needs no place.
    void SetLastMasterId(int playerId) { lastMasterId = playerId; }

protected:
    void OnCreate() override;
    void OnQuit() override { state = CatcherState::ForcedDisconnect; }
    void OnDestroy() override;

private:
    static constexpr float RECONNECT_DELAY = 0.5f, RECONNECT_REPEAT_INTERVAL = 2;
    static constexpr float kPatience = 7;  // seconds of reconnecting until he is offered to leave
    static constexpr float MAX_MASTER_RESPONSE_WAITING = 3;

    void OnConnected() override;
    void OnDisconnected(engine::DisconnectCause cause) override;
    void OnRoomCreated() override;
    void OnRoomJoined() override;
    void OnJoinFailed(engine::JoinError error, std::string_view text) override;
    void OnRoomLeft() override;
    void OnPlayerEntered(const engine::RoomPlayerRef& player) override;
    void OnPlayerLeft(const engine::RoomPlayerRef& player) override;
    void OnMasterChanged(const engine::RoomPlayerRef& master) override;

    void OnMainVehicleAppeared(EventId, EventInfo*);
    void OnImMaster(EventId, EventInfo*);
    void OnVehicleConnected(EventId, EventInfo* info);
    void OnDisconnectRequest(EventId, EventInfo* info);
    void OnMasterDisconnectResponse(EventId, EventInfo*);

    void BeforeReconnect();
    engine::Routine Reconnect();
    void AskWhetherToGiveUp();
    void GiveUp();
    /// Without a key there is no message.
    void ToHangar(std::string_view cause, std::string_view messageKey = "NTPConnectionError");
    engine::Routine ForcedDisconnecting();
    void CatchOthersDisconnect(const TankData& leaver);
    engine::Routine CheckBusyList();

    IProfile* profile = nullptr;
    BattleController* battleController = nullptr;
    BattleServer* battleServer = nullptr;
    ISplashScreen* splashScreen = nullptr;
    IMessageBox* messageBox = nullptr;
    Http::IManager* http = nullptr;
    Dispatcher::Subscriptions subscriptions;

    CatcherState state = CatcherState::Sleep;
    int playersCount = 0;
    engine::RoutineHandle reconnection, leaving, expiry;
    double declinedAt = 0;  // game time, when he chose to go on reconnecting
    std::vector<std::function<void()>> afterDisconnect;

    // Players who need no reserved place when they leave
    std::set<int> kicked;            // profile ids
    std::set<int> normalDisconnect;  // player ids
    int lastMasterId = -1;

    bool firstConnect = true, respawnAfterReconnect = false;
    std::string lastRoomName;
    engine::Vector3 myLastPosition;
    engine::Quaternion myLastRotation;
    std::shared_ptr<TankData> myLastTankData;
    std::shared_ptr<PlayerStat> myLastPlayerStat;
    engine::Value storeForReconnect = engine::Value::Table();
};

}  // namespace Disconnect

using Disconnect::BattleConnectManager;
