// Physics queries: ray casts, sphere casts and overlap tests.
//
// They see every collider where the last physics step left it, and new ones immediately. A ray or sphere that
// starts inside a collider does not hit it. Triggers are hit too, unless they are ignored.
#pragma once

#include <optional>
#include <vector>

#include "engine/base/Object.h"
#include "engine/scene/Layers.h"

namespace engine {

class Collider;
class RigidBody;
class SceneObject;

struct RayHit {
    Vector3 point, normal;
    float distance = 0;  // from the origin; for a sphere, how far its centre travelled
    Handle<engine::Collider> collider;

    /// The collider's body, or null.
    RigidBody* Body() const;
    /// The collider's object.
    SceneObject& Object() const;
};

ENGINE_ENUM(Triggers, Find, Ignore)

/// The nearest hit. The direction need not be normalized. The ray passes through the colliders of `ignored`.
std::optional<RayHit> CastRay(Vector3 origin, Vector3 direction, float distance,
                              LayerMask layers = kQueryLayers, Triggers triggers = Triggers::Find,
                              const RigidBody* ignored = nullptr);
/// The first collider between two points.
std::optional<RayHit> CastLine(Vector3 from, Vector3 to, LayerMask layers = kQueryLayers,
                               Triggers triggers = Triggers::Find);
/// The first hit on every collider along the ray, nearest first. `hits` is overwritten.
void CastRayAll(Vector3 origin, Vector3 direction, float distance, std::vector<RayHit>& hits,
                LayerMask layers = kQueryLayers, Triggers triggers = Triggers::Find);
/// The nearest hit of a swept sphere.
std::optional<RayHit> CastSphere(Vector3 origin, float radius, Vector3 direction, float distance,
                                 LayerMask layers = kQueryLayers, Triggers triggers = Triggers::Find);
/// Whether any collider overlaps a sphere, and which do. `found` is overwritten.
bool OverlapsSphere(Vector3 center, float radius, LayerMask layers = kQueryLayers,
                    Triggers triggers = Triggers::Find);
void FindSphereOverlaps(Vector3 center, float radius, std::vector<Handle<Collider>>& found,
                        LayerMask layers = kQueryLayers, Triggers triggers = Triggers::Find);

}  // namespace engine
