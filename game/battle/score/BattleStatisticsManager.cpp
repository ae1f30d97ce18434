/*
 * Keeps two tables of named counters, one for a battle and one for the totals, and ranks the
 * player at the end. Event handlers raise the battle's counters during the fight, and
 * SetOtherBattleStats adds what is read from the own vehicle and the clock.
 * SetAccomplishedBattleStats ranks the last table seen, joined with the records of those whose
 * time ran out earlier. AddToOverallBattleStats folds a battle into the totals, so it must run
 * before ResetBattleStats. Both tables are at file scope, shared by the static methods and the
 * component.
 */
#include "game/battle/score/BattleStatisticsManager.h"

#include <algorithm>
#include <climits>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/rooms/RoomClient.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleEvents.h"
#include "game/battle/network/RealtimePropertyKey.h"
#include "game/battle/score/ScoreCounter.h"
#include "game/hud/score/StatTable.h"
#include "game/model/GameData.h"
#include "game/ui/localization/Localizer.h"
#include "game/vehicle/VehicleController.h"
#include "game/weapons/DamageEvent.h"

using namespace engine;
using Counters = BattleStatisticsManager::Counters;
using ShellType = GunShellInfo::ShellType;

ENGINE_MEMBERS(BattleStatisticsManager, engine::Component) {
    members.Service(&BattleStatisticsManager::scoreCounter);
}

