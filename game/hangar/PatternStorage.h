// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include <memory>

#include "engine/base/OrderedMap.h"
#include "game/hangar/DecalOptionsAsset.h"
#include "game/hangar/PatternOptionsAsset.h"

/// What the content says about the camouflages and decals of the catalogue.
namespace PatternStorage {

inline engine::OrderedMap<int, std::shared_ptr<PatternOptionsAsset>> patternEntities;  // by their ids
inline std::shared_ptr<DecalOptionsAsset> decalEntity;

/// Takes over the camouflages that the catalogue has, and puts GameData::patternsSortedByPosition in order.
void Fill(const std::vector<std::shared_ptr<PatternOptionsAsset>>& patterns,
          std::shared_ptr<DecalOptionsAsset> decals);

}  // namespace PatternStorage
