// Where a scene's objects stand on its ground, worked out while packing. content/README.md describes it for authors.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Members.h"

namespace engine {

class PackSource;

struct GroundSample {
    float height = 0;
    Vector3 normal = Vector3::Up();
    bool isMarked = false;  // a path or a field: random scattering leaves it free
};
/// The ground at a world position x, z.
using GroundSampler = std::function<GroundSample(Vector2 position)>;

/// Reads the ground of a model recipe. The recipes library, which stands above this one, registers it.
extern GroundSampler (*readGround)(PackSource& source, std::string_view file);

/// In content: [x, z], [x, z, yaw] or [x, z, yaw, scale]. What is left out is random.
struct ScatterPoint {
    Vector2 position;
    std::optional<float> yaw, scale;
};
void ReadField(const Value& stored, ScatterPoint& field, FieldReader& reader);
Value WriteField(const ScatterPoint& field);

/// One entry of an object's "scatter". Coordinates are x, z in that object's space, angles degrees.
struct ScatterRule {
    ENGINE_RECORD(ScatterRule)
    std::vector<std::string> templates;  // one is drawn for each copy; none makes empty objects

    // --- Where: any of these
    std::vector<ScatterPoint> at;
    std::vector<Vector2> line;  // a copy every `step` metres, its x axis along the line
    float step = 4;
    int count = 0;              // at random within `circle` or `box`
    std::vector<float> circle;  // x, z, radius, and optionally an inner radius that stays free
    std::vector<float> box;     // min x, min z, max x, max z
    bool both = false;  // each copy also stands opposite, turned around the origin: fair to both teams

    // --- How
    int seed = 1;
    Vector2 scale = {1, 1};  // range
    bool tilt = false;       // leans with the slope
    float lift = 0;          // above the ground
    float radius = 0;        // what a copy occupies at scale 1; random copies avoid all earlier ones

    // --- Random copies stand only where the ground is like this
    float maxSlope = 35;
    Vector2 heights = {-1e9f, 1e9f};
    float clumps = 0;  // metres; above 0, only on patches of about this size, which cover half the area
    float margin = 0;  // kept from paths and fields, also without a radius
    bool onMarkings = false;  // only on paths and fields, instead of beside them
};

/// A copy's transform in the space of the object that scatters it.
struct ScatteredCopy {
    std::string templateName;
    Vector3 position;
    Quaternion rotation;
    float scale = 1;
};

/// Applies the rules of one scene, in order. The same rules always give the same copies.
class Scatterer {
public:
    /// Without a sampler the ground is the plane y = 0.
    explicit Scatterer(GroundSampler ground = {}) : ground(std::move(ground)) {}

    /// `space` is the scattering object's local-to-world matrix. Where there is no room, fewer than `count` are
    /// placed. An Error when the rule is malformed.
    std::vector<ScatteredCopy> Apply(const ScatterRule& rule, const Matrix4& space);
    /// A local position, raised by the height of the ground at that position.
    Vector3 Snap(Vector3 position, const Matrix4& space) const;

private:
    struct Footprint {
        Vector2 center;
        float radius;
    };
    GroundSample Sample(Vector2 position) const { return ground ? ground(position) : GroundSample(); }
    bool HasRoom(const ScatterRule& rule, Footprint footprint) const;

    GroundSampler ground;
    std::vector<Footprint> occupied;
};

}  // namespace engine
