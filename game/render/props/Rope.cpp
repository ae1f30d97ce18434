/*
 * Registers the fields of both rope components under the names by which map data can set them.
 */
#include "game/render/props/Rope.h"

ENGINE_MEMBERS(RopeAnchor, engine::Component) {
    members.Field("numSegments", &RopeAnchor::numSegments);
    members.Field("length", &RopeAnchor::length);
}
ENGINE_MEMBERS(RopeLine, engine::Component) {
    members.Field("Dt", &RopeLine::Dt);
    members.Field("lineRenderer", &RopeLine::lineRenderer);
}
