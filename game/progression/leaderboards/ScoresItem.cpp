/*
 * Draws the rows of the pages: players, clans, league headers and the entry for creating a clan. A
 * factory makes a row from a template under its page, then the row's Init stores its record and,
 * for players and clans, calls InitRow. That calls back into Caption and IsHighlightedItem, which
 * read the record, so the record has to be set first. The player's own row gets a frame and colors
 * and follows changes of his name and VIP status. Clicks go to the menu passed to Init, or from a
 * header to the window.
 */
#include "game/progression/leaderboards/ScoresItem.h"

#include "engine/base/Culture.h"
#include "engine/graphics/Sprite.h"
#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "engine/interface/UIRect.h"
#include "engine/services/Container.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/ISocialSettings.h"
#include "game/progression/leaderboards/ScoresController.h"
#include "game/progression/leaderboards/ScoresMenuBehaviour.h"
#include "game/progression/leaderboards/ScoresPage.h"
#include "game/services/avatars/Avatar.h"
#include "game/services/avatars/StateVisualizers.h"
#include "game/social/clans/ClansManager.h"

using engine::operator|;

namespace {

void ShowSprite(engine::UIImage& image, std::shared_ptr<engine::Sprite> sprite) {
    // Without a sprite the whole image is switched off. The check has to come before the move
    // below, which empties the pointer.
    image.GetObject().SetActive(sprite != nullptr);
    image.SetSprite(std::move(sprite));
}

}  // namespace

ENGINE_MEMBERS(ScoresItem, engine::Component) {
    members.Field("colorName", &ScoresItem::colorName);
    members.Field("frame", &ScoresItem::frame);
    members.Field("deltaParent", &ScoresItem::deltaParent);
    members.Field("lblDelta", &ScoresItem::lblDelta);
    members.Field("nameLabel", &ScoresItem::nameLabel);
    members.Field("scoreLabel", &ScoresItem::scoreLabel);
    members.Service(&ScoresItem::profile);
}

// The template must carry some kind of ScoresItem, as the result of the lookup is dereferenced at
// once.
ScoresItem& ScoresItem::Factory::Create(ScoresPage& parent,
                                        const engine::Template& scoresItemTemplate) const {
    return *container.Create(scoresItemTemplate, &parent.GetObject()).Get<ScoresItem>();
}

// Call it once the record is stored. The delta stays hidden until ShowDelta is called.
void ScoresItem::InitRow(int initialPlace, int initialScore) {
    if (deltaParent) deltaParent->SetActive(false);
    SetPlace(initialPlace);
    SetScore(initialScore);
    frame->SetActive(IsHighlightedItem());
    // Other rows keep the colors of their template.
    if (!IsHighlightedItem()) return;
    nameLabel->SetColor(colorName);
    scoreLabel->SetColor(colorName);
}

void ScoresItem::SetPlace(int value) {
    place = value;
    UpdateNameLabel();
}

// Place and name share one label, so a change of either rebuilds the text: place 3 and a clan
// named Foxes give "3. Foxes". Rows without that label skip it.
void ScoresItem::UpdateNameLabel() {
    if (nameLabel) nameLabel->SetText(GameData::GetCultureSpecificFormatOfNumber(place) + "." + Caption());
}

// From the first call on Score() has a value, even if that is 0.
void ScoresItem::SetScore(int value) {
    score = value;
    scoreLabel->SetText(GameData::GetCultureSpecificFormatOfNumber(value));
}

// The plus sign is fixed, so the number is meant to be a climb: 4 is shown as "+4". Rows lacking
// the delta's parts show nothing.
void ScoresItem::ShowDelta(int places) const {
    if (deltaParent) deltaParent->SetActive(true);
    if (lblDelta) lblDelta->SetText(engine::Format("+{0}", places));
}

// --- Players

ENGINE_MEMBERS(ScoresItemPlayer, ScoresItem) {
    members.Required("sprFlag", &ScoresItemPlayer::sprFlag);
    members.Required("avatar", &ScoresItemPlayer::avatar);
    members.Required("flagsAtlas", &ScoresItemPlayer::flagsAtlas);
    members.Field("playerStateVisualizer", &ScoresItemPlayer::playerStateVisualizer);
    members.Operation("OnClick", &ScoresItemPlayer::OnClick);
}

// The record is stored before InitRow, which reads its name and ID.
void ScoresItemPlayer::Init(VQ::Models::PlayerPtr rowPlayer, int place, std::string_view countryCode,
                            ScoresMenuBehaviourPlayer* menu) {
    player = std::move(rowPlayer);
    scoresMenuBehaviourPlayer = menu;
    InitRow(place, player->Score);
    ShowSprite(*sprFlag, countryCode.empty() ? nullptr : flagsAtlas->Find(VQ::Models::WireKey(countryCode)));
    // Copies the record onto itself, which changes nothing, but draws the state and the avatar for
    // the first time.
    UpdateData(*player);
    // Both events tell of the local player's profile, so other rows have no use for them.
    if (!IsHighlightedItem()) return;
    subscriptions.Add(EventId::VipStatusUpdated, {this, &ScoresItemPlayer::ShowPlayerState});
    subscriptions.Add(EventId::NickNameChanged, {this, &ScoresItemPlayer::ChangePlayersNickName});
}

