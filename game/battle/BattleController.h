// The hub of a battle scene: its clock, its end, and the tables that the rest of the battle reads.
//
//     if (VehicleController* mine = BattleController::MyVehicle()) ...
//     for (const auto& enemy : BattleController::vehicles->GetMyEnemies()) ...
//
// What other clients send is handled by its parts: BattleSpawner (vehicles, pick-ups, battle items), BattleProperties
// (published parameters and scores), EffectRouter and KillCounter.
#pragma once

#include <deque>
#include <memory>
#include <string>

#include "engine/base/OrderedMap.h"
#include "engine/physics/Collider.h"
#include "engine/rooms/RoomListener.h"
#include "engine/scene/Component.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Task.h"
#include "game/app/Dispatcher.h"
#include "game/battle/BattleControllerVehicles.h"
#include "game/battle/score/PlayerStat.h"
#include "game/model/records/BonusType.h"
#include "game/ports/IBattleController.h"

class BackgroundTracksPlayer;
class BattleProperties;
class BattleServer;
class BattleSpawner;
class BattleStatisticsManager;
class EffectRouter;
class GameManager;
class IBattleCamera;
class IBattleController;
class IMessageBox;
class IProfile;
class IProlongBattleModel;
class ISceneLauncher;
class KillCounter;
class ScoreCounter;
class ShellPoolManager;
class UIFrame;
namespace Disconnect {
class BattleConnectManager;
}
namespace engine {
class Container;
class NetworkView;
class Template;
struct MessageInfo;
}  // namespace engine

class BattleController : public engine::Component, public engine::RoomListener {
    ENGINE_CLASS(BattleController)
public:
    using EndBattleCause = IBattleController::EndBattleCause;
    /// Event codes of the room service; game/battle/network/SpawnEvents.h builds and parses their content.
    ENGINE_NESTED_ENUM(BattleEvent, BotSpawn = 2, BonusSpawn = 3, BattleItemSpawn = 4)

    static constexpr int DEFAULT_TARGET_ID = -1;

    BattleController();
    ~BattleController() override;

    // --- The running battle. Without one the accessors give neutral values.
    inline static engine::Handle<BattleController> Instance;
    /// Owned by the controller; null outside of a battle scene.
    inline static BattleControllerVehicles* vehicles = nullptr;
    /// The consumables taken into this battle: count by consumable id.
    inline static engine::OrderedMap<int, int> battleInventory;

    static VehicleController* MyVehicle();  // null before the own spawn
    static int MyPlayerId();                // -1 before the own spawn
    static int MyPlayerTeamId();
    /// The record of every player and bot; each vehicle adds its own. Null outside of a battle scene.
    static PlayerStats* GameStat();
    /// Who last destroyed the own vehicle; 0 for nobody, and after the revenge.
    static int LastOffender();
    static bool IsTeamMode();
    /// From the own spawn until the battle ends or the connection drops.
    static bool PlayerInBattle();
    static bool IsBattleFinished();
    /// After the own death, in whole seconds; at least 1.
    int SecondsToRespawn() const;
    /// Whether the battle will still go on in so many seconds.
    static bool IsTimeToRespawn(int seconds = 0) { return TimeRemaining() - seconds >= 2; }
    /// Whether the battle counts as played to its end: its ordinary time is over, also when the player has prolonged it.
    static bool BattleAccomplished();

    // --- The clock, in seconds. It starts with the own spawn and stands still during a reconnection.
    static int TimeRemaining();
    static float TimeInBattleStage();     // by the frame clock
    static float TimeInBattleRealtime();  // by the room service's clock, which decides the end
    /// What prolongations have taken off both.
    static float ProlongedTime();

    // --- Physics settings that vehicles and weapons share
    static engine::LayerMask TerrainLayerMask();
    static engine::LayerMask HitMask();
    static engine::PhysicsMaterial BumpersPhysicMaterial();

    // --- Ending and leaving
    /// Ends the battle for this client: disconnects, reports the end and shows the final score table.
    static void EndBattle(EndBattleCause cause);
    /// Loads the hangar. `normalExit` is false after a failure.
    void ExitToHangar(bool normalExit);
    /// Closes the top window, or asks whether to quit the battle.
    void OnBackButtonClick();
    /// Whether the next disconnection is intended.
    bool NormalDisconnect() const { return normalDisconnect; }

