#pragma once

#include <memory>

#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "game/render/CameraCallback.h"

namespace engine {
class LensFlare;
}

/// A glow that faces the camera. Its four vertices lie at the origin; the shader spreads them along their normals.
class Flare : public engine::Component {
    ENGINE_CLASS(Flare)
public:
    /// Made on first use.
    const std::shared_ptr<engine::Mesh>& FlareMesh();

protected:
    void OnEnable() override { beforeCamera.Enable(); }
    void OnDisable() override;

private:
    void Draw(engine::Camera& camera);

    engine::Color color;
    std::shared_ptr<engine::Material> material;
    std::shared_ptr<engine::Mesh> flareMesh;
    CameraCallback beforeCamera{engine::Camera::BeforeCamera, {this, &Flare::Draw}};
};

namespace VQ::FX {

/// Dims the LensFlare on its object with the squared distance to the main camera.
class LensFlareDistanceScale : public engine::Component {
    ENGINE_CLASS(LensFlareDistanceScale)
protected:
    void OnStart() override;
    void OnFrame() override;

private:
    float nearSize = 0.4f, farSize = 0.085f;  // brightness
    float maxDistance = 70;
    engine::Handle<engine::LensFlare> lens;
    engine::Handle<engine::Camera> camera;
};

}  // namespace VQ::FX
