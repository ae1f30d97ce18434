/*
 * Fills a battle's result from the server's JSON, with the outcome taken from the "result" section
 * and the counters from "stats", and turns hits and shots into a whole percentage.
 */
#include "game/server/BattleResult.h"

#include <cmath>
#include <limits>

#include "game/util/JsonPrefs.h"

void BattleResult::Load(const JsonPrefs& response) {
    if (!response.Contains("result")) return;
    place = response.ValueInt("result/place");
    isProperBattleEnd = response.ValueBool("result/isProperBattleEnd");
    isEnoughPlayers = response.ValueBool("result/isEnoughPlayers");
    // An award that can't be read leaves the present one in place, unlike the plain fields around
    // it, which are assigned in any case.
    if (const auto price = response.ValuePrice("result/award")) award = *price;

    const JsonPrefs stats(response.Value("stats"));
    // Pairs each key with the field that takes it. The pointers lead into this object and serve
    // only during the call. A new counter needs its field in the struct and a row here.
    const std::pair<const char*, int*> numbers[] = {{"gold", &gold},
                                                    {"silverBase", &silverBase},
                                                    {"silverVIP", &silverVIP},
                                                    {"experienceBase", &experienceBase},
                                                    {"experienceVIP", &experienceVIP},
                                                    {"fuel", &fuel},
                                                    {"speedBoosters", &speedBoosters},
                                                    {"reloadBoosters", &reloadBoosters},
                                                    {"attackBoosters", &attackBoosters},
                                                    {"heals", &heals},
                                                    {"mines", &mines},
                                                    {"missiles", &missiles},
                                                    {"shoots", &shoots},
                                                    {"shootsSaclos", &shootsSaclos},
                                                    {"shootsIrcm", &shootsIrcm},
                                                    {"hits", &hits},
                                                    {"hitsSaclos", &hitsSaclos},
                                                    {"takenHits", &takenHits},
                                                    {"takenHitsSaclos", &takenHitsSaclos},
                                                    {"givenDamage", &givenDamage},
                                                    {"givenDamageSaclos", &givenDamageSaclos},
                                                    {"takenDamage", &takenDamage},
                                                    {"takenDamageSaclos", &takenDamageSaclos},
                                                    {"frags", &frags},
                                                    {"deaths", &deaths},
                                                    {"maxKillsInARow", &maxKillsInARow}};
    for (const auto& [key, number] : numbers)
        *number = stats.ValueInt(key);
    mileage = stats.ValueFloat("mileage");
    isBattleAsVip = stats.ValueBool("isBattleAsVip");
    isDoubleExp = stats.ValueBool("isDoubleExp");
    isNewbie = stats.ValueBool("isNewbie");
}

// Calculates in floating point, so that hits * 100 can't overflow an int. 7 hits of 9 shots are
// 77.78 and give 78. In the default rounding mode a half goes to the even neighbour: 1 of 8 is
// 12.5 and gives 12, 3 of 8 is 37.5 and gives 38.
int BattleResult::Percentage(int hits, int shots) {
    const float fraction = std::nearbyint(static_cast<float>(hits) * 100 / static_cast<float>(shots));
    // No hits of no shots is 0 / 0, which is NaN and gives 0. The range is checked before the
    // cast, because casting a float that doesn't fit into an int is undefined.
    if (std::isnan(fraction) || fraction < static_cast<float>(std::numeric_limits<int>::min())) return 0;
    // Hits without shots divide to infinity and give 100. The largest int becomes 2147483648 as a
    // float, one more than an int can hold, so the comparison must include equality.
    if (fraction >= static_cast<float>(std::numeric_limits<int>::max())) return 100;
    return static_cast<int>(fraction);
}
