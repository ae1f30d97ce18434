// How the player's row has changed between two visits to the hangar.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/Value.h"

namespace Vequor::Scores::Animation {

/// ChangePlace moves the row past those that it has overtaken; TransitionNumbers only rolls its place and score.
ENGINE_ENUM(Animation, ChangePlace = 0, TransitionNumbers = 1)

struct LeaderboardItem {
    std::string ToString() const;

    int place = 0, score = 0;
};

struct LeaderboardDelta {
    /// Positive for a climb.
    int PlaceDelta() const { return oldLeaderboardItem.place - newLeaderboardItem.place; }
    int ScoreDelta() const { return newLeaderboardItem.score - oldLeaderboardItem.score; }
    std::string ToString() const;

    std::string time, area;  // the friends page has no time
    LeaderboardItem oldLeaderboardItem, newLeaderboardItem;
    std::optional<Animation> animation = {};
};

/// The climbs among them, the one most worth showing first: that of the preferred page, then moving rows before rolling
/// numbers, each by the fraction of the old place that was climbed. Each delta must have its animation.
std::vector<LeaderboardDelta> GetDeltasToShow(std::vector<LeaderboardDelta> deltas,
                                              std::string_view preferredTime, std::string_view preferredArea);

}  // namespace Vequor::Scores::Animation
