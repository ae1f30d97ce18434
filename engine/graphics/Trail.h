// Camera-facing geometry: trails behind moving objects, and sprites in the world.
#pragma once

#include <memory>
#include <vector>

#include "engine/base/Curve.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/graphics/Sprite.h"

namespace engine {

/// A ribbon along the path of its object.
class Trail : public Renderer {
    ENGINE_CLASS(Trail)
public:
    Trail();
    float seconds = 0.5f;  // how long each piece stays
    float width = 0.2f;
    Curve widthAlong;  // a factor from the newest (0) to the oldest (1); empty: it ends in a point
    ColorRamp colorAlong;
    float step = 0.1f;  // metres between points
    bool emission = true;
    bool additive = true;
    float glow = 0;
    std::shared_ptr<Texture> texture;

    void Clear() { points.clear(); }
    /// Starts it anew at the object's position, before that moves on in this frame.
    void Restart() { points.assign(1, {GetObject().Position(), 0}); }
    Bounds LocalBounds() const override { return bounds; }

protected:
    void OnEnable() override;
    void OnLateFrame() override;
    void Prepare() override;
    const Mesh* RenderedMesh() const override { return mesh.get(); }
    const Matrix4* WorldTransform() const override;

private:
    static constexpr std::size_t kMaxPoints = 128;
    struct Point {
        Vector3 position;
        float age;
    };
    std::vector<Point> points;  // the newest last
    std::shared_ptr<Mesh> mesh;
    std::vector<Vector3> positions;
    std::vector<Vector4> corners, axes;
    std::vector<Color32> colors;
    Bounds bounds;
};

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
