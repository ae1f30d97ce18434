/*
 * Two events, arriving in either order, announce that the general pages and the friends' page have
 * their highlighted rows. On a first visit, or once a climb has been chosen, each handler just
 * stores the rows it concerns. Otherwise the handler that finds both flags set compares the new
 * rows with the static memory, overwrites that memory and keeps one climb in deltaToShow. The
 * window is then queued after a delay, unless the battle statistics hold a failed connection.
 */
#include "game/progression/leaderboards/animation/ScoresAnimationManager.h"

#include "game/battle/score/BattleStatisticsManager.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/IHangarController.h"
#include "game/progression/leaderboards/ScoresController.h"
#include "game/social/friends/FriendsManager.h"
#include "game/social/friends/FriendsScoresPage.h"
#include "game/ui/windows/UIFrame.h"

ENGINE_MEMBERS(Vequor::Scores::Animation::ScoresAnimationManager, engine::Component) {
    members.Required("scoresAnimationController", &ScoresAnimationManager::scoresAnimationController);
    members.Field("debug", &ScoresAnimationManager::debug);
    members.Service(&ScoresAnimationManager::profile);
    members.Service(&ScoresAnimationManager::uiFrame);
}

namespace Vequor::Scores::Animation {
namespace {

constexpr float kQueueDelaySeconds = 0.5f;  // lets the battle's results queue first

// A row without a score is remembered with a score of 0.
LeaderboardItem ItemOf(const ScoresItem& row) {
    return {row.Place(), row.Score().value_or(0)};
}

const ScoresItem* OwnRowAmongFriends() {
    return ScoresController::Instance ? ScoresController::Instance->FriendsScoresPage()->HighlightedItem()
                                      : nullptr;
}

}  // namespace

void ScoresAnimationManager::OnCreate() {
    Instance = this;
    // The exchange stores the current ID and returns the earlier one, so the memory of another
    // player is dropped before any event can compare with it. oldTournamentEnd may stay, since no
    // stored row is left to use it.
    if (std::exchange(rememberedPlayer, profile->ID()) != profile->ID()) {
        oldLeaderboardItemByAreaByTime.clear();
        oldFriendsLeaderboardItem.reset();
    }
    subscriptions.Add(EventId::ScoresHighlightedItemsReady,
                      {this, &ScoresAnimationManager::OnScoresHighlightedItemsReady});
    subscriptions.Add(EventId::FriendsScoresHighlightedItemsReady,
                      {this, &ScoresAnimationManager::OnFriendsScoresHighlightedItemReady});
}

void ScoresAnimationManager::OnScoresHighlightedItemsReady(EventId, EventInfo*) {
    // The flag is not reset within the visit. Once both are set, a later event of either kind
    // compares again, as long as no climb has been chosen.
    scoresHighlightedItemsReady = true;
    IsOnlyRemembering() ? SaveOldLeaderboardItemByAreaByTime() : CheckBothReady();
}

void ScoresAnimationManager::OnFriendsScoresHighlightedItemReady(EventId, EventInfo*) {
    friendsScoresHighlightedItemReady = true;
    IsOnlyRemembering() ? SaveOldFriendsLeaderboardItem() : CheckBothReady();
}

/// The first visit has nothing to compare with, and a visit shows at most one climb.
bool ScoresAnimationManager::IsOnlyRemembering() const {
    return IHangarController::FirstEnter || deltaToShow;
}

void ScoresAnimationManager::SaveOldLeaderboardItemByAreaByTime() {
    if (!ScoresController::Instance) return;
    oldTournamentEnd = GameData::weeklyTournamentEndTime;
    // Clearing first forgets the pages on which the player no longer has a row, so that a later
    // return there is not compared with an outdated place.
    oldLeaderboardItemByAreaByTime.clear();
    for (const auto& [time, areas] : ScoresController::Instance->HighlightedItemByAreaByTime()) {
        for (const auto& [area, row] : areas) {
            if (row) oldLeaderboardItemByAreaByTime[{time, area}] = ItemOf(*row);
        }
    }
}

void ScoresAnimationManager::SaveOldFriendsLeaderboardItem() {
    // Unlike the general pages, the friends' item keeps its earlier value when there is no own row
    // now.
    if (const ScoresItem* row = OwnRowAmongFriends()) oldFriendsLeaderboardItem = ItemOf(*row);
}

/// One for each page on which the player has a row and had one before. Each week's boards begin anew.
std::vector<LeaderboardDelta> ScoresAnimationManager::LeaderboardDeltas() const {
    std::vector<LeaderboardDelta> deltas;
    // The end time identifies the week. If the rows were stored with an end of 1000 and it is now
    // 2000, the "week" pages are skipped, while the other times are still compared.
    const bool isNewWeek = oldTournamentEnd != GameData::weeklyTournamentEndTime;
    for (const auto& [time, areas] : ScoresController::Instance->HighlightedItemByAreaByTime()) {
        if (time == "week" && isNewWeek) continue;
        for (const auto& [area, row] : areas) {
            const auto old = oldLeaderboardItemByAreaByTime.find({time, area});
            if (row && old != oldLeaderboardItemByAreaByTime.end())
                deltas.push_back({time, area, old->second, ItemOf(*row)});
        }
    }
    // The empty time marks the friends' page, and AnimationFor relies on it to choose the list of
    // rows.
    if (const ScoresItem* row = OwnRowAmongFriends(); row && oldFriendsLeaderboardItem)
        deltas.push_back({"", "friends", *oldFriendsLeaderboardItem, ItemOf(*row)});
    for (LeaderboardDelta& delta : deltas)
        delta.animation = AnimationFor(delta);
    return deltas;
}

void ScoresAnimationManager::CheckBothReady() {
    if (!scoresHighlightedItemsReady || !friendsScoresHighlightedItemReady || !ScoresController::Instance)
        return;
    const ScoresController::PageKeys preferred = ScoresController::Instance->GetPreferredScoresPage();
    // The comparison must come before the two saves below, which replace both the old rows and the
    // old tournament end. Done later, it would compare the new rows with themselves.
    const std::vector<LeaderboardDelta> climbs =
        GetDeltasToShow(LeaderboardDeltas(), preferred.time, preferred.area);
    SaveOldLeaderboardItemByAreaByTime();
    SaveOldFriendsLeaderboardItem();
    if (climbs.empty()) return;
    // This also turns IsOnlyRemembering true, so later events of this visit refresh the memory
    // without choosing another climb. It is set even if the window is not queued below.
    deltaToShow = climbs.front();
    if (BattleStatisticsManager::BattleStats().At("ConnectionFailed") != 1)
        CallLater({this, &ScoresAnimationManager::Activated}, kQueueDelaySeconds);
}

/// A row can only be shown overtaking others when there are rows below it. The lists of leagues count as empty.
Animation ScoresAnimationManager::AnimationFor(const LeaderboardDelta& delta) const {
    const engine::Value rows =
        delta.time.empty() ? FriendsManager::FriendsScoresData()
                           : ScoresController::Instance->ScoresData()[delta.time][delta.area]["leaderBoard"];
    // Rows on the "clans" page carry clan IDs, so the player's clan is looked for there, and his
    // own ID elsewhere.
    const int ownId = delta.area == "clans" && profile->Clan() ? profile->Clan()->Id : profile->ID();
    // With rows of IDs 7, 9 and 4, own ID 9 gives ChangePlace because 4 lies below it. Own ID 4 is
    // last and gives TransitionNumbers, as does an empty list.
    return rows.Items().empty() || rows.Items().back()["id"].ToInt() == ownId ? Animation::TransitionNumbers
                                                                              : Animation::ChangePlace;
}

void ScoresAnimationManager::Activated() {
    if (deltaToShow) uiFrame->EnqueueWindow(scoresAnimationController);
}

}  // namespace Vequor::Scores::Animation
