// "trees.vegetation" is a model recipe whose meshes are baked for the wind shader. In each mesh, material 0 is the
// trunk and every other material a branch; the result is one sub-mesh. Baking needs the vertex colours for its masks,
// so the albedo moves to texture coordinate set 1.
#include "engine/content/Packing.h"
#include "engine/recipes/ModelRecipe.h"
#include "engine/scene/World.h"
#include "game/authoring/vegetation/VegetationConverter.h"
#include "game/authoring/vegetation/VegetationPart.h"

using namespace engine;

namespace Vequor::Vegetation {
namespace {

constexpr int kAlbedoSet = 1;

std::shared_ptr<Mesh> ExtractPart(const Mesh& tree, int subMesh, bool isFoliage) {
    const auto part = std::make_shared<Mesh>();
    const Mesh::Piece piece = {&tree, subMesh, {}};
    part->Combine({&piece, 1});
    part->RecalculateBounds();
    std::vector<Vector3> albedo;
    for (const Color32 color : part->Colors())
        albedo.push_back(Vector3{1.0f * color.r, 1.0f * color.g, 1.0f * color.b} / 255);
    part->SetUv(kAlbedoSet, albedo);
    const std::uint8_t leafiness = isFoliage ? 255 : 0;  // flutter and translucency
    part->SetColors(std::vector(albedo.size(), Color32{0, leafiness, leafiness, 255}));
    return part;
}

/// The part grows from the tree's axis, at the height of its lowest vertex, through the centre of its bounds.
void AddPart(SceneObject& tree, const Mesh& source, int subMesh, const std::shared_ptr<Material>& material) {
    const bool isBranch = subMesh > 0;
    const std::shared_ptr<Mesh> mesh = ExtractPart(source, subMesh, isBranch);
    const Vector3 pivot = {0, mesh->GetBounds().Min().y, 0}, toCenter = mesh->GetBounds().center - pivot;

    SceneObject& object = SceneObject::Create("Part", &tree);
    object.SetPose(pivot, Quaternion::FromTo(Vector3::Forward(), toCenter));
    auto& part = object.Add<VegetationPart>();
    part.type = isBranch ? VegetationPartType::Branch : VegetationPartType::Trunk;
    part.length = Length(toCenter) * 2;

    SceneObject& model = SceneObject::Create("Mesh", &object);
    model.SetPose({}, {});
    auto& renderer = model.Add<MeshRenderer>();
    renderer.SetSharedMesh(mesh);
    renderer.SetSharedMaterial(material);
}

MeshData Bake(const MeshData& model) {
    const std::shared_ptr<Mesh> source = model.MakeMesh();
    const auto material = std::make_shared<Material>();
    SceneObject& tree = SceneObject::Create("Tree");
    for (int subMesh = 0; subMesh < source->SubMeshCount(); ++subMesh) {
        if (!source->Indices(subMesh).empty()) AddPart(tree, *source, subMesh, material);
    }
    return MeshData::From(*tree.Add<VegetationConverter>().BakedMeshes().front());
}

void PackVegetation(PackSource& source, ByteWriter& packed) {
    const World world;
    ModelMeshes meshes = BuildModels(source.Text(), FilesOf(source));
    for (auto& [name, mesh] : meshes.parts)
        mesh = Bake(mesh);
    meshes.Pack(source, packed);
}
const PackStep vegetation(".vegetation", Mesh::Class(), &PackVegetation);

}  // namespace
}  // namespace Vequor::Vegetation
