#pragma once

#include <string>

#include "engine/base/Value.h"
#include "game/ports/ISceneLauncher.h"

class IProfile;

/// A battle map of the catalogue.
class MapInfo {
public:
    /// A missing field is logged, and the fields after it stay 0. The profile must outlive the record.
    MapInfo(const engine::Value& description, const IProfile& profile);

    bool IsAvailableByLevel() const;  // the player has reached its level
    std::string ToString() const;     // for logs

    MapId id = MapId::LoadingScene;
    bool isEnabled = false;
    int mapLevel = 0;
    bool isTutorialMap = false;
    int fuelRequired = 0;

private:
    const IProfile& profile;
};
