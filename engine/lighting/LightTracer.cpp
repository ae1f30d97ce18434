/*
 * Computes baked lighting by tracing rays through a scene of triangles. LightingGeometry collects
 * these in world space with one albedo each, and LightTracer builds a tree over them. Radiance is
 * the core: it gives the light that comes along a ray, from the sky or from one bounce off a
 * surface. BakeProbe gathers it over the whole sphere and BakeTexel over a hemisphere, while
 * BakeLightmap finds the surface under each texel, calls BakeTexel there and smooths the result.
 */
#include "engine/lighting/LightTracer.h"

#include <algorithm>

#include "engine/graphics/Environment.h"
#include "engine/graphics/FrameUniforms.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Renderer.h"
#include "engine/recipes/AmbientOcclusion.h"

namespace engine {
namespace {

constexpr float kBias = 0.1f;  // metres between a surface and the rays that start on it
constexpr float kFar = 1000;
constexpr int kProbeRays = 48;
// Interleaved sampling: the texels of each 3 x 3 block share out one set of directions, and a box filter of that size
// gathers them again without noise.
constexpr int kBlock = 3, kTexelRays = 8;

Vector3 Linear(Color color, float strength = 1) {
    const Vector4 linear = SrgbToLinear(color, strength);
    return {linear.x, linear.y, linear.z};
}

/// Blurs the colours and keeps the alpha. The border stays neutral, since the texture is clamped.
Image Filtered(const std::vector<Color>& texels, int resolution, Color neutral) {
    Image image(resolution, resolution, ToColor32(neutral));
    // Leaving out the border also keeps the 3 x 3 window inside the array.
    for (int y = 1; y + 1 < resolution; ++y) {
        for (int x = 1; x + 1 < resolution; ++x) {
            Vector3 sum;
            for (int i = 0; i < kBlock * kBlock; ++i) {
                // The row is i / 3 and the column i % 3: around x = 1, y = 1, i = 5 reads the
                // texel at x = 2, y = 1.
                const Color& texel = texels[(y - 1 + i / kBlock) * resolution + x - 1 + i % kBlock];
                sum += Vector3{texel.r, texel.g, texel.b} / (kBlock * kBlock);
            }
            // Alpha holds the visibility of the sun, which comes from the middle texel alone so
            // that shadows keep their edges.
            image.At(x, y) = ToColor32({sum.x, sum.y, sum.z, texels[y * resolution + x].a});
        }
    }
    return image;
}

}  // namespace

// Appends three corners and one albedo for each triangle, without sharing vertices. A triangle's
// number thus finds its albedo directly and its corners at three times that number, which Normal
// and Radiance rely on.
void LightingGeometry::Add(const MeshRenderer& renderer) {
    static const PropertyName kBaseColor("_BaseColor");
    constexpr Color kUnknownAlbedo = {0.35f, 0.35f, 0.35f, 1};
    const Mesh* const mesh = renderer.SharedMesh().get();
    if (!mesh) return;
    // Meshes with further UV sets, like vegetation, keep shader data in their vertex colours.
    const bool hasAlbedo = !mesh->Colors().empty() && mesh->UvSize(1) == 0;
    const auto materials = renderer.SharedMaterials();
    for (int subMesh = 0; subMesh < mesh->SubMeshCount(); ++subMesh) {
        // A sub-mesh beyond the end of the material list counts as untinted.
        const Material* const material = subMesh < std::ssize(materials) ? materials[subMesh].get() : nullptr;
        const bool isTinted = material && material->Values().Has(kBaseColor);
        const Color tint = isTinted ? material->Values().GetColor(kBaseColor) : Color::White();
        const std::vector<std::uint32_t> indices = mesh->Triangles(subMesh);
        for (std::size_t i = 0; i < indices.size(); ++i) {
            vertices.push_back(renderer.GetObject().PointToWorld(mesh->Vertices()[indices[i]]));
            // The colour of the first corner stands for the whole triangle.
            if (i % 3 == 0)
                albedos.push_back(
                    Linear(tint * (hasAlbedo ? ToColor(mesh->Colors()[indices[i]]) : kUnknownAlbedo)));
        }
    }
}

// The side it points to depends on the winding of the corners, so Radiance turns it towards its
// ray.
Vector3 LightingGeometry::Normal(std::size_t triangle) const {
    const Vector3* const corners = &vertices[triangle * 3];
    return Normalized(Cross(corners[1] - corners[0], corners[2] - corners[0]));
}

LightTracer::LightTracer(LightingGeometry source, const Environment& environment, const Light* sun,
                         float reach)
    : geometry(std::move(source)),
      occluders(geometry.vertices),
      zenith(Linear(environment.zenith)),
      horizon(Linear(environment.horizon)),
      ground(Linear(environment.ground)),
      ambient(environment.ambient),
      reach(reach) {
    if (!sun) return;
    sunColor = Linear(sun->color, sun->strength);
    // Forward is the way the light travels, so the sun lies the opposite way.
    toSun = -sun->GetObject().Forward();
}

// As SkyLight in ShaderText.cpp.
Vector3 LightTracer::SkyLight(Vector3 direction) const {
    const float up = direction.y;
    // The colour at the horizon. Both branches below start from it at up = 0, so sky and ground
    // meet without a seam.
    const Vector3 side = horizon * 0.45f + zenith * 0.75f;
    const Vector3 sky =
        up > 0 ? Lerp(side, zenith * 1.1f + horizon * 0.35f, up) : Lerp(side, ground, -up * 1.4f);
    // Adds sunlight thrown back by the ground: nothing straight up, most straight down. The max
    // keeps a sun below the horizon from taking light away.
    return (sky + Scale(ground, sunColor) * (0.12f * (1 - up) * std::max(toSun.y, 0.0f))) * ambient;
}

bool LightTracer::SeesSun(Vector3 position) const {
    // Looks as far as kFar instead of reach. The position must not lie on a surface, which could
    // shadow itself; callers add kBias where it does.
    return !occluders.IsOccluded({position, toSun}, kFar);
}

Vector3 LightTracer::Radiance(const Ray& ray) const {
    constexpr float kSkyVisibility = 0.7f;  // assumed for the surface that is hit, instead of tracing on
    const std::optional<Bvh::Hit> hit = occluders.Nearest(ray, reach);
    if (!hit) return SkyLight(ray.direction);
    Vector3 normal = geometry.Normal(hit->triangle);
    // Lights a triangle on the side from which it is seen.
    if (Dot(normal, ray.direction) > 0) normal = -normal;
    Vector3 light = SkyLight(normal) * kSkyVisibility;
    // The cosine is tested first, which saves a shadow ray for surfaces turned away from the sun.
    if (const float cosine = Dot(normal, toSun);
        cosine > 0 && SeesSun(ray.At(hit->distance) + normal * kBias))
        light += sunColor * cosine;
    return Scale(geometry.albedos[hit->triangle], light);
}

LightProbe LightTracer::BakeProbe(Vector3 position) const {
    LightProbe probe = {{}, position, SeesSun(position) ? 1.0f : 0.0f};
    for (int i = 0; i < kProbeRays; ++i) {
        // Dividing here makes the sums below an average over all rays.
        const Vector3 direction = SphereDirection(i, kProbeRays),
                      light = Radiance({position, direction}) / kProbeRays;
        // Projection onto bands 0 and 1, convolved with the cosine lobe, leaves the factors 1 and 2.
        const auto add = [&](Vector4& sh, float value) {
            const Vector3 linear = direction * (2 * value);
            // With a light of 1 from everywhere, w adds up to 1 and the directions nearly cancel
            // out.
            sh = {sh.x + linear.x, sh.y + linear.y, sh.z + linear.z, sh.w + value};
        };
        add(probe.irradiance[0], light.x);
        add(probe.irradiance[1], light.y);
        add(probe.irradiance[2], light.z);
    }
    return probe;
}

Color LightTracer::BakeTexel(Vector3 position, Vector3 normal, float texelSize, int pattern) const {
    constexpr int kPatterns = kBlock * kBlock;
    const Vector3 origin = position + normal * kBias;
    // Starts just above zero, so that a black sky does not lead to a division by zero.
    Vector3 received, unoccluded = Vector3::One() * 1e-6f;
    for (int i = 0; i < kTexelRays; ++i) {
        // Pattern 4 takes the directions 4, 13, 22 and so on up to 67 of the 72.
        const Vector3 direction =
            HemisphereDirection(normal, i * kPatterns + pattern, kTexelRays * kPatterns);
        received += Radiance({origin, direction});
        unoccluded += SkyLight(direction);
    }
    // Rotated-grid supersampling for the edges of shadows.
    constexpr Vector3 kSubsamples[] = {
        {0.125f, 0, 0.375f}, {0.375f, 0, -0.125f}, {-0.125f, 0, -0.375f}, {-0.375f, 0, 0.125f}};
    float sunVisibility = 0;
    for (const Vector3 offset : kSubsamples)
        sunVisibility += SeesSun(origin + ProjectOnPlane(offset * texelSize, normal)) ? 0.25f : 0;
    // Stores the light relative to an open sky, halved: a texel with nothing around it gets 0.5,
    // the neutral colour, and up to twice the open sky fits below 1.
    return {received.x / unoccluded.x / 2, received.y / unoccluded.y / 2, received.z / unoccluded.z / 2,
            sunVisibility};
}

Image LightTracer::BakeLightmap(const LightingGeometry& receiver, Rect area, int resolution) const {
    constexpr Color kNeutral = {0.5f, 0.5f, 0.5f, 1};
    // Holds the receiver alone, so the rays from above pass through whatever stands on it.
    const Bvh surface(receiver.vertices);
    const Vector2 texelSize = area.Size() / static_cast<float>(resolution);
    std::vector<Color> texels(static_cast<std::size_t>(resolution) * resolution, kNeutral);
    for (int y = 0; y < resolution; ++y) {
        for (int x = 0; x < resolution; ++x) {
            // Starts at a height of 1000 over the middle of the texel and goes 2000 down, which
            // finds surfaces between 1000 and -1000. Rows of the image run along the world's z
            // axis. Texels that hit nothing stay neutral.
            const Ray down = {{area.x + (x + 0.5f) * texelSize.x, kFar, area.y + (y + 0.5f) * texelSize.y},
                              -Vector3::Up()};
            if (const std::optional<Bvh::Hit> hit = surface.Nearest(down, 2 * kFar)) {
                // Numbers the place in the block from 0 to 8: x = 4, y = 5 gives 2 * 3 + 1 = 7.
                // Any 3 x 3 window holds all nine numbers, so the filter gathers the full set of
                // directions wherever it stands.
                texels[y * resolution + x] = BakeTexel(down.At(hit->distance), receiver.Normal(hit->triangle),
                                                       texelSize.x, y % kBlock * kBlock + x % kBlock);
            }
        }
    }
    return Filtered(texels, resolution, kNeutral);
}

}  // namespace engine
