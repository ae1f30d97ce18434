/*
 * Runs the context menus that open on a leaderboard row, one for players and one for clans.
 * ShowContextMenu stores whom the row is about, switches the buttons that depend on it and then
 * places the menu. The click handlers take no subject of their own but work on the stored one, so
 * ShowContextMenu has to come first. Joining a clan passes through a question, a request and a
 * closing message.
 */
#include "game/progression/leaderboards/ScoresMenuBehaviour.h"

#include "engine/scene/SceneObject.h"
#include "game/app/Clock.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/server/ShowError.h"
#include "game/social/clans/ClansManager.h"
#include "game/social/friends/FriendsManager.h"
#include "game/social/friends/PlayerInfo.h"
#include "game/ui/localization/Localizer.h"

ENGINE_MEMBERS(ScoresMenuBehaviour, MenuBehaviour) {}

ENGINE_MEMBERS(ScoresMenuBehaviourPlayer, ScoresMenuBehaviour) {
    members.Required("addToFriends", &ScoresMenuBehaviourPlayer::addToFriends);
    members.Required("removeFromFriends", &ScoresMenuBehaviourPlayer::removeFromFriends);
    members.Operation("OnShowPlayerInfoClick", &ScoresMenuBehaviourPlayer::OnShowPlayerInfoClick);
    members.Operation("OnAddRemoveToFriendsClick", &ScoresMenuBehaviourPlayer::OnAddRemoveToFriendsClick);
}

void ScoresMenuBehaviourPlayer::ShowContextMenu(const engine::UIRect& target,
                                                VQ::Models::PlayerPtr playerClickedOn) {
    player = std::move(playerClickedOn);
    // The parameter has been moved from, so the id is read through the member from here on.
    addToFriends->SetActive(friendsManager->CanShowAddToFriendsButton(player->Id));
    removeFromFriends->SetActive(friendsManager->CanShowRemoveFromFriendsButton(player->Id));
    ShowAt(target);
}

void ScoresMenuBehaviourPlayer::OnShowPlayerInfoClick() {
    PlayerInfo::Instance->Show(player->Id, player->NickName);
}

void ScoresMenuBehaviourPlayer::OnAddToFriends() {
    FriendsManager::AddToFriends(*player);
}

void ScoresMenuBehaviourPlayer::OnRemoveFromFriends() {
    FriendsManager::RemoveFromFriends(player->Id);
}

ENGINE_MEMBERS(ScoresMenuBehaviourClan, ScoresMenuBehaviour) {
    members.Required("joinClan", &ScoresMenuBehaviourClan::joinClan);
    members.Operation("ShowClanInfo", &ScoresMenuBehaviourClan::ShowClanInfo);
    members.Operation("OnClanApplyToJoin", &ScoresMenuBehaviourClan::OnClanApplyToJoin);
    members.Service(&ScoresMenuBehaviourClan::clansManager);
    members.Service(&ScoresMenuBehaviourClan::http);
    members.Service(&ScoresMenuBehaviourClan::messageBox);
}

void ScoresMenuBehaviourClan::ShowContextMenu(const engine::UIRect& target, const VQ::Models::Clan& clan) {
    scoresClan = clan;
    // A player who already has a clan does not get the join button.
    joinClan->SetActive(!profile->Clan());
    ShowAt(target);
}

void ScoresMenuBehaviourClan::ShowClanInfo() {
    clansManager->OpenParticularClanWebPage(scoresClan);
}

void ScoresMenuBehaviourClan::OnClanApplyToJoin() {
    // The callbacks hold copies instead of `this`. They run after the server has answered, when
    // another row may have been clicked and scoresClan replaced, and the message must still name
    // the clan that was applied to.
    const auto confirm = [messageBox = messageBox, name = scoresClan.Name](Http::IResponse&) {
        const std::string duration = Clock::GetTimerString(GameData::chatModeratorAvailableBanTime, true);
        messageBox->Show(IMessageBox::Type::Info, Localizer::GetText("lblClanAppliedToJoin", name, duration));
    };
    const auto explain = [messageBox = messageBox, http = http](Http::IResponse& response) {
        Http::ShowError(response, *http, *messageBox);
    };
    // Nothing is sent before the player answers. The id is captured together with the name in the
    // question, so the request concerns the clan that he was asked about, even if scoresClan
    // changes while the box is open.
    messageBox->Show(IMessageBox::Type::Question, Localizer::GetText("lblClanApplyToJoin", scoresClan.Name),
                     [http = http, id = scoresClan.Id, confirm, explain](IMessageBox::Answer answer) {
                         // Any answer but Yes ends the matter without a request.
                         if (answer != IMessageBox::Answer::Yes) return;
                         auto request = http->CreateRequest("/player/addClanRequest");
                         request->Form().Add("clanId", std::to_string(id));
                         http->StartAsyncRequest(request, confirm, explain);
                     });
}
