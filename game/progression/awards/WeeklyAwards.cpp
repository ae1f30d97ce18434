/*
 * Drives two windows over the same kind of record. WeeklyAwards takes the won awards from the
 * profile, shows the unseen one with the lowest number, and moves the profile's seen number on
 * with each press of its button until none is left. WeeklyAwardsInfo takes the tournament's prizes
 * from GameData, keeps those of one area and fills its rows for one league. It stays hidden until
 * ShowWeeklyAwardsInfoPage is called, and its share button relies on the area which that call
 * stored.
 */
#include "game/progression/awards/WeeklyAwards.h"

#include <algorithm>

#include "engine/interface/Label.h"
#include "engine/scene/SceneObject.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/ISocialSettings.h"
#include "game/ui/localization/LabelLocalizationAgent.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/widgets/PriceRenderer.h"
#include "game/ui/windows/UIFrame.h"
#include "game/ui/windows/UIScreenController.h"

using namespace VQ::Models;

namespace {

// Only these areas show the areaName from the server; for the others the title is enough.
bool HasOwnName(WeeklyAwardsArea area) {
    return area == WeeklyAwardsArea::Country || area == WeeklyAwardsArea::Region;
}

std::string PostText(WeeklyAwardsArea area) {
    return Localizer::GetText(engine::Format("textTournament{0}Post", engine::NameOf(area)));
}

}  // namespace

ENGINE_MEMBERS(WeeklyAwards, engine::Component) {
    members.Required("lblAward", &WeeklyAwards::lblAward);
    members.Required("lblRegion", &WeeklyAwards::lblRegion);
    members.Field("awardForPlace", &WeeklyAwards::awardForPlace);
    members.Operation("OnTakeAwardClick", &WeeklyAwards::OnTakeAwardClick);
    members.Operation("OnShareClick", &WeeklyAwards::OnShareClick);
    members.Service(&WeeklyAwards::profile);
    members.Service(&WeeklyAwards::socialSettings);
    members.Service(&WeeklyAwards::uiFrame);
}

void WeeklyAwards::OnCreate() {
    subscriptions.Add(EventId::AfterHangarInit, {this, &WeeklyAwards::AfterHangarInit});
}

// Profile loads are heard only from here on, so none of them opens the window before the hangar is
// ready. The direct call covers a profile that was loaded earlier.
void WeeklyAwards::AfterHangarInit(EventId, EventInfo*) {
    subscriptions.Add(EventId::ProfileInfoLoadedFromServer, {this, &WeeklyAwards::Announce});
    Announce();
}

void WeeklyAwards::Announce(EventId, EventInfo*) {
    // While an award is on show or waits for its turn, another load of the profile must not
    // replace it or open the window twice.
    if (shown) return;
    shown = NextAward();
    if (!shown) return;
    ShowWeeklyAwardPage();
    const WindowController& window = *GetObject().Get<WindowController>();
    uiFrame->OpenWindow(window.ScreenId(), window.GetScreenProperties());
}

// The seen number is a mark below which everything counts as shown. With awards 5, 3 and 4 and a
// mark of 3, the next is 4 and then 5, whatever their order in the profile.
std::optional<WeeklyAward> WeeklyAwards::NextAward() const {
    std::vector<WeeklyAward> won = WeeklyAward::ReadAll(profile->WeeklyAwardsDict());
    std::erase_if(won, [&](const WeeklyAward& award) { return award.number <= profile->WeeklyAwardsSeen(); });
    const auto next = std::ranges::min_element(won, {}, &WeeklyAward::number);
    return next == won.end() ? std::nullopt : std::optional(*next);
}

void WeeklyAwards::OnTakeAwardClick() {
    if (!shown) return;  // the window is closing
    // Another device may have shown him later ones meanwhile.
    profile->SetWeeklyAwardsSeen(std::max(shown->number, profile->WeeklyAwardsSeen()));
    // Saved after each award and not just after the last, so that those already shown stay seen if
    // the player leaves halfway.
    profile->SaveToServer();
    // Works only after the mark has moved, or it would find the same award again.
    shown = NextAward();
    shown ? ShowWeeklyAwardPage() : GetObject().Get<WindowController>()->UI_Close();
}

// Needs a value in shown; both callers check it first.
void WeeklyAwards::ShowWeeklyAwardPage() {
    lblAward->SetText(WeeklyAreaTitle(engine::NameOf(shown->area)));
    lblRegion->GetObject().SetActive(HasOwnName(shown->area));
    lblRegion->SetText(shown->areaName);
    awardForPlace.awardPlace->SetParameter(std::to_string(shown->place));
    // With leagues on, the profile's league picks the prize. If the award has none for it, the
    // price is hidden and the place still shown.
    const std::optional<VQ::Price> reward = shown->RewardFor(profile->League());
    awardForPlace.award->GetObject().SetActive(reward.has_value());
    if (reward) awardForPlace.award->SetPrice(*reward);
}

void WeeklyAwards::OnShareClick() {
    // Empty once the last award is taken, when there is nothing left to share.
    if (shown) socialSettings->ShareScreenshot(PostText(shown->area));
}

