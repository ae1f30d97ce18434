#pragma once

#include <optional>
#include <vector>

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"

class BattleServer;
class BonusItem;
class IProfile;
class VehicleController;
struct BonusSpawnEvent;
namespace engine {
class Container;
}
namespace Http {
struct BonusDispatcher;
}

/// The pick-ups of a battle. The master client keeps the map stocked and drops one for each kill; every client builds
/// them and decides who was first.
class BonusDispatcher : public engine::Component {
    ENGINE_CLASS(BonusDispatcher)
public:
    inline static engine::Handle<BonusDispatcher> Instance;

    /// All that exist on this client, also hidden ones.
    const std::vector<engine::Handle<BonusItem>>& BonusItems() const { return bonusItems; }
    const Http::BonusDispatcher& Options() const;
    static void RegisterBonusItem(BonusItem& item);
    static void UnRegisterBonusItem(BonusItem& item);

    /// Builds the pick-up that the master announced.
    static void BonusSpawn(const BonusSpawnEvent& announcement);

    // --- Only on the master client
    /// At most as many as there are free points.
    void GenerateMapBonuses(int count);
    static void AddToMapBonusCount(int change);
    /// Gold, silver or experience, by default where the victim stands.
    void GenerateKillBonus(const VehicleController& victim, const VehicleController& attacker,
                           std::optional<engine::Vector3> position = {});

    // --- Amounts. `tankGroupDelta` is the victim's vehicle group minus the attacker's.
    static int GoldBonusAmount() { return 1; }
    static int SilverBonusAmount(const VehicleController& victim, int tankGroupDelta);
    /// `instant`: the score for the kill itself, not what the victim drops.
    static int ExperienceBonusAmount(const VehicleController& victim, const VehicleController& attacker,
                                     bool instant);

protected:
    void OnCreate() override;

private:
    static constexpr int MAX_BONUSES_IN_ROOM = 15, MIN_SILVER_AMOUNT = 50;
    static constexpr float MIN_BONUS_REFRESH_INTERVAL = 3;  // seconds

    void OnVehicleKilled(EventId, EventInfo* info);
    void OnTryingTakeItem(EventId, EventInfo* info);
    void OnImMaster(EventId, EventInfo* info);
    void OnConnectionLost(EventId, EventInfo*) { StopAllRoutines(); }

    engine::Routine Build(BonusSpawnEvent announcement);
    engine::Routine CheckRoomBonuses(bool iAmCreator);
    void CleanRoom();
    /// Gives a taken one to its taker.
    static void Grant(BonusItem& item);
    static void RecalcBonusValueForItem(BonusItem& item, int getterId);

    IProfile* profile = nullptr;
    BattleServer* battleServer = nullptr;
    engine::Container* instantiator = nullptr;
    Dispatcher::Subscriptions subscriptions;
    std::vector<engine::Handle<BonusItem>> bonusItems;
    engine::RoutineHandle refresh;
};