namespace {

// These stand in StatTable::MyVehicleRank instead of a real place when the player lost, fled or
// was disconnected.
constexpr int kDefeatRank = 99, kDisconnectRank = 100;

// clang-format off
constexpr std::string_view kBattleKeys[] = {
    "EarnedReloadSpeedBoosters", "EarnedMoveSpeedBoosters", "EarnedAttackBoosters", "EarnedHeals", "EarnedMines",
    "EarnedGold", "EarnedSilver", "EarnedExperience", "EarnedMissiles",
    "Shoots", "Shoots_SACLOS", "Shoots_IRCM", "Shoots_ATGW", "Shoots_AGS", "Shoots_MachineGun",
    "Hits", "Hits_SACLOS", "Hits_ATGW", "Hits_AGS", "Hits_MachineGun", "Hits_Landmine",
    "TakenHits", "TakenHits_SACLOS", "TakenHits_ATGW", "TakenHits_AGS", "TakenHits_MachineGun", "TakenHits_Landmine",
    "GivenDamage", "TakenDamage",
    "GivenDamage_SACLOS", "GivenDamage_ATGW", "GivenDamage_AGS", "GivenDamage_MachineGun", "GivenDamage_Landmine",
    "TakenDamage_SACLOS", "TakenDamage_ATGW", "TakenDamage_AGS", "TakenDamage_MachineGun", "TakenDamage_Landmine",
    "Deaths", "Frags", "Accuracy", "Accuracy_SACLOS", "Accuracy_ATGW", "Accuracy_AGS", "Accuracy_MachineGun",
    "Mileage", "EarnedFuel", "MyPlayerId", "RoomLevel", "ProperEndBattle", "RealtimeDisconnect",
    "TanksInRoomQuantity", "PlayedTime", "MaxKillsInARowPerBattle", "ConnectionFailed"};

// Each "TotalX" is the sum of the battles' "X". Stored profiles have these spellings.
constexpr std::string_view kTotalPrefix = "Total";
// The keys without the prefix, which are BattlesCount, MaxKillsInARow and the accuracies, aren't
// sums; AddToOverallBattleStats works each of them out separately.
constexpr std::string_view kOverallKeys[] = {
    "TotalEarnedReloadSpeedBoosters", "TotalEarnedMoveSpeedBoosters", "TotalEarnedAttackBoosters",
    "TotalEarnedHeals", "TotalEarnedMines", "TotalEarnedGold", "TotalEarnedSilver", "TotalEarnedExperience",
    "TotalShoots", "TotalShoots_SACLOS", "TotalShoots_IRCM", "TotalShoots_ATGW", "TotalShoots_AGS",
    "TotalShoots_MachineGun",
    "TotalHits", "TotalHits_SACLOS", "TotalHits_ATGW", "TotalHits_AGS", "TotalHits_MachineGun",
    "TotalGivenDamage", "TotalGivenDamage_SACLOS", "TotalGivenDamage_ATGW", "TotalGivenDamage_AGS",
    "TotalGivenDamage_MachineGun",
    "TotalDeaths", "TotalFrags", "TotalMileage", "TotalEarnedFuel", "BattlesCount",
    "OverralAccuracy", "OverralAccuracy_SACLOS", "OverralAccuracy_ATGW", "OverralAccuracy_AGS",
    "OverralAccuracy_MachineGun", "TotalPlayedTime", "MaxKillsInARow"};

// The suffix is appended to a counter family: "Hits" with Missile_ATGW gives "Hits_ATGW", and
// Usual gives plain "Hits".
constexpr std::pair<ShellType, const char*> kWeaponSuffixes[] = {
    {ShellType::Usual, ""}, {ShellType::Missile_SACLOS, "_SACLOS"}, {ShellType::IRCM, "_IRCM"},
    {ShellType::Landmine, "_Landmine"}, {ShellType::Missile_ATGW, "_ATGW"}, {ShellType::Grenade_AGS, "_AGS"},
    {ShellType::MachineGun, "_MachineGun"}};
// Only the weapons that have both a "Shoots" and a "Hits" counter. IRCM has no hits and Landmine
// has no shots, so neither has an accuracy.
constexpr const char* kSuffixesWithAccuracy[] = {"", "_SACLOS", "_ATGW", "_AGS", "_MachineGun"};

// OnItemTaken ignores a type that isn't listed here. Money is counted by OnMoneyAcquired.
constexpr std::pair<BonusType, const char*> kPickUpKeys[] = {
    {BonusType::Fuel, "EarnedFuel"}, {BonusType::Reload, "EarnedReloadSpeedBoosters"},
    {BonusType::Boost, "EarnedMoveSpeedBoosters"}, {BonusType::Attack, "EarnedAttackBoosters"},
    {BonusType::Landmine, "EarnedMines"}, {BonusType::Health, "EarnedHeals"},
    {BonusType::MissileShell, "EarnedMissiles"}};
// clang-format on

Counters Zeroed(std::span<const std::string_view> keys) {
    Counters counters;
    for (const std::string_view key : keys)
        counters.Set(key, 0);
    return counters;
}

// The key arrays are constexpr, so they are ready before these two are initialized at start-up.
Counters battleStats = Zeroed(kBattleKeys), overallBattleStats = Zeroed(kOverallKeys);

void AddSaturating(int& counter, int amount) {
    // The sum is made in double, which holds the sum of any two ints exactly, so it can't overflow
    // before it is turned back into an int.
    counter = TruncateToInt(static_cast<double>(counter) + amount);
}

/// Not every weapon has every counter: mines fire no shots, countermeasures hit nobody.
void CountForWeapon(const std::string& family, GunShellInfo::ShellType shellType, int amount) {
    for (const auto& [type, suffix] : kWeaponSuffixes) {
        if (type != shellType) continue;
        // Find gives null for a combination without a counter, such as "Shoots_Landmine", and the
        // amount is then dropped.
        if (int* counter = battleStats.Find(family + suffix)) AddSaturating(*counter, amount);
    }
}

float HitPercentage(int hits, int shots) {
    // Without shots the result is 0 rather than a division by zero. 7 hits in 9 shots give 77.8,
    // which the battle table truncates to 77 and the totals round to 78.
    return shots < 1 ? 0 : static_cast<float>(hits) * 100 / static_cast<float>(shots);
}

/// Bots replace the players who leave, and make way for those who come. The last ones of a team are left out until it has no more
/// members than places: whoever fought to the end is paid for his place among them.
void LeaveOutSurplusBots(BattleStatisticsManager::Ranking& ranking) {
    // With 10 players at most, a team has 5 places in team mode; otherwise the limit is all 10.
    const int places = GameData::IsTeamMode() ? GameData::maxPlayers / 2 : GameData::maxPlayers;
    for (const int team : {0, 1}) {
        // Negative when the team has free places; the loop below then removes nothing.
        auto surplus =
            std::ranges::count_if(ranking, [team](const auto& record) { return record->teamId == team; }) -
            places;
        // Walks from the back, because the ranking is sorted best first within a team and the
        // worst bots must go first. With 7 members for 5 places, the last two bots go. Players are
        // never removed, so a team with too few bots stays above its places.
        for (auto i = ranking.end(); i != ranking.begin() && surplus > 0;) {
            if (!(*--i)->isBot || (*i)->teamId != team) continue;
            // Gives the element after the erased one, so the next step back lands on the record
            // before it and none is skipped.
            i = ranking.erase(i);
            --surplus;
        }
    }
}

}  // namespace

