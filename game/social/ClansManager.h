#pragma once

#include "game/server/IManager.h"
#include "game/social/IClansManager.h"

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
