/*
 * Keeps a mesh's attributes, indices and bounds in CPU arrays and records in the GPU data what the
 * next upload must refresh. The Set methods go through SetList or SetUvList, which mark a stream
 * as changed when its layout stays the same and ask for a rebuild otherwise, while the Update
 * methods mark only the range they write. SetVertices determines the vertex count that attributes
 * and indices are checked against, so it has to come first. Normals and tangents are computed from
 * the triangles and go back through the same setters.
 */
#include "engine/graphics/Mesh.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "engine/base/Log.h"
#include "engine/graphics/GpuMesh.h"

namespace engine {

Mesh::Mesh() : gpu(std::make_unique<GpuData>()) {
    SetSubMeshCount(1);
}
Mesh::~Mesh() = default;

// The copy gets GPU data of its own from the constructor. Parts, the index limit and the dynamic
// hint are not carried over.
std::shared_ptr<Mesh> Mesh::Copy() const {
    if (!readable) throw Error("the mesh " + Path() + " cannot be read");
    auto copy = std::make_shared<Mesh>();
    copy->SetPath(Path());
    copy->vertexCount = vertexCount;
    copy->positions = positions;
    copy->normals = normals;
    copy->tangents = tangents;
    copy->colors = colors;
    copy->surfaces = surfaces;
    copy->vertexJoints = vertexJoints;
    copy->inverseBindMatrices = inverseBindMatrices;
    copy->uvs = uvs;
    copy->uvSizes = uvSizes;
    copy->subMeshes = subMeshes;
    copy->bounds = bounds;
    return copy;
}

// Parts, inverse bind matrices and the index limit survive this.
void Mesh::Clear() {
    vertexCount = 0;
    positions.clear();
    normals.clear();
    tangents.clear();
    colors.clear();
    surfaces.clear();
    vertexJoints.clear();
    for (int set = 0; set < kUvSets; ++set)
        ClearUv(set);
    SetSubMeshCount(1);
    // Resizing to one keeps the old first sub-mesh with its indices, so it is emptied separately.
    subMeshes[0] = {};
    bounds = {};
    gpu->rebuild = gpu->indicesChanged = true;
}

template <class T>
void Mesh::SetList(std::vector<T>& list, std::span<const T> values, int stream) {
    // An empty list is accepted at any vertex count and removes the attribute.
    if (!values.empty() && values.size() != vertexCount)
        throw Error(Format("the mesh {0} has {1} vertices, not {2}", Path(), vertexCount, values.size()));
    // Has to be compared before the assignment, which changes the list's size. Going from no
    // normals to 100 normals, for example, leads to a rebuild; replacing 100 by 100 only marks the
    // stream.
    const bool sameSize = list.size() == values.size();
    list.assign(values.begin(), values.end());
    if (sameSize)
        gpu->Changed(stream, 0, vertexCount);
    else
        gpu->rebuild = true;
}

template <class T>
void Mesh::UpdateList(std::vector<T>& list, std::size_t first, std::span<const T> values, int stream) {
    // The range must already exist, so an update can neither lengthen an attribute nor create one:
    // on an empty list, even a single value throws.
    if (first + values.size() > list.size()) throw Error("vertices beyond the end of the mesh " + Path());
    std::copy(values.begin(), values.end(), list.begin() + first);
    gpu->Changed(stream, first, values.size());
}

void Mesh::SetVertices(std::span<const Vector3> values) {
    if (values.size() != vertexCount) {
        const std::vector<Vector3> kept(values.begin(), values.end());  // they may be our own
        Clear();
        // Must follow Clear, which zeroes the count, and precede SetList, which throws when the
        // list's length differs from it.
        vertexCount = kept.size();
        SetList<Vector3>(positions, kept, Streams::kPositions);
    } else {
        SetList(positions, values, Streams::kPositions);
    }
    RecalculateBounds();
}
void Mesh::SetNormals(std::span<const Vector3> values) {
    SetList(normals, values, Streams::kNormals);
}
void Mesh::SetTangents(std::span<const Vector4> values) {
    SetList(tangents, values, Streams::kTangents);
}
void Mesh::SetColors(std::span<const Color32> values) {
    SetList(colors, values, Streams::kColors);
}
void Mesh::SetSurfaces(std::span<const Color32> values) {
    SetList(surfaces, values, Streams::kSurfaces);
}
void Mesh::SetVertexJoints(std::span<const Joints> values) {
    SetList(vertexJoints, values, Streams::kJoints);
}
void Mesh::SetInverseBindMatrices(std::span<const Matrix4> values) {
    inverseBindMatrices.assign(values.begin(), values.end());
}

template <class T>
void Mesh::SetUvList(int set, std::span<const T> values) {
    constexpr int kNumbers = sizeof(T) / sizeof(float);
    if (!values.empty() && values.size() != vertexCount)
        throw Error(Format("the mesh {0} has {1} vertices, not {2}", Path(), vertexCount, values.size()));
    // Both the floats per vertex and the total must match. With 100 vertices, going from Vector2
    // to Vector4 turns 200 floats into 400 and leads to a rebuild.
    const bool same = uvSizes[set] == kNumbers && uvs[set].size() == values.size() * kNumbers;
    // A size of 0 marks the set as absent; UvList then returns an empty list and UpdateUv throws.
    uvSizes[set] = values.empty() ? 0 : kNumbers;
    uvs[set].resize(values.size() * kNumbers);
    if (!values.empty()) std::memcpy(uvs[set].data(), values.data(), values.size_bytes());
    if (same)
        gpu->Changed(Streams::kUv0 + set, 0, vertexCount);
    else
        gpu->rebuild = true;
}
void Mesh::SetUv(int set, std::span<const Vector2> values) {
    SetUvList(set, values);
}
void Mesh::SetUv(int set, std::span<const Vector3> values) {
    SetUvList(set, values);
}
void Mesh::SetUv(int set, std::span<const Vector4> values) {
    SetUvList(set, values);
}
void Mesh::ClearUv(int set) {
    SetUvList(set, std::span<const Vector2>());
}

template <class T>
std::vector<T> Mesh::UvList(int set) const {
    std::vector<T> list(uvSizes[set] ? vertexCount : 0);
    // Copies the components that both formats have. A set of 2 floats read as Vector4 keeps z and
    // w at 0; a set of 4 read as Vector2 takes the first two floats of every four, so vertex 3
    // starts at float 12.
    const std::size_t stored = uvSizes[set], copied = std::min(stored, sizeof(T) / sizeof(float));
    for (std::size_t i = 0; i < list.size(); ++i)
        std::memcpy(static_cast<void*>(&list[i]), &uvs[set][i * stored], copied * sizeof(float));
    return list;
}
std::vector<Vector2> Mesh::Uv2(int set) const {
    return UvList<Vector2>(set);
}
std::vector<Vector3> Mesh::Uv3(int set) const {
    return UvList<Vector3>(set);
}
std::vector<Vector4> Mesh::Uv4(int set) const {
    return UvList<Vector4>(set);
}

void Mesh::UpdateVertices(std::size_t first, std::span<const Vector3> values) {
    // Unlike SetVertices, this leaves the bounds alone. After moving vertices out of them, call
    // RecalculateBounds or SetBounds.
    UpdateList(positions, first, values, Streams::kPositions);
}
void Mesh::UpdateNormals(std::size_t first, std::span<const Vector3> values) {
    UpdateList(normals, first, values, Streams::kNormals);
}
void Mesh::UpdateTangents(std::size_t first, std::span<const Vector4> values) {
    UpdateList(tangents, first, values, Streams::kTangents);
}
void Mesh::UpdateColors(std::size_t first, std::span<const Color32> values) {
    UpdateList(colors, first, values, Streams::kColors);
}

void Mesh::UpdateUv(int set, std::size_t first, std::span<const Vector4> values) {
    // The values are copied as they are to float first * 4, which fits only a set stored with four
    // floats per vertex.
    if (uvSizes[set] != 4 || first + values.size() > vertexCount)
        throw Error("texture coordinates beyond the end of the mesh " + Path());
    std::memcpy(&uvs[set][first * 4], values.data(), values.size_bytes());
    gpu->Changed(Streams::kUv0 + set, first, values.size());
}

void Mesh::SetSubMeshCount(int count) {
    // A negative count becomes 0. Shrinking drops the last sub-meshes with their indices; growing
    // adds empty ones made of triangles.
    subMeshes.resize(std::max(0, count));
    gpu->indicesChanged = true;
}

void Mesh::SetIndices(std::span<const std::uint32_t> indices, int subMesh, Topology topology) {
    // Everything is checked before anything is changed, so a throw leaves the mesh as it was. The
    // Recalculate methods use the indices without checking them again.
    for (const std::uint32_t index : indices) {
        if (index >= vertexCount)
            throw Error(Format("the mesh {0} has {1} vertices, but a triangle uses number {2}", Path(),
                               vertexCount, index));
    }
    // Fills gaps too: setting sub-mesh 2 of a mesh that has one also creates an empty sub-mesh 1.
    if (subMesh >= SubMeshCount()) SetSubMeshCount(subMesh + 1);
    SubMesh& target = subMeshes[subMesh];
    target.indices.assign(indices.begin(), indices.end());
    target.topology = topology;
    gpu->indicesChanged = true;
}

std::span<const std::uint32_t> Mesh::Indices(int subMesh) const {
    return subMeshes[subMesh].indices;
}

std::vector<std::uint32_t> Mesh::Triangles(int subMesh) const {
    const SubMesh& from = subMeshes[subMesh];
    if (from.topology == Topology::Triangles) return from.indices;
    std::vector<std::uint32_t> triangles;
    // Lines have no surface, so they give an empty list and add nothing to normals or tangents.
    if (from.topology == Topology::Lines) return triangles;
    triangles.reserve(from.indices.size() / 4 * 6);
    // Each quad 0 1 2 3 becomes 0 1 2 and 0 2 3 with the same winding, so 8 indices give 12.
    // Leftover indices that do not fill a quad are dropped.
    for (std::size_t i = 0; i + 3 < from.indices.size(); i += 4) {
        for (const int corner : {0, 1, 2, 0, 2, 3})
            triangles.push_back(from.indices[i + corner]);
    }
    return triangles;
}

void Mesh::SetBounds(const Bounds& value) {
    bounds = value;
}

void Mesh::RecalculateBounds() {
    // Without positions the previous bounds stay.
    if (positions.empty()) return;
    Vector3 low = positions[0], high = positions[0];
    for (const Vector3& p : positions) {
        low = ComponentMin(low, p);
        high = ComponentMax(high, p);
    }
    bounds = Bounds::FromMinMax(low, high);
}

void Mesh::RecalculateNormals() {
    // Summed by vertex index, not by place: vertices duplicated at a seam keep separate normals,
    // and the edge there stays hard.
    std::vector<Vector3> sums(vertexCount);
    for (int subMesh = 0; subMesh < SubMeshCount(); ++subMesh) {
        const std::vector<std::uint32_t> indices = Triangles(subMesh);
        for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
            const Vector3 a = positions[indices[i]], b = positions[indices[i + 1]],
                          c = positions[indices[i + 2]];
            const Vector3 normal =
                Cross(b - a, c - a);  // its length is twice the area: area-weighted normals
            for (int corner = 0; corner < 3; ++corner)
                sums[indices[i + corner]] += normal;
        }
    }
    for (Vector3& normal : sums)
        normal = Normalized(normal);
    SetNormals(sums);
}

