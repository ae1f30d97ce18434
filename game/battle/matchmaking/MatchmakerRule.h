#pragma once

#include <array>
#include <string>

#include "engine/base/Value.h"
#include "game/bots/BotBehaviours.h"

namespace Matchmaking {

/// How likely each room level is for a player, and each kind of bot in that room. A `delta` is a difference of levels
/// from -2 to 2.
class MatchmakerRule {
public:
    /// The kinds of bots that it chooses from. The tutorial's, which never fires, isn't among them.
    static constexpr std::array kBotKinds = {BotBehaviours::Target, BotBehaviours::Fighter,
                                             BotBehaviours::Agressor};
    using BotChances = std::array<int, kBotKinds.size()>;  // weights, in that order

    static constexpr int BEFORE_PREVIOUS_GROUP_DELTA = -2, PREVIOUS_GROUP_DELTA = -1, CURRENT_GROUP_DELTA = 0,
                         NEXT_GROUP_DELTA = 1, AFTER_NEXT_GROUP_DELTA = 2;

    /// From one entry of the server's options; what is missing is 0.
    explicit MatchmakerRule(const engine::Value& options);

    /// The weight of a room so many levels above the own vehicle group; 0 beyond two levels.
    int CalcGroupPriority(int delta) const;
    /// Beyond two levels, those of the nearest delta.
    const BotChances& BotTypeChances(int delta) const;
    std::string ToString() const;

    int battlesLimit;  // it applies while the vehicle has fought fewer battles

private:
    int beforeLastChance, lastChance, normalChance, nextChance, afterNextChance;
    std::array<BotChances, 5> botTypeChances{};
};

}  // namespace Matchmaking
