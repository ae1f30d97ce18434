/*
 * Collects the polygons of a model as loose faces and turns them into one indexed mesh. Add, Move
 * and Mirror append faces or change those from a given index on; the finishing steps then rework
 * the whole list. Finish expands each face through VerticesOf and shares equal vertices. Order
 * counts: Subdivide drops baked occlusion, so BakeOcclusion belongs after it and after the last
 * face that should cast shade. The per-vertex lists of a face run parallel; uv, occlusion and
 * colors may be empty, but normals may not.
 */
#include "engine/recipes/ModelParts.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <unordered_map>

#include "engine/recipes/AmbientOcclusion.h"

namespace engine {
namespace {

/// A position quantized for welding.
struct WeldKey {
    int x, y, z;
    explicit WeldKey(Vector3 p) : x(Cell(p.x)), y(Cell(p.y)), z(Cell(p.z)) {}
    // Rounds to the nearest 1/2000 of a unit: 0.1 and 0.1002 both give 200, while 0.1003 gives
    // 201. Points closer than a cell can still fall on two sides of a border and stay apart.
    // Coordinates beyond about a million would overflow the int.
    static int Cell(float value) { return static_cast<int>(std::floor(value * 2000 + 0.5f)); }
    friend bool operator==(const WeldKey&, const WeldKey&) = default;
    struct Hash {
        std::size_t operator()(const WeldKey& key) const {
            return key.x * 73856093u ^ key.y * 19349663u ^ key.z * 83492791u;
        }
    };
};

std::uint8_t Byte(float value) {
    return static_cast<std::uint8_t>(std::clamp(value, 0.0f, 1.0f) * 255 + 0.5f);
}

/// A hash of the position, 0..1.
float PositionHash(Vector3 p) {
    // Depends on nothing but the position, so the same model gets the same variation at each
    // build.
    const float value = std::sin(p.x * 12.9898f + p.y * 78.233f + p.z * 37.719f) * 43758.547f;
    return value - std::floor(value);
}

/// Compared bit by bit, to share equal vertices between faces.
struct MeshVertex {
    Vector3 position, normal;
    Color32 color, surface;
    Vector2 uv;

