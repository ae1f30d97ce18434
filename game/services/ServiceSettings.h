#pragma once

#include "engine/scene/Component.h"

/// The ids of this game at the outside services.
class ServiceSettings : public engine::Component {
    ENGINE_CLASS(ServiceSettings)
};
