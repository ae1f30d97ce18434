/*
 * Shows one player's values in the widgets of a row and offers a friend request after the battle.
 * StatTableRows reuses a row for different players, so the setters overwrite what the previous
 * player left behind. The friend button is decided in OnEnable(), which needs ProfileId and the
 * table's state to be set before the row is activated. A click leads, on mobile after a question,
 * to AddToFriends().
 */
#include "game/hud/score/StatTableRow.h"

#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"
#include "engine/interface/UIImage.h"
#include "game/hud/score/StatTable.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/records/Player.h"
#include "game/ports/IFriendsManager.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/IMessageBox.h"

ENGINE_MEMBERS(StatTableRow, engine::Component) {
    members.Required("lblRank", &StatTableRow::lblRank);
    members.Required("lblPlayerName", &StatTableRow::lblPlayerName);
    members.Required("lblClanName", &StatTableRow::lblClanName);
    members.Required("lblScore", &StatTableRow::lblScore);
    members.Required("lblKills", &StatTableRow::lblKills);
    members.Required("lblDeaths", &StatTableRow::lblDeaths);
    members.Required("vipIcon", &StatTableRow::vipIcon);
    members.Required("killerIcon", &StatTableRow::killerIcon);
    members.Required("imgFlag", &StatTableRow::imgFlag);
    members.Field("btnAddToFriends", &StatTableRow::btnAddToFriends);
    members.Field("useInterlace", &StatTableRow::useInterlace);
    members.Field("interlaceColor", &StatTableRow::interlaceColor);
    members.Field("normalColor", &StatTableRow::normalColor);
    members.Field("vipColor", &StatTableRow::vipColor);
    members.Field("objectsToColor", &StatTableRow::objectsToColor);
    members.Service(&StatTableRow::profile);
    members.Service(&StatTableRow::friendsManager);
    members.Service(&StatTableRow::messageBox);
}

void StatTableRow::OnCreate() {
    // Has to be read before SetupInterlacedBackgrounds() first recolours the image, as the
    // original colour is kept nowhere else.
    backgroundColor = GetObject().Get<engine::UIImage>()->GetColor();
    if (btnAddToFriends) btnAddToFriends->onClick.Add(this, &StatTableRow::OnAddToFriendsClick);
}

// FillRows() switches the rows off and on again, so this decision is made anew with each filling
// and follows the change to BattleEnd.
void StatTableRow::OnEnable() {
    if (!btnAddToFriends) return;
    const bool isInTutorial = profile->IsNameEnterTutorial() || profile->IsBattleTutorial();
    btnAddToFriends->GetObject().SetActive(StatTable::State() == StatTable::TableState::BattleEnd &&
                                           !isInTutorial &&
                                           friendsManager->CanShowAddToFriendsButton(ProfileId));
}

// The label is the only place where the name is kept; the friend request reads it back from there.
const std::string& StatTableRow::PlayerName() const {
    return lblPlayerName->GetText();
}

void StatTableRow::SetPlayerName(std::string_view name) {
    lblPlayerName->SetText(name);
}

void StatTableRow::SetClanName(std::string_view name) {
    lblClanName->SetText(name);
}

void StatTableRow::SetScore(int score) {
    lblScore->SetText(std::to_string(score));
}

void StatTableRow::SetKills(int kills) {
    lblKills->SetText(std::to_string(kills));
}

void StatTableRow::SetDeaths(int deaths) {
    lblDeaths->SetText(std::to_string(deaths));
}

void StatTableRow::SetRank(int rank) {
    lblRank->SetText(std::to_string(rank));
}

void StatTableRow::SetPremium(bool isVip) {
    // Sets the colour in both cases, because the row may have shown a VIP before.
    for (const auto& graphic : objectsToColor)
        graphic->SetColor(isVip ? vipColor : normalColor);
    vipIcon->SetActive(isVip);
}

void StatTableRow::SetFlag(bool showFlag, std::shared_ptr<engine::Sprite> flagSprite) {
    imgFlag->GetObject().SetActive(showFlag);
    if (showFlag && flagSprite) imgFlag->SetSprite(std::move(flagSprite));
}

void StatTableRow::SetIsOffender(bool isOffender) {
    killerIcon->SetActive(isOffender);
}

void StatTableRow::SetupInterlacedBackgrounds(int position) {
    // Positions 0, 2 and 4 get interlaceColor, 1 and 3 the template's own colour. That one is set
    // again too, since a reused row may move from an even position to an odd one.
    if (useInterlace)
        GetObject().Get<engine::UIImage>()->SetColor(position % 2 == 0 ? interlaceColor : backgroundColor);
}

void StatTableRow::OnAddToFriendsClick() {
    if (!GameData::IsMobilePlatform()) return AddToFriends();
    // The rows are lower than a finger is wide, so it may have been the neighbour's button.
    messageBox->Show(IMessageBox::Type::Question, Localizer::GetText("lblAskFriendRequest", PlayerName()),
                     [self = engine::Handle(this)](IMessageBox::Answer answer) {
                         // The row may have been destroyed while the question was open.
                         if (self && answer == IMessageBox::Answer::Yes) self->AddToFriends();
                     });
}

void StatTableRow::AddToFriends() {
    // Hidden before the request goes out, so that a second click can't send another.
    btnAddToFriends->GetObject().SetActive(false);
    // Confirmed like a player, so that bots can't be told apart.
    if (IsBot) return friendsManager->ConfirmRequest(PlayerName());
    // Only the id and the name are filled in; the other fields keep their defaults.
    VQ::Models::Player player;
    player.Id = ProfileId;
    player.NickName = PlayerName();
    friendsManager->RequestFriendship(player);
}
