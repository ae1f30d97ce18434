/*
 * Keeps the titles, images and counters of the chat tabs up to date. The clan and friends tabs
 * route their indicator events to the shared OnIndicatorTextUpdated. The country tab listens to
 * IndicatorsUpdated until its room model exists, fills itself in and unsubscribes, and a language
 * change makes it listen again.
 */
#include "game/social/chat/pages/Tabs.h"

#include "engine/graphics/Sprite.h"
#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "engine/scene/SceneObject.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/social/chat/ChatController.h"
#include "game/social/chat/ChatManager.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/widgets/state/Indicator.h"
#include "game/util/MiscTools.h"

namespace {

/// An image without a sprite would be a white rectangle.
void ShowSprite(engine::UIImage& image, std::shared_ptr<engine::Sprite> sprite) {
    // The sprite is tested before the move, which leaves the parameter null.
    image.SetEnabled(sprite != nullptr);
    image.SetSprite(std::move(sprite));
}

}  // namespace

ENGINE_MEMBERS(Tab, engine::Component) {
    members.Field("requestsIndicator", &Tab::requestsIndicator);
    members.Field("tabNames", &Tab::tabNames);
    members.Service(&Tab::chatManager);
}

void Tab::OnIndicatorTextUpdated(const std::string& text) {
    // A count of "0" becomes an empty value, while "3" is passed on unchanged.
    if (requestsIndicator) requestsIndicator->SetValue(text == "0" ? "" : text);
}

void Tab::SetTitle(std::string_view title) {
    MiscTools::SetTextToAllLabelsInCollection(tabNames, title);
}

ENGINE_MEMBERS(CountryTab, Tab) {
    members.Required("flag", &CountryTab::flag);
    members.Field("flagsAtlas", &CountryTab::flagsAtlas);
}

void CountryTab::OnCreate() {
    chatManager->IndicatorsUpdated.Add(this, &CountryTab::UpdateCountryTab);
    subscriptions.Add(EventId::OnLanguageChange, {this, &CountryTab::OnLanguageChange});
    Tab::OnCreate();
}

void CountryTab::OnLanguageChange(EventId, EventInfo*) {
    // Removing first leaves one subscription, whether or not the tab was still waiting for its
    // room. The new title appears with the next IndicatorsUpdated, not at once.
    chatManager->IndicatorsUpdated.Remove(this, &CountryTab::UpdateCountryTab);
    chatManager->IndicatorsUpdated.Add(this, &CountryTab::UpdateCountryTab);
}

void CountryTab::UpdateCountryTab() {
    // The tab has to sit below a ChatController in the tree.
    const auto room =
        GetObject().GetInParents<ChatController>()->GetChatRoomModel(VQ::Models::ChatRoom::Country);
    // The subscription stays in place here, so the next event tries again.
    if (!room) return;
    ShowSprite(*flag, flagsAtlas ? flagsAtlas->Find(VQ::Models::WireKey(room->Code)) : nullptr);
    SetTitle(Localizer::GetText("lblStatsCountry", room->Name));
    chatManager->IndicatorsUpdated.Remove(this, &CountryTab::UpdateCountryTab);
}

ENGINE_MEMBERS(ClanTab, Tab) {
    members.Required("image", &ClanTab::image);
    members.Required("spriteAtlas", &ClanTab::spriteAtlas);
    members.Service(&ClanTab::profile);
}

void ClanTab::OnCreate() {
    Tab::OnCreate();
    chatManager->ClanTabIndicatorUpdated.Add(this, &ClanTab::OnIndicatorTextUpdated);
    subscriptions.Add(EventId::ClanChanged, {this, &ClanTab::OnClanChanged});
}

void ClanTab::UpdateLabels() {
    // The whole tab goes when the player can't manage an account, so the labels are not touched.
    if (!profile->CanManageAccount()) return GetObject().Destroy();
    const VQ::Models::Clan* clan = profile->Clan();
    // A clan with an empty name is treated like no clan: the image is switched off and the title
    // is the bare label. With the label "Clan" and a clan called "Wolves" the title is "Clan:
    // Wolves".
    const bool hasClan = clan && !clan->Name.empty();
    ShowSprite(*image, hasClan ? spriteAtlas->Find(clan->EmblemName()) : nullptr);
    SetTitle(Localizer::GetText("lblClan") + (hasClan ? ": " + clan->Name : ""));
}

ENGINE_MEMBERS(FriendsTab, Tab) {}

void FriendsTab::OnCreate() {
    Tab::OnCreate();
    chatManager->FriendsTabIndicatorUpdated.Add(this, &FriendsTab::OnIndicatorTextUpdated);
}
