// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/bots/TankBotAI.h"

/// What a bot wants at the moment.
class BotBehaviour {
public:
    using Factory = engine::Factory<BotBehaviour, BotAI&>;

    explicit BotBehaviour(BotAI& botAI) : botAI(botAI) {}

    BotAI& botAI;
};
