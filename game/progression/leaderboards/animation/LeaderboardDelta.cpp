/*
 * Describes leaderboard changes as text for the log and chooses the climbs to show.
 * GetDeltasToShow works on its own copy of the list, first filtering and then sorting it.
 */
#include "game/progression/leaderboards/animation/LeaderboardDelta.h"

#include <algorithm>

#include "engine/base/Format.h"

namespace Vequor::Scores::Animation {

std::string LeaderboardItem::ToString() const {
    return engine::Format("[{0}: place = {1}, score = {2}]", "LeaderboardItem", place, score);
}

std::string LeaderboardDelta::ToString() const {
    return engine::Format(
               "[{0}: time = {1}, area = {2}, oldLeaderboardItem = {3}, newLeaderboardItem = {4}, ",
               "LeaderboardDelta", time, area, oldLeaderboardItem.ToString(), newLeaderboardItem.ToString()) +
           engine::Format("PlaceDelta = {0}, ScoreDelta = {1}, animation = {2}]", PlaceDelta(), ScoreDelta(),
                          animation ? engine::NameOf(*animation) : "");
}

std::vector<LeaderboardDelta> GetDeltasToShow(std::vector<LeaderboardDelta> deltas,
                                              std::string_view preferredTime,
                                              std::string_view preferredArea) {
    // With new places of 0 or more, what remains has an old place of at least 1, so the division
    // below is never by zero.
    std::erase_if(deltas, [](const LeaderboardDelta& delta) { return delta.PlaceDelta() < 1; });
    std::ranges::stable_sort(deltas, {}, [&](const LeaderboardDelta& delta) {
        const float share =
            static_cast<float>(delta.PlaceDelta()) / static_cast<float>(delta.oldLeaderboardItem.place);
        // Tuples compare from left to right, and false sorts before true. The share is negated to
        // put larger ones first: 10 to 5 gives 0.5 and beats 100 to 80 with 0.2. Ties keep their
        // incoming order.
        return std::tuple(delta.time != preferredTime || delta.area != preferredArea, delta.animation,
                          -share);
    });
    return deltas;
}

}  // namespace Vequor::Scores::Animation
