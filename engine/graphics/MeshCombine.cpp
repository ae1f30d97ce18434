// Mesh::Combine, for static batching.
#include <algorithm>
#include <array>

#include "engine/graphics/Mesh.h"

namespace engine {

namespace {

/// Collects transformed sub-meshes. An attribute that any source has is filled with a default for the others.
struct Combiner {
    // Looks at all pieces before any vertex is added, because each collected attribute must end up
    // as long as the positions or the mesh's setters throw. If only the second piece has colours,
    // the first one's vertices need them too.
    explicit Combiner(std::span<const Mesh::Piece> pieces) {
        for (const Mesh::Piece& piece : pieces) {
            const Mesh& mesh = *piece.mesh;
            if (!mesh.IsReadable()) throw Error("the mesh " + mesh.Path() + " cannot be read");
            hasNormals |= !mesh.Normals().empty();
            hasTangents |= !mesh.Tangents().empty();
            hasColors |= !mesh.Colors().empty();
            hasSurfaces |= !mesh.Surfaces().empty();
            // The widest format wins: when one mesh stores 2 floats in a set and another 4, all
            // vertices get 4.
            for (int set = 0; set < Mesh::kUvSets; ++set)
                uvSizes[set] = std::max(uvSizes[set], mesh.UvSize(set));
        }
    }

    /// Adds the vertices that the piece uses, and returns its triangles with their new indices.
    std::vector<std::uint32_t> Add(const Mesh::Piece& piece) {
        constexpr std::uint32_t kUnused = ~0u;
        const Matrix4 inverse = Inverse(piece.transform);
        // Maps the mesh's vertex numbers to the combined ones, for this piece alone, so using a
        // mesh twice gives two sets of vertices. With 10 vertices collected so far, the indices 5,
        // 7, 5 become 10, 11, 10 and add two vertices.
        std::vector<std::uint32_t> remap(piece.mesh->VertexCount(), kUnused);
        // Quads arrive as triangles here, and sub-meshes of lines contribute nothing.
        std::vector<std::uint32_t> indices = piece.mesh->Triangles(piece.subMesh);
        for (std::uint32_t& index : indices) {
            if (remap[index] == kUnused) {
                remap[index] = static_cast<std::uint32_t>(positions.size());
                AddVertex(*piece.mesh, index, piece.transform, inverse);
            }
            index = remap[index];
        }
        // A mirroring transform turns front faces into back faces.
        if (IsMirroring(piece.transform)) {
            for (std::size_t i = 0; i + 2 < indices.size(); i += 3)
                std::swap(indices[i + 1], indices[i + 2]);  // restores the winding order
        }
        return indices;
    }

    std::vector<Vector3> positions, normals;
    std::vector<Vector4> tangents;
    std::vector<Color32> colors, surfaces;
    std::array<std::vector<float>, Mesh::kUvSets> uvs;
    std::array<int, Mesh::kUvSets> uvSizes = {};

private:
    static bool IsMirroring(const Matrix4& m) {
        // The sign of the determinant: scaling by -1 along one axis mirrors, along two axes it is
        // only a rotation.
        return Dot(Cross(m.Direction(Vector3::Right()), m.Direction(Vector3::Up())),
                   m.Direction(Vector3::Forward())) < 0;
    }

    /// Multiplies by the inverse transpose.
    static Vector3 TransformNormal(const Matrix4& inverse, Vector3 normal) {
        // Each dot product with a column of the inverse is a row of the transposed product.
        // Stretching x by 2 turns the normal (1, 1, 0) into (0.5, 1, 0) before normalizing, which
        // stays perpendicular to the surface direction (1, -1, 0), now (2, -1, 0).
        return Normalized(Vector3{Dot(inverse.Direction(Vector3::Right()), normal),
                                  Dot(inverse.Direction(Vector3::Up()), normal),
                                  Dot(inverse.Direction(Vector3::Forward()), normal)});
    }

    void AddVertex(const Mesh& mesh, std::uint32_t index, const Matrix4& transform, const Matrix4& inverse) {
        positions.push_back(transform.Point(mesh.Vertices()[index]));
        if (hasNormals)
            normals.push_back(mesh.Normals().empty() ? Vector3::Up()
                                                     : TransformNormal(inverse, mesh.Normals()[index]));
        if (hasTangents) {
            const Vector4 local = mesh.Tangents().empty() ? Vector4{1, 0, 0, 1} : mesh.Tangents()[index];
            // Tangents lie in the surface, so they take the transform itself and not the inverse
            // transpose that normals need.
            const Vector3 tangent = Normalized(transform.Direction({local.x, local.y, local.z}));
            tangents.push_back({tangent.x, tangent.y, tangent.z, local.w});
        }
        if (hasColors) colors.push_back(mesh.Colors().empty() ? Color32() : mesh.Colors()[index]);
        // The default is a surface without metalness or emission, fully rough and unoccluded.
        if (hasSurfaces)
            surfaces.push_back(mesh.Surfaces().empty() ? Color32{0, 255, 0, 255} : mesh.Surfaces()[index]);
        for (int set = 0; set < Mesh::kUvSets; ++set) {
            const int size = mesh.UvSize(set);
            // Components that this mesh lacks become 0, which keeps the floats per vertex constant
            // throughout the set.
            for (int i = 0; i < uvSizes[set]; ++i)
                uvs[set].push_back(i < size ? mesh.Uv(set)[index * size + i] : 0);
        }
    }

    bool hasNormals = false, hasTangents = false, hasColors = false, hasSurfaces = false;
};

}  // namespace

void Mesh::Combine(std::span<const Piece> pieces, bool oneSubMesh) {
    Combiner combined(pieces);
    std::vector<std::vector<std::uint32_t>> indices;  // by sub-mesh
    for (const Piece& piece : pieces) {
        // With oneSubMesh all pieces share the first list. Otherwise each piece gets its own, even
        // when it has no triangles, so sub-mesh numbers match the order of the pieces.
        if (indices.empty() || !oneSubMesh) indices.emplace_back();
        std::ranges::copy(combined.Add(piece), std::back_inserter(indices.back()));
    }

    Clear();  // only now: a piece may be this mesh
    // Has to be the first setter, since the others and SetIndices check against the vertex count
    // it stores.
    SetVertices(combined.positions);
    SetNormals(combined.normals);
    SetTangents(combined.tangents);
    SetColors(combined.colors);
    SetSurfaces(combined.surfaces);
    // The floats are already packed as the mesh stores them, so the lists move in directly, past
    // SetUvList and its marking of changes.
    uvs = std::move(combined.uvs);
    // Without vertices the sizes stay at the 0 that Clear left, so that no empty set counts as
    // present.
    if (vertexCount > 0) uvSizes = combined.uvSizes;
    for (std::size_t i = 0; i < indices.size(); ++i)
        SetIndices(indices[i], static_cast<int>(i));
}

}  // namespace engine
