/*
 * Fills the window once, in OnCreate, from the battle server's result. ShowOutcome resets the
 * outcome widgets and picks one case: a message for a battle without a valid outcome, or the
 * deathmatch or team display. ShowStatistics then adds the rows, and the button for doubling the
 * reward is shown if there is income to double. UpdateReward leaves a flag that OnSubmitClick
 * reads later to choose whether to play the money sound. The click handlers otherwise work
 * independently of the outcome.
 */
#include "game/hangar/result/AfterBattleStatistic.h"

#include "engine/interface/Label.h"
#include "game/app/Dispatcher.h"
#include "game/app/Events.h"
#include "game/app/RoutineHelper.h"
#include "game/audio/AudioDispatcher.h"
#include "game/audio/voice/VoiceEventKey.h"
#include "game/audio/voice/VoiceSwitcher.h"
#include "game/battle/score/BattleStatisticsManager.h"
#include "game/battle/score/ScoreCounter.h"
#include "game/hangar/HangarController.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/server/BattleServer.h"
#include "game/server/IManager.h"
#include "game/services/ads/ThirdPartyAdsManager.h"
#include "game/services/ads/VideoReports.h"
#include "game/services/analytics/AppMetricaWrapper.h"
#include "game/socialnet/SocialSettings.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/widgets/PriceRenderer.h"
#include "game/ui/widgets/state/ColorAlphaVipChanger.h"
#include "game/util/MiscTools.h"

using MiscTools::SetObjectsActivity;

ENGINE_MEMBERS(AfterBattleStatistic, engine::Component) {
    using Self = AfterBattleStatistic;
    members.Required("battleStatisticsFrame", &Self::battleStatisticsFrame);
    members.Required("battleStatisticsTableRowTemplate", &Self::battleStatisticsTableRowTemplate);
    members.Required("lblBattleResult", &Self::lblBattleResult);
    members.Required("lblWinLose", &Self::lblWinLose);
    members.Required("winnerReward", &Self::winnerReward);
    members.Field("teamModeObjects", &Self::teamModeObjects);
    members.Field("deathmatchObjects", &Self::deathmatchObjects);
    members.Field("objectsActivatedIfVip", &Self::objectsActivatedIfVip);
    members.Field("objectsDisactivatedIfVip", &Self::objectsDisactivatedIfVip);
    members.Field("winObjects", &Self::winObjects);
    members.Field("defeatObjects", &Self::defeatObjects);
    members.Field("colorTeamModeWin", &Self::colorTeamModeWin);
    members.Field("colorTeamModeDefeat", &Self::colorTeamModeDefeat);
    members.Required("btnGetDoubleRewardForAdsViewing", &Self::btnGetDoubleRewardForAdsViewing);
    members.Field("alphaChangers", &Self::alphaChangers);
    members.Operation("OnSubmitClick", &Self::OnSubmitClick);
    members.Operation("OnGetDoubleRewardForAdsViewingClick", &Self::OnGetDoubleRewardForAdsViewingClick);
    members.Operation("OnShareButtonClick", &Self::OnShareButtonClick);
    members.Service(&Self::profile);
    members.Service(&Self::battleServer);
    members.Service(&Self::audioDispatcher);
    members.Service(&Self::scoreCounter);
    members.Service(&Self::hangarController);
    members.Service(&Self::thirdPartyAdsManager);
    members.Service(&Self::http);
    members.Service(&Self::socialSettings);
}

namespace {

/// The window is often there before the hangar's voice pack.
engine::Routine AnnounceResult(engine::Handle<AfterBattleStatistic> window) {
    // The routine may resume long after it was started, so the window's handle is tested after the
    // wait, and nothing is announced for a window that has gone.
    if (VoiceSwitcher::IsLoading()) co_await engine::Until([] { return !VoiceSwitcher::IsLoading(); });
    if (window) Dispatcher::Send(EventId::VoiceRequired, VoiceEvent{VoiceEventKey::AfterBattleStatistic});
}

constexpr std::string_view kVideoScreen = "afterBattle";

}  // namespace

