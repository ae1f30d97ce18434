/*
 * Moves mesh content between a Mesh, plain arrays and bytes. From copies a mesh into arrays, Write
 * and Read use one fixed order of fields, and MakeMesh feeds the arrays to the setters of a new
 * mesh. The asset kind at the end parses all its bytes first and returns a function that builds
 * the meshes from the parsed data when it is called.
 */
#include "engine/graphics/MeshData.h"

#include "engine/content/Asset.h"
#include "engine/graphics/Mesh.h"

namespace engine {

// Tangents, joints and bounds are not taken along; MakeMesh gets its bounds from SetVertices.
// Quads become triangles, and a sub-mesh of lines becomes an empty one.
MeshData MeshData::From(const Mesh& mesh) {
    const auto copy = [](auto span) { return std::vector(span.begin(), span.end()); };
    MeshData data = {copy(mesh.Vertices()),
                     copy(mesh.Normals()),
                     copy(mesh.Colors()),
                     copy(mesh.Surfaces()),
                     mesh.Uv2(0),
                     {},
                     {}};
    // Widened to four floats, whatever the mesh stores. An unused set gives an empty list but
    // keeps its place, so entry 0 is always set 1.
    for (int set = 1; set < Mesh::kUvSets; ++set)
        data.extraUvs.push_back(mesh.Uv4(set));
    for (int i = 0; i < mesh.SubMeshCount(); ++i)
        data.subMeshes.push_back(mesh.Triangles(i));
    return data;
}

std::shared_ptr<Mesh> MeshData::MakeMesh() const {
    auto mesh = std::make_shared<Mesh>();
    // Goes first because the vertex count it sets is what the other lists are checked against.
    mesh->SetVertices(positions);
    mesh->SetNormals(normals);
    mesh->SetColors(colors);
    mesh->SetSurfaces(surfaces);
    mesh->SetUv(0, uv);
    for (std::size_t i = 0; i < extraUvs.size(); ++i) {
        if (!extraUvs[i].empty()) mesh->SetUv(static_cast<int>(i) + 1, extraUvs[i]);
    }
    for (std::size_t i = 0; i < subMeshes.size(); ++i)
        mesh->SetIndices(subMeshes[i], static_cast<int>(i));
    return mesh;
}

// Read must take the fields in exactly this order; nothing in the data names them.
void MeshData::Write(ByteWriter& bytes) const {
    bytes.AddList(positions);
    bytes.AddList(normals);
    bytes.AddList(colors);
    bytes.AddList(surfaces);
    bytes.AddList(uv);
    bytes.Add(static_cast<std::uint8_t>(extraUvs.size()));
    for (const auto& set : extraUvs)
        bytes.AddList(set);
    bytes.Add(static_cast<std::uint32_t>(subMeshes.size()));
    for (const auto& indices : subMeshes)
        bytes.AddList(indices);
}

MeshData MeshData::Read(ByteReader& reader) {
    MeshData data;
    data.positions = reader.ReadList<Vector3>();
    data.normals = reader.ReadList<Vector3>();
    data.colors = reader.ReadList<Color32>();
    data.surfaces = reader.ReadList<Color32>();
    data.uv = reader.ReadList<Vector2>();
    data.extraUvs.resize(reader.Read<std::uint8_t>());
    // Set 0 is stored separately, so 7 more sets are the limit. An eighth would make MakeMesh
    // reach past the mesh's arrays.
    if (data.extraUvs.size() >= Mesh::kUvSets) throw Error("a mesh has too many texture coordinate sets");
    for (auto& set : data.extraUvs)
        set = reader.ReadList<Vector4>();
    const auto count = reader.Read<std::uint32_t>();
    for (std::uint32_t i = 0; i < count; ++i)
        data.subMeshes.push_back(reader.ReadList<std::uint32_t>());
    return data;
}

// The whole and its named parts, see the packing of models.
static const AssetKind meshes(Mesh::Class(), [](std::span<const std::byte> bytes) -> AssetMaker {
    struct Parts {
        MeshData whole;
        std::vector<std::pair<std::string, MeshData>> parts;
    };
    // Shared with the returned function, which still needs the data after this call has ended.
    auto data = std::make_shared<Parts>();
    ByteReader reader(bytes);
    // The number of parts precedes the whole mesh, while the parts follow it.
    const auto count = reader.Read<std::uint32_t>();
    data->whole = MeshData::Read(reader);
    for (std::uint32_t i = 0; i < count; ++i) {
        const std::string_view name = reader.ReadText();
        data->parts.emplace_back(name, MeshData::Read(reader));
    }
    // Each call builds new meshes from the same parsed data.
    return [data](References&) {
        const auto mesh = data->whole.MakeMesh();
        for (const auto& [name, part] : data->parts)
            mesh->AddPart(name, part.MakeMesh());
        return mesh;
    };
});

}  // namespace engine
