/*
 * Init takes the player, sets his marks, hides the object and asks for the picture's address; the
 * reply shows the object again and starts the download. UpdateState turns the player's data into
 * flags for the visualizer, and for the local player it is also the handler of VIP changes. Before
 * Init there is no player, so UpdateState returns at once and Show can only hide.
 */
#include "game/services/avatars/Avatar.h"

#include "engine/scene/SceneObject.h"
#include "game/model/IProfile.h"
#include "game/services/avatars/AvatarsGetter.h"
#include "game/services/avatars/StateVisualizers.h"
#include "game/ui/widgets/graphics/ImageFromUrl.h"

using engine::operator|;

ENGINE_MEMBERS(Avatar, engine::Component) {
    members.Required("imgAvatar", &Avatar::imgAvatar);
    members.Field("playerStateVisualizer", &Avatar::playerStateVisualizer);
    members.Service(&Avatar::avatarsGetter);
}

void Avatar::Init(VQ::Models::PlayerPtr initPlayer, const IProfile* profile) {
    player = std::move(initPlayer);
    if (profile) isMine = player->Id == profile->ID();
    UpdateState();
    GetObject().SetActive(false);
    imgAvatar->Reset();

    const auto& social = player->Social;
    if (!social || social->Platform == SocialPlatform::Undefined || social->Uid.empty()) return;
    avatarsGetter->LoadAvatar(social->Platform, social->Uid,
                              [self = engine::Handle(this), shown = player](const std::string& url) {
                                  // The reply may come after this component is gone or Init has
                                  // been given another player; the comparison drops a picture that
                                  // belongs to the earlier one.
                                  if (!self || !self->imgAvatar || self->player != shown) return;
                                  self->GetObject().SetActive(true);
                                  self->imgAvatar->Download(url);
                              });
}

void Avatar::Show(bool show) {
    GetObject().SetActive(show && player && player->Social);
}

void Avatar::UpdateState(EventId, EventInfo*) {
    using enum PlayerVisualState;
    if (!player || !playerStateVisualizer) return;
    if (isMine) subscriptions.Add(EventId::VipStatusUpdated, {this, &Avatar::UpdateState});
    PlayerVisualState state = None;
    // Another player with a zero timestamp gets neither Online nor Offline. The local player
    // counts as online without a check, so with VIP his state is 1 | 4 | 16 = 21.
    if (isMine || player->LastActivityTimestamp != 0)
        state = state | (isMine || player->IsOnline() ? Online : Offline);
    playerStateVisualizer->SetState(player->IsVip ? state | Vip : state);
}