void AfterBattleStatistic::OnCreate() {
    const BattleResult& result = battleServer->Result();
    MiscTools::CheckBtnVipState(objectsActivatedIfVip, objectsDisactivatedIfVip, profile->IsPlayerVIP());
    ShowOutcome(result);
    ShowStatistics(result);
    // Both conditions are needed: a battle without income hides the button even if the profile
    // would allow it.
    btnGetDoubleRewardForAdsViewing->SetActive(HasIncome(result) &&
                                               profile->IsNeededToShowBtnGetDoubleRewardForAdsViewing());
    for (const auto& changer : alphaChangers)
        changer->ChangeColor(profile->IsPlayerVIP());
}

void AfterBattleStatistic::ShowOutcome(const BattleResult& result) {
    // Everything that depends on the outcome is put into a known state here, so the branches below
    // need to switch on just what they use. A pending or invalid battle therefore shows a message
    // without reward or victory objects.
    winnerReward->GetObject().SetActive(false);
    lblBattleResult->GetObject().SetActive(true);
    lblWinLose->GetObject().SetActive(false);
    for (const ObjectList* objects : {&deathmatchObjects, &teamModeObjects, &winObjects, &defeatObjects})
        SetObjectsActivity(*objects, false);

    // The order decides which message wins: a pending result says so even if its other flags are
    // still false, and a battle that ended improperly is not also checked for enough players.
    if (result.isPending)
        lblBattleResult->SetText(Localizer::GetText("lblResultPending"));
    else if (!result.isProperBattleEnd)
        lblBattleResult->SetText(Localizer::GetText("lblNotEndBattle"));
    else if (!result.isEnoughPlayers)
        lblBattleResult->SetText(Localizer::GetText("lblNotEnoughPlayers"));
    else if (GameData::IsMode(GameData::GameMode::Deathmatch))
        ShowDeathmatchOutcome(result);
    else if (GameData::IsTeamMode())
        ShowTeamOutcome(result);
}

void AfterBattleStatistic::ShowDeathmatchOutcome(const BattleResult& result) {
    SetObjectsActivity(deathmatchObjects, true);
    // Without an award the label is hidden, and the reward stays hidden from ShowOutcome.
    lblBattleResult->GetObject().SetActive(result.award.Value >= 1);
    if (result.award.Value >= 1) {
        // A place beyond maxPlayers is not printed: the text is left empty, but the award is still
        // shown.
        const bool isRanked = result.place <= GameData::maxPlayers;
        lblBattleResult->SetText(isRanked ? Localizer::GetText("lblAwardAfterBattle", result.place) : "");
        UpdateReward(result.award);
        // Inside the award check, so a first place without an award doesn't switch on the victory
        // objects.
        SetObjectsActivity(winObjects, result.place == 1);
    }
    // Played whatever the place or award, unlike in team mode, where a defeat returns before it.
    RoutineHelper::Play(AnnounceResult(this));
}

void AfterBattleStatistic::ShowTeamOutcome(const BattleResult& result) {
    // The comparison is strict, so 3 to 2 is a win, while 3 to 3 takes the defeat branch.
    const bool isWin = scoreCounter->FriendTeamScore() > scoreCounter->EnemyTeamScore();
    SetObjectsActivity(teamModeObjects, true);
    SetObjectsActivity(isWin ? winObjects : defeatObjects, true);
    // Team modes put the outcome into lblWinLose; the other label was left active by ShowOutcome,
    // so its text is cleared.
    lblBattleResult->SetText("");
    lblWinLose->GetObject().SetActive(true);
    lblWinLose->SetText(Localizer::GetText(isWin ? "lblTeamWin" : "lblTeamLoose"));
    lblWinLose->SetColor(isWin ? colorTeamModeWin : colorTeamModeDefeat);
    // A defeat ends here, with neither a reward nor an announcement, even if the result holds an
    // award.
    if (!isWin) return;
    if (result.award.Value > 0) UpdateReward(result.award);
    RoutineHelper::Play(AnnounceResult(this));
}

void AfterBattleStatistic::UpdateReward(const VQ::Price& price) {
    winnerReward->GetObject().SetActive(true);
    winnerReward->SetPrice(price);
    // Kept until the window is submitted, where OnSubmitClick plays the sound.
    playMoneySound = true;
}

