/*
 * Turns the renderers of a tree into one wind-ready mesh for each pair of detail level and
 * material. The constructor lets the parts write pivots and directions into vertex streams, splits
 * these into sub-meshes, merges them in the root's space and then computes weights, masks and
 * normals against the bounds of the whole tree. The source renderers meanwhile get copies of the
 * streams without weights, which the destructor takes away again.
 */
#include "game/authoring/vegetation/VegetationData.h"

#include <algorithm>
#include <charconv>

#include "engine/base/Log.h"
#include "game/authoring/vegetation/VegetationPart.h"
#include "game/util/scene/GraphicsExtensions.h"

using namespace engine;

ENGINE_MEMBERS(Vequor::Vegetation::CurveRemapper) {
    members.Field("curve", &CurveRemapper::curve);
    members.Field("strength", &CurveRemapper::strength);
}
ENGINE_MEMBERS(Vequor::Vegetation::VegetationSettings) {
    members.Field("trunks", &VegetationSettings::trunks);
    members.Field("branches", &VegetationSettings::branches);
    members.Field("maskPosition", &VegetationSettings::maskPosition);
    members.Field("maskSpread", &VegetationSettings::maskSpread);
    members.Field("mask", &VegetationSettings::mask);
    members.Field("flutter", &VegetationSettings::flutter);
    members.Field("translucency", &VegetationSettings::translucency);
    members.Field("modifyNormals", &VegetationSettings::modifyNormals);
    members.Field("alongBranch", &VegetationSettings::alongBranch);
    members.Field("fromPivot", &VegetationSettings::fromPivot);
    members.Field("upDirection", &VegetationSettings::upDirection);
}

