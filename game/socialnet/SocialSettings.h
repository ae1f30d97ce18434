// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"
#include "game/ports/ISocialSettings.h"
#include "game/socialnet/SocialService.h"

/// Chooses the player's social network and says when that is settled: then the game server is chosen. No network is
/// connected yet, so it is settled as soon as the loading scene listens.
class SocialSettings : public engine::Component, public ISocialSettings {
    ENGINE_CLASS(SocialSettings)
public:
    static constexpr bool IsWebPlatform() { return false; }
    static bool IsLoggedIn() { return Platform != SocialPlatform::Undefined; }

    ISocialService& GetSocialService() const override { return service; }
    std::vector<ISocialService*> AvailableSocialServices() const override { return {}; }

protected:
    void OnCreate() override;

private:
    engine::Routine TellWhenReady();

    mutable SocialService service;
};
