/*
 * Plays battles to their end, or leaves one early, and checks the window that follows: outcome,
 * award, income and trophy. Amounts remembered by the script are compared with the player's
 * silver, so what is shown must agree with what was paid.
 */
#include "game/hud/tests/HudTest.h"

namespace {

struct ResultWindowTest : HudTest {
    // The battle lasts 20 seconds and its end is awaited for up to 30. Silver is remembered before
    // the script runs, so anything earned by it counts as a gain.
    void PlayShortBattle(const std::string& mode, const std::string& script) {
        EnterBattle("data options GameData/battleDuration 20", mode);
        test.Run("remember before silver\n" + script +
                 "\nwait BattleEnd/End within 30\ntap BattleEnd/End\nwait window = AfterBattleStatistic" +
                 "\npress Return\nexpect window = AfterBattleStatistic");  // the final numbers
    }
};

TEST_F(ResultWindowTest, TheWinnerSeesWhatTheServerHasPaid) {
    test.Run("data economy store/isOpen true");
    PlayShortBattle("Deathmatch", "destroy bot");
    // The VIP income is only compared with the plain one; the sum that must reach the player is
    // silver before + income + award.
    test.Run(R"(
        expect number:Outcome/Result = 1
        remember award number:Outcome/Award
        remember income number:Income/Rows/Silver
        expect number:Income/Rows/Experience = experience
        expect number:VipIncome/Rows/Silver > $income
        expect silver = $before + $income + $award
        expect Trophy
        expect server:Silver = silver
    )");
}

TEST_F(ResultWindowTest, ADrawIsADefeatAndPaysNoAward) {
    // With an empty script nobody scores, so time runs out on a draw.
    PlayShortBattle("Team", "");
    test.Run(R"(
        expect text:Outcome = @lblTeamLoose
        expect no Trophy
        expect no VipIncome
        remember income number:Income/Rows/Silver
        expect silver = $before + $income
    )");
}

TEST_F(ResultWindowTest, NewsOfANewLevelWaitsBehindIt) {
    // The notification is set up before the battle, yet must appear only once the result window is
    // dismissed.
    test.Run(R"(data notifications notifications [{"id":1,"fromLevel":3,"buttons":[{"button":"OK"}]}])");
    PlayShortBattle("Deathmatch", "grant Experience 60000");
    test.Run(
        "tap AfterBattleStatistic/Submit\nwait window = NotificationWindow\npress Return\nwait window = "
        "MainMenu");
}

TEST_F(ResultWindowTest, LeavingEarlyBringsNoAward) {
    EnterBattle();
    test.Run(R"(
        press Tab
        tap Exit
        wait window = AfterBattleStatistic
        press Return
        expect text:Outcome = @lblNotEndBattle
        expect no StatisticsRow
    )");
}

}  // namespace
