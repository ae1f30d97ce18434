// Precomputed indirect light and distant sun shadows: lightmaps for the ground, light probes for what moves over it.
// engine/lighting bakes both; the lowest quality level samples only the lightmap, per vertex.
#pragma once

#include <array>
#include <memory>
#include <span>
#include <vector>

#include "engine/graphics/TextureData.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// The ambient light at one point, laid out as the shader uniform "_LightProbe".
struct LightProbe {
    /// Linear spherical harmonics of red, green and blue: a surface receives dot(xyz, normal) + w.
    std::array<Vector4, 3> irradiance;
    Vector3 position;
    float sunVisibility = 1;  // 0 in the shadow of static geometry

    Vector3 Irradiance(Vector3 normal) const;
};

/// Probes at arbitrary positions, indexed by a uniform grid in x and z.
class LightProbeGroup {
public:
    LightProbeGroup() = default;
    /// `radius` is how far a probe's influence reaches, in metres.
    LightProbeGroup(std::vector<LightProbe> probes, float radius);

    bool IsEmpty() const { return probes.empty(); }
    /// Inverse distance weighting (modified Shepard's method). Far from all probes it is their mean.
    LightProbe Sample(Vector3 position) const;

private:
    int Column(float x) const;
    int Row(float z) const;

    std::vector<LightProbe> probes;  // sorted by cell
    std::vector<int> cellStarts;     // the first probe of each cell, row by row, then the end
    LightProbe mean;
    Vector3 origin;
    float radius = 1;
    int columns = 0, rows = 0;
};

class BakedLighting : public Asset {
    ENGINE_CLASS(BakedLighting)
public:
    /// The packed form.
    struct Data {
        Rect area;
        TextureData lightmap;
        std::vector<LightProbe> probes;
        float probeRadius = 1;

        void Write(ByteWriter& bytes) const;
        /// Throws when the bytes are damaged.
        static Data Read(ByteReader& bytes);
    };

    /// That of the enabled SceneLighting; null when there is none.
    static const BakedLighting* Current();
    /// The scale and offset from world x and z to a renderer's lightmap coordinates.
    Vector4 LightmapTransform(Vector4 rendererScaleOffset) const;

    /// Lightmaps are projected from above onto `area` (world x and z), so meshes need no second UV set. RGB is half of
    /// a factor for the sky's ambient light; alpha is the sun's visibility.
    Rect area = {0, 0, 1, 1};
    std::vector<std::shared_ptr<Texture>> lightmaps;
    LightProbeGroup probes;
};

/// Applies a scene's baked lighting while it is enabled. It belongs on the terrain, which receives the lightmap.
class SceneLighting : public Component {
    ENGINE_CLASS(SceneLighting)
public:
    std::shared_ptr<BakedLighting> baked;

protected:
    void OnEnable() override;
    void OnDisable() override;
};

/// Lights all renderers on and below its object with one sample of the light probes, so that the parts of a vehicle
/// match and can still be instanced.
class LightProbeAnchor : public Component {
    ENGINE_CLASS(LightProbeAnchor)
public:
    /// At its object; interpolated again only after that has moved.
    const LightProbe& Sample(const BakedLighting& lighting);

private:
    LightProbe sample;
    Handle<const BakedLighting> sampledLighting;
};

}  // namespace engine
