// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/content/Asset.h"

/// How decals are drawn.
class DecalOptionsAsset : public engine::Asset {
    ENGINE_CLASS(DecalOptionsAsset)
};
