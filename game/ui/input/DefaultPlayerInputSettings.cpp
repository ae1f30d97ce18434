#include "game/ui/input/DefaultPlayerInputSettings.h"

ENGINE_MEMBERS(DefaultPlayerInputSettings, engine::Asset) {}
