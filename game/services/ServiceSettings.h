// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// The ids of this game at the outside services.
class ServiceSettings : public engine::Component {
    ENGINE_CLASS(ServiceSettings)
};