// --- The tables

Counters& BattleStatisticsManager::BattleStats() {
    return battleStats;
}
Counters& BattleStatisticsManager::OverallBattleStats() {
    return overallBattleStats;
}
void BattleStatisticsManager::ResetBattleStats() {
    battleStats = Zeroed(kBattleKeys);
}
void BattleStatisticsManager::ResetOverallBattleStats() {
    overallBattleStats = Zeroed(kOverallKeys);
}

// Assigns its values instead of adding to them, so it can run several times in a battle. Without
// an own vehicle it leaves the earlier values as they are.
void BattleStatisticsManager::SetOtherBattleStats() {
    const VehicleController* vehicle = BattleController::MyVehicle();
    if (!vehicle) return;
    battleStats["Mileage"] = TruncateToInt(vehicle->Odometer());
    battleStats["MyPlayerId"] = BattleController::MyPlayerId();
    // The std::string copy makes the + below a concatenation; two plain character pointers can't
    // be added.
    for (const std::string suffix : kSuffixesWithAccuracy) {
        battleStats["Accuracy" + suffix] =
            TruncateToInt(HitPercentage(battleStats["Hits" + suffix], battleStats["Shoots" + suffix]));
    }
    battleStats["PlayedTime"] =
        TruncateToInt(BattleController::TimeInBattleRealtime() + BattleController::ProlongedTime());
    // Experience, frags and deaths come from the own vehicle's statistics, not from events counted
    // here.
    battleStats["EarnedExperience"] = vehicle->Statistics()->score;
    battleStats["Frags"] = vehicle->Statistics()->kills;
    battleStats["Deaths"] = vehicle->Statistics()->deaths;
}

void BattleStatisticsManager::UpdateBattleStats() {
    SetOtherBattleStats();
    // Without a battle scene there is no component to rank with, and only the counters are
    // refreshed.
    if (Instance) Instance->SetAccomplishedBattleStats();
}

void BattleStatisticsManager::AddToOverallBattleStats(const Counters& battle) {
    // A missing key counts as 0, so the caller's table needn't have every counter.
    const auto count = [&battle](std::string_view key) {
        const int* value = battle.Find(key);
        return value ? *value : 0;
    };
    Counters& totals = overallBattleStats;
    for (const std::string_view key : kOverallKeys) {
        // "TotalShoots_AGS" loses its prefix and takes the battle's "Shoots_AGS".
        if (key.starts_with(kTotalPrefix)) AddSaturating(totals[key], count(key.substr(kTotalPrefix.size())));
    }
    // Has to follow the sums above, which it reads. The accuracy is worked out from all shots, not
    // averaged over battles: 1 hit in 1 shot and then 0 in 9 give 10, not 50.
    for (const std::string suffix : kSuffixesWithAccuracy) {
        const int accuracy =
            RoundToInt(HitPercentage(totals["TotalHits" + suffix], totals["TotalShoots" + suffix]));
        totals["OverralAccuracy" + suffix] = accuracy;
    }
    // The best streak of any one battle, so it takes the maximum instead of a sum.
    int& longestStreak = totals["MaxKillsInARow"];
    longestStreak = std::max(longestStreak, count("MaxKillsInARowPerBattle"));
    // SetAccomplishedBattleStats sets the flag. A battle left early still adds to the sums above
    // but isn't counted as a battle.
    if (count("ProperEndBattle") == 1) AddSaturating(totals["BattlesCount"], 1);
}

