#pragma once

#include "engine/scene/Component.h"

/// The achievements at the platform's game service.
class Achievements : public engine::Component {
    ENGINE_CLASS(Achievements)
};
