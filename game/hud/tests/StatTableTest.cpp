/*
 * Checks the score table, the death panel with its paid respawn and bonuses, and the messages at
 * the end of a battle. Table tests fill their own PlayerStats and pass it to StatTable, so ranks
 * don't depend on a fight; the others act through scripts in a live battle. StatTable keeps some
 * results in static members, which outlive a single table.
 */
#include "engine/interface/Selectable.h"
#include "game/battle/score/ScoreCounter.h"
#include "game/hud/score/StatTable.h"
#include "game/hud/tests/HudTest.h"

namespace {

using testing::ElementsAre;

struct StatTableTest : HudTest {
    // The record is stored under playerId, which must equal a vehicle's id where the row is meant
    // to belong to that vehicle.
    void Add(int playerId, int teamId, const std::string& name, int score, int kills = 0, int deaths = 0) {
        const auto stat = std::make_shared<PlayerStat>(playerId, teamId, 1, name, "de", false, 0, "", true,
                                                       AvatarOption::ShowEverything);
        stat->score = score;
        stat->kills = kills;
        stat->deaths = deaths;
        stats.Set(playerId, stat);
    }
    void ShowFinalTable() { StatTable::Show(stats, Me().PlayerId(), StatTable::TableState::BattleEnd); }

    PlayerStats stats;
};

TEST_F(StatTableTest, RanksEachTeamAndAlwaysShowsTheOwnRow) {
    StatTable::IsEnoughPlayers = true;  // of an earlier battle
    EnterBattle("", "Team");
    test.Run("press Tab\nwait Exit");
    // Teams are numbered 0 and 1, so 1 - ours is the other one.
    const int ours = BattleController::MyPlayerTeamId(), theirs = 1 - ours;
    Add(Me().PlayerId(), ours, "me", 1);
    ShowFinalTable();
    EXPECT_FALSE(StatTable::IsEnoughPlayers);

    ScoreCounter& scores = test.Host().Get<ScoreCounter>();
    scores.ScoreInto(Me(), 1);
    scores.UpdateTeamScores();
    Add(51, ours, "died", 20, 2, 3);
    Add(52, ours, "first", 20, 2, 1);
    Add(53, ours, "tied", 20, 2, 1);
    Add(54, ours, "killer", 20, 3, 9);
    Add(55, ours, "surplus", 5);
    Add(56, theirs, "weak", 2);
    Add(57, theirs, "strong", 90);
    ShowFinalTable();
    // Order is by score, then more kills, then fewer deaths: with 20 points each, killer has 3
    // kills, while died has 2 like first and tied but 3 deaths against their 1. Five rows are
    // shown; surplus, ranked 5, gives way to the player's own row, which keeps its true rank 6.
    EXPECT_THAT(Texts("Teams/Ours/Rows/Name"), ElementsAre("killer", "first", "tied", "died", "me"));
    EXPECT_THAT(Texts("Teams/Ours/Rows/Rank"), ElementsAre("1", "2", "3", "4", "6"));
    EXPECT_THAT(Texts("Teams/Theirs/Rows/Name"), ElementsAre("strong", "weak"));
    EXPECT_EQ(StatTable::MyVehicleRank, 6);
    EXPECT_TRUE(StatTable::IsEnoughPlayers);
}

TEST_F(StatTableTest, AHiddenFlagStaysHiddenWithoutItsVehicle) {
    EnterBattle("", "Team");  // where bots hide theirs
    test.Run("press Tab\nwait Exit");
    const int id = Bot(0).PlayerId();
    Add(id, Bot(0).data.teamId, "bot", 1);
    (*stats.Find(id))->countryCode = "";
    ShowFinalTable();
    // The row outlives the vehicle, so the second table has to be built without one to ask about
    // the flag.
    BattleController::vehicles->RemoveVehicle(id);
    ShowFinalTable();
    test.Run("expect Rows/\"bot\"\nexpect no Rows/Flag");
}

TEST_F(StatTableTest, ARespawnIsPaidOnceAndBonusesGetDearer) {
    // No gold is dropped: the player may respawn where he died, on top of it.
    EnterBattle(R"(
        player Gold 8
        data options GameData/isFreeSandboxRespawn false
        data options BonusesData/goldChance 0
        data options BonusesData/goldChanceMin 0
    )");
    // Of 8 gold, Attack takes 1, Reload 2 and the respawn 1, which leaves 4. The price of a bonus
    // doubles with each purchase, whichever bonus it is: 1, 2, then 4 after the next death.
    test.Run(R"(
        hit 100
        wait 1
        expect "Destroyed by*"
        expect no AfterDeath
        wait AfterDeath/Respawn within 3
        press Escape
        expect AfterDeath/Respawn
        wait 1
        tap AfterDeath/Attack
        expect gold = 7
        expect number:AfterDeath/Attack/Price = 1
        expect number:AfterDeath/Reload/Price = 2
        tap AfterDeath/Reload
        tap AfterDeath/Respawn
        wait no AfterDeath within 1
        wait count:EffectCell = 2 within 1
        expect gold = 4
    )");
    // The player is already back in battle, so this late click must not be charged; gold stays at
    // 4.
    StatTable::instance->OnInstantRespawnClick();
    test.Run(R"(
        expect gold = 4
        hit 100
        wait AfterDeath/Respawn
        press MouseLeft
        expect number:AfterDeath/Attack/Price = 4
        wait 1
        expect gold = 4
        tap AfterDeath/Attack
    )");
    // Attack has just taken the last 4 gold, so an instant respawn can't be bought. The player
    // still returns when the countdown ends.
    EXPECT_FALSE(playtest::FindElements("AfterDeath/Respawn").at(0)->Get<engine::Button>()->IsInteractable());
    test.Run(R"(
        wait no AfterDeath within 10
        expect gold = 0
        wait 22
        expect server:Gold = 0
    )");
    EXPECT_TRUE(Me().IsAvailable());
}

TEST_F(StatTableTest, TheExitCountdownSurvivesADeathButNotTheEndOfTheBattle) {
    EnterBattle();
    // While the exit countdown runs, the death panel stays hidden; Stay brings it up with its own
    // counter. The second Exit leaves a countdown running for the end of the battle to interrupt.
    test.Run(R"(
        press Tab
        tap Exit
        hit 100
        wait 5
        expect ExitWaiting/Counter
        expect no AfterDeath
        tap Stay
        expect AfterDeath/Counter
        wait no AfterDeath within 5
        press Tab
        tap Exit
    )");
    BattleController::EndBattle(BattleController::EndBattleCause::Timeouted);
    test.Run("wait 12\nexpect BattleEnd/End");
    EXPECT_THAT(Texts("BattleEnd/Reason"), ElementsAre("The battle is over"));
}

TEST_F(StatTableTest, TellsThePlayerThatHeWasRemovedForInactivity) {
    EnterBattle();
    BattleController::EndBattle(BattleController::EndBattleCause::Inactivity);
    EXPECT_THAT(Texts("BattleEnd/Reason"), ElementsAre("Removed from the battle for inactivity"));
}

}  // namespace
