// The core layer (profile, game data, battle reports) can't include this feature. These adapters forward its ports to the
// battle's static state.
#pragma once

#include "game/battle/BattleController.h"
#include "game/battle/GameManager.h"
#include "game/battle/matchmaking/MatchMaker.h"
#include "game/battle/score/BattleStatisticsManager.h"
#include "game/hud/score/StatTable.h"
#include "game/ports/IBattleController.h"
#include "game/ports/IBattleEntry.h"
#include "game/ports/IBattleStatistics.h"
#include "game/ports/IMatchmakerSettings.h"
#include "game/ports/IStatTable.h"
#include "game/vehicle/VehicleController.h"

// Holds no state of its own: a call reads BattleController's statics at that moment, so the port
// can be bound for the whole run while battles come and go.
class BattleControllerPort : public IBattleController {
public:
    // The scene's controller sets the measure here: with no instance there is no open battle.
    bool IsOpen() const override { return BattleController::Instance.Get() != nullptr; }
    double TimeRemaining() const override { return BattleController::TimeRemaining(); }
    IVehicleController* MyVehicle() const override { return BattleController::MyVehicle(); }
    int MyPlayerId() const override { return BattleController::MyPlayerId(); }
    float TimeInBattleStage() const override { return BattleController::TimeInBattleStage(); }
    float TimeInBattleRealtime() const override { return BattleController::TimeInBattleRealtime(); }
    bool IsTeamMode() const override { return BattleController::IsTeamMode(); }
};

// Passes on the values that StatTable last stored; nothing is calculated here.
class StatTablePort : public IStatTable {
public:
    int MyVehicleRank() const override { return StatTable::MyVehicleRank; }
    bool IsEnoughPlayers() const override { return StatTable::IsEnoughPlayers; }
};

// Carries the hangar's choice of vehicle into the battle and brings the matched team and room
// version back.
class BattleEntryPort : public IBattleEntry {
public:
    void SetMainVehicle(std::shared_ptr<UserVehicle> vehicle) override {
        // The pointer is dereferenced, so it must not be null. GameManager takes what it needs
        // from the vehicle during this call and doesn't keep the pointer itself.
        GameManager::SetMainVehicle(*vehicle);
    }
    // Negative while no team is known, which includes the time outside a battle.
    int MatchedTeam() const override { return GameManager::MatchedTeam(); }
    std::string RealtimeRoomVersion() const override { return GameManager::RealtimeRoomVersion(); }
};

// The tables are static in BattleStatisticsManager. The port hands out references to them, so a
// change made through a reference changes the shared table, not a copy.
class BattleStatisticsPort : public IBattleStatistics {
public:
    /// An application starts with empty tables, also when it is not the first of its process.
    BattleStatisticsPort() {
        // Statics outlive the container that creates this port, so without these two calls a
        // second application in the same process would begin with the counters of the first.
        BattleStatisticsManager::ResetBattleStats();
        BattleStatisticsManager::ResetOverallBattleStats();
    }

    void ResetBattleStats() override { BattleStatisticsManager::ResetBattleStats(); }
    Counters& BattleStats() override { return BattleStatisticsManager::BattleStats(); }
    void UpdateBattleStats() override { BattleStatisticsManager::UpdateBattleStats(); }
    Counters& OverallBattleStats() override { return BattleStatisticsManager::OverallBattleStats(); }
    void CalcOverallBattleStatistics() override { BattleStatisticsManager::CalcOverallBattleStatistics(); }
    void AddToOverallBattleStats(const Counters& battle) override {
        BattleStatisticsManager::AddToOverallBattleStats(battle);
    }
    void SetOverallBattleStatsDictionary(std::string_view json) override {
        BattleStatisticsManager::SetOverallBattleStatsDictionary(json);
    }
    std::string GetOverallBattleStatStringSafely(std::string_view key) const override {
        return BattleStatisticsManager::GetOverallBattleStatStringSafely(key);
    }
};

// Forwards the matchmaking data to MatchMaker's statics as it comes, without checking its form.
class MatchmakerSettingsPort : public IMatchmakerSettings {
public:
    void SetMatchmakerRules(const engine::Value& rules) override { MatchMaker::SetMatchmakerRules(rules); }
    void SetSpecialCountries(const engine::Value& countries) override {
        MatchMaker::SetSpecialCountries(countries);
    }
};
