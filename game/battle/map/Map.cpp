/*
 * Registers the scene's Map so that static calls can reach its border colliders. The first one
 * created becomes the instance; a later one logs an error and changes nothing.
 */
#include "game/battle/map/Map.h"

#include "engine/base/Log.h"
#include "engine/physics/Collider.h"
#include "engine/scene/SceneObject.h"

using engine::Collider;

ENGINE_MEMBERS(Map, engine::Component) {
    members.Field("cameraClippingDistance", &Map::cameraClippingDistance);
    members.Field("outOfMapWarningCol", &Map::outOfMapWarningCol);
    members.Field("outOfMapCol", &Map::outOfMapCol);
    members.Field("outOfMapRespawnCol", &Map::outOfMapRespawnCol);
}

void Map::OnCreate() {
    if (!Instance) {
        Instance = this;
        return;
    }
    engine::LogError("Awaking {0} '{1}', found another instance on scene: '{2}'!", Class().name,
                     GetObject().Path(), Instance->GetObject().Path());
}

Collider* Map::OutOfMapWarningCol() {
    // Null also when no map is registered, so callers can't tell that from a map without this
    // zone.
    return Instance ? Instance->outOfMapWarningCol.Get() : nullptr;
}
Collider* Map::OutOfMapCol() {
    return Instance ? Instance->outOfMapCol.Get() : nullptr;
}
Collider* Map::OutOfMapRespawnCol() {
    return Instance ? Instance->outOfMapRespawnCol.Get() : nullptr;
}
