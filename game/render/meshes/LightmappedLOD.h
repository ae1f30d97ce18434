#pragma once

#include "engine/scene/SceneObject.h"

/// On a renderer of a LodGroup: gives the renderers of its level the baked lighting of level 0.
class LightmappedLOD : public engine::Component {
    ENGINE_CLASS(LightmappedLOD)
public:
    void RendererInfoTransfer() const;

protected:
    void OnCreate() override { RendererInfoTransfer(); }
};
