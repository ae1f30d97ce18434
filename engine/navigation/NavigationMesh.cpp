#include "engine/navigation/NavigationMesh.h"

ENGINE_MEMBERS(engine::NavigationMesh, engine::Asset) {}

namespace engine {
namespace {

AssetMaker ReadMesh(std::span<const std::byte> bytes) {
    auto land = std::make_shared<NavigationMeshData>(NavigationMeshData::Read(bytes));
    return [land](References&) { return std::make_shared<NavigationMesh>(std::move(*land)); };
}
const AssetKind meshes(NavigationMesh::Class(), &ReadMesh);

}  // namespace

void NavigationMeshData::Write(ByteWriter& packed) const {
    packed.Add(radius);
    packed.AddList(fields);
    packed.AddList(corners);
    packed.AddList(neighbours);
    packed.AddList(ground);
}

NavigationMeshData NavigationMeshData::Read(std::span<const std::byte> packed) {
    ByteReader reader(packed);
    NavigationMeshData land;
    land.radius = reader.Read<float>();
    land.fields = reader.ReadList<Field>();
    land.corners = reader.ReadList<Vector3>();
    land.neighbours = reader.ReadList<std::int32_t>();
    land.ground = reader.ReadList<Triangle>();
    bool sound = land.neighbours.size() == land.corners.size();
    for (const Field& field : land.fields) {
        sound = sound && field.cornerCount >= 3 && field.cornerCount <= kMaxCorners &&
                field.triangleCount > 0 &&
                std::uint64_t(field.firstCorner) + field.cornerCount <= land.corners.size() &&
                std::uint64_t(field.firstTriangle) + field.triangleCount <= land.ground.size();
    }
    for (const std::int32_t neighbour : land.neighbours)
        sound = sound && neighbour >= -1 && neighbour < static_cast<std::int32_t>(land.fields.size());
    if (!sound) throw Error("a navigation mesh is damaged");
    return land;
}

}  // namespace engine
