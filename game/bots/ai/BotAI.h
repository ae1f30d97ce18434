// What steers a bot, on the client that simulates it. It produces the same input as a player: steering, throttle and the
// fire button.
//
// Ten routines feed it with targets, pick-ups, destinations and paths, each on its own timer. The current state pauses
// some of them and runs one more that drives every frame. All run on the vehicle and end with the AI. This class decides
// what to do; a subclass (TankBotAI) knows how its kind of vehicle gets there.
#pragma once

#include <array>
#include <memory>
#include <span>
#include <vector>

#include "game/app/Dispatcher.h"
#include "game/app/RoutineController.h"
#include "game/bots/ai/BotBehaviour.h"
#include "game/bots/ai/BotState.h"

class BonusDispatcher;
class BonusItem;
class BotDispatcher;
class VehicleController;

/// Whether no scenery hides one vehicle from the other.
bool AreInSight(const VehicleController& a, const VehicleController& b);

class BotAI : public engine::Object {
public:
    /// The BotSettings must be loaded.
    BotAI(VehicleController& vehicle, BotBehaviours kind, BotDispatcher& dispatcher,
          BonusDispatcher& bonuses);
    ~BotAI() override;

    /// It begins to look around at once, and to drive a second later.
    void Start();
    /// Developers freeze and thaw bots with these.
    void StartBotAIRoutines();
    void StopBotAIRoutines();
    /// Once a frame: reloads, fires, and leaves the battle when its time is up.
    void MyBotUpdate();

    // --- The output
    float XAxisControl() const { return botXAxisControl; }  // -1 left to 1 right
    float YAxisControl() const { return botYAxisControl; }  // -1 reverse to 1 forward
    bool FireButtonPressed() const { return botFireButtonPressed; }

    // --- What it is doing
    VehicleController& ThisVehicle() const { return vehicle; }
    BotBehaviour& CurrentBehaviour() const { return *behaviour; }
    BotState CurrentState() const { return states.Current(); }
    /// See BotStateStack::Change. Ignored unless this client is the master and its own vehicle is in the battle.
    void SetState(BotState newState, bool saveCurrentState);
    /// Whom it fights; null for nobody.
    VehicleController* Target() const;
    void SetTarget(VehicleController* enemy);
    /// Whom its gun follows: the target while it sees him, and for a second after that. Null while he is hidden.
    VehicleController* FollowedTarget() const;
    /// With the new target, whenever SetTarget names another one.
    engine::Event<VehicleController*> TargetChanged;
    /// The corners of its path that it has yet to reach.
    virtual std::span<const engine::Vector3> PathAhead() const = 0;
    /// Whether its gun points at any enemy.
    bool BotTargetAimed() const;

    // --- Searches among the enemies that its behaviour hunts; null when there is none
    /// One that is near enough also becomes the target.
    VehicleController* GetClosestEnemyVehicle();
    VehicleController* FindWeakestEnemyVehicle() const;

    /// Plans a path to somewhere near the target.
    void GetDirectionsToTarget();
    /// One press of the fire button.
    engine::Routine Fire();

protected:
    virtual void OnTargetChanged(VehicleController* /*target*/) {}
    /// False in its first second.
    bool MayDrive() const { return stateEntries > 0; }

    // --- Movement
    virtual engine::Vector3 FindRandomPointNearPosition(engine::Vector3 position, int radius) const = 0;
    /// To `positionToMove`; false unless it gets all the way there.
    virtual bool FindPath() = 0;
    /// Chooses the next destination and plans the path to it.
    virtual void FindPositionToMove() = 0;
    virtual engine::Routine PathUpdating() = 0;
    virtual engine::Routine CheckObstaclesAround() = 0;
    virtual engine::Routine CheckingIfStuck() = 0;
    /// Drives while the bot is in that state.
    virtual engine::Routine StateUpdating(BotState state) = 0;

    /// Gives up the pick-up that it drives to, for good.
    void AbandonBonus();

    VehicleController& vehicle;
    BotDispatcher& dispatcher;
    BonusDispatcher& bonuses;
    float botXAxisControl = 0, botYAxisControl = 0;
    engine::Vector3 positionToMove;

private:
    struct RunningRoutine {
        std::shared_ptr<RoutineController> controller;
        engine::RoutineHandle handle;
    };
    static constexpr std::size_t kRoutineCount = 10;

    void EnterState();
    engine::Routine DelayAndStartBot();
    engine::Routine Aiming();
    engine::Routine GettingClosestVehicle();
    engine::Routine GettingClosestBonus();
    engine::Routine FindingOneShotEnemyVehicle();
    engine::Routine FindingTarget();
    engine::Routine Shooting();
    engine::Routine FindingPosition();

    bool IsHunted(const VehicleController& candidate) const;
    VehicleController* FindOneShotEnemy() const;
    BonusItem* GetClosestBonus() const;
    float SqrDistanceTo(const engine::Component& other) const;
    void CheckBotLifetime();

    void OnBotBehaviourTakesDamage(EventId, EventInfo* info);
    void OnBotBehaviourVehicleKilled(EventId, EventInfo* info);
    void OnBotBehaviourVehicleLeft(EventId, EventInfo* info);
    void OnBotBehaviourBonusDestroyed(EventId, EventInfo* info);

    std::unique_ptr<BotBehaviour> behaviour;
    BotStateStack states;
    int stateEntries = 0;
    std::array<RunningRoutine, kRoutineCount> routines;
    engine::RoutineHandle starting, updatingRoutine;
    Dispatcher::Subscriptions subscriptions;

    const float stopSqrDistanceToOtherVehicles;
    engine::Handle<VehicleController> target;
    double targetSeenAt = -INFINITY;  // game time
    engine::Handle<BonusItem> closestBonus;
    std::vector<engine::Handle<BonusItem>> inaccessibleBonuses;
    bool botFireButtonPressed = false;
};
