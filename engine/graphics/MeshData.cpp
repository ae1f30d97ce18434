#include "engine/graphics/MeshData.h"

#include "engine/content/Asset.h"
#include "engine/graphics/Mesh.h"

namespace engine {

std::shared_ptr<Mesh> MeshData::MakeMesh() const {
    auto mesh = std::make_shared<Mesh>();
    mesh->SetVertices(positions);
    mesh->SetNormals(normals);
    mesh->SetColors(colors);
    mesh->SetSurfaces(surfaces);
    mesh->SetUv(0, uv);
    for (std::size_t i = 0; i < subMeshes.size(); ++i)
        mesh->SetIndices(subMeshes[i], static_cast<int>(i));
    return mesh;
}

void MeshData::Write(ByteWriter& bytes) const {
    bytes.AddList(positions);
    bytes.AddList(normals);
    bytes.AddList(colors);
    bytes.AddList(surfaces);
    bytes.AddList(uv);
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
    auto data = std::make_shared<Parts>();
    ByteReader reader(bytes);
    const auto count = reader.Read<std::uint32_t>();
    data->whole = MeshData::Read(reader);
    for (std::uint32_t i = 0; i < count; ++i) {
        const std::string_view name = reader.ReadText();
        data->parts.emplace_back(name, MeshData::Read(reader));
    }
    return [data](References&) {
        const auto mesh = data->whole.MakeMesh();
        for (const auto& [name, part] : data->parts)
            mesh->AddPart(name, part.MakeMesh());
        return mesh;
    };
});

}  // namespace engine
