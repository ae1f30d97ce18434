#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/battle/score/PlayerStat.h"

class ScoreCounter;

/// Counts what the player does in a battle, ranks him at its end, and keeps his totals. The component lives with the
/// battle scene; the static tables outlive it, so the hangar can read them.
class BattleStatisticsManager : public engine::Component {
    ENGINE_CLASS(BattleStatisticsManager)
public:
    using Counters = engine::OrderedMap<std::string, int>;
    using Ranking = std::vector<std::shared_ptr<PlayerStat>>;

    inline static engine::Handle<BattleStatisticsManager> Instance;

    // --- The current or last battle
    /// "Shoots", "TakenDamage_Landmine", "ProperEndBattle"...: all keys are always there.
    static Counters& BattleStats();
    static void ResetBattleStats();
    /// Fills in what is only known at the end: mileage, accuracy, played time and the own score.
    static void SetOtherBattleStats();
    /// The same, and ranks the player once the battle's ordinary time is over, although he goes on in bought time.
    static void UpdateBattleStats();
    /// The room was full at some moment; the player destroyed the one who last destroyed him.
    inline static bool isRoomFull = false, isRevengeDone = false;
    /// By team, then the best first; none unless the battle was played to its end.
    const std::optional<Ranking>& AllVehiclesStatsSorted() const { return allVehiclesStatsSorted; }

    // --- All battles; the profile stores these
    static Counters& OverallBattleStats();
    static void ResetOverallBattleStats();
    /// Adds the last battle. Call it once for each.
    static void CalcOverallBattleStatistics() { AddToOverallBattleStats(BattleStats()); }
    static void AddToOverallBattleStats(const Counters& battle);
    /// Replaces the totals. Text that is no JSON object changes nothing.
    static void SetOverallBattleStatsDictionary(std::string_view json);
    /// The number in the player's culture, or the text for no data.
    static std::string GetOverallBattleStatStringSafely(std::string_view key);

protected:
    void OnCreate() override;

private:
    void OnMyVehicleShots(EventId, EventInfo* info);
    void OnVehicleDamageApplied(EventId, EventInfo* info);
    void OnVehicleKilled(EventId, EventInfo* info);
    void OnVehicleOutOfTime(EventId, EventInfo* info);
    void OnMainVehicleAppeared(EventId, EventInfo*);
    void OnLeftRoom(EventId, EventInfo*) { SetOtherBattleStats(); }
    void OnVehicleJoinedBattle(EventId, EventInfo*);
    void OnRevengeDone(EventId, EventInfo*) { isRevengeDone = true; }
    void OnItemTaken(EventId, EventInfo* info);
    void OnMoneyAcquired(EventId id, EventInfo* info);
    void OnBeforeReconnecting(EventId, EventInfo*);
    void OnEarlyEnd(EventId id, EventInfo*);
    void RememberTable();
    /// Ranks all vehicles; false, and nothing done, unless the battle was played to its end.
    bool SetAccomplishedBattleStats();

    ScoreCounter* scoreCounter = nullptr;
    Dispatcher::Subscriptions subscriptions;
    std::optional<Ranking> allVehiclesStatsSorted;
    PlayerStats outOfTimeVehicles;  // of those whose battle has ended before this client's
    /// The table of the running battle; after a drop, as it was before.
    struct {
        PlayerStats records;
        std::shared_ptr<PlayerStat> mine;
    } lastSeen;
    int killsInARow = 0;
};
