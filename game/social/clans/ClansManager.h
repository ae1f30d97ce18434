#pragma once

#include "game/ports/IClansManager.h"
#include "game/server/IManager.h"

class IProfile;

/// Clans are founded, found and run on the game server's web pages; this opens them in the browser.
class ClansManager : public IClansManager {
public:
    ENGINE_NESTED_ENUM(ClanPage, Info = 0, Search = 1, Statistics = 2, Contribution = 4)

    ClansManager(Http::IManager& http, IProfile& profile) : http(http), profile(profile) {}

    std::optional<VQ::Models::Clan> ClanInfoFromDict(const engine::Value& clanInfoDict) const override;
    void OpenClansWebPage() override;
    void OpenParticularClanWebPage(const VQ::Models::Clan& clan);

private:
    Http::IManager& http;
    IProfile& profile;
};
