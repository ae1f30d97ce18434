#pragma once

#include <memory>

#include "engine/graphics/Graphics.h"
#include "engine/scene/Component.h"
#include "engine/scene/Layers.h"

/// While it is enabled, every camera draws the renderers of some layers once more, with a shadow material.
class FakeShadows : public engine::Component, private engine::RenderPass {
    ENGINE_CLASS(FakeShadows)
protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    engine::PassPoint Point() const override { return engine::PassPoint::AfterOpaque; }
    void Execute(engine::PassContext& context) override;

    engine::LayerMask layerMask;
    std::shared_ptr<engine::Material> shadowsMaskMaterial;
};
