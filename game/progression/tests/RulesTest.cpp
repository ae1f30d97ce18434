/*
 * Checks the rules behind quests, achievements and leaderboard animations on plain values, without
 * starting the game. Each test builds its facts in place and compares what the rule returns, so a
 * changed threshold, hash or sort order shows up here.
 */
#include <gmock/gmock.h>
#include <set>

#include "engine/base/Json.h"
#include "game/progression/achievements/AchievementRules.h"
#include "game/progression/leaderboards/animation/LeaderboardDelta.h"
#include "game/progression/quests/QuestModel.h"

using testing::ElementsAre;
using Achievement = AchievementsIds::Id;
namespace Climbs = Vequor::Scores::Animation;

namespace {

// Adds the same reward to each task, so that a test spells out only the fields it is about.
QuestModel Quest(std::string_view json) {
    engine::Value task = engine::ParseJson(json);
    task.Set(
        "reward",
        engine::ParseJson(
            R"({"base": {"currency": "Silver", "value": 1}, "vip": {"currency": "Silver", "value": 2}})"));
    return {task, 0};
}

}  // namespace

// Only "Move" is converted: 3000 becomes 3, while "Shoot" keeps 3000. One short of the full
// amount, 2999, must not be rounded up to complete.
TEST(Quest, CountsDrivingInKilometres) {
    const QuestModel drive = Quest(R"({"action": "Move", "amount": 3000, "progress": 2999})");
    EXPECT_EQ(drive.TaskAmount(), 3);
    EXPECT_FALSE(drive.IsComplete());
    EXPECT_TRUE(Quest(R"({"action": "Move", "amount": 3000, "progress": 3000})").IsComplete());
    EXPECT_EQ(Quest(R"({"action": "Shoot", "amount": 3000})").TaskAmount(), 3000);
}

// The hash decides whether a quest counts as seen. Progress must stay out of it, or a seen quest
// would become new with each step forward; the expiration time must be in it, so that the same
// task a day later, 172800 instead of 86400, is new.
TEST(Quest, IsNewOnAnotherDayButNotWithMoreProgress) {
    const auto seen =
        Quest(R"({"action": "Kill", "amount": 8, "progress": 0, "expirationTime": 86400})").GetHashCode();
    EXPECT_EQ(
        Quest(R"({"action": "Kill", "amount": 8, "progress": 5, "expirationTime": 86400})").GetHashCode(),
        seen);
    EXPECT_NE(
        Quest(R"({"action": "Kill", "amount": 8, "progress": 0, "expirationTime": 172800})").GetHashCode(),
        seen);
}

TEST(Achievements, AreEarnedAtTheirThresholds) {
    AchievementFacts facts{.level = 3, .daysInARow = 9, .totals = {}};
    facts.totals.Set("MaxKillsInARow", 3);
    facts.totals.Set("BattlesCount", 9);
    // ElementsAre checks order and completeness: level 3 brings both level titles, and nothing
    // beyond these four may be earned from the facts.
    EXPECT_THAT(EarnedAchievements(facts),
                ElementsAre(Achievement::Annihilator, Achievement::Killer, Achievement::ReachedLevel2,
                            Achievement::ReachedLevel3));
}

// Level 3 contradicts ReachedLevel4 but not ReachedLevel3. An achievement about which the facts
// say nothing against must be kept.
TEST(Achievements, AreLostOnlyWhenACounterContradictsThem) {
    AchievementFacts facts{.level = 3, .daysInARow = 1, .totals = {}};
    facts.totals.Set("BattlesCount", 9);
    for (const Achievement lost : {Achievement::Newbie, Achievement::ReachedLevel4})
        EXPECT_TRUE(IsAchievementLost(lost, facts)) << engine::NameOf(lost);
    for (const Achievement kept :
         {Achievement::ReachedLevel3, Achievement::Gamer, Achievement::Survivor, Achievement::Scout})
        EXPECT_FALSE(IsAchievementLost(kept, facts)) << engine::NameOf(kept);
}

TEST(Achievements, EveryTitleHasStoreCodesOfItsOwn) {
    using enum AchievementsIds::PlayServiceType;
    // Shared by all titles and both services, so a code used twice anywhere makes insert return
    // false.
    std::set<std::string> taken;
    // Walks the enum's own entries, so a title added later is checked without touching the test.
    for (const auto& entry : NamesOf(Interface()).Entries()) {
        const auto title = static_cast<Interface>(entry.value);
        SCOPED_TRACE(engine::NameOf(title));
        EXPECT_FALSE(AchievementsIds::RegistrationOf(title, SocialNetworks));
        for (const auto& [service, form] :
             {std::pair{GooglePlay, "[-A-Za-z0-9]{16,18}"}, std::pair{IOSGameCenter, "grp\\.[0-9]{4}"}}) {
            const auto registration = AchievementsIds::RegistrationOf(title, service);
            // Has to stop the test on failure, since the lines below dereference the registration.
            ASSERT_TRUE(registration);
            EXPECT_TRUE(taken.insert(registration->leaderboardId).second);
            for (const Achievement id : {Achievement::ReachedLevel2, Achievement::Survivor}) {
                EXPECT_THAT(registration->StoreCode(id), testing::MatchesRegex(form));
                EXPECT_TRUE(taken.insert(registration->StoreCode(id)).second);
            }
        }
    }
}

// The share is the part of the old place that was gained: 4 to 2 is 0.5 and 100 to 90 is 0.1.
// "rolling" gains 0.99 but comes after both, because it does not use ChangePlace. "preferred"
// leads with only 0.01, and the rows that fell or did not move are left out.
TEST(Climbs, ThePreferredPageComesFirstThenMovingRowsThenTheLargerShare) {
    using enum Climbs::Animation;
    const auto climb = [](std::string area, int from, int to, Climbs::Animation animation) {
        return Climbs::LeaderboardDelta{"week", std::move(area), {from, 0}, {to, 0}, animation};
    };
    std::vector<std::string> order;
    for (const auto& delta : Climbs::GetDeltasToShow(
             {climb("fallen", 3, 4, ChangePlace), climb("rolling", 100, 1, TransitionNumbers),
              climb("a tenth", 100, 90, ChangePlace), climb("unmoved", 5, 5, ChangePlace),
              climb("a half", 4, 2, ChangePlace), climb("preferred", 100, 99, TransitionNumbers)},
             "week", "preferred"))
        order.push_back(delta.area);
    EXPECT_THAT(order, ElementsAre("preferred", "a half", "a tenth", "rolling"));
}
