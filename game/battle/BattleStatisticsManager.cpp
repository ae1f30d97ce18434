/*
 * Holds two tables of counters under string keys, one for the player's overall results and one for
 * the current battle. The constructor fills both with zeros, ResetBattleStats starts the battle
 * table afresh, and SetOverallBattleStatsDictionary replaces the overall table with stored JSON.
 * The battle table isn't added to the overall one here.
 */
#include "game/battle/BattleStatisticsManager.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "game/model/GameData.h"
#include "game/ui/localization/ILocalizer.h"

BattleStatisticsManager::BattleStatisticsManager() {
    // Zeros make these keys known before any stored statistics arrive, so the text getter has a
    // number to show. Keys are matched exactly as spelled, "OverralAccuracy" included, so a
    // renamed key must change wherever it is used or stored.
    for (const char* key : {"TotalEarnedReloadSpeedBoosters",
                            "TotalEarnedMoveSpeedBoosters",
                            "TotalEarnedAttackBoosters",
                            "TotalEarnedHeals",
                            "TotalEarnedMines",
                            "TotalEarnedGold",
                            "TotalEarnedSilver",
                            "TotalEarnedExperience",
                            "TotalShoots",
                            "TotalShoots_SACLOS",
                            "TotalShoots_IRCM",
                            "TotalShoots_ATGW",
                            "TotalShoots_AGS",
                            "TotalShoots_MachineGun",
                            "TotalHits",
                            "TotalHits_SACLOS",
                            "TotalHits_ATGW",
                            "TotalHits_AGS",
                            "TotalHits_MachineGun",
                            "TotalGivenDamage",
                            "TotalGivenDamage_SACLOS",
                            "TotalGivenDamage_ATGW",
                            "TotalGivenDamage_AGS",
                            "TotalGivenDamage_MachineGun",
                            "TotalDeaths",
                            "TotalFrags",
                            "TotalMileage",
                            "TotalEarnedFuel",
                            "BattlesCount",
                            "OverralAccuracy",
                            "OverralAccuracy_SACLOS",
                            "OverralAccuracy_ATGW",
                            "OverralAccuracy_AGS",
                            "OverralAccuracy_MachineGun",
                            "TotalPlayedTime",
                            "MaxKillsInARow"})
        overallStats[key] = 0;
    ResetBattleStats();
}

void BattleStatisticsManager::ResetBattleStats() {
    // The empty suffix yields the total over all weapons, such as "Hits" beside "Hits_ATGW".
    static constexpr const char* WEAPONS[] = {"", "_SACLOS", "_ATGW", "_AGS", "_MachineGun", "_Landmine"};
    // Emptied first, so keys that were added during the last battle don't linger.
    battleStats = {};
    for (const char* key : {"ProperEndBattle", "RealtimeDisconnect", "Mileage", "Shoots", "Shoots_SACLOS",
                            "Shoots_IRCM", "Shoots_ATGW", "Shoots_AGS", "Shoots_MachineGun"})
        battleStats[key] = 0;
    // Four keys times six suffixes give 24 counters, besides the nine above. The key is a
    // std::string because two C strings can't be joined with +.
    for (const std::string key : {"Hits", "TakenHits", "GivenDamage", "TakenDamage"}) {
        for (const char* weapon : WEAPONS)
            battleStats[key + weapon] = 0;
    }
}

void BattleStatisticsManager::SetOverallBattleStatsDictionary(std::string_view json) {
    if (json.empty()) return;
    try {
        const engine::Value stored = engine::ParseJson(json, "the battle statistics");
        if (!stored.IsTable()) return;
        // Cleared only once the text has parsed to a table; empty or malformed text leaves the old
        // counters in place. The constructor's zeros go too, so a key that the JSON lacks is
        // unknown afterwards.
        overallStats = {};
        for (const auto& [key, count] : stored.Members())
            overallStats.Set(key, count.ToInt());
    } catch (const engine::Error& error) {
        engine::LogWarning("{0}", error.what());
    }
}

std::string BattleStatisticsManager::GetOverallBattleStatStringSafely(std::string_view key) const {
    // The pointer is tested, not the count, so a stored 0 is shown as a number and not as missing.
    if (const int* count = overallStats.Find(key)) return GameData::GetCultureSpecificFormatOfNumber(*count);
    engine::LogWarning("Key '{0}' not found in OverallBattleStats.", key);
    // Without a localizer the answer is an empty string.
    return ILocalizer::Instance ? ILocalizer::Instance->GetText("NoData") : "";
}
