// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include <string_view>

#include "engine/scene/SceneObject.h"
#include "game/model/records/SocialPlatform.h"

/// A player's picture from his social network.
class Avatar : public engine::Component {
    ENGINE_CLASS(Avatar)
public:
    void Init(SocialPlatform, std::string_view /*uid*/) { Show(false); }
    void Show(bool shown) { GetObject().SetActive(shown); }
};
