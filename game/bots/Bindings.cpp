/*
 * Binds the factories that make the bots' AI and its behaviours.
 */
#include "game/bots/Bindings.h"

#include "engine/services/Container.h"
#include "game/bots/BotBehaviour.h"
#include "game/bots/TankBotAI.h"

using engine::Container;

void BindBots(Container& c) {
    c.Bind<TankBotAI::Factory>();
    c.Bind<BotBehaviour::Factory>();
}
