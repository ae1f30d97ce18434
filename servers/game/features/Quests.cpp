// Daily quests: drawn anew each day, advanced by battles and purchases, each reward paid once.
#include "servers/game/features/Quests.h"

#include <algorithm>
#include <cmath>
#include <random>

#include "servers/game/features/Shop.h"

using engine::Value;

namespace {

constexpr const char* kKey = "DailyTasks";
constexpr int kDeathmatch = 1, kTeam = 2;  // game modes

/// Silver that counts at every level is listed by what it pays for each of them.
Value RewardFor(const Player& player, const Value& reward) {
    // The amount is fixed when the quest is drawn: 50 per level at level 7 is stored as 350 and
    // stays so if he rises to level 8 that day.
    if (!reward.Has("perLevel")) return reward.Copy();
    return Price(reward["currency"].ToText(), reward["perLevel"].ToLong() * player.Level());
}

/// One quest from each group of the catalogue, so that a day's quests differ in kind, effort and pay.
void Renew(Call& call, Player& player) {
    // This runs whenever the player is loaded, so the early return is what keeps the day's tasks,
    // with their progress and claims, until they run out.
    if (!IsOver(player[kKey]["expirationTime"].ToDouble(), call.now, kLongestDay)) return;
    const auto end = static_cast<std::int64_t>(kDay.EndAfter(call.now));
    const double vipRatio = call.catalogue.Rewards()["vipRatio"].ToDouble(1);
    // The seed is the player and the end of the day, so a repeated draw on the same day starts
    // from the same numbers, while other players and days get their own.
    std::seed_seq seed{player.Id(), end};
    std::mt19937 random(seed);

    Value tasks = Value::List();
    for (const Value& group : call.catalogue.File("quests")["groups"].Items()) {
        // The size is the divisor, so a group in the catalogue must hold at least one quest. One
        // number is taken per group, even if the draw then moves on to the next quest.
        std::size_t drawn = static_cast<std::size_t>(random()) % group.Size();
        if (group[drawn]["action"].ToText() == "BuyModule" && HasAllModules(call, player))
            drawn = (drawn + 1) % group.Size();  // there is none left for him to buy
        const Value& quest = group[drawn];
        const Value reward = RewardFor(player, quest["reward"]);
        Value vip = reward.Copy();
        // Rounded up, so a fraction goes to the player: 25 at a ratio of 1.5 gives 38. Without a
        // ratio in the catalogue both rewards are equal.
        vip.Set("value", static_cast<std::int64_t>(std::ceil(vip["value"].ToDouble() * vipRatio)));
        tasks.Add(Value::Table({{"action", quest["action"]},
                                {"amount", quest["amount"]},
                                {"progress", 0},
                                {"expirationTime", end},
                                {"isRewardReceived", false},
                                {"reward", Value::Table({{"base", reward}, {"vip", vip}})}}));
    }
    // This outer isRewardReceived belongs to the reward for the whole day; each task has its own.
    player.Set(kKey, Value::Table({{"expirationTime", end}, {"isRewardReceived", false}, {"tasks", tasks}}));
}

/// How far the battle advances each action that the catalogue may name.
Value ProgressOf(const BattleOutcome& battle) {
    const Value& stats = battle.stats;
    const int mode = battle.start["mode"].ToInt();
    const bool isPlayed = battle.isProperEnd && battle.minutes > 0;
    // A draw between teams is no win. In any other mode only first place is.
    const bool isWon = mode == kTeam
                           ? battle.end["myTeamScore"].ToInt() > battle.end["enemyTeamScore"].ToInt()
                           : battle.place == 1;
    // Gives 1 or 0, and 0 for a battle that was cut short, so leaving early can't pass for a
    // battle without deaths or shots. The plain counters below, such as Kill, count even then.
    const auto once = [isPlayed](bool holds) { return isPlayed && holds ? 1 : 0; };
    return Value::Table({{"Play", once(true)},
                         {"PlayDeathmatch", once(mode == kDeathmatch)},
                         {"PlayTeam", once(mode == kTeam)},
                         {"Win", once(isWon)},
                         {"PlayNeverDie", once(stats["deaths"].ToInt() == 0)},
                         {"PlayShotless", once(stats["shoots"].ToLong() == 0)},
                         {"PlayMoveless", once(stats["mileage"].ToLong() == 0)},
                         {"Kill", battle.kills},
                         {"Die", stats["deaths"]},
                         {"Revenge", battle.revenges},
                         {"Prolong", battle.prolongations},
                         {"UseConsumable", battle.consumablesUsed},
                         {"Shoot", stats["shoots"]},
                         {"Hit", stats["hits"]},
                         {"Move", stats["mileage"]},
                         {"Fly", stats["mileage"]},  // this and the next are the other titles' words for it
                         {"Pass", stats["mileage"]},
                         {"EarnFuel", stats["fuel"]},
                         {"EarnSilver", battle.silver},
                         {"EarnExperience", battle.experience},
                         {"EarnHeal", stats["heals"]},
                         {"EarnAttackBooster", stats["attackBoosters"]},
                         {"EarnSpeedBooster", stats["speedBoosters"]},
                         {"EarnReloadSpeedBooster", stats["reloadBoosters"]},
                         {"EarnMine", stats["mines"]}});
}

/// `progress` is the step of each action.
void Advance(Player& player, const Value& progress) {
    for (Value task : player[kKey]["tasks"].Items()) {
        const std::int64_t amount = task["amount"].ToLong();
        // An action that is absent from progress gives 0 and is skipped. The upper bound keeps the
        // sum below from overflowing: at 8 of 10, a step of 500 becomes 10, and the progress stops
        // at 10.
        const std::int64_t step =
            std::clamp<std::int64_t>(progress[task["action"].ToText()].ToLong(), 0, amount);
        if (step == 0) continue;
        task.Set("progress", std::min(task["progress"].ToLong() + step, amount));
        // The task was changed in place, without player.Set, so the key has to be marked as
        // changed here.
        player.Touch(kKey);
    }
}

void CountBattle(Call& call, const BattleOutcome& battle) {
    Advance(*call.player, ProgressOf(battle));
}

/// {slot}; without one, the reward for having claimed all of the day's.
void ClaimReward(Call& call) {
    Player& player = *call.player;
    const bool isForAll = call.form["slot"].empty();
    const Value tasks = player[kKey]["tasks"];
    // The day's table and a single task both carry isRewardReceived, so one check and one mark
    // serve either claim. A slot that holds no task fails IsTable.
    Value claimed = isForAll ? player[kKey] : tasks[static_cast<std::size_t>(call.form.Number("slot"))];
    Require(claimed.IsTable() && !claimed["isRewardReceived"].ToBool());
    if (isForAll) {
        // A task is marked only after its progress was found complete, so this needs no look at
        // the progress.
        Require(std::ranges::all_of(tasks.Items(),
                                    [](const Value& task) { return task["isRewardReceived"].ToBool(); }));
        player.Earn(call.catalogue.Rule("DailyTasks/Reward"));
    } else {
        Require(claimed["progress"].ToLong() >= claimed["amount"].ToLong());
        // Both amounts were stored at the draw; his VIP status at the moment of the claim chooses
        // between them.
        player.Earn(claimed["reward"][player.IsVip() ? "vip" : "base"]);
    }
    // Marks the profile's own table, since claimed refers to it. This is what refuses a second
    // claim.
    claimed.Set("isRewardReceived", true);
    player.Touch(kKey);
}

const RegisterFeature quests({.name = "quests",
                              .requests = {{"/dailyTasks/receive/reward", Access::Player, ClaimReward}},
                              .onPlayerLoaded = Renew,
                              .onBattleEnd = CountBattle});

}  // namespace

// Stands outside the unnamed namespace because other features call it. The table names a single
// action, so tasks with a different one stay as they are.
void CountQuestAction(Player& player, std::string_view action) {
    Advance(player, Value::Table({{std::string(action), 1}}));
}
