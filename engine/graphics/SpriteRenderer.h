// Sprites in the world.
#pragma once

#include <memory>

#include "engine/graphics/Renderer.h"
#include "engine/graphics/Sprite.h"

namespace engine {

/// A sprite drawn as a quad in the world.
class SpriteRenderer : public Renderer {
    ENGINE_CLASS(SpriteRenderer)
public:
    SpriteRenderer();
    const std::shared_ptr<engine::Sprite>& Sprite() const { return sprite; }
    void SetSprite(std::shared_ptr<engine::Sprite> value);
    engine::Color Color() const { return color; }
    void SetColor(engine::Color value);

    Bounds LocalBounds() const override;

protected:
    void Prepare() override;
    const Mesh* RenderedMesh() const override { return mesh.get(); }

    std::shared_ptr<engine::Sprite> sprite;
    engine::Color color;
    bool facesCamera = false;
    float glow = 0;
    bool additive = false;
    bool changed = true;

private:
    std::shared_ptr<Mesh> mesh;
};

/// The glare of a lamp: a bright billboard.
class LensFlare : public SpriteRenderer {
    ENGINE_CLASS(LensFlare)
public:
    LensFlare();
    float Brightness() const { return brightness; }
    void SetBrightness(float value);

protected:
    void Prepare() override;

private:
    float brightness = 1;
};

}  // namespace engine