namespace Vequor::Vegetation {
namespace {

// In the pivot set, xyz is the pivot and w becomes the trunk weight. In the direction set, xyz is
// the direction scaled to the part's length; w starts as the trunk flag and becomes the branch
// weight.
constexpr int kPivots = VegetationSettings::PIVOTS_DESTINATION_UV;
constexpr int kDirections = VegetationSettings::DIRECTION_DESTINATION_UV;

Vector3 Xyz(Vector4 v) {
    return {v.x, v.y, v.z};
}

/// The stream with pivots and directions, but without weights and flutter: the source tree stands still.
std::shared_ptr<Mesh> GetStableMesh(const Mesh& stream) {
    // It has to be a copy: the collected parts still refer to the stream, and the bake needs its
    // flutter colours and the trunk flag in w.
    const std::shared_ptr<Mesh> stable = stream.Copy();
    std::vector<Color32> colors(stream.Colors().begin(), stream.Colors().end());
    for (Color32& color : colors)
        color.g = 0;
    stable->SetColors(colors);
    for (const int set : {kPivots, kDirections}) {
        std::vector<Vector4> values = stream.Uv4(set);
        for (Vector4& value : values)
            value.w = 0;
        stable->SetUv(set, values);
    }
    return stable;
}

}  // namespace

// In "Oak_LOD2_Bark" the search from "LOD" stops at the next separator, leaving "Oak_LOD2";
// cutting up to the last separator leaves "LOD2", and skipping to the first digit leaves "2".
// Without a digit the word ends up empty and from_chars fails.
int GetLODIndexByName(std::string_view name) {
    constexpr std::string_view kSeparators = " _.|";
    if (name.find("_LOD") == name.npos) return -1;
    const std::size_t at = name.find("LOD");
    std::string_view word = name.substr(0, name.find_first_of(kSeparators, at));
    word.remove_prefix(word.find_last_of(kSeparators) + 1);
    word.remove_prefix(std::min(word.find_first_of("0123456789"), word.size()));
    int level = 0;
    if (std::from_chars(word.data(), word.data() + word.size(), level).ec != std::errc())
        throw Error(Format("no level of detail in the mesh name {0}", name));
    return level;
}

void ProcessedData::ProcessMesh(const VegetationSettings& settings, const Bounds& treeBounds) const {
    // Heights are measured from the root's origin, so the larger distance above or below it
    // counts: bounds from -1 to 9 give 9, and a vertex at 4.5 has height 0.5. The minimum prevents
    // a division by zero for a flat tree.
    const float treeHeight = std::max({std::abs(treeBounds.Max().y), std::abs(treeBounds.Min().y), 1e-6f});
    std::vector<Vector4> pivots = mesh->Uv4(kPivots), directions = mesh->Uv4(kDirections);
    std::vector<Color32> colors(mesh->Colors().begin(), mesh->Colors().end());
    for (std::size_t i = 0; i < mesh->VertexCount(); ++i) {
        const Vector3 vertex = mesh->Vertices()[i], direction = Xyz(directions[i]);
        const Vector3 fromPivot = vertex - Xyz(pivots[i]);
        const float length = Length(direction), height = vertex.y / treeHeight;

        float trunkWeight = settings.trunks.ValueByCurve(height), branchWeight = 0;
        // A trunk's vertices carry -1 in w and keep the plain trunk weight. A length of zero is
        // left out because the division below needs one.
        if (directions[i].w >= 0 && length > 0) {
            // Dividing by the squared length gives the fraction along the branch: with length 2, a
            // vertex 1 along it has a dot product of 2, and 2 / 4 is 0.5.
            branchWeight =
                settings.branches.ValueByCurve(std::abs(Dot(fromPivot, direction)) / (length * length));
            // Away from its base a branch moves as a whole, with the trunk at the height of its pivot.
            trunkWeight = Lerp(trunkWeight, settings.trunks.ValueByCurve(pivots[i].y / treeHeight),
                               InverseLerp(0.1f * length, 0.3f * length, Length(fromPivot)));
        }
        pivots[i].w = trunkWeight;
        directions[i].w = branchWeight;

        // The mask is 1 up to maskPosition and fades to 0 over maskSpread: with 0.2 and 0.4, a
        // height of 0.4 gives 0.5.
        const float low =
            1 - InverseLerp(settings.maskPosition, settings.maskPosition + settings.maskSpread, height);
        const Color source = ToColor(colors[i]);
        // A branch weight from 0.05 to 0.15 fades the mask out, so that it stays near the trunk
        // and the bases of branches: a `low` of 0.5 and a weight of 0.1 give 0. Green and blue are
        // read as flutter and translucency, and alpha is kept.
        colors[i] = ToColor32(
            {settings.mask.ValueByCurve(Clamp01(low - InverseLerp(0.05f, 0.15f, branchWeight)), 0, 0, 1),
             settings.flutter.ValueByCurve(source.g), settings.translucency.ValueByCurve(source.b, 0, 0, 1),
             source.a});
    }
    for (const int unused : {2, 5, 6})
        mesh->ClearUv(unused);
    mesh->SetUv(kPivots, pivots);
    mesh->SetUv(kDirections, directions);
    mesh->SetColors(colors);
    ApplyNormals(settings);
    mesh->SetReadable(false);
}

void ProcessedData::ApplyNormals(const VegetationSettings& settings) const {
    // A material counts as having opacity if it has either a non-opaque surface setting or alpha
    // clipping; the settings can limit the change of normals to one of the two kinds.
    const bool hasOpacity = MaterialExtensions::GetInt(*material, ShaderParam::Surface, 0) > 0 ||
                            MaterialExtensions::GetInt(*material, ShaderParam::AlphaClip, 0) > 0;
    const auto ownKind =
        hasOpacity ? NormalsModifier::OnlyOpacityMaterials : NormalsModifier::OnlyOpaqueMaterials;
    if (settings.modifyNormals != NormalsModifier::All && settings.modifyNormals != ownKind) return;

    const std::vector<Vector3> pivots = mesh->Uv3(kPivots);
    std::vector<Vector3> normals(mesh->Normals().begin(), mesh->Normals().end());
    for (std::size_t i = 0; i < normals.size(); ++i) {
        const Vector3 vertex = mesh->Vertices()[i];
        // Each pull starts from the result of the one before, so the order matters: an upDirection
        // of 1 overrides both earlier pulls, while an amount of 0 keeps the direction.
        const auto pull = [&](Vector3 towards, float amount) {
            normals[i] = Normalized(Lerp(normals[i], Normalized(towards), amount));
        };
        pull(vertex - pivots[i], settings.alongBranch);
        // Vertices are in the root's space, so the position itself points away from the tree's
        // root.
        pull(vertex, settings.fromPivot);
        pull(Vector3::Up(), settings.upDirection);
    }
    mesh->SetNormals(normals);
}

VegetationData::VegetationData(SceneObject& root, const std::string& name, const VegetationSettings& settings)
    : rootTransform(root) {
    Merge(ExtractMeshParts(InitParts()), name);
    // Without parts there is no first mesh to start the bounds from.
    if (resultDatas.empty()) return;
    // The bounds cover all results before any is processed, so that equal heights get equal trunk
    // weights in every material and level.
    Bounds treeBounds = resultDatas.front().mesh->GetBounds();
    for (const ProcessedData& result : resultDatas)
        treeBounds.Include(result.mesh->GetBounds());
    for (const ProcessedData& result : resultDatas)
        result.ProcessMesh(settings, treeBounds);
}

VegetationData::~VegetationData() {
    // The root may be destroyed before the bake, which leaves the handle empty and nothing to
    // restore.
    if (!rootTransform) return;
    for (MeshRenderer* renderer : rootTransform->GetAllInChildren<MeshRenderer>(true))
        renderer->SetExtraVertices(nullptr);
}

// Trunks first. A branch below a trunk is collected by both, but counts once, as a branch: it was prepared last.
std::vector<MeshRenderer*> VegetationData::InitParts() {
    std::vector<MeshRenderer*> trunks, branches;
    for (VegetationPart* part : rootTransform->GetAllInChildren<VegetationPart>()) {
        if (!part->IsEnabled()) continue;
        // Init refills Renderers(), so it has to come first. It also replaces the stream that an
        // earlier part gave to a shared renderer, which is why the renderer then moves to the list
        // of the later part.
        part->Init(*rootTransform);
        for (const Handle<MeshRenderer>& renderer : part->Renderers()) {
            std::erase(trunks, renderer.Get());
            std::erase(branches, renderer.Get());
            (part->type == VegetationPartType::Trunk ? trunks : branches).push_back(renderer.Get());
        }
    }
    // Counted before the lists are joined, or the branches would count as trunks.
    trunksRenderersCount = static_cast<int>(trunks.size());
    branchesRenderersCount = static_cast<int>(branches.size());
    trunks.insert(trunks.end(), branches.begin(), branches.end());
    return trunks;
}

std::vector<VegetationData::MeshPart> VegetationData::ExtractMeshParts(
    std::span<MeshRenderer* const> renderers) const {
    std::vector<MeshPart> parts;
    for (MeshRenderer* renderer : renderers) {
        const std::shared_ptr<Mesh> stream = renderer->ExtraVertices();
        const auto materials = renderer->SharedMaterials();
        if (std::ssize(materials) < stream->SubMeshCount())
            throw Error(renderer->Label() + " has too few materials");
        // The streams hold pivots and directions in the root's space already. The vertices must
        // get there too, because ProcessMesh subtracts one from the other.
        const Matrix4 toRoot = rootTransform->WorldToLocal() * renderer->GetObject().LocalToWorld();
        for (int subMesh = 0; subMesh < stream->SubMeshCount(); ++subMesh) {
            if (materials[subMesh])
                parts.push_back(
                    {stream, subMesh, toRoot, materials[subMesh], GetLODIndexByName(stream->Name())});
        }
        // The parts hold the full stream by now, so the renderer can switch to the still copy.
        renderer->SetExtraVertices(GetStableMesh(*stream));
    }
    return parts;
}

// Parts given as bark 0, bark 1, leaf 0, leaf 1 come out as bark 0, leaf 0, bark 1, leaf 1: after
// each result the search looks for the same level again, and only when none is left does it move
// on to the first remaining part.
void VegetationData::Merge(std::vector<MeshPart> parts, const std::string& name) {
    for (int lod = 0; !parts.empty();) {
        // All materials of one level before the next level, each in the order of its first appearance.
        auto first = resultDatas.empty() ? parts.end() : std::ranges::find(parts, lod, &MeshPart::lod);
        if (first == parts.end()) first = parts.begin();
        lod = first->lod;
        // This has to be a copy, because `belongs` still uses it while erase_if moves and removes
        // the parts.
        const std::shared_ptr<Material> material = first->material;
        const auto belongs = [&](const MeshPart& part) {
            return part.lod == lod && part.material == material;
        };

        std::vector<Mesh::Piece> pieces;
        for (const MeshPart& part : parts) {
            if (belongs(part)) pieces.push_back({part.mesh.get(), part.subMesh, part.toRoot});
        }
        const auto mesh = std::make_shared<Mesh>();
        mesh->Combine(pieces);
        mesh->RecalculateBounds();
        // Level 1 of "Fir" with the material "Bark" becomes "Fir_Bark_LOD1"; without a level it is
        // "Fir_Bark".
        mesh->SetPath(Format("{0}_{1}{2}", name, material->Name(), lod < 0 ? "" : Format("_LOD{0}", lod)));
        resultDatas.push_back({mesh, material, lod});
        // At least the part found above is removed each time, so the loop ends. The pieces point
        // into the parts' meshes, so this must wait until Combine is done.
        std::erase_if(parts, belongs);
    }
}

VegetationDebugData::VegetationDebugData(const Mesh* mesh) {
    if (!mesh) return;
    const std::vector<Vector3> allPivots = mesh->Uv3(kPivots), allDirections = mesh->Uv3(kDirections);
    if (allPivots.size() != mesh->VertexCount() || allDirections.size() != mesh->VertexCount()) {
        LogError("Mesh \"{0}\" is not Vegetation!", mesh->Name());
        return;
    }
    for (std::size_t i = 0; i < allPivots.size(); ++i) {
        // Only the pivot is compared, so of several parts with the same pivot the first one's
        // direction is kept.
        if (std::ranges::find(pivots, allPivots[i]) != pivots.end()) continue;
        pivots.push_back(allPivots[i]);
        directions.push_back(allDirections[i]);
    }
}

}  // namespace Vequor::Vegetation