    // Padding bytes would be compared too, so the members must leave none. 0 and -0 count as
    // different, which merely keeps two vertices apart.
    bool operator==(const MeshVertex& other) const { return std::memcmp(this, &other, sizeof(other)) == 0; }
    struct Hash {
        std::size_t operator()(const MeshVertex& vertex) const {
            return std::hash<std::string_view>()({reinterpret_cast<const char*>(&vertex), sizeof(vertex)});
        }
    };
};

/// Projects along the normal's dominant axis.
Vector2 BoxProjection(Vector3 p, Vector3 normal) {
    const Vector3 n = {std::abs(normal.x), std::abs(normal.y), std::abs(normal.z)};
    // Ties go to y, then to x, so a slope of exactly 45 degrees is mapped from above.
    if (n.y >= n.x && n.y >= n.z) return {p.x, p.z};
    return n.x >= n.z ? Vector2{p.z, p.y} : Vector2{p.x, p.y};
}

/// The style's colour, with the face's random variation in brightness.
Color32 FaceColor(const ModelFace& face) {
    Vector3 sum;
    for (const Vector3& vertex : face.vertices)
        sum += vertex;
    const Color& color = face.style.color;
    // The hash is spread to -1..1 before it is scaled: with vary 0.2, a hash of 0.75 gives 1 + 0.5
    // * 0.2 = 1.1.
    const float light = 1 + (PositionHash(sum) * 2 - 1) * face.style.vary;
    return ToColor32({std::min(color.r * light, 1.0f), std::min(color.g * light, 1.0f),
                      std::min(color.b * light, 1.0f), color.a});
}

std::vector<MeshVertex> VerticesOf(const ModelFace& face) {
    const ModelStyle& style = face.style;
    // The projection uses the polygon's own normal instead of the vertex normals, so a smoothly
    // shaded face is still mapped on a single plane.
    const Vector3 normal = NormalOf(face.vertices);
    const Color32 color = FaceColor(face);
    std::vector<MeshVertex> vertices;
    for (std::size_t i = 0; i < face.vertices.size(); ++i) {
        MeshVertex& vertex = vertices.emplace_back();
        vertex.position = face.vertices[i];
        vertex.normal = face.normals[i];
        vertex.color = face.colors.empty() ? color : ToColor32(face.colors[i]);
        // Before baking, occlusion counts as 1, which is fully open.
        vertex.surface = {Byte(style.metal), Byte(style.roughness), Byte(style.glow),
                          Byte(face.occlusion.empty() ? 1 : face.occlusion[i])};
        // Coordinates stored in the face win over the projection. With a style.uv of 2, a point
        // 1.5 units along the plane gets 3.
        if (!face.uv.empty())
            vertex.uv = face.uv[i];
        else if (style.uv > 0)
            vertex.uv = BoxProjection(vertex.position, normal) * style.uv;
    }
    return vertices;
}

}  // namespace

void ModelParts::Add(const Polyhedron& polyhedron, const ModelStyle& style) {
    // A bevel takes its vertex normals from the adjacent faces, so that it shades smoothly.
    std::unordered_map<WeldKey, Vector3, WeldKey::Hash> beside, around;
    // The sums must be complete before the first face is made, hence two passes. Welded keys let
    // corners meet that differ by rounding.
    for (const Polyhedron::Face& face : polyhedron.faces) {
        for (const Vector3& vertex : face.vertices) {
            around[WeldKey(vertex)] += face.normal;
            if (face.bevel == 0) beside[WeldKey(vertex)] += face.normal;
        }
    }
    for (const Polyhedron::Face& face : polyhedron.faces) {
        ModelFace made{face.vertices, {}, {}, {}, style, 0};
        for (const Vector3& vertex : face.vertices) {
            const auto flat = beside.find(WeldKey(vertex));
            // Flat faces keep hard normals. Where a bevel strip touches a top facing (0, 1, 0) it
            // takes that normal, and on its other side perhaps (1, 0, 0), so shading runs from one
            // to the other across the strip. Corners that touch no flat face average the bevels
            // around them.
            made.normals.push_back(face.bevel == 0        ? face.normal
                                   : flat != beside.end() ? Normalized(flat->second)
                                                          : Normalized(around[WeldKey(vertex)]));
        }
        // Lightens towards white but keeps the opacity, which is a mark for shaders. With edge
        // 0.16, a channel of 0.7 becomes 0.7 + 0.3 * 0.16 = 0.748.
        if (face.bevel) made.style.color = Lerp(style.color, {1, 1, 1, style.color.a}, style.edge);
        faces.push_back(std::move(made));
    }
}

void ModelParts::Add(std::vector<Vector3> vertices, const ModelStyle& style) {
    const Vector3 normal = NormalOf(vertices);
    // A polygon without area has no normal and is dropped, so a call may add no face.
    if (normal == Vector3()) return;
    std::vector<Vector3> normals(vertices.size(), normal);
    faces.push_back({std::move(vertices), std::move(normals), {}, {}, style, 0});
}
// The caller must pass one normal for each vertex, since later steps index both lists together.
// Nothing is dropped here.
void ModelParts::Add(std::vector<Vector3> vertices, std::vector<Vector3> normals, const ModelStyle& style) {
    faces.push_back({std::move(vertices), std::move(normals), {}, {}, style, 0});
}

void ModelParts::Move(std::size_t first, const Matrix4& transform) {
    const Matrix4 inverse = Inverse(transform);  // normals take the inverse transpose
    for (std::size_t i = first; i < faces.size(); ++i) {
        for (Vector3& vertex : faces[i].vertices)
            vertex = transform.Point(vertex);
        // Under an uneven scale, normals must not be scaled like points: a scale of (2, 1, 1)
        // turns (0.707, 0.707, 0) into about (0.447, 0.894, 0), still upright on the stretched
        // slope. The transform therefore has to be invertible.
        for (Vector3& n : faces[i].normals)
            n = Normalized(Vector3{inverse.m[0] * n.x + inverse.m[1] * n.y + inverse.m[2] * n.z,
                                   inverse.m[4] * n.x + inverse.m[5] * n.y + inverse.m[6] * n.z,
                                   inverse.m[8] * n.x + inverse.m[9] * n.y + inverse.m[10] * n.z});
    }
}

void ModelParts::Mirror(std::size_t first, int axis) {
    const auto reflect = [axis](Vector3 v) {
        (axis == 0 ? v.x : axis == 1 ? v.y : v.z) *= -1;
        return v;
    };
    // The end is fixed beforehand, because the copies go into the same list and would otherwise be
    // mirrored again. The originals stay.
    const std::size_t end = faces.size();
    for (std::size_t i = first; i < end; ++i) {
        ModelFace copy = faces[i];
        for (Vector3& vertex : copy.vertices)
            vertex = reflect(vertex);
        for (Vector3& normal : copy.normals)
            normal = reflect(normal);
        // Mirroring flips the winding order.
        std::reverse(copy.vertices.begin(), copy.vertices.end());
        // The other lists are reversed along with the vertices, so each entry stays with its
        // corner: A, B, C becomes C, B, A in all of them.
        std::reverse(copy.normals.begin(), copy.normals.end());
        std::reverse(copy.uv.begin(), copy.uv.end());
        std::reverse(copy.occlusion.begin(), copy.occlusion.end());
        std::reverse(copy.colors.begin(), copy.colors.end());
        faces.push_back(std::move(copy));
    }
}

// Replaces the whole list, and both the number and the order of faces change, so indices taken
// before the call no longer hold. The limit must be above 0, as splitting stops only once no edge
// exceeds it.
void ModelParts::Subdivide(float longest) {
    // Both faces at an edge decide alike, so no gaps open between them.
    std::vector<ModelFace> pending, done;
    for (ModelFace& face : faces) {
        // Cuts the polygon into a fan around its first vertex, which suits convex outlines. The
        // loop below relies on faces of exactly three corners.
        for (std::size_t i = 2; i < face.vertices.size(); ++i) {
            ModelFace triangle = face;
            triangle.vertices = {face.vertices[0], face.vertices[i - 1], face.vertices[i]};
            triangle.normals = {face.normals[0], face.normals[i - 1], face.normals[i]};
            if (!face.uv.empty()) triangle.uv = {face.uv[0], face.uv[i - 1], face.uv[i]};
            if (!face.colors.empty()) triangle.colors = {face.colors[0], face.colors[i - 1], face.colors[i]};
            triangle.occlusion.clear();  // baked afterwards
            pending.push_back(std::move(triangle));
        }
    }
    while (!pending.empty()) {
        ModelFace face = std::move(pending.back());
        pending.pop_back();
        int widest = -1;
        float length = longest;
        for (int i = 0; i < 3; ++i) {
            const float edge = Distance(face.vertices[i], face.vertices[(i + 1) % 3]);
            // Starting from the limit, this finds the longest edge above it, or none. The small
            // margin keeps rounding from deciding between nearly equal edges. With a limit of 1,
            // an edge of 3 is halved to 1.5 and then to 0.75.
            if (edge > length * 1.0001f) length = edge, widest = i;
        }
        if (widest < 0) {
            done.push_back(std::move(face));
            continue;
        }
        const int a = widest, b = (a + 1) % 3;
        const Vector3 middle = (face.vertices[a] + face.vertices[b]) / 2;
        const Vector3 normal = Normalized(face.normals[a] + face.normals[b]);
        // Copied before either half changes: the face keeps corner a and the other keeps b, both
        // with the middle in the freed place, which preserves the winding.
        ModelFace other = face;
        face.vertices[b] = middle, face.normals[b] = normal;
        other.vertices[a] = middle, other.normals[a] = normal;
        if (!face.uv.empty()) {
            // Has to read both ends before writing, since b is overwritten in the same face.
            const Vector2 uv = (face.uv[a] + face.uv[b]) / 2;
            face.uv[b] = other.uv[a] = uv;
        }
        if (!face.colors.empty())
            face.colors[b] = other.colors[a] = Lerp(face.colors[a], face.colors[b], 0.5f);
        pending.push_back(std::move(face));
        pending.push_back(std::move(other));
    }
    faces = std::move(done);
}

void ModelParts::Dust(Color color, float low, float high, float amount) {
    // Per face, not per vertex, so that facets stay distinct.
    for (ModelFace& face : faces) {
        // Lamps and other glowing faces stay clear of dust.
        if (face.style.glow > 0) continue;
        Vector3 middle;
        for (const Vector3& vertex : face.vertices)
            middle += vertex;
        middle = middle / static_cast<float>(face.vertices.size());
        // Full at the low height and fading to none at the high one; the hash shifts the height by
        // up to 0.05, which breaks up the border. From 0 to 2 with amount 0.8, a face at 0.5 gets
        // 0.8 * (1 - 0.25) = 0.6, before that shift.
        const float share =
            amount * (1 - InverseLerp(low, high, middle.y + (PositionHash(middle) - 0.5f) * 0.1f));
        const float opacity = face.style.color.a;
        face.style.color = Lerp(face.style.color, color, share);
        face.style.color.a = opacity;
        face.style.metal *= 1 - share;
        face.style.roughness = Lerp(face.style.roughness, 1, share);
    }
}

void ModelParts::BakeOcclusion(float reach, float strength, bool onGround) {
    std::vector<Vector3> triangles;
    // Starts inside out, so the first vertex sets both bounds. Their y stays 0, the height of the
    // assumed ground.
    Vector3 low = Vector3::One() * 1e9f, high = -low;
    for (const ModelFace& face : faces) {
        for (std::size_t i = 2; i < face.vertices.size(); ++i) {
            for (const std::size_t corner : {std::size_t{0}, i - 1, i})
                triangles.push_back(face.vertices[corner]);
        }
        for (const Vector3& p : face.vertices) {
            low = {std::min(low.x, p.x), 0, std::min(low.z, p.z)};
            high = {std::max(high.x, p.x), 0, std::max(high.z, p.z)};
        }
    }
    if (onGround) {
        // Widened by the reach, so vertices at the model's rim still find ground as far out as
        // they look. These triangles only occlude and never enter the faces.
        low = low - Vector3{reach, 0, reach}, high = high + Vector3{reach, 0, reach};
        for (const Vector3 p : {low, Vector3{low.x, 0, high.z}, high, low, high, Vector3{high.x, 0, low.z}})
            triangles.push_back(p);
    }
    const Bvh occluders(triangles);
    std::unordered_map<WeldKey, std::vector<std::pair<Vector3, float>>, WeldKey::Hash> known;
    for (ModelFace& face : faces) {
        face.occlusion.clear();
        for (std::size_t i = 0; i < face.vertices.size(); ++i) {
            // Offset towards the face's centre, or each vertex would be occluded by its neighbours.
            Vector3 middle;
            for (const Vector3& vertex : face.vertices)
                middle += vertex;
            middle = middle / static_cast<float>(face.vertices.size());
            const Vector3 way = middle - face.vertices[i];
            // Moves 0.05 units inwards, but at most 35% of the way: 1 from the centre gives 0.05,
            // while 0.1 from it gives 0.035. The lower bound of 0.01 avoids a division by zero.
            const float step = std::min(0.35f, 0.05f / std::max(Length(way), 0.01f));
            auto& values = known[WeldKey(face.vertices[i])];
            // Faces that meet at a point with normals within about 2.5 degrees share one value,
            // which avoids visible seams and repeated sampling. Across a sharp edge each side gets
            // its own.
            const auto same = std::find_if(values.begin(), values.end(), [&](const auto& value) {
                return Dot(value.first, face.normals[i]) > 0.999f;
            });
            if (same != values.end()) {
                face.occlusion.push_back(same->second);
                continue;
            }
            const float open =
                AmbientOcclusion(occluders, face.vertices[i] + way * step, face.normals[i], reach);
            // Strength blends from no effect to the full value: 0.5 turns an openness of 0.6 into
            // 0.8.
            face.occlusion.push_back(Lerp(1, open, strength));
            values.emplace_back(face.normals[i], face.occlusion.back());
        }
    }
}

MeshData ModelParts::Finish() const {
    MeshData data;
    // Coordinates are stored for the whole mesh or not at all, so that the list stays parallel to
    // the positions.
    const bool hasUv = std::any_of(faces.begin(), faces.end(), [](const ModelFace& face) {
        return face.style.uv > 0 || !face.uv.empty();
    });
    std::unordered_map<MeshVertex, std::uint32_t, MeshVertex::Hash> known;
    for (const ModelFace& face : faces) {
        std::vector<std::uint32_t> indices;
        for (const MeshVertex& vertex : VerticesOf(face)) {
            // Offers the next free index; if an equal vertex is known, the map keeps the earlier
            // one. The vertices are shared across materials.
            const auto [at, isNew] = known.emplace(vertex, static_cast<std::uint32_t>(data.positions.size()));
            if (isNew) {
                data.positions.push_back(vertex.position);
                data.normals.push_back(vertex.normal);
                data.colors.push_back(vertex.color);
                data.surfaces.push_back(vertex.surface);
                if (hasUv) data.uv.push_back(vertex.uv);
            }
            indices.push_back(at->second);
        }
        // Sub-meshes are numbered by material, so using just material 2 leaves 0 and 1 present but
        // empty.
        if (data.subMeshes.size() <= static_cast<std::size_t>(face.material))
            data.subMeshes.resize(face.material + 1);
        // Fans out the polygon as BakeOcclusion does: a quad becomes 0, 1, 2 and 0, 2, 3.
        for (std::size_t i = 2; i < indices.size(); ++i) {
            for (const std::size_t corner : {std::size_t{0}, i - 1, i})
                data.subMeshes[face.material].push_back(indices[corner]);
        }
    }
    return data;
}

}  // namespace engine
