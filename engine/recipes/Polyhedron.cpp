/*
 * Builds convex bodies as lists of flat faces and cuts them with planes. Around finds the faces of
 * a point cloud, and Box uses it; Cylinder lists its faces directly. Cut trims the body by one
 * plane and closes the hole with a new face, and Bevel is a series of such cuts along the edges.
 * Faces run counter-clockwise seen from outside, which NormalOf and the search for shared edges
 * rely on. One tolerance decides throughout when points coincide or lie on a plane.
 */
#include "engine/recipes/Polyhedron.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/base/Object.h"

namespace engine {
namespace {

constexpr float kEpsilon = 1e-4f;  // metres: closer vertices are welded

// Compares squares, which saves the root.
bool IsWelded(Vector3 a, Vector3 b) {
    return Dot(a - b, a - b) < kEpsilon * kEpsilon;
}

// Welds neighbouring vertices and drops what has no area left, so callers may pass degenerate
// faces. A quad with two equal corners becomes a triangle.
void AddFace(Polyhedron& polyhedron, std::vector<Vector3> vertices, int bevel = 0) {
    std::vector<Vector3> kept;
    for (const Vector3& vertex : vertices) {
        if (kept.empty() || !IsWelded(kept.back(), vertex)) kept.push_back(vertex);
    }
    // The face is a loop, so its last vertex can coincide with the first as well.
    while (kept.size() > 1 && IsWelded(kept.front(), kept.back()))
        kept.pop_back();
    if (kept.size() < 3) return;
    const Vector3 normal = NormalOf(kept);
    if (normal == Vector3()) return;
    polyhedron.faces.push_back({std::move(kept), normal, bevel});
}

/// The convex face through coplanar points: duplicates are dropped, the rest is sorted by angle around the centroid.
void AddFaceAround(Polyhedron& polyhedron, std::span<const Vector3> points, Vector3 normal, int bevel = 0) {
    std::vector<Vector3> vertices;
    Vector3 centroid;
    for (const Vector3& p : points) {
        if (std::ranges::any_of(vertices, [&](Vector3 q) { return IsWelded(p, q); })) continue;
        vertices.push_back(p);
        centroid += p;
    }
    if (vertices.size() < 3) return;
    centroid = centroid / static_cast<float>(vertices.size());
    // `up` is the normal crossed with `right`, so growing angles run counter-clockwise around the
    // normal and the face looks along it.
    const Vector3 right = Normalized(vertices[0] - centroid), up = Cross(normal, right);
    std::ranges::sort(vertices, {},
                      [&](Vector3 p) { return std::atan2(Dot(p - centroid, up), Dot(p - centroid, right)); });
    AddFace(polyhedron, std::move(vertices), bevel);
}

struct Plane {
    Vector3 normal;
    float distance;

