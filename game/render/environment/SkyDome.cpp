/*
 * Draws a textured sky mesh around the camera. SkyDomeFeature registers a pass with the graphics,
 * and on each execution the pass takes the current SkyDome instance, has its mesh and material
 * made on first use, refreshes the material and draws. The dome builds its mesh from a source mesh
 * and adds flow directions as a second set of texture coordinates.
 */
#include "game/render/environment/SkyDome.h"

#include "engine/graphics/Camera.h"
#include "game/util/scene/GraphicsExtensions.h"

using namespace engine;

ENGINE_MEMBERS(SkyDome, engine::Component) {
    members.Field("shader", &SkyDome::shader);
    members.Field("hemisphereMesh", &SkyDome::hemisphereMesh);
    members.Field("cylindricalMesh", &SkyDome::cylindricalMesh);
    members.Field("type", &SkyDome::type);
    members.Field("skyTexture", &SkyDome::skyTexture);
    members.Field("exposure", &SkyDome::exposure);
    members.Field("heightOffset", &SkyDome::heightOffset);
    members.Field("imitateFog", &SkyDome::imitateFog);
    members.Field("fogBottomLine", &SkyDome::fogBottomLine);
    members.Field("fogSpread", &SkyDome::fogSpread);
    members.Field("fogPower", &SkyDome::fogPower);
    members.Field("flow", &SkyDome::flow);
    members.Field("flowRotate", &SkyDome::flowRotate);
    members.Field("flowSpeed", &SkyDome::flowSpeed);
}

void SkyDome::OnDisable() {
    // Another dome may have become the instance by now, and disabling this one must not remove it.
    if (instance == this) instance = nullptr;
    Clear();
}

const std::shared_ptr<Material>& SkyDome::Material() {
    if (!material && shader) {
        material = std::make_shared<engine::Material>(shader);
        material->SetPath("Sky Dome Material");
    }
    return material;
}

// The mesh is kept once made, so a later change of type or flowRotate does not alter it while it
// is kept. Without a source mesh the result stays null and is tried again on the next call.
const std::shared_ptr<Mesh>& SkyDome::MeshGenerated() {
    if (!meshGenerated) meshGenerated = GenerateMeshWithFlowMap();
    return meshGenerated;
}

std::shared_ptr<Mesh> SkyDome::GenerateMeshWithFlowMap() const {
    const bool isCylinder = type == SkyDomeType::Cylindrical;
    const std::shared_ptr<Mesh>& source = isCylinder ? cylindricalMesh : hemisphereMesh;
    if (!source) return nullptr;
    // The copy keeps the shared source mesh unchanged when tangents and flow are written.
    const std::shared_ptr<Mesh> mesh = source->Copy();
    // A cylinder keeps the tangents it came with; a hemisphere always gets new ones. The flow
    // below is measured against them, so this must come first.
    if (!isCylinder || mesh->Tangents().empty()) mesh->RecalculateTangents();

    // The flow direction in each vertex's tangent space.
    const Vector3 direction = Quaternion::Euler(0, flowRotate, 0) * Vector3::Forward();
    const Vector2 scale = {0.05f, isCylinder ? -0.2f : 0.05f};
    std::vector<Vector2> flowMap;
    for (std::size_t i = 0; i < mesh->Tangents().size(); ++i) {
        const Vector4 t = mesh->Tangents()[i];
        const Vector3 tangent = {t.x, t.y, t.z}, bitangent = Cross(mesh->Normals()[i], tangent);
        // The dot products express the one world direction along each vertex's own axes. On a
        // cylinder the second axis is flipped and four times as strong.
        flowMap.push_back({scale.x * Dot(tangent, direction), scale.y * Dot(bitangent, direction)});
    }
    mesh->SetUv(1, std::span<const Vector2>(flowMap));
    return mesh;
}

// Runs before each draw, so changed fields show at once without a new material.
void SkyDome::SetupMaterial() {
    static const PropertyName kParams("_SkyDomeParams"), kFlowSpeed("_FlowSpeed"), kExposure("_Exposure");
    static const Keyword kFlow("_FLOWSKY_ON"), kFakeFog("_FAKEFOG_ON");
    constexpr int kCullFront = 1;  // it is seen from inside
    if (!Material()) return;
    material->SetTexture(ShaderParam::MainTex, skyTexture);
    material->SetVector(kParams, {heightOffset * 0.01f, fogBottomLine, fogSpread, fogPower});
    material->SetFloat(kFlowSpeed, flowSpeed);
    // An exposure of 0 is neutral: the shader receives 1.
    material->SetFloat(kExposure, exposure + 1);
    material->SetInt(ShaderParam::Cull, kCullFront);
    material->SetKeyword(kFlow, flow);
    material->SetKeyword(kFakeFog, imitateFog);
}

// The dome is centred on the camera, so moving never brings the viewer closer to the sky. The
// object's own position is ignored; only its up axis, rotation and local scale count.
Matrix4 SkyDome::TransformAround(Vector3 cameraPosition) const {
    const SceneObject& object = GetObject();
    return Matrix4::Compose(cameraPosition + object.Up() * heightOffset, object.Rotation(),
                            object.LocalScale());
}

void SkyDomePass::Execute(PassContext& context) {
    SkyDome* const dome = SkyDome::Instance();
    const Camera& camera = context.GetCamera();
    // Only cameras that clear to the sky get the dome. These calls also create the mesh and
    // material, so both exist for the draw below.
    if (!dome || camera.clear != CameraClear::Sky || !dome->MeshGenerated() || !dome->Material()) return;
    dome->SetupMaterial();
    context.DrawMesh(*dome->MeshGenerated(), dome->TransformAround(camera.GetObject().Position()),
                     *dome->Material());
}

ENGINE_MEMBERS(SkyDomeFeature, engine::Component) {}

void SkyDomeFeature::OnEnable() {
    // The graphics gets the address of this component's own pass, so OnDisable has to take it out
    // again.
    if (Graphics::Exists()) Graphics::Current().Add(&pass);
}

void SkyDomeFeature::OnDisable() {
    if (Graphics::Exists()) Graphics::Current().Remove(&pass);
}
