#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/battle/matchmaking/IMatchMaker.h"
#include "game/battle/matchmaking/RoomMaster.h"

class BattleController;
class BattleServer;
class GameData;
class IConsumableInventoryPanelController;
class ILocalServers;
class IProfile;
class IPlatoonsController;
class IRealtimeConnectionService;
class ISceneLauncher;
class ISocialSettings;
class PlayerStat;
class RoomInfoManager;
class TankData;
class UserVehicle;
namespace Disconnect {
class BattleConnectManager;
}
namespace Http {
class IManager;
}

/// Takes the player from the loaded battle scene into a room and spawns his vehicle there; after a drop, once more.
///
///     vehicle templates -> connection -> room list -> join or create -> team -> start report -> "VehicleSpawn"
///
/// Its RoomMaster does the master client's part of that.
class GameManager : public engine::Component {
    ENGINE_CLASS(GameManager)
public:
    static constexpr float CRIT_DAMAGE_RATIO = 1.31f, NORM_DAMAGE_RATIO = 0.71f;
    static constexpr float RANDOM_DAMAGE_RATIO_LOWER_BOUND = 0.95f, RANDOM_DAMAGE_RATIO_UPPER_BOUND = 1.05f;

    inline static engine::Handle<GameManager> Instance;

    /// The vehicle for the next battle, as it is now.
    static void SetMainVehicle(const UserVehicle& vehicle);
    /// The own team; negative while it isn't known.
    static int MatchedTeam();
    /// Whether the game server has accepted this battle.
    static bool BattleOptionsReceived();
    /// Only players with the same version meet.
    static std::string RealtimeRoomVersion();
    /// On the room service's clock; negative before the room is joined.
    double MyJoinRoomTime() const { return myJoinRoomTime; }

    /// The value of the player property "st": "Ann, True" for a player who hides her flag.
    std::string SerializedTransferableSettings() const;

protected:
    void OnCreate() override;
    void OnStart() override;

private:
    static constexpr int kNoTeam = -1, kAwaitingTeam = -2;
    static constexpr float MAX_ENTER_ROOM_WAITING = 6;  // seconds, for the master's answer
    static constexpr int kMaxRoomOpenWaiting = 10;      // seconds

    engine::Routine Connect();
    void EnterTheRoom(EventId = EventId::Manual, EventInfo* = nullptr);
    engine::Routine WaitForRealtimeState();
    void SelectAndJoinRoom();
    engine::Routine FindOrCreateRoom();
    bool IsRoomBeingOpened() const;
    engine::Routine JoinRoom_Routine(std::string roomName);
    void OnRealtimeJoinedRoom(EventId, EventInfo*);
    engine::Routine OwnFirstSpawn();
    std::shared_ptr<TankData> CreateVehicleRecord() const;
    void SetPlayerProperties(const TankData& record, const PlayerStat* statistics) const;
    engine::Routine RequestTeam(std::shared_ptr<TankData> record);
    void OnTeamIdReceived(EventId, EventInfo* info);
    void StartBattleReport(bool roomWasFulled);
    void Spawn(const std::shared_ptr<TankData>& record) const;
    void DisconnectFor(const std::string& cause) const;
    void BeforeReconnecting(EventId, EventInfo*);

    IMatchMaker* matchMaker = nullptr;
    IProfile* profile = nullptr;
    GameData* gameData = nullptr;
    ISocialSettings* socialSettings = nullptr;
    BattleServer* battleServer = nullptr;
    BattleController* battleController = nullptr;
    Disconnect::BattleConnectManager* connection = nullptr;
    ISceneLauncher* sceneLauncher = nullptr;
    IConsumableInventoryPanelController* inventoryPanel = nullptr;
    IPlatoonsController* platoonsController = nullptr;
    RoomInfoManager* roomInfoManager = nullptr;
    IRealtimeConnectionService* realtimeConnectionService = nullptr;
    Http::IManager* http = nullptr;
    ILocalServers* localServers = nullptr;  // null when others run the servers
    Dispatcher::Subscriptions subscriptions, roomListSubscription;

    int mapId = 0;
    int matchedTeam = kNoTeam;
    double myJoinRoomTime = -1;
    bool battleOptionsReceived = false;
    bool looksForAnotherRoom = false;  // the first one was full
    std::optional<RoomMaster> roomMaster;
};
