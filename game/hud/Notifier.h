// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// The short messages in battle.
class Notifier : public engine::Component {
    ENGINE_CLASS(Notifier)
};
