// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

namespace VQ {

/// The settings that the player chose.
class Settings : public engine::Component {
    ENGINE_CLASS(Settings)
};

}  // namespace VQ
