/*
 * Makes ChatManager known to the engine as a component, declaring no members.
 */
#include "game/social/ChatManager.h"

ENGINE_MEMBERS(ChatManager, engine::Component) {}
