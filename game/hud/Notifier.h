#pragma once

#include "engine/scene/Component.h"

/// The short messages in battle.
class Notifier : public engine::Component {
    ENGINE_CLASS(Notifier)
};
