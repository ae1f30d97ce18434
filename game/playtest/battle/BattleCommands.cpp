// What scripts can do and see in a battle.
#include "game/bots/BotDispatcher.h"
#include "game/playtest/Client.h"
#include "game/playtest/Commands.h"
#include "game/playtest/battle/Autopilot.h"
#include "game/playtest/battle/BattleMeter.h"

using namespace engine;

namespace playtest {
namespace {

const Command autopilot("autopilot", 1, [](Client& client, const Words& words) {
    client.autopilot.reset();
    if (words[0] == "off") return;
    const bool collects = words[0] == "pick-ups";
    client.autopilot =
        std::make_unique<Autopilot>(collects ? 0 : static_cast<float>(NumberOf(words[0]) / 100));
    client.autopilot->collectsPickUps = collects;
});

const Command drawBots("draw-bots", 1, [](Client& client, const Words& words) {
    client.Get<BotDispatcher>().SetDrawBotPaths(words[0] == "on");
});

double FigureOf(const BattleFigures& figures, std::string_view name) {
    if (name == "vehicles") return figures.vehicles;
    if (name == "kills") return figures.kills;
    if (name == "first_hit_s") return figures.firstHitSeconds;
    if (name == "longest_stuck_s") return figures.longestStuckSeconds;
    if (name == "falls") return figures.falls;
    if (name == "own_shots") return figures.ownShots;
    if (name == "own_hits") return figures.ownHits;
    if (name == "own_rank") return figures.ownRank;
    if (name == "aimed_hidden_percent")
        return 100 * figures.aimedHiddenSeconds / std::max(figures.hiddenSeconds, 1.0);
    if (name == "hits_at_first_sight") return figures.hitsAtFirstSight;
    if (name == "seconds") return figures.seconds;
    if (name == "cpu_ms_per_s") return 1000 * figures.cpuSeconds / std::max(figures.seconds, 1.0);
    if (name == "worst_frame_ms") return 1000 * figures.worstFrameSeconds;
    throw Error(Format("a battle has no figure {0}", name));
}

const Probe battle("battle", [](Client& client, std::string_view name) {
    return Format("{0}", Round(FigureOf(client.meter->Figures(), name) * 10) / 10);
});

}  // namespace
}  // namespace playtest
