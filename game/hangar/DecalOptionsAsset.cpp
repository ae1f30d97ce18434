/*
 * Registers the decal options as an asset type without fields.
 */
#include "game/hangar/DecalOptionsAsset.h"

ENGINE_MEMBERS(DecalOptionsAsset, engine::Asset) {}
