/*
 * Loads another player's record from the server and fills the window with it, along with the
 * buttons to befriend him, drop him or see his clan. Show empties the window and sends the
 * request, and Fill runs when the answer to the latest request arrives. The player field joins the
 * two: it is null from Show until Fill, and the friend buttons are off for that time. Friend and
 * Unfriend go through the FriendsManager and work out the buttons again on success.
 */
#include "game/social/friends/PlayerInfo.h"

#include "engine/graphics/Sprite.h"
#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"
#include "engine/interface/UIImage.h"
#include "engine/scene/SceneObject.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/VehicleInfo.h"
#include "game/progression/leaderboards/ScoresController.h"
#include "game/services/avatars/Avatar.h"
#include "game/social/clans/ClansManager.h"
#include "game/social/friends/FriendsManager.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/IMessageBox.h"
#include "game/util/Conversion.h"
#include "game/util/JsonPrefs.h"

using engine::Value;
using VQ::Models::Player;

namespace {

// Joins the names of the vehicles in the order of the given ids, with commas between them. Ids are
// compared as text, and one that matches no vehicle in the catalogue adds nothing: if only the
// first and third of three ids are known, two names come out.
std::string VehicleNames(const Value& ids) {
    std::string names;
    for (const Value& id : ids.Items()) {
        for (const auto& vehicle : GameData::vehiclesSortedByPosition) {
            if (std::to_string(vehicle->Id()) == ToText(id))
                names += (names.empty() ? "" : ",") + vehicle->vehicleName;
        }
    }
    return names;
}

}  // namespace

ENGINE_MEMBERS(PlayerInfo, engine::Component) {
    members.Required("nicknameValueLabel", &PlayerInfo::nicknameValueLabel);
    members.Required("levelValueLabel", &PlayerInfo::levelValueLabel);
    members.Required("statusValueLabel", &PlayerInfo::statusValueLabel);
    members.Required("countryValueLabel", &PlayerInfo::countryValueLabel);
    members.Required("regionValueLabel", &PlayerInfo::regionValueLabel);
    members.Required("tanksValueLabel", &PlayerInfo::tanksValueLabel);
    members.Required("battlesCountValueLabel", &PlayerInfo::battlesCountValueLabel);
    members.Required("maxKillsInARowValueLabel", &PlayerInfo::maxKillsInARowValueLabel);
    members.Required("shootsValueLabel", &PlayerInfo::shootsValueLabel);
    members.Required("hitsValueLabel", &PlayerInfo::hitsValueLabel);
    members.Required("accuracyValueLabel", &PlayerInfo::accuracyValueLabel);
    members.Required("fragsValueLabel", &PlayerInfo::fragsValueLabel);
    members.Required("mileageValueLabel", &PlayerInfo::mileageValueLabel);
    members.Required("deathsValueLabel", &PlayerInfo::deathsValueLabel);
    members.Required("clanName", &PlayerInfo::clanName);
    members.Required("clanImage", &PlayerInfo::clanImage);
    members.Required("avatar", &PlayerInfo::avatar);
    members.Required("btnFriend", &PlayerInfo::btnFriend);
    members.Required("btnUnfriend", &PlayerInfo::btnUnfriend);
    members.Required("clanInfoBtn", &PlayerInfo::clanInfoBtn);
    members.Required("spriteAtlas", &PlayerInfo::spriteAtlas);
    members.Operation("Friend", &PlayerInfo::Friend);
    members.Operation("Unfriend", &PlayerInfo::Unfriend);
    members.Operation("ShowClanInfo", &PlayerInfo::ShowClanInfo);
    members.Service(&PlayerInfo::clansManager);
    members.Service(&PlayerInfo::friendsManager);
    members.Service(&PlayerInfo::profile);
    members.Service(&PlayerInfo::http);
    members.Service(&PlayerInfo::messageBox);
}

void PlayerInfo::Show(int playerId, const std::string& playerName) {
    // Cleared before UpdateFriendButtons, which turns both buttons off when there is no player.
    player = nullptr;
    // Hidden until Fill finds a clan, because ShowClanInfo reads the player's clan without
    // checking for one.
    clanInfoBtn->SetActive(false);
    UpdateFriendButtons();
    for (const LabelRef& label :
         {nicknameValueLabel, levelValueLabel, statusValueLabel, countryValueLabel, regionValueLabel,
          tanksValueLabel, battlesCountValueLabel, maxKillsInARowValueLabel, shootsValueLabel, hitsValueLabel,
          accuracyValueLabel, fragsValueLabel, mileageValueLabel, deathsValueLabel})
        label->SetText("");

    auto request = http->CreateRequest("/player/info");
    request->Form().Add("playerId", std::to_string(playerId));
    // The lambda keeps the number this request was given. If player A is request 1 and B is
    // request 2, A's late answer carries 1 while the window is at 2, so it is dropped, errors
    // included. The handle covers a window destroyed in the meantime.
    const auto finish = [self = engine::Handle(this), number = ++requestNumber, playerId,
                         playerName](Http::IResponse& response) {
        if (!self || number != self->requestNumber) return;
        // An answer without errors but also without a player table counts as a failure and shows
        // the message below.
        if (!response.HaveErrors() && response.Data()["player"].IsTable())
            return self->Fill(response.Data()["player"], playerId, playerName);
        self->messageBox->Show(IMessageBox::Type::Info, Localizer::GetText("PlayerInfoLoadingError"));
    };
    http->StartAsyncRequest(request, finish, finish);
}

