#pragma once

#include <memory>

#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/scene/SceneObject.h"

/// A textured dome around the camera, with the rotation and scale of its object. Its texture drifts with the wind, by
/// a flow map in texture coordinate set 1. A SkyDomeFeature draws it.
class SkyDome : public engine::Component {
    ENGINE_CLASS(SkyDome)
public:
    ENGINE_NESTED_ENUM(SkyDomeType, Cylindrical = 0, Hemisphere = 1)

    /// The one that is enabled; null when there is none.
    static SkyDome* Instance() { return instance.Get(); }
    /// Both are made on first use; null without a shader, or without a mesh for the type.
    const std::shared_ptr<engine::Material>& Material();
    const std::shared_ptr<engine::Mesh>& MeshGenerated();
    /// Forgets both, so that changed values take effect.
    void Clear() { material = nullptr, meshGenerated = nullptr; }
    void SetupMaterial();
    engine::Matrix4 TransformAround(engine::Vector3 cameraPosition) const;

    std::shared_ptr<engine::Shader> shader;
    std::shared_ptr<engine::Mesh> hemisphereMesh, cylindricalMesh;
    SkyDomeType type = SkyDomeType::Hemisphere;
    std::shared_ptr<engine::Texture> skyTexture;
    float exposure = 0;      // 0 leaves the brightness as it is
    float heightOffset = 0;  // along its up axis
    bool imitateFog = true;  // fades the lower edge
    float fogBottomLine = 0, fogSpread = 0.1f, fogPower = 2;
    bool flow = true;
    float flowRotate = 0;  // degrees around y
    float flowSpeed = 1;

protected:
    void OnEnable() override { instance = this; }
    void OnDisable() override;

private:
    std::shared_ptr<engine::Mesh> GenerateMeshWithFlowMap() const;

    static inline engine::Handle<SkyDome> instance;
    std::shared_ptr<engine::Material> material;
    std::shared_ptr<engine::Mesh> meshGenerated;
};

class SkyDomePass : public engine::RenderPass {
public:
    engine::PassPoint Point() const override { return engine::PassPoint::AfterSky; }
    void Execute(engine::PassContext& context) override;
};

/// While it is enabled, every camera draws the SkyDome right after the sky.
class SkyDomeFeature : public engine::Component {
    ENGINE_CLASS(SkyDomeFeature)
protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    SkyDomePass pass;
};
