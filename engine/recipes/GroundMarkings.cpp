/*
 * Lays flat coloured polygons onto a terrain mesh. AddMarkings finds the cells under a marking's
 * bounding box, and AddPiece clips their triangles to the outline, lifts the result slightly by
 * layer and takes over the ground's normals and, for verges, its colour. Because the pieces follow
 * the triangles, they hug slopes without cutting into them. Smoothed and Strip prepare outlines
 * for callers, while Side underlies the clipping, the containment test and the weights.
 */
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
    // Twice the signed area, summed over a fan from vertex 0.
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
            // Multiplying by the winding makes inside positive for outlines of either direction.
            const float sideP = Side(a, b, {p.x, p.z}) * winding, sideQ = Side(a, b, {q.x, q.z}) * winding;
            if (sideP > 0) kept.push_back(p);
            // Sides of 2 and -1 put the crossing at 2 / 3 of the way from p to q. Just one of the
            // two is positive here, so the divisor can't be zero.
            if ((sideP > 0) != (sideQ > 0)) kept.push_back(Lerp(p, q, sideP / (sideP - sideQ)));
        }
        face.swap(kept);
    }
    return face;
}

float LiftOf(const GroundMarking& marking) {
    constexpr int kVergeLayers = 7;  // they share the room below the first marking
    // Verge layer 0 gets 0.003 * 1 / 8 and layer 6 gets 0.003 * 7 / 8, still below the 0.003 of
    // the lowest other marking. Layer 7 wraps round to the first height.
    return marking.isVerge
               ? kBaseLift * static_cast<float>(marking.layer % kVergeLayers + 1) / (kVergeLayers + 1)
               : kBaseLift + kLiftPerLayer * static_cast<float>(marking.layer);
}

/// How much of its own colour a verge has at a point, 0..1.
float VergeOpacity(std::span<const Vector2> quad, Vector2 point) {
    const auto distanceTo = [&](Vector2 a, Vector2 b) {
        return std::abs(Side(a, b, point)) / std::max(Distance(a, b), 1e-4f);
    };
    const float inner = distanceTo(quad[3], quad[0]), outer = distanceTo(quad[1], quad[2]);
    return outer / std::max(inner + outer, 1e-4f);
}

/// The barycentric coordinates of a point in a triangle, seen from above.
Vector3 Barycentric(std::span<const Vector3> triangle, Vector2 point) {
    const Vector2 a = {triangle[0].x, triangle[0].z}, b = {triangle[1].x, triangle[1].z},
                  c = {triangle[2].x, triangle[2].z};
    // Dividing by the whole triangle's value makes the weights sum to 1 and cancels its winding.
    return Vector3{Side(b, c, point), Side(c, a, point), Side(a, b, point)} / Side(a, b, c);
}

/// The part of a marking that lies on one triangle of the terrain, shaded like that triangle.
void AddPiece(ModelParts& parts, const ModelFace& ground, const GroundMarking& marking, ModelStyle style) {
    style.color = marking.color;
    style.vary /= 3;
    ModelFace piece{Clip(ground.vertices, marking.outline), {}, {}, {}, style, 0, true};
    if (piece.vertices.size() < 3) return;
    for (Vector3& vertex : piece.vertices) {
        const Vector3 w = Barycentric(ground.vertices, {vertex.x, vertex.z});
        vertex.y += LiftOf(marking);
        piece.normals.push_back(
            Normalized(ground.normals[0] * w.x + ground.normals[1] * w.y + ground.normals[2] * w.z));
        if (ground.colors.empty()) continue;
        Color color = marking.color;
        if (marking.isVerge) {
            // Two blends in a row equal the barycentric sum: for w = (0.2, 0.3, 0.5), edge takes
            // 0.3 / 0.5 = 0.6 of colour 1, and blending in half of colour 2 leaves 0.3 of it.
            const Color edge = Lerp(ground.colors[0], ground.colors[1], w.y / std::max(w.x + w.y, 1e-4f));
            const Color below = Lerp(edge, ground.colors[2], w.z);
            color = Lerp(below, color, VergeOpacity(marking.outline, {vertex.x, vertex.z}));
            color.a = below.a;
        }
        piece.colors.push_back(color);
    }
    parts.faces.push_back(std::move(piece));
}

}  // namespace

std::vector<Vector2> Smoothed(std::vector<Vector2> polyline) {
    for (int pass = 0; pass < 2; ++pass) {
        std::vector<Vector2> cut = {polyline.front()};
        // A corner is replaced by points a quarter of the way along either side: (0,0), (4,0),
        // (4,4) becomes (0,0), (1,0), (3,0), (4,1), (4,3), (4,4). The ends stay put.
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
        // The noise depends on the position alone, so neighbouring quads share their corners, and
        // strips with a common offset and fray share an edge.
        return edge + right * ((PerlinNoise(edge.x * 0.31f, edge.y * 0.31f) * 2 - 1) * fray);
    };
    std::vector<std::vector<Vector2>> quads;
    for (std::size_t i = 1; i < polyline.size(); ++i)
        quads.push_back({edgePoint(i - 1, from), edgePoint(i - 1, to), edgePoint(i, to), edgePoint(i, from)});
    return quads;
}

bool Contains(std::span<const Vector2> convexPolygon, Vector2 point) {
    bool anyLeft = false, anyRight = false;
    // Inside means on the same side of all edges, whichever way the polygon winds; a zero counts
    // as right.
    for (std::size_t i = 0; i < convexPolygon.size() && !(anyLeft && anyRight); ++i)
        (Side(convexPolygon[i], convexPolygon[(i + 1) % convexPolygon.size()], point) > 0 ? anyLeft
                                                                                          : anyRight) = true;
    return anyLeft != anyRight;
}

void AddMarkings(ModelParts& parts, std::span<const ModelFace> terrain,
                 std::span<const GroundMarking> markings, const ModelStyle& style) {
    const Heightfield& land = parts.land;
    const auto cellOf = [&](float coordinate, int cells) {
        // The land is centred on the origin: with 10 cells of 2 m, coordinate 0 falls in cell 5.
        // Clamping sends outlines beyond the land to border cells, where clipping leaves nothing.
        return std::clamp(static_cast<int>(std::floor(coordinate / land.cell + cells / 2.0f)), 0, cells - 1);
    };
    for (const GroundMarking& marking : markings) {
        const auto [left, right] = std::ranges::minmax(marking.outline, {}, &Vector2::x);
        const auto [near, far] = std::ranges::minmax(marking.outline, {}, &Vector2::y);
        for (int z = cellOf(near.y, land.deep); z <= cellOf(far.y, land.deep); ++z) {
            for (int x = cellOf(left.x, land.across); x <= cellOf(right.x, land.across); ++x) {
                for (const ModelFace& ground : terrain.subspan(2 * (z * land.across + x), 2))
                    AddPiece(parts, ground, marking, style);
            }
        }
    }
}

}  // namespace engine
