// Questions to the physics of the world: what a ray, a flying ball or a standing one meets.
//
// They see every collider where the last physics step left it, and new ones at once. A ray or ball that
// starts inside a collider does not find that one. Triggers are found like all others, unless they are to be
// ignored.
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
    float distance = 0;  // from the start; of a ball, how far its middle came
    Handle<engine::Collider> collider;

    /// The collider's body, or null.
    RigidBody* Body() const;
    /// The collider's object.
    SceneObject& Object() const;
};

ENGINE_ENUM(Triggers, Find, Ignore)

/// The first collider on the way. The direction need not have length 1.
std::optional<RayHit> CastRay(Vector3 origin, Vector3 direction, float distance,
                              LayerMask layers = kQueryLayers, Triggers triggers = Triggers::Find);
/// The first collider between two points.
std::optional<RayHit> CastLine(Vector3 from, Vector3 to, LayerMask layers = kQueryLayers,
                               Triggers triggers = Triggers::Find);
/// All colliders on the way, each with its first point, the nearest first. `hits` is overwritten.
void CastRayAll(Vector3 origin, Vector3 direction, float distance, std::vector<RayHit>& hits,
                    LayerMask layers = kQueryLayers, Triggers triggers = Triggers::Find);
/// The first collider that a flying ball touches.
std::optional<RayHit> CastSphere(Vector3 origin, float radius, Vector3 direction, float distance,
                               LayerMask layers = kQueryLayers, Triggers triggers = Triggers::Find);
/// Whether anything is in a ball, and what. `found` is overwritten.
bool OverlapsSphere(Vector3 center, float radius, LayerMask layers = kQueryLayers,
                  Triggers triggers = Triggers::Find);
void FindSphereOverlaps(Vector3 center, float radius, std::vector<Handle<Collider>>& found,
            LayerMask layers = kQueryLayers, Triggers triggers = Triggers::Find);

}  // namespace engine
