#pragma once

#include "engine/scene/Component.h"
#include "game/hangar/IHangarCamera.h"

/// The camera that goes round the shown vehicle.
class HangarCameraController : public engine::Component, public IHangarCamera {
    ENGINE_CLASS(HangarCameraController)
public:
    void AllowCamControl(bool allowed) override { isControlAllowed = allowed; }
    void AllowCamOrbiting(bool allowed) override { isOrbitingAllowed = allowed; }

private:
    bool isControlAllowed = true, isOrbitingAllowed = true;
};
