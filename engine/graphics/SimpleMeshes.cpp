// The built-in primitive meshes.
#include <cmath>

#include "engine/graphics/Mesh.h"

namespace engine {
namespace {

/// Made once, and never freed: statics may end after us.
const std::shared_ptr<Mesh>& Keep(std::string_view name, void (*build)(Mesh&)) {
    // Takes a plain function pointer and runs it once on an empty mesh. What follows works on the
    // data that the builder has set, so it can't move ahead of it.
    auto mesh = std::make_shared<Mesh>();
    build(*mesh);
    mesh->SetPath(name);
    mesh->RecalculateBounds();
    // A builder may supply tangents of its own; they are computed only when it left them out.
    if (mesh->Tangents().empty()) mesh->RecalculateTangents();
    // The pointer itself lives on the heap, so the references that callers keep stay valid until
    // the process ends.
    return *new std::shared_ptr<Mesh>(std::move(mesh));
}

// Each face has four vertices of its own, 24 in all, because the three faces that meet at a corner
// need different normals.
void BuildCube(Mesh& mesh) {
    const Vector3 axes[] = {Vector3::Right(), Vector3::Up(), Vector3::Forward()};
    std::vector<Vector3> positions, normals;
    std::vector<Vector2> uv;
    std::vector<std::uint32_t> indices;
    for (int axis = 0; axis < 3; ++axis) {
        for (const float side : {-0.5f, 0.5f}) {
            // `v` changes sign with `side` while `u` does not, so both faces of an axis have the
            // same winding seen from outside. With a fixed `v` one of each pair would be inside
            // out.
            const Vector3 out = axes[axis] * side, u = axes[(axis + 1) % 3] * 0.5f,
                          v = axes[(axis + 2) % 3] * side;
            const std::uint32_t first = static_cast<std::uint32_t>(positions.size());
            for (const Vector2 corner : {Vector2{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}) {
                positions.push_back(out + u * corner.x + v * corner.y);
                // `out` is half a unit long, so doubling it gives a unit normal.
                normals.push_back(out * 2);
                uv.push_back({corner.x / 2 + 0.5f, corner.y / 2 + 0.5f});
            }
            for (const std::uint32_t i : {0u, 1u, 2u, 0u, 2u, 3u})
                indices.push_back(first + i);
        }
    }
    mesh.SetVertices(positions);
    mesh.SetNormals(normals);
    mesh.SetUv(0, uv);
    mesh.SetIndices(indices);
}

/// A grid of rings around the y axis; `place` gives each vertex from its angle and its step from the lower
/// end.
void BuildRings(Mesh& mesh, int around, int up, Vector3 (*place)(float turn, float step)) {
    std::vector<Vector3> positions;
    std::vector<Vector2> uv;
    std::vector<std::uint32_t> indices;
    // Both loops include their end. The column at a full turn repeats the positions of the first
    // with a texture coordinate of 1 instead of 0; without it the last cells would run the texture
    // backwards.
    for (int y = 0; y <= up; ++y) {
        for (int x = 0; x <= around; ++x) {
            const float turn = float(x) / around, step = float(y) / up;
            positions.push_back(place(turn * 2 * kPi, step));
            uv.push_back({turn, step});
            // The last column and the last row only close the cells before them.
            if (x == around || y == up) continue;
            // Indices follow the order of the pushes. With 24 around, a row has 25 vertices, so y
            // = 1 and x = 2 give a = 27 and b = 52, the vertex one ring higher.
            const std::uint32_t a = static_cast<std::uint32_t>(y * (around + 1) + x), b = a + around + 1;
            for (const std::uint32_t i : {a, b, a + 1, a + 1, b, b + 1})
                indices.push_back(i);
        }
    }
    mesh.SetVertices(positions);
    mesh.SetUv(0, uv);
    mesh.SetIndices(indices);
}

void BuildSphere(Mesh& mesh) {
    BuildRings(mesh, 24, 12, [](float turn, float step) {
        // A latitude from -90 to 90 degrees: step 0 is the lower pole, 0.5 the equator and 1 the
        // upper pole.
        const float height = (step - 0.5f) * kPi;
        return Vector3{std::sin(turn) * std::cos(height), std::sin(height),
                       -std::cos(turn) * std::cos(height)} *
               0.5f;
    });
    std::vector<Vector3> normals;
    // The sphere is centred on the origin, so the direction to a vertex is its normal. This reads
    // back the positions that BuildRings has just set.
    for (const Vector3& p : mesh.Vertices())
        normals.push_back(Normalized(p));
    mesh.SetNormals(normals);
}

void BuildQuad(Mesh& mesh) {
    mesh.SetVertices(
        std::vector<Vector3>{{-0.5f, -0.5f, 0}, {-0.5f, 0.5f, 0}, {0.5f, 0.5f, 0}, {0.5f, -0.5f, 0}});
    mesh.SetNormals(std::vector<Vector3>(4, Vector3{0, 0, -1}));
    mesh.SetUv(0, std::vector<Vector2>{{0, 0}, {0, 1}, {1, 1}, {1, 0}});
    mesh.SetIndices(std::vector<std::uint32_t>{0, 1, 2, 0, 2, 3});
}

void BuildPlane(Mesh& mesh) {
    std::vector<Vector3> positions;
    std::vector<Vector2> uv;
    std::vector<std::uint32_t> indices;
    for (std::uint32_t z = 0; z <= 10; ++z) {
        for (std::uint32_t x = 0; x <= 10; ++x) {
            // `x` and `z` are unsigned, but they become floats before the subtraction: 0 gives -5,
            // not a huge number. The plane spans 10 by 10 units.
            positions.push_back({x - 5.0f, 0, z - 5.0f});
            uv.push_back({x / 10.0f, z / 10.0f});
            if (x == 10 || z == 10) continue;
            const std::uint32_t a = z * 11 + x;
            for (const std::uint32_t i : {a, a + 11, a + 1, a + 1, a + 11, a + 12})
                indices.push_back(i);
        }
    }
    mesh.SetVertices(positions);
    mesh.SetNormals(std::vector<Vector3>(positions.size(), Vector3::Up()));
    mesh.SetUv(0, uv);
    mesh.SetIndices(indices);
}

}  // namespace

// Built on the first call and shared by all callers, so a change to the mesh shows wherever it is
// used. The same holds for the three below.
const std::shared_ptr<Mesh>& Mesh::Cube() {
    static const auto& mesh = Keep("cube", &BuildCube);
    return mesh;
}
const std::shared_ptr<Mesh>& Mesh::Sphere() {
    static const auto& mesh = Keep("sphere", &BuildSphere);
    return mesh;
}
const std::shared_ptr<Mesh>& Mesh::Quad() {
    static const auto& mesh = Keep("quad", &BuildQuad);
    return mesh;
}
const std::shared_ptr<Mesh>& Mesh::Plane() {
    static const auto& mesh = Keep("plane", &BuildPlane);
    return mesh;
}
}  // namespace engine
