#pragma once

#include <vector>

#include "engine/content/Asset.h"

/// Says which decals have one sticker template for all vehicles. The others have one for each vehicle and part.
class DecalOptionsAsset : public engine::Asset {
    ENGINE_CLASS(DecalOptionsAsset)
public:
    bool IsUniqueDecal(int id) const;

    std::vector<int> uniqueDecalIds;
};
