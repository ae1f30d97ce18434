/*
 * Holds one rule of the server's options as plain weights, looked up by a difference of levels.
 * The constructor reads every weight once, building the bot options' names from two tables of name
 * parts. Outside -2 to 2 the two lookups differ: a room's weight becomes 0, while the bots'
 * weights are those of the nearest delta.
 */
#include "game/battle/matchmaking/MatchmakerRule.h"

#include <algorithm>

#include "engine/base/Format.h"

namespace Matchmaking {
namespace {

// By delta, from -2; and by kBotKinds.
constexpr const char* botChanceKey[] = {"BeforeLastRoomChance", "LastRoomChance", "NormalRoomChance",
                                        "NextRoomChance", "AfterNextRoomChance"};
// The order must follow kBotKinds, since the index is shared; the assertion below compares only
// the sizes.
constexpr std::array botKindKey = {"target", "fighter", "agressor"};
static_assert(botKindKey.size() == MatchmakerRule::kBotKinds.size());

}  // namespace

MatchmakerRule::MatchmakerRule(const engine::Value& options)
    : battlesLimit(options["battlesLimit"].ToInt()),
      beforeLastChance(options["beforeLastRoomChance"].ToInt()),
      lastChance(options["lastRoomChance"].ToInt()),
      normalChance(options["normalRoomChance"].ToInt()),
      nextChance(options["nextRoomChance"].ToInt()),
      afterNextChance(options["afterNextRoomChance"].ToInt()) {
    for (std::size_t delta = 0; delta < botTypeChances.size(); ++delta) {
        for (std::size_t kind = 0; kind < botKindKey.size(); ++kind) {
            // Delta index 1 and kind 1 give "fighterBotLastRoomChance".
            const std::string key = engine::Format("{0}Bot{1}", botKindKey[kind], botChanceKey[delta]);
            botTypeChances[delta][kind] = options[std::string_view(key)].ToInt();
        }
    }
}

int MatchmakerRule::CalcGroupPriority(int delta) const {
    switch (delta) {
        case BEFORE_PREVIOUS_GROUP_DELTA:
            return beforeLastChance;
        case PREVIOUS_GROUP_DELTA:
            return lastChance;
        case CURRENT_GROUP_DELTA:
            return normalChance;
        case NEXT_GROUP_DELTA:
            return nextChance;
        case AFTER_NEXT_GROUP_DELTA:
            return afterNextChance;
        // GetMatchmakingGroup relies on this 0 when it asks for levels far from the vehicle group.
        default:
            return 0;
    }
}

const MatchmakerRule::BotChances& MatchmakerRule::BotTypeChances(int delta) const {
    // Subtracting -2 shifts the range to indices 0 to 4: delta -1 gives 1, and delta 5 is first
    // clamped to 2 and gives 4.
    const int index =
        std::clamp(delta, BEFORE_PREVIOUS_GROUP_DELTA, AFTER_NEXT_GROUP_DELTA) - BEFORE_PREVIOUS_GROUP_DELTA;
    return botTypeChances[static_cast<std::size_t>(index)];
}

std::string MatchmakerRule::ToString() const {
    return engine::Format("battlesLimit={0}, beforeLast={1}, last={2}, normal={3}, next={4}, afterNext={5}",
                          battlesLimit, beforeLastChance, lastChance, normalChance, nextChance,
                          afterNextChance);
}

}  // namespace Matchmaking
