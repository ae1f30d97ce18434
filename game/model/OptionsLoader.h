#pragma once

#include "engine/base/Value.h"

class ILeagues;
class IMatchmakerSettings;
class IPlatoonSettings;
class IProfile;
class IServerDataSource;
class IThirdPartyAdsManager;
class JsonPrefs;
namespace Entities {
class IEntityFactory;
}

/// Reads the sections of the server's options into GameData's rules and tables, and hands the features theirs. A missing
/// key keeps its default or takes the given fallback.
struct OptionsLoader {
    /// See GameData::LoadServerOptions.
    bool Load(const JsonPrefs& options) const;

    IProfile& profile;
    IServerDataSource& serverDataSource;
    Entities::IEntityFactory& entityFactory;
    IThirdPartyAdsManager& adsManager;
    ILeagues& leagues;
    IPlatoonSettings& platoonSettings;
    IMatchmakerSettings& matchmakerSettings;

private:
    void LoadRoulette(const JsonPrefs& wheel) const;
    void LoadMaps(const engine::Value& maps) const;
    void LoadMatchmaker(const JsonPrefs& settings) const;
    void LoadSpecialCountries(const engine::Value& countries) const;
    void LoadAds(const JsonPrefs& services) const;
};
