#include "game/playtest/battle/BattleRun.h"

#include "engine/system/Device.h"

using namespace engine;

namespace playtest {
namespace {

constexpr int kScreenshotInterval = 30;  // seconds

std::string NameOfClient(int index) {
    return index == 0 ? Playtest::kHost : Format("player{0}", index + 1);
}

/// Runs the script for each player in turn, and addresses the host afterwards.
void RunForAll(Playtest& test, const BattleOptions& options, std::string_view script) {
    for (int client = 0; client < options.clients; ++client)
        test.Run(Format("as {0}\n{1}", NameOfClient(client), script), NameOfClient(client));
    test.Run("as host");
}

/// The rows of the score table that are not the same on all clients.
int CountDisagreements(Playtest& test, const BattleOptions& options) {
    std::map<std::string, int> seen;
    for (int client = 0; client < options.clients; ++client) {
        test.Run("as " + NameOfClient(client));
        const std::string table = test.Evaluate("table");
        for (const std::string_view row : Split(table, ';'))
            ++seen[std::string(row)];
    }
    test.Run("as host");
    return static_cast<int>(
        std::ranges::count_if(seen, [&](const auto& row) { return row.second != options.clients; }));
}

/// Bots never rest, so a kill may be on its way at any moment: what counts is what remains when none is.
int CountLastingDisagreements(Playtest& test, const BattleOptions& options) {
    constexpr int kLooks = 16;
    int fewest = CountDisagreements(test, options);
    for (int look = 0; look < kLooks && fewest > 0; ++look) {
        test.Run("wait 0.5");
        fewest = std::min(fewest, CountDisagreements(test, options));
    }
    return fewest;
}

}  // namespace

std::string PlayBattle(Playtest& test, const BattleOptions& options) {
    // From level 2 on a player chooses his map.
    test.Run(
        Format("level 2\n"
               "data maps */mapLevel 1\n"
               "data options GameData/battleDuration {0}\n"
               "player Tanks [{1}]\n"
               "player CurrentTank {1}",
               options.seconds, options.vehicle));
    RunForAll(test, options,
              Format("start\nline {0} {1}\nremember before silver", options.delay, options.loss));
    RunForAll(test, options,
              Format("tap Battle\n"
                     "tap Modes/{0}\n"
                     "wait 1\n"
                     "tap {1}/ToBattle\n"
                     "wait fighting = 1\n"
                     "watch-jumps\n"
                     "autopilot 50",
                     options.team ? "Team" : "Deathmatch", options.map));
    test.Run(Format("expect players = {0}", options.clients));

    constexpr int kLastSeconds = 12;
    const auto secondsLeft = [&] { return NumberOf(test.Evaluate("time-left")) - kLastSeconds; };
    for (int shot = 1; secondsLeft() > 0; ++shot)
        test.Run(Format("wait {0}\nexpect fighting = 1\nscreenshot battle-{1:D2}",
                        std::min<double>(secondsLeft(), shot == 1 ? 5 : kScreenshotInterval), shot));
    const int disagreements = CountLastingDisagreements(test, options);

    RunForAll(test, options,
              "wait fighting = 0 within 60\n"
              "autopilot off\n"
              "wait BattleStatTable/End\n"
              "look final-table\n"
              "tap BattleStatTable/End\n"
              "wait window = AfterBattleStatistic\n"
              "wait 3\n"
              "look result\n"
              "remember pay number:Income/Silver/Value\n"
              "expect silver = $before + $pay\n"
              "expect silver = server:Silver");

    const auto figure = [&](std::string_view name) {
        return Format("{0}={1} ", name, test.Evaluate(Format("battle:{0}", name)));
    };
    std::string line = figure("kills") + figure("first_hit_s") + figure("longest_stuck_s") + figure("falls") +
                       figure("own_rank") +
                       Format("silver={0} errors={1} ", test.Evaluate("$pay"), test.Host().ErrorCount()) +
                       figure("cpu_ms_per_s") + figure("worst_frame_ms") + Format("mb={0}", PeakMegabytes());
    if (options.clients > 1)
        line += Format(" disagreements={0} largest_jump_m={1:F2}", disagreements,
                       NumberOf(test.Evaluate("largest-jump")));
    if (disagreements > 0) throw Error("the clients' score tables differ: " + line);
    return line;
}

}  // namespace playtest
