#pragma once

#include "engine/content/Asset.h"

/// How decals are drawn.
class DecalOptionsAsset : public engine::Asset {
    ENGINE_CLASS(DecalOptionsAsset)
};