    // Positive outside the body, negative within.
    float HeightOf(Vector3 p) const { return Dot(normal, p) - distance; }
    bool Contains(Vector3 p) const { return std::abs(HeightOf(p)) <= kEpsilon; }
};

/// The plane through three of the points, facing outwards, if all others lie on one side of it.
std::optional<Plane> SupportingPlane(Vector3 a, Vector3 b, Vector3 c, std::span<const Vector3> points) {
    const Vector3 normal = Normalized(Cross(b - a, c - a));
    // Three points on one line, or two that coincide, span no plane.
    if (normal == Vector3()) return std::nullopt;
    const Plane plane = {normal, Dot(normal, a)};
    const bool above = std::ranges::any_of(points, [&](Vector3 p) { return plane.HeightOf(p) > kEpsilon; });
    const bool below = std::ranges::any_of(points, [&](Vector3 p) { return plane.HeightOf(p) < -kEpsilon; });
    // Flat input is reported here, since each of its planes would otherwise pass as a face.
    if (!above && !below) throw Error("the points are coplanar");
    if (above && below) return std::nullopt;
    // The points must lie behind the plane. Negating both normal and distance keeps it in place
    // and turns it round.
    return above ? Plane{-normal, -plane.distance} : plane;
}

}  // namespace

// Sums the cross products of a fan from the first vertex, so larger triangles weigh more and
// slightly bent faces get an average. The result is zero when there is no area.
Vector3 NormalOf(std::span<const Vector3> vertices) {
    Vector3 sum;
    for (std::size_t i = 2; i < vertices.size(); ++i)
        sum += Cross(vertices[i - 1] - vertices[0], vertices[i] - vertices[0]);
    return Normalized(sum);
}

Polyhedron Polyhedron::Box(Vector3 size) {
    const Vector3 h = size / 2;
    std::vector<Vector3> vertices;
    for (const float x : {-h.x, h.x}) {
        for (const float y : {-h.y, h.y}) {
            for (const float z : {-h.z, h.z})
                vertices.push_back({x, y, z});
        }
    }
    return Around(vertices);
}

Polyhedron Polyhedron::Around(std::span<const Vector3> points) {
    // Brute force, since there are few points: a plane through three is a face when all others lie behind it.
    Polyhedron polyhedron;
    std::vector<Plane> planes;
    const auto addFace = [&](Vector3 a, Vector3 b, Vector3 c) {
        const std::optional<Plane> plane = SupportingPlane(a, b, c, points);
        // Compared by its points, not its normal: the halves of a slightly bent side are two faces.
        const auto isSame = [&](const Plane& known) {
            return Dot(known.normal, plane->normal) > 0.9f && known.Contains(a) && known.Contains(b) &&
                   known.Contains(c);
        };
        // Many triples span the same face: a box has four for each side, and only the first may
        // add it. The test for an empty plane has to come first, because `isSame` reads the plane.
        if (!plane || std::ranges::any_of(planes, isSame)) return;
        planes.push_back(*plane);
        std::vector<Vector3> coplanar;
        std::ranges::copy_if(points, std::back_inserter(coplanar),
                             [&](Vector3 p) { return plane->Contains(p); });
        AddFaceAround(polyhedron, coplanar, plane->normal);
    };
    // Tries each set of three once, 56 for the corners of a box, and each may look at all points.
    // The cost grows with the fourth power of their number.
    for (std::size_t a = 0; a < points.size(); ++a) {
        for (std::size_t b = a + 1; b < points.size(); ++b) {
            for (std::size_t c = b + 1; c < points.size(); ++c)
                addFace(points[a], points[b], points[c]);
        }
    }
    // A closed body has at least four faces.
    if (polyhedron.faces.size() < 4) throw Error("these points hold no body");
    return polyhedron;
}

// With `upper` 0 the top ring shrinks to a point: AddFace turns the side quads into triangles and
// drops the top face.
Polyhedron Polyhedron::Cylinder(float lower, float upper, float height, int sides) {
    Polyhedron polyhedron;
    std::vector<Vector3> bottom, top;
    for (int i = 0; i < sides; ++i) {
        const float angle = (i + 0.5f) * 2 * kPi / sides;
        const Vector3 out = {std::sin(angle), 0, std::cos(angle)};
        bottom.push_back(out * lower - Vector3::Up() * (height / 2));
        top.push_back(out * upper + Vector3::Up() * (height / 2));
    }
    for (int i = 0; i < sides; ++i) {
        const int next = (i + 1) % sides;
        AddFace(polyhedron, {bottom[i], bottom[next], top[next], top[i]});
    }
    AddFace(polyhedron, top);
    // The bottom looks down, so it needs the opposite order. The sides above still use the ring as
    // it was.
    std::reverse(bottom.begin(), bottom.end());
    AddFace(polyhedron, bottom);
    return polyhedron;
}

// Removes what lies beyond the plane, on the side that the normal points to.
void Polyhedron::Cut(Vector3 normal, float distance, int bevel) {
    const auto height = [&](Vector3 p) { return Dot(normal, p) - distance; };
    std::vector<Face> kept;
    std::vector<Vector3> rim;
    for (Face& face : faces) {
        std::vector<Vector3> vertices;
        for (std::size_t i = 0; i < face.vertices.size(); ++i) {
            const Vector3 a = face.vertices[i], b = face.vertices[(i + 1) % face.vertices.size()];
            const float ha = height(a), hb = height(b);
            if (ha <= kEpsilon) vertices.push_back(a);
            if (std::abs(ha) <= kEpsilon) rim.push_back(a);
            if ((ha > kEpsilon && hb < -kEpsilon) || (ha < -kEpsilon && hb > kEpsilon)) {
                // Heights of 1 at a and -3 at b put the new vertex at 1 / (1 + 3) = a quarter of
                // the way.
                const Vector3 between = a + (b - a) * (ha / (ha - hb));
                vertices.push_back(between);
                rim.push_back(between);
            }
        }
        // A face with no vertex clearly behind the plane goes, even one that lies in it; the new
        // face from `rim` takes its place.
        const bool outside =
            std::none_of(vertices.begin(), vertices.end(), [&](Vector3 p) { return height(p) < -kEpsilon; });
        if (vertices.size() < 3 || outside) continue;
        face.vertices = std::move(vertices);
        kept.push_back(std::move(face));
    }
    // The plane missed the body, so there is no hole to close.
    if (kept.size() == faces.size() && rim.empty()) return;
    faces = std::move(kept);
    // Neighbouring faces both report their shared points, and AddFaceAround drops the duplicates
    // and sorts the rest.
    AddFaceAround(*this, rim, normal, bevel);
}

void Polyhedron::Bevel(float width, float sharpest) {
    // All planes are collected before the first cut, because cutting changes the faces and edges
    // that this search walks over.
    std::vector<Plane> planes;
    const float flat = std::cos(sharpest * kRadians);
    for (std::size_t f = 0; f < faces.size(); ++f) {
        for (std::size_t i = 0; i < faces[f].vertices.size(); ++i) {
            const Vector3 a = faces[f].vertices[i], b = faces[f].vertices[(i + 1) % faces[f].vertices.size()];
            for (std::size_t g = f + 1; g < faces.size(); ++g) {
                const auto& other = faces[g].vertices;
                for (std::size_t j = 0; j < other.size(); ++j) {
                    // Two faces run along their shared edge in opposite directions. As g starts
                    // behind f, each edge is found once.
                    if (!IsWelded(other[j], b) || !IsWelded(other[(j + 1) % other.size()], a)) continue;
                    const float cosine = Dot(faces[f].normal, faces[g].normal);
                    // Edges whose normals differ by less than `sharpest` degrees stay, such as
                    // those between the sides of a fine cylinder.
                    if (cosine > flat) continue;
                    const Vector3 normal = Normalized(faces[f].normal + faces[g].normal);
                    // Half the new face reaches to each side; how deep that is depends on the angle.
                    const float half = std::sqrt((1 + cosine) / 2);
                    const float depth =
                        width / 2 * std::sqrt(std::max(0.0f, 1 - half * half)) / std::max(half, 0.1f);
                    // At a right angle `half` is 0.71 and the depth comes to width / 2: a bevel of
                    // 0.1 cuts 0.05 below the edge and leaves a face 0.1 wide.
                    planes.push_back({normal, Dot(normal, a) - depth});
                }
            }
        }
    }
    // Each cut goes through the whole body, which works because it is convex. The 1 marks the new
    // faces as bevels.
    for (const Plane& plane : planes)
        Cut(plane.normal, plane.distance, 1);
}

}  // namespace engine
