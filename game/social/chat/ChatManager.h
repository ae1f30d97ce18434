// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// Loads and sends the messages of the chat.
class ChatManager : public engine::Component {
    ENGINE_CLASS(ChatManager)
};
