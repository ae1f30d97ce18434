// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/ports/IClansManager.h"
#include "game/server/IManager.h"

class IProfile;

class ClansManager : public IClansManager {
public:
    ClansManager(Http::IManager& http, IProfile& profile) : http(http), profile(profile) {}

    std::optional<VQ::Models::Clan> ClanInfoFromDict(const engine::Value& description) const override;
    void OpenClansWebPage() override;

private:
    Http::IManager& http;
    IProfile& profile;
};