void BattleStatisticsManager::SetOverallBattleStatsDictionary(std::string_view json) {
    if (json.empty()) return;
    Value stored;
    try {
        stored = ParseJson(json, "the battle statistics");
    } catch (const Error& error) {
        LogWarning("{0}", error.what());
    }
    // Checked before the table is cleared, so that unreadable text doesn't cost the player the
    // totals already held.
    if (!stored.IsTable()) return;
    overallBattleStats.Clear();
    for (const auto& [key, count] : stored.Members()) {
        const bool fits = count.ToDouble() >= INT_MIN && count.ToDouble() <= INT_MAX;
        if (!fits)
            LogError("The {0} value {1} is outside the range of the Int32 type.", count.GetKind(),
                     count.ToDouble());
        // A number that doesn't fit isn't converted but stored as INT_MAX: 3000000000 becomes
        // 2147483647.
        overallBattleStats.Set(key, fits ? count.ToInt() : INT_MAX);
    }
}

std::string BattleStatisticsManager::GetOverallBattleStatStringSafely(std::string_view key) {
    if (const int* count = overallBattleStats.Find(key))
        return GameData::GetCultureSpecificFormatOfNumber(*count);
    LogWarning("Key '{0}' not found in OverallBattleStats.", key);
    return Localizer::GetText("NoData");
}

// --- Counting

void BattleStatisticsManager::OnCreate() {
    if (Instance) {
        // Returns before subscribing; otherwise two components would count every event twice in
        // the shared table.
        return LogError(
            "There are more than one BattleStatisticsManager on scene. First one: {0}. Second one: {1}",
            Instance->Label(), Label());
    }
    Instance = this;
    // Both are static and would otherwise carry over from the previous battle.
    isRoomFull = isRevengeDone = false;
    using Self = BattleStatisticsManager;
    subscriptions.Add(EventId::MyVehicleShots, {this, &Self::OnMyVehicleShots});
    subscriptions.Add(EventId::VehicleDamageApplied, {this, &Self::OnVehicleDamageApplied});
    subscriptions.Add(EventId::VehicleKilled, {this, &Self::OnVehicleKilled});
    subscriptions.Add(EventId::VehicleOutOfTime, {this, &Self::OnVehicleOutOfTime});
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &Self::OnMainVehicleAppeared});
    subscriptions.Add(EventId::VehicleJoinedBattle, {this, &Self::OnVehicleJoinedBattle});
    subscriptions.Add(EventId::RevengeDone, {this, &Self::OnRevengeDone});
    subscriptions.Add(EventId::ItemTaken, {this, &Self::OnItemTaken}, Dispatcher::LOW_PRIORITY);
    subscriptions.Add(EventId::GoldAcquired, {this, &Self::OnMoneyAcquired});
    subscriptions.Add(EventId::SilverAcquired, {this, &Self::OnMoneyAcquired});
    // Before the battle controller, which reports the rank or forgets the own vehicle.
    subscriptions.Add(EventId::RealtimeDisconnectWithCause, {this, &Self::OnEarlyEnd},
                      Dispatcher::RAISED_PRIORITY);
    subscriptions.Add(EventId::PlayerFled, {this, &Self::OnEarlyEnd}, Dispatcher::RAISED_PRIORITY);
    subscriptions.Add(EventId::BeforeReconnecting, {this, &Self::OnBeforeReconnecting},
                      Dispatcher::RAISED_PRIORITY);
    subscriptions.Add(EventId::LeftRoom, {this, &Self::OnLeftRoom});
}

