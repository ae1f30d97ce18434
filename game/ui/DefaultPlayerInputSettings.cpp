/*
 * Registers DefaultPlayerInputSettings with the engine as an asset without listed fields.
 */
#include "game/ui/DefaultPlayerInputSettings.h"

ENGINE_MEMBERS(DefaultPlayerInputSettings, engine::Asset) {}
