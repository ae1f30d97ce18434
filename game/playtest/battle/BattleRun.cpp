#include "game/playtest/battle/BattleRun.h"

#include "engine/rooms/TestLine.h"
#include "engine/system/Device.h"
#include "game/model/GameData.h"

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

/// What each client has sent to the room server so far.
std::vector<double> KilobytesSent(Playtest& test, const BattleOptions& options) {
    std::vector<double> sent;
    for (int client = 0; client < options.clients; ++client)
        sent.push_back(static_cast<double>(test.GetServers().LineOf(NameOfClient(client)).bytesToServer) /
                       1000);
    return sent;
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
    // Else chance may send some of them to a room for weaker tanks.
    if (options.clients > 1) test.Run("data options MatchmakerSettings/rules/0/lastRoomChance 0");
    RunForAll(test, options,
              Format("start\nline {0} {1} {2}\nremember before silver", options.delay, options.loss,
                     options.jitter));
    if (!GameData::vehicleInfos.Find(options.vehicle))
        throw Error(Format("there is no tank {0}", options.vehicle));
    const double begin = test.Time();
    RunForAll(test, options,
              Format("tap Battle\n"
                     "tap Modes/{0}\n"
                     "wait 1\n"
                     "tap *{1}/Name\n"
                     "tap *{1}/ToBattle\n"
                     "wait fighting = 1\n"
                     "watch-jumps\n"
                     "autopilot 50",
                     options.team ? "Team" : "Deathmatch", options.map));
    test.Run(Format("wait players = {0}", options.clients));

    constexpr int kLastSeconds = 20;
    const auto secondsLeft = [&] { return NumberOf(test.Evaluate("time-left")) - kLastSeconds; };
    for (int shot = 1; secondsLeft() > 0; ++shot)
        test.Run(Format("wait {0}\nexpect fighting = 1\nscreenshot battle-{1:D2}",
                        std::min<double>(secondsLeft(), shot == 1 ? 5 : kScreenshotInterval), shot));
    // Bots never rest, so a kill may be on its way at any moment: what counts is what remains when none is.
    int disagreements = 0;
    if (options.clients > 1) disagreements += test.CountDisagreements("table", 8);
    if (options.clients > 1 && options.team) disagreements += test.CountDisagreements("team-scores", 8);
    std::vector<double> uploads = KilobytesSent(test, options);  // per second; the master's is the largest
    std::ranges::sort(uploads, std::greater());
    for (double& upload : uploads)
        upload /= test.Time() - begin;

    RunForAll(test, options,
              "include parts/battle-to-result\n"
              "remember pay number:Income/Silver/Value + number:Outcome/Award\n"
              "expect silver = $before + $pay\n"
              "expect silver = server:Silver");

    const auto figure = [&](std::string_view name) {
        return Format("{0}={1} ", name, test.Evaluate(Format("battle:{0}", name)));
    };
    std::string line = figure("kills") + figure("first_hit_s") + figure("longest_stuck_s") + figure("falls") +
                       figure("own_rank") + figure("aimed_hidden_percent") + figure("hits_at_first_sight") +
                       Format("silver={0} errors={1} ", test.Evaluate("$pay"), test.Host().ErrorCount()) +
                       figure("cpu_ms_per_s") + figure("worst_frame_ms") + Format("mb={0}", PeakMegabytes());
    if (options.clients > 1)
        line += Format(" disagreements={0} largest_jump_m={1:F2} master_kb_s={2:F1} client_kb_s={3:F1}",
                       disagreements, NumberOf(test.Evaluate("largest-jump")), uploads[0], uploads[1]);
    if (disagreements > 0) throw Error("the clients' scores differ: " + line);
    return line;
}

}  // namespace playtest
