/*
 * Checks three bot rules without a running battle: how requests change the state stack, how an
 * offset to a target becomes driving input, and how names, camouflages and decals are picked. The
 * state cases come from a table and each gets a fresh stack; the other tests compare results with
 * fixed values.
 */
#include <gmock/gmock.h>

#include "game/bots/BotDispatcher.h"
#include "game/bots/BotEquipment.h"
#include "game/bots/BotNameRotation.h"
#include "game/bots/ai/TankBotAI.h"

using enum BotState;

// The flag beside each state asks to save the interrupted one. In the second case Revenge comes
// without it while Stuck has an interrupted state, so the result is Normal, not Revenge.
TEST(BotStateStack, ARequestWithoutSavingReturnsToWhatWasInterrupted) {
    const struct {
        std::vector<std::pair<BotState, bool>> requests;
        BotState expected;
    } cases[] = {
        {{{Revenge, false}}, Revenge},
        {{{Stuck, true}, {Revenge, false}}, Normal},
        {{{Revenge, false}, {Stop, true}, {Normal, false}}, Revenge},
        {{{TakingBonus, true}, {Stuck, true}, {Normal, false}}, Normal},
        {{{TakingBonus, true}, {Stuck, true}, {Stuck, false}}, TakingBonus},
    };
    for (const auto& [requests, expected] : cases) {
        BotStateStack states;
        for (const auto& [state, saves] : requests)
            states.Change(state, saves);
        EXPECT_EQ(states.Current(), expected) << "after " << requests.size() << " requests";
    }
}

TEST(TankBotAI, DrivesAtWhatIsAheadAndTurnsOnTheSpotOtherwise) {
    EXPECT_EQ(TankBotAI::SteerTowards({0, 0, 10}), engine::Vector2(0, 1));
    EXPECT_EQ(TankBotAI::SteerTowards({10, 0, 0}), engine::Vector2(1, 0));
    EXPECT_EQ(TankBotAI::SteerTowards({-1, 0, -10}), engine::Vector2(-1, 0));
    // Ahead but off to the left: full turn with reduced throttle, 0.4, instead of turning on the
    // spot.
    const engine::Vector2 curve = TankBotAI::SteerTowards({-3, 0, 4});
    EXPECT_FLOAT_EQ(curve.x, -1);
    EXPECT_FLOAT_EQ(curve.y, 0.4f);
}

TEST(BotEquipment, NamesCycleAndEmptyListsGiveNothing) {
    BotNames names = {{"A", "de"}, {"B", "fr"}, {"C", "jp"}}, none;
    // Five calls on three names wrap around after C, so the position must carry over between
    // calls.
    std::string order;
    for (int i = 0; i < 5; ++i)
        order += GetName(names, false)->name;
    EXPECT_EQ(order, "ABCAB");
    EXPECT_FALSE(GetName(none, true));

    VQ::Bots::BotBehaviourType type;
    type.useCamouflages = true;
    type.decals = {{4, 1}};
    EXPECT_EQ(GetCamouflageRandomId(type), 0);
    EXPECT_EQ(GetDecalsRandomId(type), 0) << "its kind wears none";
}
