#include "engine/recipes/GroundMarkings.h"

#include <algorithm>

namespace engine {
namespace {

constexpr float kBaseLift = 0.003f, kLiftPerLayer = 0.0007f;  // metres; skid marks lie higher still

/// Positive when the point lies to the left of the edge from a to b.
float Side(Vector2 a, Vector2 b, Vector2 point) {
    return (b.x - a.x) * (point.y - a.y) - (b.y - a.y) * (point.x - a.x);
}

/// 1 for counter-clockwise, -1 for clockwise.
float Winding(std::span<const Vector2> polygon) {
    float area = 0;
    for (std::size_t i = 2; i < polygon.size(); ++i)
        area += Side(polygon[0], polygon[i - 1], polygon[i]);
    return area < 0 ? -1 : 1;
}

/// Sutherland-Hodgman: the part of a face that lies inside a convex outline, seen from above.
std::vector<Vector3> Clip(std::vector<Vector3> face, std::span<const Vector2> outline) {
    const float winding = Winding(outline);
    std::vector<Vector3> kept;
    for (std::size_t edge = 0; edge < outline.size() && !face.empty(); ++edge) {
        const Vector2 a = outline[edge], b = outline[(edge + 1) % outline.size()];
        kept.clear();
        for (std::size_t i = 0; i < face.size(); ++i) {
            const Vector3 p = face[i], q = face[(i + 1) % face.size()];
            const float sideP = Side(a, b, {p.x, p.z}) * winding, sideQ = Side(a, b, {q.x, q.z}) * winding;
            if (sideP > 0) kept.push_back(p);
            if ((sideP > 0) != (sideQ > 0)) kept.push_back(Lerp(p, q, sideP / (sideP - sideQ)));
        }
        face.swap(kept);
    }
    return face;
}

}  // namespace

std::vector<Vector2> Smoothed(std::vector<Vector2> polyline) {
    for (int pass = 0; pass < 2; ++pass) {
        std::vector<Vector2> cut = {polyline.front()};
        for (std::size_t i = 1; i < polyline.size(); ++i) {
            cut.push_back(Lerp(polyline[i - 1], polyline[i], 0.25f));
            cut.push_back(Lerp(polyline[i - 1], polyline[i], 0.75f));
        }
        cut.push_back(polyline.back());
        polyline = std::move(cut);
    }
    return polyline;
}

std::vector<std::vector<Vector2>> Strip(std::span<const Vector2> polyline, float from, float to, float fray) {
    const auto edgePoint = [&](std::size_t i, float offset) {
        const Vector2 tangent =
            Normalized(polyline[std::min(i + 1, polyline.size() - 1)] - polyline[i ? i - 1 : 0]);
        const Vector2 right = {tangent.y, -tangent.x}, edge = polyline[i] + right * offset;
        return edge + right * ((PerlinNoise(edge.x * 0.31f, edge.y * 0.31f) * 2 - 1) * fray);
    };
    std::vector<std::vector<Vector2>> quads;
    for (std::size_t i = 1; i < polyline.size(); ++i)
        quads.push_back({edgePoint(i - 1, from), edgePoint(i, from), edgePoint(i, to), edgePoint(i - 1, to)});
    return quads;
}

bool Contains(std::span<const Vector2> convexPolygon, Vector2 point) {
    bool anyLeft = false, anyRight = false;
    for (std::size_t i = 0; i < convexPolygon.size() && !(anyLeft && anyRight); ++i)
        (Side(convexPolygon[i], convexPolygon[(i + 1) % convexPolygon.size()], point) > 0 ? anyLeft
                                                                                          : anyRight) = true;
    return anyLeft != anyRight;
}

void AddMarkings(ModelParts& parts, std::span<const GroundMarking> markings, const ModelStyle& style) {
    const Heightfield& land = parts.land;
    const auto cellOf = [&](float coordinate, int cells) {
        return std::clamp(static_cast<int>(std::floor(coordinate / land.cell + cells / 2.0f)), 0, cells - 1);
    };
    for (const GroundMarking& marking : markings) {
        const auto [left, right] = std::ranges::minmax(marking.outline, {}, &Vector2::x);
        const auto [near, far] = std::ranges::minmax(marking.outline, {}, &Vector2::y);
        ModelStyle look = style;
        look.color = marking.color;
        look.vary = style.vary / 3;
        for (int z = cellOf(near.y, land.deep); z <= cellOf(far.y, land.deep); ++z) {
            for (int x = cellOf(left.x, land.across); x <= cellOf(right.x, land.across); ++x) {
                for (const Heightfield::Triangle& triangle : land.Triangles(x, z)) {
                    const Vector3 a = land.Position(triangle[0]), b = land.Position(triangle[1]),
                                  c = land.Position(triangle[2]);
                    std::vector<Vector3> piece = Clip({a, b, c}, marking.outline);
                    if (piece.size() < 3) continue;
                    for (Vector3& vertex : piece)
                        vertex.y += kBaseLift + kLiftPerLayer * static_cast<float>(marking.layer);
                    std::vector<Vector3> normals(piece.size(), Normalized(Cross(b - a, c - a)));
                    parts.Add(std::move(piece), std::move(normals), look);
                    parts.faces.back().isOverlay = true;
                }
            }
        }
    }
}

}  // namespace engine
