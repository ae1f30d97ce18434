/*
 * Cuts a readable mesh into a grid of chunks along x and z, each spanning the full height. OnStart
 * checks the input and starts a routine, which collects all triangles into one list and lets
 * BuildChunk take those of each box out of it, so no triangle lands in two chunks. The work is
 * spread over frames while the original renderer stays in place. Then the child objects are all
 * created in one go, other static meshes are batched if the object is static, and the renderer and
 * this component are destroyed.
 */
#include "game/app/scenery/ChunksConstructor.h"

#include <unordered_map>

#include "engine/base/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/CollisionMesh.h"

using namespace engine;

ENGINE_MEMBERS(VQ::Utils::ChunksConstructor, engine::Component) {
    members.Field("chunkSize", &ChunksConstructor::chunkSize);
    members.Field("rebuildStep", &ChunksConstructor::rebuildStep);
    members.Field("mesh", &ChunksConstructor::mesh);
}

namespace VQ::Utils {
namespace {

// Joins the indices of all sub-meshes into one list, since a chunk gets a single collider whatever
// its number of materials.
std::shared_ptr<CollisionMesh> CollisionMeshOf(const Mesh& mesh, std::string_view name) {
    std::vector<std::uint32_t> triangles;
    for (int subMesh = 0; subMesh < mesh.SubMeshCount(); ++subMesh)
        std::ranges::copy(mesh.Indices(subMesh), std::back_inserter(triangles));
    return std::make_shared<CollisionMesh>(name, mesh.Vertices(), triangles);
}

}  // namespace

void ChunksConstructor::OnStart() {
    auto* source = GetObject().Get<MeshRenderer>();
    if (source && !mesh) mesh = source->SharedMesh();
    // The routine reads vertices and indices and divides by chunkSize, so it must not start
    // without a readable mesh and a positive size.
    if (!source || !mesh || !mesh->IsReadable() || chunkSize <= 0) {
        LogError("ChunksConstructor: {0} Mesh is null or not readable, or the chunk size is not positive",
                 GetObject().Path());
        return;
    }
    StartRoutine(RebuildChunksRoutine(source));
}

Routine ChunksConstructor::RebuildChunksRoutine(Handle<MeshRenderer> source) {
    std::vector<Triangle> triangles;
    for (int subMesh = 0; subMesh < mesh->SubMeshCount(); ++subMesh) {
        const std::vector<std::uint32_t> vertexIndices = mesh->Triangles(subMesh);
        for (std::size_t i = 0; i + 2 < vertexIndices.size(); i += 3)
            triangles.push_back({subMesh, {vertexIndices[i], vertexIndices[i + 1], vertexIndices[i + 2]}});
    }

    const Bounds whole = mesh->GetBounds();
    const float size = static_cast<float>(chunkSize);
    // Adding 1 before truncating covers the remainder: a width of 1200 with size 500 gives 3.4, so
    // 3 columns. An exact 1000 also gives 3, the last one beginning on the far border.
    const int columns = TruncateToInt(whole.Size().x / size + 1),
              rows = TruncateToInt(whole.Size().z / size + 1);
    // The boxes overlap slightly, so that rounding does not drop vertices on their borders.
    const Vector3 half = {size / 2, whole.extents.y, size / 2}, margin = {size / 1000, 1, size / 1000};
    std::vector<std::shared_ptr<Mesh>> chunks;
    int tried = 0;
    for (int column = 0; column < columns; ++column) {
        for (int row = 0; row < rows; ++row) {
            const Vector3 corner =
                whole.Min() + Vector3(static_cast<float>(column), 0, static_cast<float>(row)) * size;
            // A triangle across a border goes to the first box that holds one of its corners, in
            // column, then row order. Boxes that get nothing yield null and leave no object
            // behind.
            if (auto chunk = BuildChunk({corner + half, half + margin}, triangles))
                chunks.push_back(std::move(chunk));
            // Empty boxes count too. The counter is compared before it grows, so a step of 5
            // handles 6 boxes between waits.
            if (tried++ < rebuildStep) continue;
            tried = 0;
            co_await NextFrame();
        }
    }

    // The renderer may have been destroyed during the awaited frames, and everything below copies
    // its settings.
    if (!source) co_return;
    for (std::size_t i = 0; i < chunks.size(); ++i) {
        auto chunkObject = SceneObject::CreateDetached(GetObject().Name() + "_chunk_" + std::to_string(i));
        chunkObject->SetLayer(GetObject().Layer());
        chunkObject->SetStatic(GetObject().IsStatic());
        auto& renderer = chunkObject->Add<MeshRenderer>();
        // The vertices keep the coordinates of the source mesh, so the child is given no offset of
        // its own.
        renderer.SetSharedMesh(chunks[i]);
        renderer.SetSharedMaterials({source->SharedMaterials().begin(), source->SharedMaterials().end()});
        renderer.SetLightmap(source->Lightmap(), source->LightmapScaleOffset());
        renderer.SetCastsShadows(source->CastsShadows());
        renderer.SetReceivesShadows(source->ReceivesShadows());
        if (GetObject().Get<Collider>())
            chunkObject->Add<MeshCollider>().SetMesh(CollisionMeshOf(*chunks[i], chunkObject->Name()));
        GetObject().AddChild(std::move(chunkObject));
    }
    // Must come after the chunks are attached and before the source goes: the batching recognises
    // both and leaves them out.
    if (GetObject().IsStatic()) BatchStaticMeshes();
    source->Destroy();
    Destroy();
}

// The chunks stay separate so that they can be culled. Other static meshes below this object are merged by material.
void ChunksConstructor::BatchStaticMeshes() {
    const std::string chunkPrefix = GetObject().Name() + "_chunk_";
    std::map<std::shared_ptr<Material>, std::vector<MeshRenderer*>> batches;
    for (MeshRenderer* renderer : GetObject().GetAllInChildren<MeshRenderer>()) {
        const SceneObject& object = renderer->GetObject();
        const auto& shared = renderer->SharedMesh();
        // A batch is drawn with one material and gets no lightmap, so lightmapped renderers and
        // meshes with several sub-meshes are left as they are.
        if (&object != &GetObject() && object.IsStatic() && !object.Name().starts_with(chunkPrefix) &&
            renderer->IsEnabled() && renderer->Lightmap() < 0 && shared && shared->IsReadable() &&
            shared->SubMeshCount() == 1)
            batches[renderer->SharedMaterial()].push_back(renderer);
    }
    for (const auto& [material, renderers] : batches) {
        // Materials are grouped by pointer, so equal but separate instances do not merge. A group
        // of one gains nothing and stays untouched.
        if (renderers.size() < 2) continue;
        std::vector<Mesh::Piece> pieces;
        for (MeshRenderer* renderer : renderers) {
            // The matrix leads from the renderer's space through the world into this object's
            // space, because the batch becomes its child.
            pieces.push_back({renderer->SharedMesh().get(), 0,
                              GetObject().WorldToLocal() * renderer->GetObject().LocalToWorld()});
            // The merged renderers are just switched off; their objects stay in the scene.
            renderer->SetEnabled(false);
        }
        const auto combined = std::make_shared<Mesh>();
        combined->Combine(pieces);
        SceneObject& batch = SceneObject::Create(GetObject().Name() + "_batch", &GetObject());
        batch.SetLayer(renderers.front()->GetObject().Layer());
        auto& renderer = batch.Add<MeshRenderer>();
        renderer.SetSharedMesh(combined);
        renderer.SetSharedMaterial(material);
    }
}

// One corner inside the box is enough to take a triangle, so a chunk can reach beyond its box.
// Later calls see just the triangles that are left.
std::shared_ptr<Mesh> ChunksConstructor::BuildChunk(const Bounds& box,
                                                    std::vector<Triangle>& triangles) const {
    std::vector<std::uint32_t> vertexIndices;  // the chunk's vertices, as indices into the whole mesh
    // Maps an index in the whole mesh to one in the chunk, in order of first use. Triangles {40,
    // 12, 13} and {12, 13, 50} give the vertices 40, 12, 13, 50 and the indices 0, 1, 2, 1, 2, 3.
    std::unordered_map<std::uint32_t, std::uint32_t> remap;
    std::vector<std::vector<std::uint32_t>> indices(static_cast<std::size_t>(mesh->SubMeshCount()));
    // The predicate also fills the lists above. This works because it runs exactly once for each
    // triangle.
    const std::size_t taken = std::erase_if(triangles, [&](const Triangle& triangle) {
        const auto isInside = [&](std::uint32_t vertex) { return box.Contains(mesh->Vertices()[vertex]); };
        if (std::none_of(triangle.vertexIndices, triangle.vertexIndices + 3, isInside)) return false;
        for (const std::uint32_t vertex : triangle.vertexIndices) {
            const auto [entry, isNew] =
                remap.try_emplace(vertex, static_cast<std::uint32_t>(vertexIndices.size()));
            if (isNew) vertexIndices.push_back(vertex);
            indices[static_cast<std::size_t>(triangle.subMesh)].push_back(entry->second);
        }
        return true;
    });
    if (taken == 0) return nullptr;

    const auto chunk = std::make_shared<Mesh>();
    // Copies one vertex attribute in the chunk's order. A mesh without that attribute has an empty
    // list, which must not be indexed.
    const auto take = [&](auto set, auto list) {
        if (list.empty()) return;
        std::vector<std::remove_cvref_t<decltype(list[0])>> own;
        for (const std::uint32_t vertex : vertexIndices)
            own.push_back(list[vertex]);
        set(own);
    };
    take([&](const auto& own) { chunk->SetVertices(own); }, mesh->Vertices());
    take([&](const auto& own) { chunk->SetNormals(own); }, mesh->Normals());
    take([&](const auto& own) { chunk->SetTangents(own); }, mesh->Tangents());
    take([&](const auto& own) { chunk->SetColors(own); }, mesh->Colors());
    take([&](const auto& own) { chunk->SetSurfaces(own); }, mesh->Surfaces());
    for (int set = 0; set < 2; ++set)
        take([&](const auto& own) { chunk->SetUv(set, std::span<const Vector2>(own)); }, mesh->Uv2(set));
    // Sub-meshes without triangles are kept, so that sub-mesh numbers still match the materials
    // copied from the source.
    chunk->SetSubMeshCount(mesh->SubMeshCount());
    for (int subMesh = 0; subMesh < mesh->SubMeshCount(); ++subMesh)
        chunk->SetIndices(indices[static_cast<std::size_t>(subMesh)], subMesh);
    // Culling needs the real extent, which differs from the box when triangles cross its border.
    chunk->RecalculateBounds();
    return chunk;
}

}  // namespace VQ::Utils
