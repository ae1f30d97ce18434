#pragma once

#include <memory>

#include "engine/base/OrderedMap.h"
#include "game/vehicle/bodykits/DecalOptionsAsset.h"
#include "game/vehicle/bodykits/Pattern.h"

/// What the content says about the camouflages and decals of the catalogue. Filled once, at start-up.
namespace PatternStorage {

inline engine::OrderedMap<int, std::shared_ptr<PatternOptionsAsset>> patternEntities;  // by their ids
inline engine::OrderedMap<int, std::shared_ptr<Pattern>> patternTextureParams;  // one for each of those
inline std::shared_ptr<DecalOptionsAsset> decalEntity;

/// Takes over the camouflages that the catalogue has, and puts GameData::patternsSortedByPosition in order.
void Fill(const std::vector<std::shared_ptr<PatternOptionsAsset>>& patterns,
          std::shared_ptr<DecalOptionsAsset> decals);

}  // namespace PatternStorage
