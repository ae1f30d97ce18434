#include "engine/recipes/ModelParts.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <unordered_map>

#include "engine/recipes/Openness.h"

namespace engine {
namespace {

/// Places that count as one although they were computed in different ways.
struct PlaceKey {
    int x, y, z;
    explicit PlaceKey(Vector3 p) : x(Cell(p.x)), y(Cell(p.y)), z(Cell(p.z)) {}
    static int Cell(float value) { return static_cast<int>(std::floor(value * 2000 + 0.5f)); }
    friend bool operator==(const PlaceKey&, const PlaceKey&) = default;
    struct Hash {
        std::size_t operator()(const PlaceKey& key) const {
            return key.x * 73856093u ^ key.y * 19349663u ^ key.z * 83492791u;
        }
    };
};

std::uint8_t Byte(float value) {
    return static_cast<std::uint8_t>(std::clamp(value, 0.0f, 1.0f) * 255 + 0.5f);
}

/// A number from 0 to 1 that depends only on the place.
float Chance(Vector3 p) {
    const float value = std::sin(p.x * 12.9898f + p.y * 78.233f + p.z * 37.719f) * 43758.547f;
    return value - std::floor(value);
}

Vector3 NormalOf(std::span<const Vector3> corners) {
    Vector3 sum;
    for (std::size_t i = 2; i < corners.size(); ++i)
        sum += Cross(corners[i - 1] - corners[0], corners[i] - corners[0]);
    return Normalized(sum);
}

}  // namespace

void ModelParts::Add(const Solid& solid, const ModelStyle& style) {
    // A softened edge takes its corners' normals from the faces beside it, so that light rolls over it.
    std::unordered_map<PlaceKey, Vector3, PlaceKey::Hash> beside, around;
    for (const Solid::Face& face : solid.faces) {
        for (const Vector3& corner : face.corners) {
            around[PlaceKey(corner)] += face.normal;
            if (face.bevel == 0) beside[PlaceKey(corner)] += face.normal;
        }
    }
    for (const Solid::Face& face : solid.faces) {
        ModelFace made{face.corners, {}, {}, {}, style, 0};
        for (const Vector3& corner : face.corners) {
            const auto flat = beside.find(PlaceKey(corner));
            made.normals.push_back(face.bevel == 0        ? face.normal
                                   : flat != beside.end() ? Normalized(flat->second)
                                                          : Normalized(around[PlaceKey(corner)]));
        }
        if (face.bevel) made.style.color = Lerp(style.color, {1, 1, 1, style.color.a}, style.edge);
        faces.push_back(std::move(made));
    }
}

void ModelParts::Add(std::vector<Vector3> corners, const ModelStyle& style) {
    const Vector3 normal = NormalOf(corners);
    if (normal == Vector3()) return;
    std::vector<Vector3> normals(corners.size(), normal);
    faces.push_back({std::move(corners), std::move(normals), {}, {}, style, 0});
}
void ModelParts::Add(std::vector<Vector3> corners, std::vector<Vector3> normals, const ModelStyle& style) {
    faces.push_back({std::move(corners), std::move(normals), {}, {}, style, 0});
}

void ModelParts::Move(std::size_t first, const Matrix4& place) {
    const Matrix4 upright = Inverse(place);
    for (std::size_t i = first; i < faces.size(); ++i) {
        for (Vector3& corner : faces[i].corners)
            corner = place.Point(corner);
        for (Vector3& n : faces[i].normals)
            n = Normalized(Vector3{upright.m[0] * n.x + upright.m[1] * n.y + upright.m[2] * n.z,
                                   upright.m[4] * n.x + upright.m[5] * n.y + upright.m[6] * n.z,
                                   upright.m[8] * n.x + upright.m[9] * n.y + upright.m[10] * n.z});
    }
}

void ModelParts::Mirror(std::size_t first, int axis) {
    const auto turn = [axis](Vector3 v) {
        (axis == 0 ? v.x : axis == 1 ? v.y : v.z) *= -1;
        return v;
    };
    const std::size_t end = faces.size();
    for (std::size_t i = first; i < end; ++i) {
        ModelFace copy = faces[i];
        for (Vector3& corner : copy.corners)
            corner = turn(corner);
        for (Vector3& normal : copy.normals)
            normal = turn(normal);
        // Mirroring turns a face inside out.
        std::reverse(copy.corners.begin(), copy.corners.end());
        std::reverse(copy.normals.begin(), copy.normals.end());
        std::reverse(copy.uv.begin(), copy.uv.end());
        std::reverse(copy.openness.begin(), copy.openness.end());
        faces.push_back(std::move(copy));
    }
}

void ModelParts::Split(float longest) {
    // Both faces at an edge decide alike, so no gaps open between them.
    std::vector<ModelFace> waiting, done;
    for (ModelFace& face : faces) {
        for (std::size_t i = 2; i < face.corners.size(); ++i) {
            ModelFace triangle = face;
            triangle.corners = {face.corners[0], face.corners[i - 1], face.corners[i]};
            triangle.normals = {face.normals[0], face.normals[i - 1], face.normals[i]};
            if (!face.uv.empty()) triangle.uv = {face.uv[0], face.uv[i - 1], face.uv[i]};
            triangle.openness.clear();  // baked afterwards
            waiting.push_back(std::move(triangle));
        }
    }
    while (!waiting.empty()) {
        ModelFace face = std::move(waiting.back());
        waiting.pop_back();
        int widest = -1;
        float length = longest;
        for (int i = 0; i < 3; ++i) {
            const float edge = Distance(face.corners[i], face.corners[(i + 1) % 3]);
            if (edge > length * 1.0001f) length = edge, widest = i;
        }
        if (widest < 0) {
            done.push_back(std::move(face));
            continue;
        }
        const int a = widest, b = (a + 1) % 3;
        const Vector3 middle = (face.corners[a] + face.corners[b]) / 2;
        const Vector3 normal = Normalized(face.normals[a] + face.normals[b]);
        ModelFace other = face;
        face.corners[b] = middle, face.normals[b] = normal;
        other.corners[a] = middle, other.normals[a] = normal;
        if (!face.uv.empty()) {
            const Vector2 uv = (face.uv[a] + face.uv[b]) / 2;
            face.uv[b] = other.uv[a] = uv;
        }
        waiting.push_back(std::move(face));
        waiting.push_back(std::move(other));
    }
    faces = std::move(done);
}

void ModelParts::Dust(Color color, float low, float high, float amount) {
    // Kept per face and not per corner: the facets stay clear.
    for (ModelFace& face : faces) {
        if (face.style.glow > 0) continue;
        Vector3 middle;
        for (const Vector3& corner : face.corners)
            middle += corner;
        middle = middle / static_cast<float>(face.corners.size());
        const float share = amount * (1 - InverseLerp(low, high, middle.y + (Chance(middle) - 0.5f) * 0.1f));
        const float opacity = face.style.color.a;
        face.style.color = Lerp(face.style.color, color, share);
        face.style.color.a = opacity;
        face.style.metal *= 1 - share;
        face.style.roughness = Lerp(face.style.roughness, 1, share);
    }
}

void ModelParts::Shade(float reach, float strength, bool onGround) {
    std::vector<Vector3> triangles;
    Vector3 low = Vector3::One() * 1e9f, high = -low;
    for (const ModelFace& face : faces) {
        for (std::size_t i = 2; i < face.corners.size(); ++i) {
            for (const std::size_t corner : {std::size_t{0}, i - 1, i})
                triangles.push_back(face.corners[corner]);
        }
        for (const Vector3& p : face.corners) {
            low = {std::min(low.x, p.x), 0, std::min(low.z, p.z)};
            high = {std::max(high.x, p.x), 0, std::max(high.z, p.z)};
        }
    }
    if (onGround) {
        low = low - Vector3{reach, 0, reach}, high = high + Vector3{reach, 0, reach};
        for (const Vector3 p : {low, Vector3{low.x, 0, high.z}, high, low, high, Vector3{high.x, 0, low.z}})
            triangles.push_back(p);
    }
    const OpennessBaker baker(std::move(triangles), reach);
    std::unordered_map<PlaceKey, std::vector<std::pair<Vector3, float>>, PlaceKey::Hash> known;
    for (ModelFace& face : faces) {
        face.openness.clear();
        for (std::size_t i = 0; i < face.corners.size(); ++i) {
            // A little towards the middle of its face, or each corner would look into its neighbours.
            Vector3 middle;
            for (const Vector3& corner : face.corners)
                middle += corner;
            middle = middle / static_cast<float>(face.corners.size());
            const Vector3 way = middle - face.corners[i];
            const float step = std::min(0.35f, 0.05f / std::max(Length(way), 0.01f));
            auto& values = known[PlaceKey(face.corners[i])];
            const auto same = std::find_if(values.begin(), values.end(), [&](const auto& value) {
                return Dot(value.first, face.normals[i]) > 0.999f;
            });
            if (same != values.end()) {
                face.openness.push_back(same->second);
                continue;
            }
            const float open = baker.At(face.corners[i] + way * step, face.normals[i]);
            face.openness.push_back(Lerp(1, open, strength));
            values.emplace_back(face.normals[i], face.openness.back());
        }
    }
}

MeshData ModelParts::Finish() const {
    MeshData data;
    const bool hasUv = std::any_of(faces.begin(), faces.end(), [](const ModelFace& face) {
        return face.style.uv > 0 || !face.uv.empty();
    });
    struct Corner {
        Vector3 position, normal;
        Color32 color, surface;
        Vector2 uv;
    };
    struct CornerHash {
        std::size_t operator()(const Corner& corner) const {
            std::uint32_t words[sizeof(Corner) / 4];
            std::memcpy(words, &corner, sizeof(corner));
            std::size_t hash = 0;
            for (const std::uint32_t word : words)
                hash = (hash ^ word) * 1099511628211u;
            return hash;
        }
    };
    struct Same {
        bool operator()(const Corner& a, const Corner& b) const {
            return std::memcmp(&a, &b, sizeof(a)) == 0;
        }
    };
    std::unordered_map<Corner, std::uint32_t, CornerHash, Same> known;
    for (const ModelFace& face : faces) {
        const Vector3 normal = NormalOf(face.corners);
        const ModelStyle& style = face.style;
        Vector3 middle;
        for (const Vector3& corner : face.corners)
            middle += corner;
        const float light = 1 + (Chance(middle) * 2 - 1) * style.vary;
        const Color32 color =
            ToColor32({std::min(style.color.r * light, 1.0f), std::min(style.color.g * light, 1.0f),
                       std::min(style.color.b * light, 1.0f), style.color.a});
        std::vector<std::uint32_t> numbers;
        for (std::size_t i = 0; i < face.corners.size(); ++i) {
            const Vector3 p = face.corners[i];
            Corner corner{p, face.normals[i], color, {}, {}};
            corner.surface = {Byte(style.metal), Byte(style.roughness), Byte(style.glow),
                              Byte(face.openness.empty() ? 1 : face.openness[i])};
            if (!face.uv.empty()) {
                corner.uv = face.uv[i];
            } else if (style.uv > 0) {
                const Vector3 n = {std::abs(normal.x), std::abs(normal.y), std::abs(normal.z)};
                corner.uv = (n.y >= n.x && n.y >= n.z ? Vector2{p.x, p.z}
                             : n.x >= n.z             ? Vector2{p.z, p.y}
                                                      : Vector2{p.x, p.y}) *
                            style.uv;
            }
            const auto [at, fresh] = known.emplace(corner, static_cast<std::uint32_t>(data.positions.size()));
            if (fresh) {
                data.positions.push_back(corner.position);
                data.normals.push_back(corner.normal);
                data.colors.push_back(corner.color);
                data.surfaces.push_back(corner.surface);
                if (hasUv) data.uv.push_back(corner.uv);
            }
            numbers.push_back(at->second);
        }
        if (data.subMeshes.size() <= static_cast<std::size_t>(face.material))
            data.subMeshes.resize(face.material + 1);
        for (std::size_t i = 2; i < numbers.size(); ++i) {
            for (const std::size_t corner : {std::size_t{0}, i - 1, i})
                data.subMeshes[face.material].push_back(numbers[corner]);
        }
    }
    return data;
}

}  // namespace engine
