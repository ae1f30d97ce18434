#pragma once

#include <vector>

#include "engine/base/Enum.h"

/// What a bot is doing.
ENGINE_ENUM(BotState,
            Normal,       // driving to its destination
            OneShotKill,  // finishing off a weak enemy
            Stop,         // holding its course while its gun is on the target
            Stuck,        // backing out
            TakingBonus,  // driving to a pick-up
            Revenge)      // chasing who hit it

/// A pushdown automaton: a state that interrupts another saves it, and returns to it when it is done.
class BotStateStack {
public:
    BotState Current() const { return current; }

    /// Without saving, this is a return: to the state saved last, and only to `requested` when none is saved.
    void Change(BotState requested, bool saveCurrentState) {
        if (saveCurrentState) saved.push_back(current);
        current = requested;
        if (saveCurrentState || saved.empty()) return;
        // A bot that asks for Normal is done with its pick-up.
        if (requested != BotState::Normal || saved.back() != BotState::TakingBonus) current = saved.back();
        saved.pop_back();
    }

private:
    BotState current = BotState::Normal;
    std::vector<BotState> saved;
};