    // --- Purchases
    /// Queues a bonus (Reload or Attack), already paid for, for the next own respawn.
    static void RememberBonus(BonusType type, int price);
    /// In gold.
    int CurrentProlongPrice() const;
    /// Adds paid seconds to the clock.
    void ProlongGameForMoney(float additionTime);

    // --- For the registry and the vehicles
    engine::NetworkView* RealtimeView() const { return realtimeView.Get(); }
    void SetMainVehicle(VehicleController& vehicle);
    void ForgetPlayerData(int playerId);
    /// After a score has changed.
    void RefreshStatTable() const;
    /// Applies a table of properties to that player's vehicle. It waits 4.5 s for a vehicle that isn't registered
    /// yet, then drops the table.
    void OnPlayerPropertiesChanged(int playerId, const engine::Value& table);

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;
    void OnPause(bool paused) override;
    void OnDestroy() override;

private:
    struct AfterRespawnBonus {
        BonusType type;
        int price;
    };

    static constexpr double kMaxPause = 2;  // seconds in the background before the battle ends

    engine::Routine AddBattleTutorialComponent();
    float DeltaTimeRealtime();
    void StartClock();
    void EndIfPausedTooLong();
    void Finish(EndBattleCause cause);
    void DisconnectAndShow();
    void OpenStatTable() const;
    void ShowRespawnTable();
    void AfterCountdown();
    void ApplyAfterRespawnBonus();
    void OnVehicleJoinedBattle(EventId, EventInfo* info);
    void OnVehicleLeftTheGame(EventId, EventInfo* info);
    void OnMainVehicleAppeared(EventId, EventInfo*);
    void OnDeathAnimationDone(EventId, EventInfo* info);
    void OnVehicleRespawned(EventId, EventInfo* info);
    void OnBeforeReconnecting(EventId, EventInfo*);
    void OnTroubleDisconnect(EventId, EventInfo*);
    void OnMasterChanged(const engine::RoomPlayerRef& master) override;
    void OnPlayerPropertiesChanged(const engine::RoomPlayerRef& player,
                                   const engine::Value& changes) override;
    void OnRoomPropertiesChanged(const engine::Value& changes) override;
    /// The remote call.
    void VehicleSpawn(std::string name, engine::Vector3 position, engine::Quaternion rotation, int viewId,
                      engine::Value vehicleData, int superWeaponId, int vehicleId,
                      const engine::MessageInfo& info);

    // Set in the scene
    engine::LayerMask hitMask;
    engine::PhysicsMaterial bumpersPhysicMaterial;
    std::shared_ptr<engine::Template> battleMain, battleStatTable;  // windows

    ISceneLauncher* sceneLauncher = nullptr;
    IProfile* profile = nullptr;
    GameManager* gameManager = nullptr;
    Disconnect::BattleConnectManager* connection = nullptr;
    BackgroundTracksPlayer* backgroundTracksPlayer = nullptr;
    BattleServer* battleServer = nullptr;
    ScoreCounter* scoreCounter = nullptr;
    BattleStatisticsManager* statistics = nullptr;
    ShellPoolManager* shellPoolManager = nullptr;
    UIFrame* uiFrame = nullptr;
    IMessageBox* messageBox = nullptr;
    IBattleCamera* battleCamera = nullptr;
    IProlongBattleModel* prolongModel = nullptr;
    engine::Container* instantiator = nullptr;

    std::unique_ptr<BattleControllerVehicles> registry;
    std::unique_ptr<BattleSpawner> spawner;
    std::unique_ptr<BattleProperties> properties;
    std::unique_ptr<EffectRouter> effectRouter;
    std::unique_ptr<KillCounter> killCounter;
    engine::Handle<engine::NetworkView> realtimeView;
    Dispatcher::Subscriptions subscriptions;
    PlayerStats gameStat;
    std::deque<AfterRespawnBonus> afterRespawnBonuses;

    int myPlayerId = -1, myPlayerTeamId = 0;
    float battleDuration = 0, prolongedTime = 0;
    float timeInBattleStage = 0, timeInBattleRealtime = 0;
    double previousRealtimeTime = -1;
    double battleAccomplishedTime = INFINITY;  // on the room service's clock
    double pausedAt = -1;                      // real time; negative while the application runs
    double respawnAt = 0;                      // game time
    bool roomWasFulled = false;                // the clock has started
    bool isBattleFinished = false;
    bool isCanBattleEndByPause = false;
    bool normalDisconnect = false;
    bool isReturningToHangar = false;
};
