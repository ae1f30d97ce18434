#pragma once

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/model/records/Player.h"

class AvatarsGetter;
class ImageFromUrl;
class IProfile;
class PlayerStateVisualizer;

/// A player's picture from his social network, and his online and VIP marks. Its own object shows only once there is a
/// picture; the template /resources/Social/Avatar puts a silhouette behind it.
class Avatar : public engine::Component {
    ENGINE_CLASS(Avatar)
public:
    /// The profile tells whether it is the local player; it may be null.
    void Init(VQ::Models::PlayerPtr initPlayer, const IProfile* profile);
    /// A player without a social account stays hidden.
    void Show(bool show);

private:
    void UpdateState(EventId = {}, EventInfo* = nullptr);

    engine::Handle<ImageFromUrl> imgAvatar;
    engine::Handle<PlayerStateVisualizer> playerStateVisualizer;
    VQ::Models::PlayerPtr player;
    bool isMine = false;
    AvatarsGetter* avatarsGetter = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
