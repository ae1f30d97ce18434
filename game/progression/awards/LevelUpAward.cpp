/*
 * Runs the award window around currentAward. Refresh picks the first award that waits and isn't
 * postponed, and Show or ShowMoney puts it on the window. OK turns the gold and silver pages of a
 * level and sends a claim for the other kinds; the response leads back to Refresh, until nothing
 * is left and onAllAwardsRecieved is raised. The queue itself lies in the profile and in Leagues,
 * so after a successful claim these must have moved on before Refresh runs, or the same award is
 * shown again.
 */
#include "game/progression/awards/LevelUpAward.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/Sprite.h"
#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "game/audio/AudioDispatcher.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/records/KitAwardData.h"
#include "game/progression/leaderboards/Leagues.h"
#include "game/server/ShowError.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/socialnet/SocialSettings.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/tweens/TweenBase.h"

using VQ::Price;

ENGINE_MEMBERS(LevelUpAward::AwardData) {
    members.Field("award", &AwardData::award);
    members.Field("sprite", &AwardData::sprite);
    members.Field("locKey", &AwardData::locKey);
    members.Field("sound", &AwardData::sound);
}

ENGINE_MEMBERS(LevelUpAward, engine::Component) {
    members.Required("imgAward", &LevelUpAward::imgAward);
    members.Required("levelUpAwardValue", &LevelUpAward::levelUpAwardValue);
    members.Required("lblHeader", &LevelUpAward::lblHeader);
    members.Required("counter", &LevelUpAward::counter);
    members.Field("awardData", &LevelUpAward::awardData);
    members.Event("onAllAwardsRecieved", &LevelUpAward::onAllAwardsRecieved);
    members.Operation("OnOKButtonClick", &LevelUpAward::OnOKButtonClick);
    members.Service(&LevelUpAward::profile);
    members.Service(&LevelUpAward::leagues);
    members.Service(&LevelUpAward::audioDispatcher);
    members.Service(&LevelUpAward::http);
    members.Service(&LevelUpAward::messageBox);
    members.Service(&LevelUpAward::socialSettings);
}

// The order of the checks is the order of the awards. Each call shows one award at most; the event
// at the end also comes when the awards that remain are all postponed.
void LevelUpAward::Refresh() {
    if (!profile->GoldKitAwardIsObtained() && !postponed.contains(Award::GoldKit))
        return ShowMoney(Award::GoldKit, Price::Gold(profile->GoldKitAwardVal()));
    if (profile->AnyProKitAwardsAvailable() && !postponed.contains(Award::Pro)) {
        // It leaves the queue with the claim's response.
        const KitAwardData& kit = *profile->KitsAwards().front();
        currentProKitId = kit.ID;
        ShowMoney(Award::Pro, kit.Price);
        // Follows ShowMoney, since Show may have written the header of the row.
        return lblHeader->SetText(Localizer::GetText(kit.Price.Currency == VQ::PriceCurrency::Gold
                                                         ? "lblGoldKitAwardHeader"
                                                         : "lblSilverKitAwardHeader"));
    }
    if (const std::optional<Price> award = leagues->AvailableAward();
        award && !postponed.contains(Award::League))
        return ShowMoney(Award::League, *award, Leagues::NameOf(leagues->CurrentPlayerOrClanLeague()));
    // Fuel stands for the whole level, as its page sends the claim. With level 4 rewarded last and
    // a player at level 6, level 5 comes first, and level 6 once the profile has moved on to 5.
    if (profile->LastLevelUpAward() < profile->Level() && !postponed.contains(Award::Fuel))
        return ShowNextLevel();
    onAllAwardsRecieved();
}

void LevelUpAward::ShowNextLevel() {
    // The member still holds the level shown last. Opening the window again before the claim finds
    // the same number, so the wall post and the analytics below aren't repeated.
    const bool isNew = level != profile->LastLevelUpAward() + 1;
    level = profile->LastLevelUpAward() + 1;
    silverAward = GameData::levelUpAwardCoefficientSilver * level;
    // Rounded up: a coefficient of 0.5 at level 5 makes 2.5 and gives 3 gold.
    goldAward =
        static_cast<int>(std::ceil(GameData::levelUpAwardCoefficientGold * static_cast<float>(level)));
    ShowMoney(Award::Gold, Price::Gold(goldAward), std::to_string(level));
    if (!isNew) return;  // the window is only shown again
    if (SocialSettings::IsWebPlatform()) socialSettings->GetSocialService().PostNewLevelToWall();

    using namespace AnalyticsEnums;
    for (const auto& [subject, value] : {std::pair(Subject::VehicleID, profile->InstalledVehicle()),
                                         {Subject::GoldAmount, profile->Gold()},
                                         {Subject::SilverAmount, profile->Silver()}})
        AnalyticsWrapper::LogEvent(AnalyticsEventParameters()
                                       .SetCategory(Category::LevelUp)
                                       .SetAction(Subject::PlayerLevel, profile->Level())
                                       .SetLabel(subject, value));
    AnalyticsWrapper::LogLevelUp(level, silverAward, goldAward);
}

