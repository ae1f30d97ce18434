// Ray-traced global illumination with one bounce: the sky, and sunlight reflected by static geometry.
#pragma once

#include <vector>

#include "engine/graphics/BakedLighting.h"
#include "engine/recipes/Bvh.h"

namespace engine {

struct Environment;
class Light;
class MeshRenderer;

/// Triangles in world space, each with one linear albedo.
struct LightingGeometry {
    std::vector<Vector3> vertices;  // three per triangle
    std::vector<Vector3> albedos;

    /// Its mesh, in its vertex colours times its materials' base colours.
    void Add(const MeshRenderer& renderer);
    Vector3 Normal(std::size_t triangle) const;
};

class LightTracer {
public:
    /// `sun` may be null. Occluders farther than `reach` metres only cast sun shadows.
    LightTracer(LightingGeometry geometry, const Environment& environment, const Light* sun, float reach);

    LightProbe BakeProbe(Vector3 position) const;
    /// The top of `receiver` within `area`, in the format of BakedLighting::lightmaps. Texels at the border, and those
    /// that miss the receiver, leave the light as it is.
    Image BakeLightmap(const LightingGeometry& receiver, Rect area, int resolution) const;

private:
    /// The ambient light that the shaders assume without baked lighting.
    Vector3 SkyLight(Vector3 direction) const;
    /// The light that comes from where the ray points.
    Vector3 Radiance(const Ray& ray) const;
    bool SeesSun(Vector3 position) const;
    Color BakeTexel(Vector3 position, Vector3 normal, float texelSize, int pattern) const;

    LightingGeometry geometry;
    Bvh occluders;
    Vector3 zenith, horizon, ground, sunColor;  // linear
    Vector3 toSun = Vector3::Up();
    float ambient, reach;
};

}  // namespace engine
