/*
 * Builds convex polyhedra from a box or a cloud of points and moves them into place. The builders
 * fill in points, loops and face ranges, then Finish derives the normals, offsets, edge
 * directions, bounds and center, so it has to run again after the points change. Place skips that
 * work and transforms the derived values directly. A hull too flat to have a volume ends up
 * without faces.
 */
#include "engine/physics/Hull.h"

#include <LinearMath/btConvexHullComputer.h>

namespace engine {
namespace {

void Compute(std::span<const Vector3> points, btConvexHullComputer& computer) {
    computer.compute(&points[0].x, sizeof(Vector3), static_cast<int>(points.size()), 0, 0);
}

std::vector<Vector3> Corners(const btConvexHullComputer& computer) {
    std::vector<Vector3> vertices;
    for (int i = 0; i < computer.vertices.size(); ++i) {
        const btVector3& v = computer.vertices[i];
        vertices.push_back({v.x(), v.y(), v.z()});
    }
    return vertices;
}

/// The support points in directions spread evenly over a sphere.
std::vector<Vector3> Simplified(const std::vector<Vector3>& vertices) {
    std::vector<Vector3> kept;
    for (int i = 0; i < Hull::kMaxPoints; ++i) {
        const float y = 1 - 2 * (static_cast<float>(i) + 0.5f) / Hull::kMaxPoints;
        const float around = static_cast<float>(i) * 2.39996323f, radius = std::sqrt(1 - y * y);
        const Vector3 direction = {radius * std::cos(around), y, radius * std::sin(around)};
        const Vector3 farthest =
            *std::max_element(vertices.begin(), vertices.end(),
                              [&](Vector3 a, Vector3 b) { return Dot(a, direction) < Dot(b, direction); });
        // Several directions can share a farthest corner, so fewer than kMaxPoints may remain.
        if (std::find(kept.begin(), kept.end(), farthest) == kept.end()) kept.push_back(farthest);
    }
    return kept;
}

}  // namespace

Hull Hull::OfBox(Vector3 h) {
    Hull hull;
    hull.points.reserve(8);
    hull.faces.reserve(6);
    // Bits 0, 1 and 2 of i choose the signs of x, y and z: corner 5 is (h.x, -h.y, h.z).
    for (int i = 0; i < 8; ++i)
        hull.points.push_back({i & 1 ? h.x : -h.x, i & 2 ? h.y : -h.y, i & 4 ? h.z : -h.z});
    // Four corners per face, in the order -x, +x, -y, +y, -z, +z; 0, 4, 6 and 2 have bit 0 clear,
    // so they lie at -h.x.
    hull.loops = {0, 4, 6, 2, 1, 3, 7, 5, 0, 1, 5, 4, 2, 6, 7, 3, 0, 2, 3, 1, 4, 5, 7, 6};
    for (int i = 0; i < 6; ++i)
        hull.faces.push_back({{}, 0, i * 4, 4});
    hull.Finish();
    return hull;
}

Hull Hull::Around(std::span<const Vector3> points) {
    Hull hull;
    if (points.size() < 4) return hull;
    btConvexHullComputer computer;
    Compute(points, computer);
    if (computer.vertices.size() > kMaxPoints) {
        const std::vector<Vector3> fewer = Simplified(Corners(computer));
        computer = btConvexHullComputer();
        Compute(fewer, computer);
    }
    hull.points = Corners(computer);
    for (int i = 0; i < computer.faces.size(); ++i) {
        // Bullet names one edge per face; following its successors until it comes round again
        // gives the loop.
        const btConvexHullComputer::Edge* const first = &computer.edges[computer.faces[i]];
        const btConvexHullComputer::Edge* edge = first;
        Face face{{}, 0, static_cast<int>(hull.loops.size()), 0};
        do {
            hull.loops.push_back(edge->getSourceVertex());
            ++face.count;
            edge = edge->getNextEdgeOfFace();
        } while (edge != first);
        hull.faces.push_back(face);
    }
    hull.Finish();
    return hull;
}

// Unequal factors tilt the normals and mirroring reverses the loops, so Finish derives them anew.
// Faces dropped from a flat hull don't come back.
Hull Hull::Scaled(Vector3 scale) const {
    Hull hull = *this;
    for (Vector3& point : hull.points)
        point = Scale(point, scale);
    hull.Finish();
    return hull;
}

/// Everything that follows from the points and loops.
void Hull::Finish() {
    center = {};
    edges.clear();
    bounds = {};
    for (const Vector3 point : points)
        bounds.Include(point);
    const float size = Length(bounds.max - bounds.min);
    for (const Vector3 point : points)
        center += point / static_cast<float>(points.size());
    for (Face& face : faces) {
        Vector3 area, middle;
        for (int i = 0; i < face.count; ++i) {
            const Vector3 a = points[loops[face.first + i]],
                          b = points[loops[face.first + (i + 1) % face.count]];
            // The fan adds up to twice the area vector, so corners in one line do no harm, as they
            // could with a single cross product.
            area += Cross(a - points[loops[face.first]], b - points[loops[face.first]]);
            middle += a / static_cast<float>(face.count);
        }
        face.normal = area / std::max(Length(area), 1e-20f);
        // The average of the corners is on the inner side of each face, so a normal that points
        // towards it is flipped, and the loop with it to keep the winding outward.
        if (Dot(face.normal, middle - center) < 0) {
            face.normal = -face.normal;
            std::reverse(loops.begin() + face.first, loops.begin() + face.first + face.count);
        }
        face.offset = Dot(face.normal, middle);
        for (int i = 0; i < face.count; ++i) {
            const Vector3 edge =
                points[loops[face.first + (i + 1) % face.count]] - points[loops[face.first + i]];
            const float length = Length(edge);
            if (length < 1e-5f * size) continue;
            const Vector3 direction = edge / length;
            // Opposite directions count as one, so the 12 edges of a box leave 3.
            const bool known = std::any_of(edges.begin(), edges.end(),
                                           [&](Vector3 e) { return std::abs(Dot(e, direction)) > 0.9999f; });
            if (!known) edges.push_back(direction);
        }
    }
    // Comes last because Volume reads the center and the outward loops. The limit grows with the
    // cube of the size, so small hulls aren't mistaken for flat ones.
    if (Volume() <= 1e-9f * size * size * size) faces.clear();
}

void Hull::Place(const Pose& pose, Hull& to) const {
    to.points.resize(points.size());
    for (std::size_t i = 0; i < points.size(); ++i)
        to.points[i] = pose.ToWorld(points[i]);
    to.faces.resize(faces.size());
    for (std::size_t i = 0; i < faces.size(); ++i) {
        const Vector3 normal = pose.DirectionToWorld(faces[i].normal);
        // The plane shifts by the origin's part along the normal: offset 1 on +x becomes 4 when
        // the pose moves it by 3 along x.
        to.faces[i] = {normal, faces[i].offset + Dot(normal, pose.origin), faces[i].first, faces[i].count};
    }
    to.loops.assign(loops.begin(), loops.end());
    to.edges.resize(edges.size());
    for (std::size_t i = 0; i < edges.size(); ++i)
        to.edges[i] = pose.DirectionToWorld(edges[i]);
    to.center = pose.ToWorld(center);
}

// Adds up tetrahedra from the center to a fan of triangles on each face: with half extents of 1,
// six faces give 4/3 each, 8 in all.
float Hull::Volume() const {
    float volume = 0;
    for (const Face& face : faces) {
        const Vector3 a = points[loops[face.first]] - center;
        for (int i = 2; i < face.count; ++i) {
            const Vector3 b = points[loops[face.first + i - 1]] - center,
                          c = points[loops[face.first + i]] - center;
            volume += Dot(a, Cross(b, c)) / 6;
        }
    }
    return volume;
}

}  // namespace engine
