/*
 * Rebuilds the maps of camouflages from the loaded assets and then the sorted list in GameData.
 * GameData::patternInfos has to be filled first, because an asset whose id isn't there is logged
 * and skipped.
 */
#include "game/vehicle/bodykits/PatternStorage.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "game/model/GameData.h"
#include "game/model/catalogue/BodykitData.h"

void PatternStorage::Fill(const std::vector<std::shared_ptr<PatternOptionsAsset>>& patterns,
                          std::shared_ptr<DecalOptionsAsset> decals) {
    patternEntities = {};
    patternTextureParams = {};
    decalEntity = std::move(decals);
    for (const auto& pattern : patterns) {
        // The try block is inside the loop, so a name without an id costs only that one
        // camouflage.
        try {
            const int id = pattern->ParsedId();
            if (GameData::patternInfos.Has(id)) {
                // Must come before the Pattern is made, as its constructor copies the Id.
                pattern->Id = id;
                patternEntities.Set(id, pattern);
                patternTextureParams.Set(id, std::make_shared<Pattern>(*pattern));
            } else {
                engine::LogError("GameData.patternInfos doesnt contain pattern with id <{0}>. Skip it!", id);
            }
        } catch (const engine::Error&) {
            engine::LogError("cant parse id of pattern from bundles: {0}", pattern->Name());
        }
    }

    auto& sorted = GameData::patternsSortedByPosition;
    sorted.clear();
    // Find can be dereferenced untested: only ids that patternInfos has got into patternEntities.
    for (const auto& [id, pattern] : patternEntities)
        sorted.push_back(*GameData::patternInfos.Find(id));
    // Stable, so that camouflages with equal positions keep their order from patternEntities.
    std::stable_sort(sorted.begin(), sorted.end(),
                     [](const auto& a, const auto& b) { return a->Position() < b->Position(); });
}
