// Every kind of pick-up, dropped on the player's tank in a real battle.
#include "engine/rooms/RoomClient.h"
#include "game/battle/bonuses/BonusInfo.h"
#include "game/battle/network/SpawnEvents.h"
#include "game/battle/score/BattleStatisticsManager.h"
#include "game/vehicle/tests/shared/ProvingGround.h"

using namespace engine;

namespace {

// Subtracted from the network time, it puts the appearance far enough into the past for the
// pick-up to be taken at once.
constexpr double kLongAgo = 30;  // seconds; a map pick-up is announced before it appears

using PickUps = ProvingGround;

// Drops the pick-ups one after another and waits for the figure that each should raise. The armour
// is halved first, because a full tank would give the health pick-up nothing to repair.
TEST_F(PickUps, EachRaisesItsOwnFigure) {
    EnterBattle();
    Mine().SetArmor(Mine().MaxArmor() / 2);
    const auto statistic = [](const char* key) {
        // Captures the bare pointer, which is enough because the keys are string literals and
        // outlive the lambda.
        return [key]() -> double { return BattleStatisticsManager::BattleStats().At(key); };
    };
    const struct {
        const char* name;
        int amount;
        std::function<double()> figure;
    } cases[] = {
        {"Bonus_Health", 0, [] { return Mine().Armor() == Mine().MaxArmor(); }},
        {"Bonus_Attack", 0, [] { return Mine().Attack(); }},
        {"Bonus_Reload", 0, [] { return Mine().ROF(); }},
        {"Bonus_Speedup", 0, [] { return Mine().MaxSpeed(); }},
        {"Bonus_Fuel", 0, statistic("EarnedFuel")},
        {"Bonus_Silver", 60, statistic("EarnedSilver")},
        {"Bonus_Gold", 1, statistic("EarnedGold")},
        {"Bonus_Experience", 10, [&] { return std::stod(test.Evaluate("score")); }},
        {"Bonus_Landmine", 0, statistic("EarnedMines")},
        {"Bonus_Missile", 1, statistic("EarnedMissiles")},
    };
    RoomClient& room = RoomClient::Current();
    for (const auto& [name, amount, figure] : cases) {
        // Read anew for each case, so what earlier pick-ups have raised doesn't matter.
        const double before = figure();
        const BonusInfo info{.amount = amount, .appearanceTime = room.NetworkTime() - kLongAgo};
        BonusSpawnEvent{.viewId = room.AllocateRoomViewId(),
                        .templateName = name,
                        .position = At(0, 0.5f, 0),
                        .info = std::make_shared<BonusInfo>(info)}
            .Raise();
        // Checks that the figure rises, not by how much.
        EXPECT_TRUE(test.Host().RunUntil([&figure = figure, before] { return figure() > before; }, 3))
            << name;
    }
}

}  // namespace
