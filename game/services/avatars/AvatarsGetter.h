#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/base/Object.h"
#include "game/model/records/SocialPlatform.h"

namespace engine {
class Texture;
}

/// Asks the game server for the picture of a social account. Nothing is cached or retried.
class AvatarsGetter : public engine::Object {
public:
    using UrlCallback = std::function<void(const std::string& url)>;
    using TextureCallback = std::function<void(std::shared_ptr<engine::Texture> picture)>;

    /// `onAvatarUrlReceived` is called only if the lookup succeeds. With `onAvatarLoaded` as well, the picture is then
    /// downloaded; it gets null if that fails. Both may run after a scene change.
    void LoadAvatar(SocialPlatform platform, const std::string& uid, UrlCallback onAvatarUrlReceived,
                    TextureCallback onAvatarLoaded = {}) const;
};