bool ScoresItemPlayer::IsHighlightedItem() const {
    return player->Id == profile->ID();
}

std::string ScoresItemPlayer::Caption() const {
    // The no-break space keeps the place and the name on one line.
    return "\u00a0" + player->NickName;
}

// Name and score are not taken over, so the labels need no update.
void ScoresItemPlayer::UpdateData(const VQ::Models::Player& newer) {
    player->LastActivityTimestamp = newer.LastActivityTimestamp;
    player->Social = newer.Social;
    player->IsVip = newer.IsVip;
    ShowPlayerState();
    // The own avatar waits for a social login; those of other players are set up in any case.
    if (!IsHighlightedItem() || ISocialSettings::IsLoggedIn()) avatar->Init(player, profile);
}

void ScoresItemPlayer::ShowPlayerState(EventId, EventInfo*) {
    using enum PlayerVisualState;
    if (!playerStateVisualizer) return;
    // The own VIP status comes from the profile, not from the record, so the event can redraw it
    // without new data from the server.
    if (IsHighlightedItem())
        playerStateVisualizer->SetState(profile->IsPlayerVIP() ? Self | Vip : Self);
    else
        playerStateVisualizer->SetState(player->IsVip ? Vip : None);
}

// The record has to change too, as Caption reads the name from it.
void ScoresItemPlayer::ChangePlayersNickName(EventId, EventInfo*) {
    player->NickName = profile->PlayerName();
    UpdateNameLabel();
}

// A row set up without a menu ignores clicks.
void ScoresItemPlayer::OnClick() {
    if (scoresMenuBehaviourPlayer)
        scoresMenuBehaviourPlayer->ShowContextMenu(engine::UIRect::Of(*this), player);
}

// --- Clans

ENGINE_MEMBERS(ScoresItemClan, ScoresItem) {
    members.Required("sprClanImage", &ScoresItemClan::sprClanImage);
    members.Required("spriteAtlas", &ScoresItemClan::spriteAtlas);
    members.Field("clanStateVisualizer", &ScoresItemClan::clanStateVisualizer);
    members.Operation("OnClick", &ScoresItemClan::OnClick);
}

// The clan is copied into the row, so later changes to the caller's record don't reach it.
void ScoresItemClan::Init(const VQ::Models::Clan& rowClan, int place, ScoresMenuBehaviourClan* menu) {
    clan = rowClan;
    scoresMenuBehaviourClan = menu;
    InitRow(place, clan.Score);
    ShowSprite(*sprClanImage, spriteAtlas->Find(clan.EmblemName()));
    UpdateData();
}

// Only the visualizer is refreshed. Frame and text colors were set by InitRow and stay as they are
// when the player changes clans.
void ScoresItemClan::UpdateData() {
    if (clanStateVisualizer)
        clanStateVisualizer->SetState(IsHighlightedItem() ? ClanVisualState::Self : ClanVisualState::None);
}

// False for all clans while the player has none.
bool ScoresItemClan::IsHighlightedItem() const {
    return profile->Clan() && profile->Clan()->Id == clan.Id;
}

void ScoresItemClan::OnClick() {
    if (scoresMenuBehaviourClan) scoresMenuBehaviourClan->ShowContextMenu(engine::UIRect::Of(*this), clan);
}

ENGINE_MEMBERS(ScoresItemCreateClan, ScoresItem) {
    members.Operation("OnScoresItemCreateClanClickHandler",
                      &ScoresItemCreateClan::OnScoresItemCreateClanClickHandler);
    members.Service(&ScoresItemCreateClan::clansManager);
}

void ScoresItemCreateClan::OnScoresItemCreateClanClickHandler() {
    clansManager->OpenClansWebPage();
}

// --- League headers

ENGINE_MEMBERS(ScoresItemLeagueHeader, ScoresItem) {
    members.Required("lblLeagueHeader", &ScoresItemLeagueHeader::lblLeagueHeader);
    members.Field("imagesToPaint", &ScoresItemLeagueHeader::imagesToPaint);
    members.Operation("OnClick", &ScoresItemLeagueHeader::OnClick);
    members.Service(&ScoresItemLeagueHeader::leaguesSettings);
}

// The league is set before UpdateLabel, which reads it. A header has no place or score, so InitRow
// is not called.
void ScoresItemLeagueHeader::Init(League headerLeague, ScoresController& leaderboard) {
    league = headerLeague;
    window = leaderboard;
    UpdateLabel();
    subscriptions.Add(EventId::OnLanguageChange, {this, &ScoresItemLeagueHeader::UpdateLabel});
    const std::optional<engine::Color> color = leaguesSettings->ColorOf(league);
    for (const auto& graphic : imagesToPaint) {
        // Without a color for the league, or with leagues off, the images keep the look of the
        // template.
        if (color && Leagues::Enabled) graphic->SetColor(*color);
    }
}

void ScoresItemLeagueHeader::UpdateLabel(EventId, EventInfo*) {
    // For no league the label keeps its text. The invariant culture makes the capitals independent
    // of the device's language.
    if (league != League::None)
        lblLeagueHeader->SetText(engine::Culture::Invariant().Upper(Leagues::NameOf(league)));
}

void ScoresItemLeagueHeader::OnClick() {
    // Passes the header's own league, which may differ from the player's; the window then leaves
    // out his place.
    window->ShowWeeklyAwardsInfoPage(league);
}
