// Indexed triangle meshes.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/content/Asset.h"

namespace engine {

ENGINE_ENUM(Topology, Triangles, Quads, Lines)

/// A triangle A, B, C is front-facing when (B-A) x (C-A) points at the viewer. A mesh works without a GPU: it
/// is uploaded when it is first drawn, and afterwards only the changed ranges are.
class Mesh : public Asset {
    ENGINE_CLASS(Mesh)
public:
    static constexpr int kUvSets = 8;

    Mesh();
    ~Mesh() override;
    /// Copies vertices, sub-meshes and name; a GPU-only mesh cannot be copied.
    std::shared_ptr<Mesh> Copy() const;
    void Clear();

    // --- Vertex attributes. Each is empty or as long as the positions.
    std::size_t VertexCount() const { return vertexCount; }
    std::span<const Vector3> Vertices() const { return positions; }
    std::span<const Vector3> Normals() const { return normals; }
    /// xyz, and the bitangent's sign in w.
    std::span<const Vector4> Tangents() const { return tangents; }
    std::span<const Color32> Colors() const { return colors; }
    /// Metalness, roughness, emission and ambient occlusion (255: unoccluded), as the built-in "Lit" reads
    /// them.
    std::span<const Color32> Surfaces() const { return surfaces; }
    /// Sets 0 to 7 hold 2 to 4 floats per vertex, tightly packed.
    int UvSize(int set) const { return uvSizes[set]; }
    std::span<const float> Uv(int set) const { return uvs[set]; }
    /// The set as vectors, padded with 0.
    std::vector<Vector2> Uv2(int set) const;
    std::vector<Vector3> Uv3(int set) const;
    std::vector<Vector4> Uv4(int set) const;

    /// Changing the vertex count clears all other attributes.
    void SetVertices(std::span<const Vector3> values);
    void SetNormals(std::span<const Vector3> values);
    void SetTangents(std::span<const Vector4> values);
    void SetColors(std::span<const Color32> values);
    void SetSurfaces(std::span<const Color32> values);
    void SetUv(int set, std::span<const Vector2> values);
    void SetUv(int set, std::span<const Vector3> values);
    void SetUv(int set, std::span<const Vector4> values);
    void ClearUv(int set);
    /// These replace a range of vertices, and only that range is uploaded.
    void UpdateVertices(std::size_t first, std::span<const Vector3> values);
    void UpdateNormals(std::size_t first, std::span<const Vector3> values);
    void UpdateTangents(std::size_t first, std::span<const Vector4> values);
    void UpdateColors(std::size_t first, std::span<const Color32> values);
    /// For a set with four floats per vertex.
    void UpdateUv(int set, std::size_t first, std::span<const Vector4> values);

    // --- Sub-meshes, each drawn with a material of its own
    int SubMeshCount() const { return static_cast<int>(subMeshes.size()); }
    void SetSubMeshCount(int count);
    /// Throws when an index is out of range.
    void SetIndices(std::span<const std::uint32_t> indices, int subMesh = 0,
                    Topology topology = Topology::Triangles);
    std::span<const std::uint32_t> Indices(int subMesh = 0) const;
    /// A sub-mesh's indices as triangles; quads are triangulated.
    std::vector<std::uint32_t> Triangles(int subMesh = 0) const;
    /// Limits how many indices of the first sub-mesh are drawn, without an upload.
    void SetIndexLimit(std::size_t indices) { indexLimit = indices; }
    std::size_t IndexLimit() const { return indexLimit; }

    // --- Derived values
    const Bounds& GetBounds() const { return bounds; }
    void SetBounds(const Bounds& value);
    void RecalculateBounds();
    /// Averages the normals of the triangles that share each vertex.
    void RecalculateNormals();
    void RecalculateTangents();

    /// Whether the CPU copy is kept; SetReadable(false) frees it after the upload. The bounds stay.
    bool IsReadable() const { return readable; }
    void SetReadable(bool value) { readable = value; }
    /// Hints that the buffers will be updated often.
    void MarkDynamic() { isDynamic = true; }
    /// Frees the memory on the GPU at once.
    void Release();

    // --- Parts, meshes of their own that came out of the same source
    std::shared_ptr<Asset> Part(std::string_view name) const override;
    void AddPart(std::string_view name, std::shared_ptr<Mesh> mesh);

    // --- Merging
    struct Piece {
        const Mesh* mesh;
        int subMesh = 0;
        Matrix4 transform;
    };
    /// Replaces the content by these pieces, as one sub-mesh or as one each.
    void Combine(std::span<const Piece> pieces, bool oneSubMesh = true);

    // --- Joints, for skinned renderers
    struct Joints {
        std::uint8_t joints[4] = {};
        std::uint8_t weights[4] = {255, 0, 0, 0};
    };
    std::span<const Joints> VertexJoints() const { return vertexJoints; }
    void SetVertexJoints(std::span<const Joints> values);
    /// Per joint, the transform from mesh space to the joint's space in the bind pose.
    std::span<const Matrix4> InverseBindMatrices() const { return inverseBindMatrices; }
    void SetInverseBindMatrices(std::span<const Matrix4> values);

    // --- Primitives, made once: a cube and a sphere of size 1, a quad facing back (seen along z), a plane of
    // 10 x 10
    static const std::shared_ptr<Mesh>& Cube();
    static const std::shared_ptr<Mesh>& Sphere();
    static const std::shared_ptr<Mesh>& Quad();
    static const std::shared_ptr<Mesh>& Plane();

    struct GpuData;  // for the renderer
    GpuData& Gpu() const { return *gpu; }

private:
    struct SubMesh {
        std::vector<std::uint32_t> indices;
        Topology topology = Topology::Triangles;
    };
    template <class T>
    void SetList(std::vector<T>& list, std::span<const T> values, int stream);
    template <class T>
    void UpdateList(std::vector<T>& list, std::size_t first, std::span<const T> values, int stream);
    template <class T>
    void SetUvList(int set, std::span<const T> values);
    template <class T>
    std::vector<T> UvList(int set) const;
    friend struct GpuData;

    std::size_t vertexCount = 0;
    std::vector<Vector3> positions, normals;
    std::vector<Vector4> tangents;
    std::vector<Color32> colors, surfaces;
    std::vector<Joints> vertexJoints;
    std::vector<Matrix4> inverseBindMatrices;
    std::array<std::vector<float>, kUvSets> uvs;
    std::array<int, kUvSets> uvSizes = {};
    std::vector<SubMesh> subMeshes;
    std::vector<std::pair<std::string, std::shared_ptr<Mesh>>> parts;
    Bounds bounds;
    std::size_t indexLimit = ~std::size_t{0};
    bool readable = true, isDynamic = false;
    std::unique_ptr<GpuData> gpu;
};

}  // namespace engine
