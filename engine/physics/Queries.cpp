/*
 * Answers ray, sphere sweep and overlap queries and holds the accessors of the global physics
 * settings. A query asks the broad phase of Simulation::ForQueries() for candidates by layer and
 * trigger choice, then tests the exact shape of a candidate at its stored pose. The nearest-hit
 * casts share one SurfacePoint between candidates: its distance starts as the range, shrinks with
 * each hit and goes back to the broad phase as the new limit.
 */
#include "engine/physics/Queries.h"

#include "engine/physics/Physics.h"
#include "engine/physics/Simulation.h"

namespace engine {
namespace {

RayHit HitOn(const ColliderState& collider, const SurfacePoint& on) {
    return {on.point, on.normal, on.distance, &collider.owner};
}

}  // namespace

RigidBody* RayHit::Body() const {
    return collider->Body();
}
SceneObject& RayHit::Object() const {
    return collider->GetObject();
}

std::optional<RayHit> CastRay(Vector3 origin, Vector3 direction, float distance, LayerMask layers,
                              Triggers triggers, const RigidBody* ignored) {
    direction = Normalized(direction);
    if (direction == Vector3() || !IsFinite(origin) || !IsFinite(direction)) return std::nullopt;
    // The distance is both the range and the best hit so far. With a range of 10 and a first hit
    // at 6, the next collider has to be met before 6 to replace it.
    SurfacePoint on{{}, {}, distance};
    const ColliderState* met = nullptr;
    Simulation::ForQueries().broadPhase.ForEachAlongRay(
        origin, direction, 0, distance, layers, triggers, [&](const ColliderState& collider, float& limit) {
            // The ignored body is tested before the shape, because a successful shape cast would
            // already have shortened `on`.
            if ((ignored && collider.body && &collider.body->owner == ignored) ||
                !collider.shape.CastRay(collider.pose, origin, direction, on))
                return;
            met = &collider;
            limit = on.distance;
        });
    return met ? std::optional(HitOn(*met, on)) : std::nullopt;
}

std::optional<RayHit> Simulation::CastRayFor(const Collider& own, Vector3 origin, Vector3 direction,
                                             float distance) const {
    // The collider's row of the collision matrix serves as the mask, so the ray meets what that
    // layer collides with. A collider without a body passes null and ignores nothing.
    return CastRay(origin, direction, distance, layers[own.GetObject().Layer() & 31], Triggers::Ignore,
                   own.Body());
}

std::optional<RayHit> CastLine(Vector3 from, Vector3 to, LayerMask layers, Triggers triggers) {
    return CastRay(from, to - from, Distance(from, to), layers, triggers);
}

void CastRayAll(Vector3 origin, Vector3 direction, float distance, std::vector<RayHit>& hits,
                LayerMask layers, Triggers triggers) {
    hits.clear();
    direction = Normalized(direction);
    if (direction == Vector3() || !IsFinite(origin) || !IsFinite(direction)) return;
    Simulation::ForQueries().broadPhase.ForEachAlongRay(
        origin, direction, 0, distance, layers, triggers, [&](const ColliderState& collider, float&) {
            // Starts afresh for each collider and leaves the limit alone, so that a near hit does
            // not hide those behind it.
            SurfacePoint on{{}, {}, distance};
            if (collider.shape.CastRay(collider.pose, origin, direction, on))
                hits.push_back(HitOn(collider, on));
        });
    std::stable_sort(hits.begin(), hits.end(),
                     [](const RayHit& a, const RayHit& b) { return a.distance < b.distance; });
}

std::optional<RayHit> CastSphere(Vector3 origin, float radius, Vector3 direction, float distance,
                                 LayerMask layers, Triggers triggers) {
    direction = Normalized(direction);
    // Written as a negation so that a radius that is NaN is refused too.
    if (direction == Vector3() || !IsFinite(origin) || !IsFinite(direction) || !(radius >= 0))
        return std::nullopt;
    SurfacePoint on{{}, {}, distance};
    const ColliderState* met = nullptr;
    Simulation::ForQueries().broadPhase.ForEachAlongRay(
        origin, direction, radius, distance, layers, triggers,
        [&](const ColliderState& collider, float& limit) {
            if (!collider.shape.CastSphere(collider.pose, origin, radius, direction, on)) return;
            met = &collider;
            limit = on.distance;
        });
    return met ? std::optional(HitOn(*met, on)) : std::nullopt;
}

bool OverlapsSphere(Vector3 center, float radius, LayerMask layers, Triggers triggers) {
    bool found = false;
    SurfacePoint nearest;
    Simulation::ForQueries().broadPhase.ForEachIn(
        Aabb{center, center}.Expanded(radius), layers, triggers, [&](ColliderState& collider) {
            // The radius is an exclusive limit: a surface exactly that far away does not overlap.
            // A centre inside a solid shape has a negative distance and so counts.
            found = found || collider.shape.FindNearest(collider.pose, center, radius, nearest);
        });
    return found;
}

void FindSphereOverlaps(Vector3 center, float radius, std::vector<Handle<Collider>>& found, LayerMask layers,
                        Triggers triggers) {
    found.clear();
    SurfacePoint nearest;
    Simulation::ForQueries().broadPhase.ForEachIn(
        Aabb{center, center}.Expanded(radius), layers, triggers, [&](ColliderState& collider) {
            if (collider.shape.FindNearest(collider.pose, center, radius, nearest))
                found.emplace_back(collider.owner);
        });
}

Vector3 Gravity() {
    return Simulation::Current().gravity;
}
void SetGravity(Vector3 gravity) {
    if (IsFinite(gravity)) Simulation::Current().gravity = gravity;
}
void SetSolverIterations(int count) {
    Simulation::Current().solverInfo.m_numIterations = std::clamp(count, 1, 255);
}
bool DoLayersCollide(int a, int b) {
    // Bit b of row a. Layer numbers wrap at 32, so 33 means layer 1.
    return Simulation::Current().layers[a & 31] >> (b & 31) & 1;
}
void SetLayersCollide(int a, int b, bool on) {
    auto& layers = Simulation::Current().layers;
    // Writes both rows to keep the matrix symmetric: switching off 2 and 5 clears bit 5 of row 2
    // and bit 2 of row 5.
    for (const auto& [layer, other] : {std::pair(a & 31, b & 31), std::pair(b & 31, a & 31)})
        layers[layer] = on ? layers[layer] | 1u << other : layers[layer] & ~(1u << other);
}

}  // namespace engine
