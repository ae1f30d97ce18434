#pragma once

#include "game/socialnet/ISocialService.h"

/// Stands for a network while the player is logged in nowhere.
class SocialService : public ISocialService {
public:
    AuthParams GetAuthParams() const override { return {}; }
    void Logout() override {}
};
