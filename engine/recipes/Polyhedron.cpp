#include "engine/recipes/Polyhedron.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Object.h"

namespace engine {
namespace {

constexpr float kNear = 1e-4f;  // metres: closer vertices are welded

Vector3 NormalOf(std::span<const Vector3> vertices) {
    Vector3 sum;
    for (std::size_t i = 2; i < vertices.size(); ++i)
        sum += Cross(vertices[i - 1] - vertices[0], vertices[i] - vertices[0]);
    return Normalized(sum);
}

bool Same(Vector3 a, Vector3 b) {
    return Dot(a - b, a - b) < kNear * kNear;
}

void AddFace(Polyhedron& polyhedron, std::vector<Vector3> vertices, int bevel = 0) {
    std::vector<Vector3> kept;
    for (const Vector3& vertex : vertices) {
        if (kept.empty() || !Same(kept.back(), vertex)) kept.push_back(vertex);
    }
    while (kept.size() > 1 && Same(kept.front(), kept.back()))
        kept.pop_back();
    if (kept.size() < 3) return;
    const Vector3 normal = NormalOf(kept);
    if (normal == Vector3()) return;
    polyhedron.faces.push_back({std::move(kept), normal, bevel});
}

}  // namespace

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
    std::vector<std::pair<Vector3, float>> known;
    for (std::size_t a = 0; a < points.size(); ++a) {
        for (std::size_t b = a + 1; b < points.size(); ++b) {
            for (std::size_t c = b + 1; c < points.size(); ++c) {
                Vector3 normal = Normalized(Cross(points[b] - points[a], points[c] - points[a]));
                if (normal == Vector3()) continue;
                float distance = Dot(normal, points[a]);
                bool above = false, below = false;
                for (const Vector3& p : points) {
                    above |= Dot(normal, p) > distance + kNear;
                    below |= Dot(normal, p) < distance - kNear;
                }
                if (above && below) continue;
                if (!above && !below) throw Error("the points lie in one plane");
                if (above) normal = -normal, distance = -distance;
                // Only what already stands in a face: the halves of a slightly bent side are two.
                const bool seen = std::any_of(known.begin(), known.end(), [&](const auto& plane) {
                    const auto holds = [&](Vector3 p) {
                        return std::abs(Dot(plane.first, p) - plane.second) <= kNear;
                    };
                    return Dot(plane.first, normal) > 0.9f && holds(points[a]) && holds(points[b]) &&
                           holds(points[c]);
                });
                if (seen) continue;
                known.emplace_back(normal, distance);
                // Its vertices sorted by angle around the centre; collinear ones are removed later.
                std::vector<Vector3> vertices;
                Vector3 middle;
                for (const Vector3& p : points) {
                    if (std::abs(Dot(normal, p) - distance) > kNear) continue;
                    if (std::any_of(vertices.begin(), vertices.end(), [&](Vector3 q) { return Same(p, q); }))
                        continue;
                    vertices.push_back(p);
                    middle += p;
                }
                middle = middle / static_cast<float>(vertices.size());
                const Vector3 right = Normalized(vertices[0] - middle), up = Cross(normal, right);
                std::sort(vertices.begin(), vertices.end(), [&](Vector3 p, Vector3 q) {
                    return std::atan2(Dot(p - middle, up), Dot(p - middle, right)) <
                           std::atan2(Dot(q - middle, up), Dot(q - middle, right));
                });
                AddFace(polyhedron, std::move(vertices));
            }
        }
    }
    if (polyhedron.faces.size() < 4) throw Error("these points hold no body");
    return polyhedron;
}

