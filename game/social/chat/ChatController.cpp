#include "game/social/chat/ChatController.h"

ENGINE_MEMBERS(ChatController, engine::Component) {}