ENGINE_MEMBERS(WeeklyAwardsInfo, engine::Component) {
    members.Required("lblTimer", &WeeklyAwardsInfo::lblTimer);
    members.Required("lblLeague", &WeeklyAwardsInfo::lblLeague);
    members.Required("lblArea", &WeeklyAwardsInfo::lblArea);
    members.Field("lblRegion", &WeeklyAwardsInfo::lblRegion);
    members.Required("playerPlace", &WeeklyAwardsInfo::playerPlace);
    members.Field("objectsToPaint", &WeeklyAwardsInfo::objectsToPaint);
    members.Field("awardsForPlaces", &WeeklyAwardsInfo::awardsForPlaces);
    members.Event("onProceedToLinkAccount", &WeeklyAwardsInfo::onProceedToLinkAccount);
    members.Operation("OnShareButtonClick", &WeeklyAwardsInfo::OnShareButtonClick);
    members.Operation("OnOKButtonClick", &WeeklyAwardsInfo::OnOKButtonClick);
    members.Service(&WeeklyAwardsInfo::leaguesSettings);
    members.Service(&WeeklyAwardsInfo::profile);
    members.Service(&WeeklyAwardsInfo::socialSettings);
}

void WeeklyAwardsInfo::OnCreate() {
    Instance = this;
    GetObject().SetActive(false);
}

// An empty key is answered here and never reaches the parser.
std::optional<WeeklyAwardsArea> WeeklyAwardsInfo::WeeklyAwardAreaFromKey(std::string_view key) {
    return key.empty() ? std::nullopt : engine::ParseEnum<WeeklyAwardsArea>(key);
}

std::vector<WeeklyAward> WeeklyAwardsInfo::WeeklyAwards(std::string_view areaKey) {
    std::vector<WeeklyAward> awards = WeeklyAward::ReadAll(GameData::tournamentAwards);
    // An unknown key gives an empty optional, which differs from every area. All awards are then
    // erased, and the caller sees an area without prizes.
    std::erase_if(awards, [area = WeeklyAwardAreaFromKey(areaKey)](const WeeklyAward& award) {
        return award.area != area;
    });
    return awards;
}

void WeeklyAwardsInfo::ShowWeeklyAwardsInfoPage(std::optional<int> place, std::string_view area,
                                                const std::string& areaName, std::optional<League> league) {
    weeklyAwardsAreaKey = WeeklyAwardAreaFromKey(area);
    const std::vector<WeeklyAward> awards = WeeklyAwards(area);
    // Guards the dereferences below: an unknown area has no awards, so past this line the area has
    // a value, and so has the league if leagues are on.
    if (awards.empty() || (Leagues::Enabled && !league)) return;
    // A clan member sees a place only on the page of the clans; elsewhere the line with the place
    // is hidden.
    if (profile->Clan() && weeklyAwardsAreaKey != WeeklyAwardsArea::Clans) place.reset();

    if (Leagues::Enabled) {
        for (const auto& graphic : objectsToPaint)
            graphic->SetColor(leaguesSettings->ColorOf(*league).value_or(engine::Color::White()));
        if (league != League::None) lblLeague->SetText(Leagues::NameOf(*league));
    }
    const std::string ownName = HasOwnName(*weeklyAwardsAreaKey) ? areaName : "";
    // lblRegion may be absent from the window. The area's own name then goes on a second line of
    // the title, and only if there is one.
    lblArea->SetText(WeeklyAreaTitle(area) + (lblRegion || ownName.empty() ? "" : "\n" + ownName));
    if (lblRegion) lblRegion->SetText(ownName);
    playerPlace->GetObject().SetActive(place.has_value());
    if (place) playerPlace->SetParameter(std::to_string(*place));
    // None does no harm with leagues off, as RewardFor then gives the same prize for any league.
    FillRows(awards, league.value_or(League::None));
    // Clears the time left from an earlier page until the leaderboard window writes the new one.
    lblTimer->SetText("");
    // Comes last, so the page appears with its texts already filled in.
    GetObject().SetActive(true);
}

// The row's position picks the award and the place to print, not the award's own place, so the
// list must come in the order of the rows. Row 0 prints "1", and row 3 prints "4 - 10" as one
// prize for several places. With three awards and four rows, the last has no price and is hidden.
void WeeklyAwardsInfo::FillRows(const std::vector<WeeklyAward>& awards, League league) {
    constexpr std::size_t kSharedRow = 3;
    for (std::size_t i = 0; i < awardsForPlaces.size(); ++i) {
        const AwardForPlace& row = awardsForPlaces[i];
        const std::optional<VQ::Price> price = i < awards.size() ? awards[i].RewardFor(league) : std::nullopt;
        row.award->GetObject().SetActive(price.has_value());
        if (!price) continue;
        row.awardPlace->SetParameter(i == kSharedRow ? "4 - 10" : std::to_string(i + 1));
        row.award->SetPrice(*price);
    }
}

void WeeklyAwardsInfo::OnShareButtonClick() {
    // Without a login nothing is shared; the event leads to linking an account instead.
    if (!ISocialSettings::IsLoggedIn()) return onProceedToLinkAccount();
    socialSettings->ShareScreenshot(PostText(*weeklyAwardsAreaKey));
}

void WeeklyAwardsInfo::OnOKButtonClick() {
    GetObject().SetActive(false);
}
