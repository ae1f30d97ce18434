#pragma once

#include <string>
#include <vector>

#include "engine/base/Delegate.h"
#include "engine/base/Object.h"
#include "game/model/records/SocialPlatform.h"
#include "game/ports/ISocialService.h"

/// Which social network the player uses.
class ISocialSettings {
public:
    /// The network the player is logged in to.
    inline static SocialPlatform Platform = SocialPlatform::Undefined;
    /// Fuel for inviting a friend became available, or was spent.
    inline static engine::Event<> OnLastInviteChanged;
    /// The hangar is being loaded again after a log-in or log-out; its start clears this.
    inline static bool IsHangarReloadRequired = false;
    /// After every log-in and log-out, with any network.
    inline static engine::Event<> LoginSucceed, LogoutSucceed;
    static constexpr bool IsWebPlatform() { return false; }
    static bool IsLoggedIn() { return Platform != SocialPlatform::Undefined; }

    virtual ~ISocialSettings() = default;
    /// A null object while the player is not logged in.
    virtual ISocialService& GetSocialService() const = 0;
    virtual std::vector<ISocialService*> AvailableSocialServices() const = 0;
    /// Posts the text with a screenshot of this frame; nothing happens while the player is not logged in.
    virtual void ShareScreenshot(std::string text) = 0;
};