Polyhedron Polyhedron::Cylinder(float lower, float upper, float height, int sides) {
    Polyhedron polyhedron;
    std::vector<Vector3> bottom, top;
    for (int i = 0; i < sides; ++i) {
        const float turn = (i + 0.5f) * 2 * kPi / sides;
        const Vector3 out = {std::sin(turn), 0, std::cos(turn)};
        bottom.push_back(out * lower - Vector3::Up() * (height / 2));
        top.push_back(out * upper + Vector3::Up() * (height / 2));
    }
    for (int i = 0; i < sides; ++i) {
        const int next = (i + 1) % sides;
        AddFace(polyhedron, {bottom[i], bottom[next], top[next], top[i]});
    }
    AddFace(polyhedron, top);
    std::reverse(bottom.begin(), bottom.end());
    AddFace(polyhedron, bottom);
    return polyhedron;
}

void Polyhedron::Cut(Vector3 normal, float distance, int bevel) {
    const auto height = [&](Vector3 p) { return Dot(normal, p) - distance; };
    std::vector<Face> kept;
    std::vector<Vector3> rim;
    for (Face& face : faces) {
        std::vector<Vector3> vertices;
        for (std::size_t i = 0; i < face.vertices.size(); ++i) {
            const Vector3 a = face.vertices[i], b = face.vertices[(i + 1) % face.vertices.size()];
            const float ha = height(a), hb = height(b);
            if (ha <= kNear) vertices.push_back(a);
            if (std::abs(ha) <= kNear) rim.push_back(a);
            if ((ha > kNear && hb < -kNear) || (ha < -kNear && hb > kNear)) {
                const Vector3 between = a + (b - a) * (ha / (ha - hb));
                vertices.push_back(between);
                rim.push_back(between);
            }
        }
        const bool outside =
            std::none_of(vertices.begin(), vertices.end(), [&](Vector3 p) { return height(p) < -kNear; });
        if (vertices.size() < 3 || outside) continue;
        face.vertices = std::move(vertices);
        kept.push_back(std::move(face));
    }
    if (kept.size() == faces.size() && rim.empty()) return;
    faces = std::move(kept);

    std::vector<Vector3> vertices;
    Vector3 middle;
    for (const Vector3& p : rim) {
        if (std::any_of(vertices.begin(), vertices.end(), [&](Vector3 q) { return Same(p, q); })) continue;
        vertices.push_back(p);
        middle += p;
    }
    if (vertices.size() < 3) return;
    middle = middle / static_cast<float>(vertices.size());
    const Vector3 right = Normalized(vertices[0] - middle), up = Cross(normal, right);
    std::sort(vertices.begin(), vertices.end(), [&](Vector3 p, Vector3 q) {
        return std::atan2(Dot(p - middle, up), Dot(p - middle, right)) <
               std::atan2(Dot(q - middle, up), Dot(q - middle, right));
    });
    AddFace(*this, std::move(vertices), bevel);
}

void Polyhedron::Bevel(float width, float sharpest) {
    struct Plane {
        Vector3 normal;
        float distance;
    };
    std::vector<Plane> planes;
    const float flat = std::cos(sharpest * kRadians);
    for (std::size_t f = 0; f < faces.size(); ++f) {
        for (std::size_t i = 0; i < faces[f].vertices.size(); ++i) {
            const Vector3 a = faces[f].vertices[i], b = faces[f].vertices[(i + 1) % faces[f].vertices.size()];
            for (std::size_t g = f + 1; g < faces.size(); ++g) {
                const auto& other = faces[g].vertices;
                for (std::size_t j = 0; j < other.size(); ++j) {
                    if (!Same(other[j], b) || !Same(other[(j + 1) % other.size()], a)) continue;
                    const float together = Dot(faces[f].normal, faces[g].normal);
                    if (together > flat) continue;
                    const Vector3 normal = Normalized(faces[f].normal + faces[g].normal);
                    // Half the new face reaches to each side; how deep that is depends on the angle.
                    const float half = std::sqrt((1 + together) / 2);
                    const float depth =
                        width / 2 * std::sqrt(std::max(0.0f, 1 - half * half)) / std::max(half, 0.1f);
                    planes.push_back({normal, Dot(normal, a) - depth});
                }
            }
        }
    }
    for (const Plane& plane : planes)
        Cut(plane.normal, plane.distance, 1);
}

}  // namespace engine
