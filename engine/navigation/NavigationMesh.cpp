/*
 * Turns baked navigation meshes into bytes and back. The packed form is the agent radius followed
 * by four lists, so writing and reading must keep the same order. Reading checks indices and
 * coordinates before it hands the data on, and the asset kind registered here goes through it, so
 * code that walks a loaded mesh can index its lists without tests of its own.
 */
#include "engine/navigation/NavigationMesh.h"

#include <algorithm>
#include <cmath>

ENGINE_MEMBERS(engine::NavigationMesh, engine::Asset) {}

namespace engine {
namespace {

AssetMaker ReadMesh(std::span<const std::byte> bytes) {
    auto data = std::make_shared<NavigationMeshData>(NavigationMeshData::Read(bytes));
    return [data](References&) { return std::make_shared<NavigationMesh>(std::move(*data)); };
}
const AssetKind meshes(NavigationMesh::Class(), &ReadMesh);

}  // namespace

void NavigationMeshData::Write(ByteWriter& packed) const {
    packed.Add(agentRadius);
    packed.AddList(polygons);
    packed.AddList(vertices);
    packed.AddList(neighbours);
    packed.AddList(detailTriangles);
}

NavigationMeshData NavigationMeshData::Read(std::span<const std::byte> packed) {
    ByteReader reader(packed);
    NavigationMeshData data;
    data.agentRadius = reader.Read<float>();
    data.polygons = reader.ReadList<Polygon>();
    data.vertices = reader.ReadList<Vector3>();
    data.neighbours = reader.ReadList<std::int32_t>();
    data.detailTriangles = reader.ReadList<Triangle>();
    // An edge has the index of its first vertex, so both lists need the same length.
    bool isValid = data.neighbours.size() == data.vertices.size();
    for (const Polygon& polygon : data.polygons) {
        // The sums are made in 64 bits: in 32 bits a firstVertex of 4294967295 plus 3 would wrap
        // to 2 and pass.
        isValid = isValid && polygon.vertexCount >= 3 && polygon.vertexCount <= kMaxVertices &&
                  polygon.triangleCount > 0 &&
                  std::uint64_t(polygon.firstVertex) + polygon.vertexCount <= data.vertices.size() &&
                  std::uint64_t(polygon.firstTriangle) + polygon.triangleCount <= data.detailTriangles.size();
    }
    for (const std::int32_t neighbour : data.neighbours)
        isValid = isValid && neighbour >= -1 && neighbour < static_cast<std::int32_t>(data.polygons.size());
    // Distances are summed up and compared, so they must stay finite.
    constexpr float kMaxCoordinate = 1e6f;
    // NaN fails these comparisons too, so it is refused along with large values.
    const auto isOnMap = [](Vector3 point) {
        return std::abs(point.x) < kMaxCoordinate && std::abs(point.y) < kMaxCoordinate &&
               std::abs(point.z) < kMaxCoordinate;
    };
    isValid = isValid && std::ranges::all_of(data.vertices, isOnMap);
    for (const Triangle& triangle : data.detailTriangles)
        isValid = isValid && std::ranges::all_of(triangle.vertices, isOnMap);
    if (!isValid) throw Error("a navigation mesh is damaged");
    return data;
}

}  // namespace engine
