/*
 * Registers ChatController with the engine as a component without declared members.
 */
#include "game/social/ChatController.h"

ENGINE_MEMBERS(ChatController, engine::Component) {}
