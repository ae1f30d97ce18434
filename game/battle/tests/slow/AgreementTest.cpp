// Four players use boosts, are destroyed, lose their lines and come back, in any order. Nobody may gain by that, and in the end
// all of them must see the same armour and parameters of all tanks.
#include <array>
#include <gtest/gtest.h>

#include "engine/base/Format.h"
#include "engine/base/Random.h"
#include "game/playtest/Playtest.h"

using namespace engine;

namespace {

constexpr std::array kPlayers = {"host", "ann", "bob", "cat"};

// The fixture drives one Playtest by text commands. Its second argument is the suite's parameter,
// so each run has its own seed, 1 or 2.
struct Agreement : testing::TestWithParam<int> {
    void EnterBattle(std::string_view player) {
        // Remembered here, before any boost is used, these are the parameters that the end of the
        // test compares with as $own.
        test.Run(Format("as {0}\nstart\ninclude parts/enter-battle\nremember own parameters", player));
    }
    bool Is(std::string_view probe) { return test.Evaluate(probe) == "1"; }
    void ActAtRandom() {
        // The upper bounds are exclusive, which keeps the player's index inside kPlayers and gives
        // actions 0 to 6.
        const int player = Random::Shared().Int(0, std::ssize(kPlayers)), action = Random::Shared().Int(0, 7);
        test.Run(Format("as {0}", kPlayers[player]));
        // Action 0 disturbs the player's line and 1 hits for 100. Actions 2 to 6, and also 1 when
        // the player is not fighting or not alive, press Digit1 to Digit3, one for each of the
        // three consumables in the panel.
        if (action == 0)
            test.Run("line 0 100");
        else if (action == 1 && Is("fighting") && Is("alive"))
            test.Run("hit 100");
        else
            test.Run(Format("press Digit{0}", Random::Shared().Int(1, 4)));
        test.Run("wait 0.7");
    }
    void RepairLines() {
        for (const char* player : kPlayers)
            test.Run(Format("as {0}\nline 0 0", player));
    }

    playtest::Playtest test{{}, static_cast<std::uint64_t>(GetParam())};
};

TEST_P(Agreement, EverybodySeesTheSameTanks) {
    // Boosts start without a delay and reload in 4 seconds, so they can be used again and again.
    // The 60 actions wait 60 * 0.7 = 42 seconds in all, far below the battle's duration of 1000.
    test.Run(R"(data options GameData/battleDuration 1000
        data options GameData/maxInactivityTime 1000
        data options GameData/respawnTime 3
        data options/consumables TanksData/consumables/*/firstDelay 0
        data options/consumables TanksData/consumables/*/reloadTime 4
        data options/consumables TanksData/consumables/*/maxInBattle 99
        player Consumables {"2": {"id": 2, "count": 99, "deathTime": 2000000000}, "4": {"id": 4, "count": 99, "deathTime": 2000000000}, "6": {"id": 6, "count": 99, "deathTime": 2000000000}}
        player ConsumableInventoryPanelItems [2, 4, 6])");
    for (const char* player : kPlayers)
        EnterBattle(player);
    for (int action = 1; action <= 60; ++action) {
        ActAtRandom();
        // This runs after actions 12, 24, 36, 48 and 60, so the last round of repairs comes right
        // before the final checks.
        if (action % 12 == 0) RepairLines();
    }
    for (const char* player : kPlayers)
        test.Run(Format("as {0}\nwait fighting = 1 within 50\nwait alive = 1", player));
    test.Run("agree vehicles\nwait 13");
    // A boost or a respawn that left a lasting change in a player's parameters would show here.
    for (const char* player : kPlayers)
        test.Run(Format("as {0}\nexpect parameters = $own", player));
    test.Run("agree vehicles");
}

INSTANTIATE_TEST_SUITE_P(Seeds, Agreement, testing::Values(1, 2));

}  // namespace
