// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/ports/ISocialService.h"

/// Stands for a network while the player is logged in nowhere.
class SocialService : public ISocialService {
public:
    AuthParams GetAuthParams() const override { return {}; }
    void Logout() override {}
};
