/*
 * Turns a scatter rule into the transforms of its copies: listed points first, then lines, then
 * random spots in a circle or box. They all pass through the same lambdas, which put a copy on the
 * ground and record the space it takes. Only random spots are tested against that record. It is in
 * world space and outlives a call of Apply, so earlier rules limit later ones, also those of other
 * objects, and the order of calls matters.
 */
#include "engine/content/Scatter.h"

#include <algorithm>

#include "engine/base/Random.h"

namespace engine {
namespace {

constexpr int kAttemptsPerCopy = 40;  // of rejection sampling
constexpr int kMaxCopies = 10000;

/// A copy before it is put on the ground.
struct Spot {
    Vector2 position;
    float yaw, scale;

    Spot Opposite() const { return {-position, yaw + 180, scale}; }
};

Vector2 ToWorld(Vector2 local, const Matrix4& space) {
    const Vector3 world = space.Point({local.x, 0, local.y});
    return {world.x, world.z};
}

void Validate(const ScatterRule& rule) {
    if (rule.line.size() == 1 || rule.step < 0.1f) throw Error("a \"line\" needs two points and a \"step\"");
    const bool hasArea = rule.box.size() == 4 || rule.circle.size() == 3 || rule.circle.size() == 4;
    // An area without a count is refused just like a count without an area.
    if (hasArea != (rule.count > 0))
        throw Error("\"count\" needs a \"circle\" [x, z, radius] or a \"box\" [x, z, x, z]");
    if (rule.count > kMaxCopies) throw Error("\"count\" is too large");
}

/// Uniformly distributed over the rule's area.
Vector2 RandomPosition(const ScatterRule& rule, Random& random) {
    if (rule.box.size() == 4)
        return {random.Float(rule.box[0], rule.box[2]), random.Float(rule.box[1], rule.box[3])};
    const float outer = rule.circle[2], inner = rule.circle.size() > 3 ? rule.circle[3] : 0;
    // The root makes up for the larger area of outer rings. With radii 0 and 10, a draw of 25 out
    // of 100 gives distance 5: a quarter of the spots fall within half the radius, which is a
    // quarter of the area.
    const float distance = std::sqrt(random.Float(inner * inner, outer * outer));
    const float angle = random.Float(0, 2 * kPi);
    return Vector2{rule.circle[0], rule.circle[1]} + Vector2{std::cos(angle), std::sin(angle)} * distance;
}

}  // namespace

// The constant initializer takes effect before dynamic initialization, so it can't overwrite a
// reader that is registered by a static constructor.
GroundSampler (*readGround)(PackSource&, std::string_view) = nullptr;

void ReadField(const Value& stored, ScatterPoint& field, FieldReader& reader) {
    std::vector<float> numbers;
    ReadField(stored, numbers, reader);
    if (numbers.size() < 2 || numbers.size() > 4)
        ThrowWrongField(stored, "[x, z], [x, z, yaw] or [x, z, yaw, scale]");
    field = {{numbers[0], numbers[1]}, {}, {}};
    if (numbers.size() > 2) field.yaw = numbers[2];
    if (numbers.size() > 3) field.scale = numbers[3];
}

Value WriteField(const ScatterPoint& field) {
    Value numbers = WriteField(field.position);
    if (field.yaw) numbers.Add(*field.yaw);
    // The scale can only be the fourth number, so it needs a yaw before it. ReadField doesn't set
    // one without the other.
    if (field.yaw && field.scale) numbers.Add(*field.scale);
    return numbers;
}

std::vector<ScatteredCopy> Scatterer::Apply(const ScatterRule& rule, const Matrix4& space) {
    Validate(rule);
    Random random(static_cast<std::uint64_t>(rule.seed));
    const Matrix4 toLocal = Inverse(space);
    std::vector<ScatteredCopy> copies;

    const auto randomScale = [&] { return random.Float(rule.scale.x, rule.scale.y); };
    const auto footprint = [&](Spot spot) {
        return Footprint{ToWorld(spot.position, space), rule.radius * spot.scale};
    };
    const auto addCopy = [&](Spot spot, const std::string& name) {
        const Footprint taken = footprint(spot);
        const GroundSample sample = Sample(taken.center);
        // The sampled normal is in world space, while the copy's rotation is relative to the
        // scattering object.
        const Vector3 up = rule.tilt ? Normalized(toLocal.Direction(sample.normal)) : Vector3::Up();
        copies.push_back({name, toLocal.Point({taken.center.x, sample.height + rule.lift, taken.center.y}),
                          Quaternion::FromTo(Vector3::Up(), up) * Quaternion::Euler(0, spot.yaw, 0),
                          spot.scale});
        // Copies without a radius take no space, so later ones may stand on them.
        if (taken.radius > 0) occupied.push_back(taken);
    };
    const auto add = [&](Spot spot) {
        const int choices = static_cast<int>(rule.templates.size());
        // Drawn once, so that both copies of a pair use the same template. Each still gets the
        // ground height and normal of its own position.
        const std::string name = choices ? rule.templates[random.Int(0, choices)] : "";
        addCopy(spot, name);
        if (rule.both) addCopy(spot.Opposite(), name);
    };

    // value_or evaluates its argument even when it isn't needed. Each point therefore uses up the
    // same random numbers, and fixing the yaw of one leaves the others as they were.
    for (const ScatterPoint& at : rule.at)
        add({at.position, at.yaw.value_or(random.Float(0, 360)), at.scale.value_or(randomScale())});

    for (std::size_t i = 1; i < rule.line.size(); ++i) {
        const Vector2 segment = rule.line[i] - rule.line[i - 1];
        // Copies stand in the middle of equal parts of the segment, so none falls on a corner.
        // With step 4, a segment of 11 metres gets 3 copies, about 1.8, 5.5 and 9.2 metres along.
        // Short segments still get one.
        const int count = std::clamp(RoundToInt(Length(segment) / rule.step), 1, kMaxCopies);
        // A segment towards positive z gets yaw -90.
        const float yaw = -std::atan2(segment.y, segment.x) * kDegrees;
        for (int k = 0; k < count; ++k)
            add({rule.line[i - 1] + segment * ((k + 0.5f) / count), yaw, randomScale()});
    }

    // With count 5 there are 200 attempts; when they run out, fewer copies are returned. A pair
    // counts as one placed, so "both" gives up to twice the count.
    for (int placed = 0, attempts = rule.count * kAttemptsPerCopy; placed < rule.count && attempts > 0;
         --attempts) {
        const Spot spot = {RandomPosition(rule, random), random.Float(0, 360), randomScale()};
        if (!HasRoom(rule, footprint(spot)) || (rule.both && !HasRoom(rule, footprint(spot.Opposite()))))
            continue;
        add(spot);
        ++placed;
    }
    return copies;
}

bool Scatterer::HasRoom(const ScatterRule& rule, Footprint footprint) const {
    const GroundSample sample = Sample(footprint.center);
    if (sample.height < rule.heights.x || sample.height > rule.heights.y) return false;
    if (Angle(sample.normal, Vector3::Up()) > rule.maxSlope) return false;
    if (rule.clumps > 0) {
        const Vector2 p = footprint.center / rule.clumps;
        // The seed shifts the noise, so rules with different seeds get different patches. It
        // depends on the world position alone, so patches continue across objects.
        if (PerlinNoise(p.x + rule.seed * 7.3f, p.y) < 0.5f) return false;
    }
    // The centre and four points at this distance must all be marked, or all unmarked, as the rule
    // wants. Radius 2 and margin 5 probe 5 metres out.
    const float radius = footprint.radius, reach = std::max(radius, rule.margin);
    for (const Vector2 offset : {Vector2(), {reach, 0}, {-reach, 0}, {0, reach}, {0, -reach}}) {
        if (Sample(footprint.center + offset).isMarked != rule.onMarkings) return false;
    }
    if (radius == 0) return true;
    return std::ranges::none_of(occupied, [&](const Footprint& other) {
        // Touching is allowed: radii 1 and 2 fit with their centres 3 apart.
        return Distance(other.center, footprint.center) < other.radius + radius;
    });
}

// The local y becomes a height above the ground in world units: y = 2 over ground at height 5 ends
// at world height 7, which is then converted back.
Vector3 Scatterer::Snap(Vector3 position, const Matrix4& space) const {
    const Vector3 world = space.Point(position);
    return Inverse(space).Point({world.x, Sample({world.x, world.z}).height + position.y, world.z});
}

}  // namespace engine

ENGINE_MEMBERS(engine::ScatterRule) {
    members.Field("templates", &ScatterRule::templates);
    members.Field("at", &ScatterRule::at);
    members.Field("line", &ScatterRule::line);
    members.Field("step", &ScatterRule::step);
    members.Field("count", &ScatterRule::count);
    members.Field("circle", &ScatterRule::circle);
    members.Field("box", &ScatterRule::box);
    members.Field("both", &ScatterRule::both);
    members.Field("seed", &ScatterRule::seed);
    members.Field("scale", &ScatterRule::scale);
    members.Field("tilt", &ScatterRule::tilt);
    members.Field("lift", &ScatterRule::lift);
    members.Field("radius", &ScatterRule::radius);
    members.Field("maxSlope", &ScatterRule::maxSlope);
    members.Field("heights", &ScatterRule::heights);
    members.Field("clumps", &ScatterRule::clumps);
    members.Field("margin", &ScatterRule::margin);
    members.Field("onMarkings", &ScatterRule::onMarkings);
}
