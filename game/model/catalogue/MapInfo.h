#pragma once

#include <string>

#include "engine/base/Value.h"
#include "game/ports/ISceneLauncher.h"

class IProfile;

/// A battle map of the catalogue.
class MapInfo {
public:
    /// What is missing is reported, and all after it stays 0. The profile outlives it.
    MapInfo(const engine::Value& description, const IProfile& profile);

    bool IsAvailableByLevel() const;  // from its level on
    std::string ToString() const;     // for logs

    MapId id = MapId::LoadingScene;
    bool isEnabled = false;
    int mapLevel = 0;
    bool isTutorialMap = false;
    int fuelRequired = 0;

private:
    const IProfile& profile;
};