void BattleStatisticsManager::OnMyVehicleShots(EventId, EventInfo* info) {
    CountForWeapon("Shoots", info->As<WeaponEvent>().shellType, 1);
}

void BattleStatisticsManager::OnVehicleDamageApplied(EventId, EventInfo* info) {
    const auto hit = info->As<DamageAppliedEvent>();
    const VehicleController* const me = BattleController::MyVehicle();
    const VehicleController* const victim = BattleController::vehicles->TryGetVehicle(hit.victimId);
    // Both vehicles are needed to tell friend from enemy, so a hit on a vehicle that is already
    // gone counts nowhere.
    if (!me || !victim) return;
    // Mines and grenades hurt friends too, and whoever has laid them.
    if (hit.attackerId == me->PlayerId() && victim != me &&
        !BattleController::vehicles->AreFriends(*me, *victim)) {
        CountForWeapon("GivenDamage", hit.shellType, hit.damage);
        CountForWeapon("Hits", hit.shellType, hit.hits);
    }
    // The attacker doesn't matter here: damage from friends and from the player's own mines counts
    // as taken.
    if (victim == me && me->IsAvailable()) {
        CountForWeapon("TakenDamage", hit.shellType, hit.damage);
        CountForWeapon("TakenHits", hit.shellType, 1);
    }
}

void BattleStatisticsManager::OnVehicleKilled(EventId, EventInfo* info) {
    const auto kill = info->As<KillEvent>();
    int& longestStreak = battleStats["MaxKillsInARowPerBattle"];
    // The victim is tested first, so a player who destroys himself ends his streak instead of
    // extending it. Three kills, a death and two more kills leave the longest streak at 3.
    if (kill.victimId == BattleController::MyPlayerId())
        killsInARow = 0;
    else if (kill.killerId == BattleController::MyPlayerId())
        longestStreak = std::max(longestStreak, ++killsInARow);
}

void BattleStatisticsManager::OnItemTaken(EventId, EventInfo* info) {
    const auto taken = info->As<ItemTakenEvent>();
    if (taken.takerId != BattleController::MyPlayerId()) return;
    for (const auto& [type, key] : kPickUpKeys) {
        if (type == taken.type) ++battleStats[key];
    }
}

void BattleStatisticsManager::OnMoneyAcquired(EventId id, EventInfo* info) {
    AddSaturating(battleStats[id == EventId::GoldAcquired ? "EarnedGold" : "EarnedSilver"],
                  info->As<AmountEvent>().amount);
}

void BattleStatisticsManager::OnMainVehicleAppeared(EventId, EventInfo*) {
    const Value& properties = RoomClient::Current().CurrentRoom()->properties;
    battleStats["RoomLevel"] = properties[Vequor::Constants::RealtimePropertyKey::ROOM_LEVEL].ToInt();
}

void BattleStatisticsManager::OnVehicleJoinedBattle(EventId, EventInfo*) {
    // Stays true once set, even if somebody leaves afterwards.
    isRoomFull |= BattleController::vehicles->IsCompletelyFilled();
}

// --- The end

