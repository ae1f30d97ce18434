/*
 * Answers path and nearest-point queries on the map that was enabled last. Maps and obstacles
 * enter themselves into two global lists while they are enabled. Both queries go through
 * CurrentPlanner, which builds that map's planner when it is first needed and hands it the
 * obstacles' present shapes, so a moved obstacle counts from the next query on.
 */
#include "engine/navigation/NavigationMap.h"

#include <algorithm>
#include <array>

#include "engine/navigation/Planner.h"
#include "engine/scene/SceneObject.h"

ENGINE_MEMBERS(engine::NavigationMap, engine::Component) {
    members.Field("mesh", &engine::NavigationMap::mesh);
}
ENGINE_MEMBERS(engine::NavigationObstacle, engine::Component) {
    members.Field("center", &engine::NavigationObstacle::center);
    members.Field("size", &engine::NavigationObstacle::size);
}
ENGINE_MEMBERS(engine::NavigationSurface, engine::Component) {
    members.Field("area", &engine::NavigationSurface::area);
}

namespace engine {
namespace {

// The position is the area's index and thereby its bit: "Water" is 2, selected by 1 << 2 = 4.
// Reordering the names would change the meaning of existing masks.
constexpr std::array<std::string_view, 3> kAreas = {"Walkable", "Not Walkable", "Water"};

std::vector<NavigationMap*> maps;  // enabled, the newest last
std::vector<NavigationObstacle*> obstacles;

/// The top-down projection of the box; a tilted one covers a little more.
ObstacleShape ShapeOf(const NavigationObstacle& obstacle, float radius) {
    const SceneObject& object = obstacle.GetObject();
    const Vector3 center = object.PointToWorld(obstacle.Center());
    const Vector3 extents = Scale(obstacle.Size(), object.WorldScale()) / 2;
    const Vector3 x = object.Right() * extents.x, y = object.Up() * extents.y,
                  z = object.Forward() * extents.z;
    Vector2 forward = {z.x, z.z};
    // A box whose forward axis is vertical has no direction on the ground, so any will do;
    // normalizing zero would not.
    forward = forward == Vector2() ? Vector2{0, 1} : Normalized(forward);
    const Vector2 right = {forward.y, -forward.x};
    // Adds up how far the three half axes reach in this direction, then the agent's radius.
    // Without rotation, extents of (2, 1, 3) and a radius of 1 give 4 forwards and 3 sideways.
    const auto extentAlong = [&](Vector2 to) {
        const auto projected = [&](Vector3 v) { return std::abs(v.x * to.x + v.z * to.y); };
        return to * (projected(x) + projected(y) + projected(z) + radius);
    };
    const Vector2 at = {center.x, center.z}, front = extentAlong(forward), side = extentAlong(right);
    const float height = std::abs(x.y) + std::abs(y.y) + std::abs(z.y) + 1;
    // The corners go around the rectangle; swapping two would make its edges cross.
    return {{at + front - side, at + front + side, at - front + side, at - front - side},
            center.y - height,
            center.y + height};
}

}  // namespace

int NavigationAreaByName(std::string_view name) {
    const auto found = std::find(kAreas.begin(), kAreas.end(), name);
    return found == kAreas.end() ? -1 : static_cast<int>(found - kAreas.begin());
}

NavigationMap::NavigationMap() = default;
NavigationMap::~NavigationMap() = default;

void NavigationMap::SetMesh(std::shared_ptr<NavigationMesh> value) {
    // The planner was built from the old mesh's data, so it goes before that mesh may be released.
    // The next query builds a new one.
    planner.reset();
    mesh = std::move(value);
}
void NavigationMap::OnEnable() {
    maps.push_back(this);
}
void NavigationMap::OnDisable() {
    std::erase(maps, this);
}
void NavigationObstacle::OnEnable() {
    obstacles.push_back(this);
}
void NavigationObstacle::OnDisable() {
    std::erase(obstacles, this);
}

Planner* NavigationMap::CurrentPlanner() {
    // Older maps don't step in if the newest has no mesh.
    if (maps.empty() || !maps.back()->mesh) return nullptr;
    NavigationMap& map = *maps.back();
    const NavigationMeshData& data = map.mesh->Data();
    if (!map.planner) map.planner = std::make_unique<Planner>(data);

    // Static to reuse its memory, as it is filled again for each query.
    static std::vector<ObstacleShape> shapes;
    shapes.clear();
    for (const NavigationObstacle* obstacle : obstacles)
        shapes.push_back(ShapeOf(*obstacle, data.agentRadius));
    map.planner->SetObstacles(shapes);
    return map.planner.get();
}

void PlanPath(Vector3 from, Vector3 to, std::uint32_t areas, NavigationPath& path) {
    // Cleared before the checks, so that an early return leaves an empty, invalid path instead of
    // the previous one.
    path.corners.clear();
    path.status = PathStatus::Invalid;
    // An infinite or NaN coordinate in either point makes the sum non-finite.
    if (!std::isfinite(Length(from) + Length(to))) return;
    if (Planner* planner = NavigationMap::CurrentPlanner()) planner->Plan(from, to, areas, path);
}

std::optional<Vector3> FindNavigablePoint(Vector3 near, float within, std::uint32_t areas) {
    Planner* const planner = std::isfinite(Length(near)) ? NavigationMap::CurrentPlanner() : nullptr;
    return planner ? planner->FindNearest(near, within, areas) : std::nullopt;
}

}  // namespace engine
