#pragma once

#include "engine/scene/Component.h"

/// The camera that goes round the shown vehicle.
class HangarCameraController : public engine::Component {
    ENGINE_CLASS(HangarCameraController)
};