void BattleStatisticsManager::OnVehicleOutOfTime(EventId, EventInfo* info) {
    if (!BattleController::vehicles) return;  // the scene is ending, and its bots with it
    const int playerId = info->As<PlayerEvent>().playerId;
    if (playerId == BattleController::MyPlayerId()) {
        // The end of the player's own time is the regular moment to rank him.
        SetAccomplishedBattleStats();
    } else if (const VehicleController* vehicle = BattleController::vehicles->TryGetVehicle(playerId)) {
        // A player who came back after a drop has a new player id, and still only one record.
        const std::shared_ptr<PlayerStat>& record = vehicle->Statistics();
        // Matches players by profile id. Somebody who dropped as player 3 and came back as 8 keeps
        // the key 3, and his new record replaces the old one. Bots are always stored under their
        // own player id.
        const auto earlier = std::ranges::find_if(outOfTimeVehicles, [&](const auto& known) {
            return !record->isBot && known.second->profileId == record->profileId;
        });
        outOfTimeVehicles.Set(earlier == outOfTimeVehicles.end() ? playerId : earlier->first, record);
    }
}

void BattleStatisticsManager::RememberTable() {
    // Without an own vehicle the last table is kept, so the player can still be ranked after a
    // drop. The set of records is copied, but the records themselves are shared and may still
    // change.
    if (const VehicleController* vehicle = BattleController::MyVehicle())
        lastSeen = {*BattleController::GameStat(), vehicle->Statistics()};
}

void BattleStatisticsManager::OnBeforeReconnecting(EventId, EventInfo*) {
    SetOtherBattleStats();
    RememberTable();
}

void BattleStatisticsManager::OnEarlyEnd(EventId id, EventInfo*) {
    SetOtherBattleStats();
    // If the battle's time was already over, the rank just worked out stands. Only otherwise does
    // the player get 99 for fleeing or 100 for a lost connection.
    if (!SetAccomplishedBattleStats())
        StatTable::MyVehicleRank = id == EventId::PlayerFled ? kDefeatRank : kDisconnectRank;
}

bool BattleStatisticsManager::SetAccomplishedBattleStats() {
    RememberTable();
    // There is no own record if no vehicle was ever seen in this battle.
    if (!lastSeen.mine || !BattleController::BattleAccomplished()) return false;

    // Somebody whose time ran out a moment ago is still in the battle too: one record for each.
    PlayerStats records = lastSeen.records;
    for (const auto& [key, record] : outOfTimeVehicles) {
        // Looks up the record's own player id, not the map's key, which may be the id from before
        // a drop. A record kept under 3 whose player is now 8 is checked and added as 8.
        if (!records.Has(record->playerId)) records.Set(record->playerId, record);
    }
    // Replaces an earlier ranking, so the method can run again while the player goes on in bought
    // time.
    Ranking& ranking = allVehiclesStatsSorted.emplace();
    for (const auto& [playerId, record] : records)
        ranking.push_back(record);
    // Groups the records by team, with the best first in each.
    std::ranges::sort(ranking, [](const auto& a, const auto& b) {
        return a->teamId == b->teamId ? RanksHigher(*a, *b) : a->teamId < b->teamId;
    });
    // Needs the sorted order to find the worst bots, and must come before the search below,
    // because erasing invalidates iterators.
    LeaveOutSurplusBots(ranking);

    const auto mine = std::ranges::find(ranking, lastSeen.mine);
    // Counts only team mates ahead of the player, so the rank is his place within his team. If
    // five records of team 0 come first and he is third in team 1, two are ahead and his rank is
    // 3.
    const auto ahead = std::count_if(
        ranking.begin(), mine, [&](const auto& record) { return record->teamId == lastSeen.mine->teamId; });
    // A draw counts as a defeat in team mode: 4 to 4 gives rank 99. Without teams there is no
    // defeat, only a place.
    const bool isDefeat =
        GameData::IsTeamMode() && scoreCounter->EnemyTeamScore() >= scoreCounter->FriendTeamScore();
    StatTable::MyVehicleRank = isDefeat ? kDefeatRank : static_cast<int>(ahead) + 1;
    // Judged after the surplus bots are gone.
    StatTable::IsEnoughPlayers = ranking.size() > 1;
    // AddToOverallBattleStats counts the battle only if this is 1.
    battleStats["ProperEndBattle"] = 1;
    battleStats["RealtimeDisconnect"] = 0;
    return true;
}
