// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/content/Asset.h"

/// How the touch controls behave before the player changes them.
class DefaultPlayerInputSettings : public engine::Asset {
    ENGINE_CLASS(DefaultPlayerInputSettings)
};