void Mesh::RecalculateTangents() {
    const std::vector<Vector2> uv = Uv2(0);
    // Needs texture coordinates in set 0 and normals, so RecalculateNormals has to run before this
    // if they are to be derived as well. Otherwise the existing tangents stay.
    if (uv.empty() || normals.empty()) return;
    std::vector<Vector3> tangentSums(vertexCount), bitangentSums(vertexCount);
    for (int subMesh = 0; subMesh < SubMeshCount(); ++subMesh) {
        const std::vector<std::uint32_t> indices = Triangles(subMesh);
        for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
            const std::uint32_t a = indices[i], b = indices[i + 1], c = indices[i + 2];
            const Vector3 e1 = positions[b] - positions[a], e2 = positions[c] - positions[a];
            const Vector2 d1 = uv[b] - uv[a], d2 = uv[c] - uv[a];
            // Twice the signed area of the triangle in texture space. At zero the texture
            // directions are undefined and the division below would fail.
            const float area = d1.x * d2.y - d2.x * d1.y;
            if (area == 0) continue;
            // Solves e1 = u * d1.x + v * d1.y and e2 = u * d2.x + v * d2.y, which gives the
            // directions in which the texture's x and y grow. With d1 = (1, 0) and d2 = (0, 1), u
            // is e1 and v is e2.
            const Vector3 u = (e1 * d2.y - e2 * d1.y) / area, v = (e2 * d1.x - e1 * d2.x) / area;
            for (const std::uint32_t corner : {a, b, c})
                tangentSums[corner] += u, bitangentSums[corner] += v;
        }
    }
    std::vector<Vector4> result(vertexCount);
    for (std::size_t i = 0; i < vertexCount; ++i) {
        const Vector3 n = normals[i];
        // Removes the part along the normal, which leaves the tangent perpendicular to it.
        Vector3 t = Normalized(tangentSums[i] - n * Dot(n, tangentSums[i]));
        // Vertices without a usable sum get an arbitrary perpendicular. The axis changes when the
        // normal is nearly vertical, because the cross product of parallel vectors is zero.
        if (t == Vector3()) t = Normalized(Cross(std::abs(n.y) < 0.9f ? Vector3::Up() : Vector3::Right(), n));
        // The sign is -1 where the texture is mirrored, so that Cross(n, t) times w points the way
        // the texture's y grows.
        result[i] = {t.x, t.y, t.z, Dot(Cross(n, t), bitangentSums[i]) < 0 ? -1.0f : 1.0f};
    }
    SetTangents(result);
}

std::shared_ptr<Asset> Mesh::Part(std::string_view name) const {
    // When a name was added twice, the first mesh wins.
    for (const auto& [known, mesh] : parts) {
        if (known == name) return mesh;
    }
    return nullptr;
}
void Mesh::AddPart(std::string_view name, std::shared_ptr<Mesh> mesh) {
    parts.emplace_back(name, std::move(mesh));
}

void Mesh::Release() {
    gpu->Free();
    // The CPU arrays are untouched; both flags make the next upload start over.
    gpu->rebuild = gpu->indicesChanged = true;
}

}  // namespace engine

ENGINE_MEMBERS(engine::Mesh, engine::Asset) {}
