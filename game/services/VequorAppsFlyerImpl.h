// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"

/// Starts the install-attribution service.
class VequorAppsFlyerImpl : public engine::Component {
    ENGINE_CLASS(VequorAppsFlyerImpl)
};
