#pragma once

#include "engine/content/Asset.h"

/// How the touch controls behave before the player changes them.
class DefaultPlayerInputSettings : public engine::Asset {
    ENGINE_CLASS(DefaultPlayerInputSettings)
};
