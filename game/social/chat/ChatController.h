// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// The chat's window.
class ChatController : public engine::Component {
    ENGINE_CLASS(ChatController)
};