void AfterBattleStatistic::ShowStatistics(const BattleResult& result) {
    using enum BattleStatisticsType;
    // Capped for display: a computed 120 becomes 100.
    CreateRow(std::min(result.Accuracy(), 100), "lblAccuracyInBattle", Accuracy);
    CreateRow(result.deaths, "lblDeathsInBattle", Deaths);
    CreateRow(result.frags, "lblFragsInBattle", Kills);
    CreateRow(result.hits, "lblHitsInBattle", Hits);
    // The cast drops the fraction, so a mileage of 0.8 becomes 0 and CreateRow leaves the row out.
    CreateRow(static_cast<int>(result.mileage), "lblMileageInBattle", Mileage);
    CreateRow(result.shoots, "lblShootsInBattle", Shoots);
    CreateRow(result.givenDamage, "lblGivenDamage", Damage);
}

void AfterBattleStatistic::CreateRow(int value, std::string_view locKey, BattleStatisticsType type) {
    if (value < 1) return;
    // The row is placed under the frame before Init fills it in.
    engine::SceneObject& row =
        battleStatisticsTableRowTemplate.Asset()->Copy().Place(&*battleStatisticsFrame);
    row.Get<BattleStatisticsFrameRow>()->Init(value, locKey, type);
}

bool AfterBattleStatistic::HasIncome(const BattleResult& result) const {
    // Experience and silver are judged by the figure that applies to this player, gold and fuel by
    // the common one. An ordinary player with silverBase 0 and silverVIP 50 and nothing else has
    // no income.
    const bool isVip = profile->IsPlayerVIP();
    return (isVip ? result.experienceVIP : result.experienceBase) > 0 ||
           (isVip ? result.silverVIP : result.silverBase) > 0 || result.gold > 0 || result.fuel > 0;
}

void AfterBattleStatistic::OnGetDoubleRewardForAdsViewingClick() {
    // The callbacks can outlive the hangar; the server client can't.
    const auto watched = [http = http, button = btnGetDoubleRewardForAdsViewing] {
        // The button is hidden when the server's response arrives, not when the video ends. It is
        // captured as a handle and tested, since the window can be closed by then; capturing this
        // instead would leave a dangling pointer.
        ReportVideoFinished(*http, kVideoScreen, [button](Http::IResponse&) {
            if (button) button->SetActive(false);
        });
    };
    thirdPartyAdsManager->ShowRewardedVideo(watched,
                                            [http = http] { ReportVideoCanceled(*http, kVideoScreen); });
    // Sent on the click itself, outside the callbacks, so it doesn't tell whether the video was
    // watched.
    Dispatcher::Send(EventId::RewardedVideoClicked, TextEvent{"After Battle"});
}

void AfterBattleStatistic::OnSubmitClick() {
    if (playMoneySound) audioDispatcher->PlayClip(UIHangarSoundEnum::MoneySpend, 0.2f);
    const int battles = BattleStatisticsManager::OverallBattleStats()["BattlesCount"];
    // The count is compared for equality, so the suggestion belongs to one particular battle: at
    // one battle fewer or more the page isn't opened. Web players and those already logged in are
    // left out.
    if (!SocialSettings::IsWebPlatform() && !SocialSettings::IsLoggedIn() &&
        battles == GameData::LINK_SUGGESTION_BATTLES_COUNT)
        hangarController->OpenLinkAccountPage();
}

void AfterBattleStatistic::OnShareButtonClick() {
    // Without a login the player is sent to link an account, and nothing is shared or reported on
    // this click.
    if (!SocialSettings::IsLoggedIn()) return hangarController->OpenLinkAccountPage();
    socialSettings->ShareScreenshot(Localizer::GetText("textBattleStatisticPost"));
    AppMetricaWrapper::ReportEvent(AppMetricaWrapper::Events::OtherEvent)
        .Next(AppMetricaWrapper::ParameterLevel1::SocialPost)
        .Next(AppMetricaWrapper::ParameterLevel2::NewRecord)
        .AddLevelInValue()
        .Send();
}
