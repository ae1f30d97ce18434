/*
 * Builds the two collision meshes that the tests share, a level grid and a cube, and registers the
 * listener as a component.
 */
#include "engine/physics/tests/PhysicsTest.h"

ENGINE_MEMBERS(engine::Listener, engine::Component) {}

namespace engine {

std::shared_ptr<CollisionMesh> FlatMesh(int size) {
    std::vector<Vector3> corners;
    std::vector<std::uint32_t> triangles;
    const int side = 2 * size + 1;
    for (int z = 0; z < side; ++z) {
        for (int x = 0; x < side; ++x) {
            corners.push_back({static_cast<float>(x - size), 0, static_cast<float>(z - size)});
            if (x + 1 == side || z + 1 == side) continue;
            // Corner b lies one row further along z, so the order a, b, a + 1 makes the face look
            // up.
            const std::uint32_t a = z * side + x, b = a + side;
            triangles.insert(triangles.end(), {a, b, a + 1, a + 1, b, b + 1});
        }
    }
    return std::make_shared<CollisionMesh>("flat", corners, triangles);
}

std::shared_ptr<CollisionMesh> CubeMesh(float h) {
    std::vector<Vector3> corners;
    // Bits 0, 1 and 2 of i choose the sign of x, y and z: corner 5 is (h, -h, h).
    for (int i = 0; i < 8; ++i)
        corners.push_back({i & 1 ? h : -h, i & 2 ? h : -h, i & 4 ? h : -h});
    const std::uint32_t triangles[] = {0, 4, 6, 0, 6, 2, 1, 3, 7, 1, 7, 5, 0, 1, 5, 0, 5, 4,
                                       2, 6, 7, 2, 7, 3, 0, 2, 3, 0, 3, 1, 4, 5, 7, 4, 7, 6};
    return std::make_shared<CollisionMesh>("cube", corners, triangles);
}

}  // namespace engine