void PlayerInfo::Fill(const Value& record, int playerId, const std::string& playerName) {
    const JsonPrefs prefs(record);
    const std::string noDataCaption = Localizer::GetText("NoData");
    player = Player::Create(prefs);
    // The id and name that Show was given replace whatever the record held. The friend buttons
    // below depend on this id.
    player->Id = playerId;
    player->NickName = playerName;
    if (ScoresController::Instance) ScoresController::Instance->UpdatePlayer(*player);

    // Here -1 stands for a record without experience, which leaves the level blank instead of
    // showing a level worked out from nothing. Otherwise level 12 shows as a bare "12" in one
    // title and inside a localized text in the others.
    const int experience = prefs.ValueInt("experience", -1);
    const std::string level = std::to_string(Player::LevelFor(experience));
    levelValueLabel->SetText(experience == -1                  ? ""
                             : GameData::IsGame(Game::Rotmire) ? level
                                                               : Localizer::GetText("lblLevel", level));
    nicknameValueLabel->SetText(player->NickName);
    statusValueLabel->SetText(Localizer::GetText(player->IsOnline() ? "OnlineStatus" : "OfflineStatus"));
    countryValueLabel->SetText(prefs.ValueString("country", noDataCaption));
    regionValueLabel->SetText(prefs.ValueString("region", noDataCaption));
    tanksValueLabel->SetText(record["tanks"].Items().empty() ? noDataCaption : VehicleNames(record["tanks"]));
    avatar->Init(player, profile);
    // This has to follow the assignment of player and his id, which it reads.
    UpdateFriendButtons();

    // The button is shown only for a player with a clan, which is what ShowClanInfo needs.
    clanInfoBtn->SetActive(player->Clan.has_value());
    if (player->Clan) {
        clanName->SetText("[" + player->Clan->Name + "]");
        clanImage->SetSprite(spriteAtlas->Find(player->Clan->EmblemName()));
    }

    // The titles with guided missiles count those instead of shells.
    const std::string weapon =
        GameData::IsGame(Game::Trandel) || GameData::IsGame(Game::Skellan) || GameData::IsGame(Game::Rotmire)
            ? "Saclos"
            : "";
    // Each label is paired with its key under battleStats. In the titles above, the shots are read
    // from "battleStats/totalShootsSaclos", elsewhere from "battleStats/totalShoots". The keys are
    // used exactly as spelled here, "overralAccuracy" too.
    const std::pair<LabelRef, std::string> statistics[] = {{battlesCountValueLabel, "battlesCount"},
                                                           {maxKillsInARowValueLabel, "maxKillsInARow"},
                                                           {shootsValueLabel, "totalShoots" + weapon},
                                                           {hitsValueLabel, "totalHits" + weapon},
                                                           {accuracyValueLabel, "overralAccuracy" + weapon},
                                                           {fragsValueLabel, "totalFrags"},
                                                           {mileageValueLabel, "totalMileage"},
                                                           {deathsValueLabel, "totalDeaths"}};
    // A record with no statistics at all shows the no-data text, while a single missing value
    // shows 0.
    for (const auto& [label, key] : statistics)
        label->SetText(record["battleStats"].IsTable() ? prefs.ValueString("battleStats/" + key, "0")
                                                       : noDataCaption);
}

void PlayerInfo::UpdateFriendButtons() {
    // At most one of the two is on, as the first needs no relation with the player and the second
    // needs one. Both are off for the user himself and for friends from his social network.
    btnFriend->SetInteractable(player && friendsManager->CanShowAddToFriendsButton(player->Id));
    btnUnfriend->SetInteractable(player && friendsManager->CanShowRemoveFromFriendsButton(player->Id));
}

void PlayerInfo::Friend() {
    // Turned off at once so that a second click can't send the request again. The callback looks
    // at whichever player the window holds by then, so it also fits if another one has been opened
    // meanwhile.
    btnFriend->SetInteractable(false);
    FriendsManager::AddToFriends(*player, engine::Delegate<void()>(this, &PlayerInfo::UpdateFriendButtons));
}

void PlayerInfo::Unfriend() {
    // This serves pending and declined requests as well as accepted friends, since all three count
    // as a relation.
    btnUnfriend->SetInteractable(false);
    FriendsManager::RemoveFromFriends(player->Id,
                                      engine::Delegate<void()>(this, &PlayerInfo::UpdateFriendButtons));
}

void PlayerInfo::ShowClanInfo() {
    clansManager->OpenParticularClanWebPage(*player->Clan);
}
