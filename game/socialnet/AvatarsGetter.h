// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include <functional>
#include <string>

#include "game/model/records/SocialPlatform.h"

/// Loads the pictures of players.
class AvatarsGetter {
public:
    /// Calls back with the picture's URL, if there is one.
    void LoadAvatar(SocialPlatform, const std::string& /*uid*/, std::function<void(const std::string& url)>) {
    }
};
