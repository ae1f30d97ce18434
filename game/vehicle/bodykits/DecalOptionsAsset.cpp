/*
 * Registers the list of unique decal ids and answers membership by a linear search, so an empty
 * list makes no decal unique.
 */
#include "game/vehicle/bodykits/DecalOptionsAsset.h"

#include <algorithm>

ENGINE_MEMBERS(DecalOptionsAsset, engine::Asset) {
    members.Field("uniqueDecalIds", &DecalOptionsAsset::uniqueDecalIds);
}

bool DecalOptionsAsset::IsUniqueDecal(int id) const {
    return std::ranges::find(uniqueDecalIds, id) != uniqueDecalIds.end();
}