void LevelUpAward::Show(Award award, const std::string& value, const std::string& headerParameter) {
    currentAward = award;
    const AwardData& row = RowOf(award);
    if (!row.locKey.empty()) lblHeader->SetText(Localizer::GetText(row.locKey, headerParameter));
    if (row.sprite) imgAward->SetSprite(row.sprite);
    levelUpAwardValue->SetText(value);
    counter->Play();
}

void LevelUpAward::ShowMoney(Award award, const Price& price, const std::string& headerParameter) {
    Show(award, GameData::GetCultureSpecificFormatOfNumber(price.Value), headerParameter);
    // A row without a picture borrows that of the gold or silver row, by currency. Those rows must
    // then exist, as RowOf throws for a missing one.
    if (!RowOf(award).sprite)
        imgAward->SetSprite(
            RowOf(price.Currency == VQ::PriceCurrency::Gold ? Award::Gold : Award::Silver).sprite);
}

// Gold, silver and fuel are three pages of one level: OK only turns the first two, and a single
// claim goes out from the third.
void LevelUpAward::OnOKButtonClick() {
    switch (currentAward) {
        case Award::Gold:
            ShowMoney(Award::Silver, Price::Silver(silverAward), std::to_string(level));
            return PlaySound();
        case Award::Silver:
            Show(Award::Fuel, Localizer::GetText("lblFullTank"), std::to_string(level));
            return PlaySound();
        case Award::Fuel:
            return Claim("/player/getLevelUpAward");
        case Award::GoldKit:
            return Claim("/player/getNewbieGoldKitReward");
        case Award::Pro:
            return Claim("/player/getProKitReward", currentProKitId);
        case Award::League:
            // The clan decides here as in Leagues::AvailableAward, so the claim matches the award
            // that was offered.
            return Claim(profile->Clan() ? "/clan/getLeagueUpAward" : "/player/getLeagueUpAward");
    }
}

void LevelUpAward::Claim(std::string_view path, const std::string& itemId) {
    // Sets the flag and tests its old value in one step, so a second press before the response
    // sends nothing. OnClaimed clears it on success and on failure.
    if (std::exchange(isSaving, true)) return;
    auto request = http->CreateRequest(path);
    if (!itemId.empty()) request->Form().Add("itemId", itemId);
    // The handle is empty if the window was destroyed before the response. One function serves
    // both outcomes, as OnClaimed tells them apart itself.
    const auto finish = [self = engine::Handle(this)](Http::IResponse& response) {
        if (self) self->OnClaimed(response);
    };
    http->StartAsyncRequest(request, finish, finish);
}

void LevelUpAward::OnClaimed(const Http::IResponse& response) {
    isSaving = false;
    if (response.HaveErrors()) {
        Http::ShowErrorUnlessExplained(response, *http, *messageBox);
        // Without a response the next OK tries again; a refusal would only be repeated.
        if (currentAward == Award::Fuel && response.Data().IsNone()) return;
        // Keeps Refresh from offering the failed award again at once. It holds for the kind, so
        // one failed kit also puts off the kits behind it.
        postponed.insert(currentAward);
    } else {
        // Must precede Refresh, which may change currentAward and with it the sound.
        PlaySound();
        if (currentAward == Award::GoldKit) profile->SetGoldKitAwardIsObtained(true);
    }
    // A window closed meanwhile is left alone; OnEnable refreshes it when it opens again.
    if (IsRunning()) Refresh();
}

const LevelUpAward::AwardData& LevelUpAward::RowOf(Award award) const {
    const auto row = std::ranges::find(awardData, award, &AwardData::award);
    if (row == awardData.end())
        throw engine::Error(engine::Format("the award window has no row for {0}", engine::NameOf(award)));
    return *row;
}

void LevelUpAward::PlaySound() const {
    constexpr float kMinRepeatSeconds = 0.2f;
    audioDispatcher->PlayClip(RowOf(currentAward).sound, kMinRepeatSeconds);
}
