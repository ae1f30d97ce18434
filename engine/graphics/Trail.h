// Trails behind moving objects.
#pragma once

#include <memory>
#include <vector>

#include "engine/base/Curve.h"
#include "engine/graphics/ParticleSystem.h"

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
    /// Restarts it at the object's position, before that moves on in this frame.
    void Restart() { points.assign(1, {GetObject().Position(), 0}); }
    Bounds LocalBounds() const override { return bounds; }

protected:
    void OnEnable() override;
    void OnLateFrame() override;
    void Prepare() override;
    const Mesh* RenderedMesh() const override { return ribbon.Get(); }
    const Matrix4* WorldTransform() const override;

private:
    static constexpr std::size_t kMaxPoints = 128;
    struct Point {
        Vector3 position;
        float age;
    };
    std::vector<Point> points;  // the newest last
    BillboardMesh ribbon;
    Bounds bounds;
};

}  // namespace engine
