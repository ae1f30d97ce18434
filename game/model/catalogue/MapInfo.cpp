/*
 * Reads a battle map's record, compares its level with the player's and writes it out as JSON.
 */
#include "game/model/catalogue/MapInfo.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "game/model/IProfile.h"
#include "game/util/CollectionExtensions.h"

using namespace engine;
using CollectionExtensions::Extract;

MapInfo::MapInfo(const Value& description, const IProfile& profile) : profile(profile) {
    // The && stops at the first field that fails. If "mapLevel" is missing, the id and isEnabled
    // are already set, while the tutorial flag and the fuel are not even tried.
    const bool isComplete =
        Extract(description, "mapId", id) && Extract(description, "isEnabled", isEnabled) &&
        Extract(description, "mapLevel", mapLevel) && Extract(description, "tutorMap", isTutorialMap) &&
        Extract(description, "fuelRequired", fuelRequired);
    if (!isComplete) LogError("Hangar maps parsing errors!!!");
}

bool MapInfo::IsAvailableByLevel() const {
    // Reaching the level is enough: a map of level 5 opens at level 5.
    return profile.Level() >= mapLevel;
}
std::string MapInfo::ToString() const {
    return WriteJson(Value::Table({{"id", static_cast<int>(id)},
                                   {"isEnabled", isEnabled},
                                   {"mapLevel", mapLevel},
                                   {"isTutorialMap", isTutorialMap},
                                   {"fuelRequired", fuelRequired}}));
}
