/*
 * Registers Notifier as an engine component with an empty member list.
 */
#include "game/hud/Notifier.h"

ENGINE_MEMBERS(Notifier, engine::Component) {}
