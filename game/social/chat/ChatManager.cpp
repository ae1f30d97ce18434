#include "game/social/chat/ChatManager.h"

ENGINE_MEMBERS(ChatManager, engine::Component) {}
