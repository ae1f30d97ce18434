/*
 * Drives one window through death, exit and the end of the battle. Show() hands the statistics and
 * a state to ShowTable(), which switches the objects of that state, starts or stops the two
 * counters and has StatTableRows fill the rows. The counters answer through OnStop: the respawn
 * count is passed on to OnStopRespawnCounter, while the exit count leaves the battle. ShowTable()
 * does nothing until Initialize() has created the rows on joining the room. Hide() doesn't touch
 * `state`, so a respawn or a lost connection resets it; the own rank and ChangeVisibilityAllowed()
 * depend on it.
 */
#include "game/hud/score/StatTable.h"

#include <algorithm>

#include "engine/graphics/Sprite.h"
#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"
#include "engine/services/Container.h"
#include "game/app/Events.h"
#include "game/battle/BattleController.h"
#include "game/battle/score/ScoreCounter.h"
#include "game/hud/score/Counter.h"
#include "game/hud/score/StatTableRow.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/ISceneLauncher.h"
#include "game/ports/ISocialSettings.h"
#include "game/ports/IStatTable.h"
#include "game/server/BattleServer.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/services/analytics/AppMetricaWrapper.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/tweens/TweenBase.h"
#include "game/ui/windows/IMessageBox.h"
#include "game/ui/windows/ISplashScreen.h"
#include "game/ui/windows/UIFrame.h"
#include "game/util/MiscTools.h"
#include "game/weapons/VehicleEffect.h"

using AnalyticsEnums::Category;
using AnalyticsEnums::Subject;
using MiscTools::SetObjectsActivity;
using VQ::Price;

ENGINE_MEMBERS(StatTable::TableStatePart) {
    members.Field("name", &TableStatePart::name);
    members.Field("obj", &TableStatePart::obj);
}

ENGINE_MEMBERS(StatTable, engine::Component) {
    members.Required("rowTemplates", &StatTable::rowTemplates);
    members.Field("tableStateParts", &StatTable::tableStateParts);
    members.Required("respawnCounter", &StatTable::respawnCounter);
    members.Required("exitCounter", &StatTable::exitCounter);
    members.Field("objectsActivatedIfNewbieSandBox", &StatTable::objectsActivatedIfNewbieSandBox);
    members.Field("objectsActivatedIfVip", &StatTable::objectsActivatedIfVip);
    members.Field("objectsDisactivatedIfVip", &StatTable::objectsDisactivatedIfVip);
    members.Field("objectsActivatedIfDeathmatch", &StatTable::objectsActivatedIfDeathmatch);
    members.Field("objectsActivatedIfTeamMode", &StatTable::objectsActivatedIfTeamMode);
    members.Required("btnInstantRespawn", &StatTable::btnInstantRespawn);
    members.Required("btnBonusBuyAttack", &StatTable::btnBonusBuyAttack);
    members.Required("btnBonusBuyReload", &StatTable::btnBonusBuyReload);
    members.Required("lblBonusPriceAttack", &StatTable::lblBonusPriceAttack);
    members.Required("lblBonusPriceReload", &StatTable::lblBonusPriceReload);
    members.Required("lblHastenPrice", &StatTable::lblHastenPrice);
    members.Required("lblNextLifeBonuses", &StatTable::lblNextLifeBonuses);
    members.Required("respawnIn", &StatTable::respawnIn);
    members.Required("tooLateToRespawn", &StatTable::tooLateToRespawn);
    members.Required("lblHeader", &StatTable::lblHeader);
    members.Required("lblEndReason", &StatTable::lblEndReason);
    members.Field("afterBattleTweens", &StatTable::afterBattleTweens);
    members.Required("tableBody1", &StatTable::tableBody1);
    members.Required("tableBody2", &StatTable::tableBody2);
    members.Required("flagsAtlas", &StatTable::flagsAtlas);
    members.Operation("OnExitToHangarClick", &StatTable::OnExitToHangarClick);
    members.Operation("OnQuitCancelClick", &StatTable::OnQuitCancelClick);
    members.Operation("OnEndClick", &StatTable::OnEndClick);
    members.Operation("OnShareButtonClick", &StatTable::OnShareButtonClick);
    members.Service(&StatTable::profile);
    members.Service(&StatTable::battleController);
    members.Service(&StatTable::battleServer);
    members.Service(&StatTable::scoreCounter);
    members.Service(&StatTable::instantiator);
    members.Service(&StatTable::splashScreen);
    members.Service(&StatTable::uiFrame);
    members.Service(&StatTable::messageBox);
    members.Service(&StatTable::socialSettings);
    members.Service(&StatTable::sceneLauncher);
}

namespace {

// Without a current map the purchase is logged under LoadingScene. The player's level goes along
// as the value of the event.
void LogPurchase(std::optional<MapId> map, Category category, Subject label, engine::FormatArg labelValue,
                 int playerLevel) {
    AnalyticsWrapper::LogEvent(AnalyticsEventParameters()
                                   .SetCategory(category)
                                   .SetAction(Subject::MapName, map.value_or(MapId::LoadingScene))
                                   .SetLabel(label, labelValue)
                                   .SetValue(playerLevel));
}

}  // namespace

void StatTable::OnCreate() {
    instance = this;
    // Set once per table and not per death: the price goes on rising over the purchases of the
    // whole battle.
    currentBonusPrice = GameData::BonusStartPrice;
    for (const auto& tween : afterBattleTweens)
        tween->SetEnabled(false);
    GetObject().SetActive(false);

    respawnCounter->OnStop.Add(this, &StatTable::StopRespawnCounter);
    exitCounter->OnStop.Add(this, &StatTable::OnExitCounterStop);
    btnInstantRespawn->onClick.Add(this, &StatTable::OnInstantRespawnClick);
    btnBonusBuyAttack->onClick.Add(this, &StatTable::OnBuyAttackClick);
    btnBonusBuyReload->onClick.Add(this, &StatTable::OnBuyReloadClick);
    subscriptions.Add(EventId::RealtimeJoinedRoom, {this, &StatTable::Initialize});
    subscriptions.Add(EventId::MyVehicleRespawned, {this, &StatTable::OnMyVehicleRespawned});
    subscriptions.Add(EventId::BeforeReconnecting, {this, &StatTable::OnConnectionLost});
    subscriptions.Add(EventId::TroubleDisconnect, {this, &StatTable::OnConnectionLost});
}

void StatTable::OnDestroy() {
    // The event is static and would keep its listeners beyond the scene. If another table has
    // already taken over `instance`, the listeners are left to that one.
    if (instance == this) OnStopRespawnCounter.Clear();
}

void StatTable::Initialize(EventId, EventInfo*) {
    // Joining again, as after a reconnection, keeps the rows and, more important, the rank and the
    // flags below.
    if (rows) return;
    // Both are static and still hold the result of the previous battle.
    MyVehicleRank = kUnranked;
    IsEnoughPlayers = false;
    SetObjectsActivity(objectsActivatedIfTeamMode, BattleController::IsTeamMode());
    SetObjectsActivity(objectsActivatedIfDeathmatch, !BattleController::IsTeamMode());
    lblHeader->SetText(Localizer::GetText(GameData::GameModeLocalizationKey()));
    lblHastenPrice->SetText(std::to_string(GameData::hastenPrice));
    if (const auto bonus = VehicleEffect::TryGetEffectByType(VehicleEffect::ParameterType::Attack))
        lblNextLifeBonuses->SetText(
            Localizer::GetText("lblNextLifeBonuses", engine::RoundToInt(bonus->Duration())));

    // A VIP gets the first list alone. A player with a free sandbox respawn who isn't a VIP gets
    // the second alone, and a player who has to pay gets the third alone.
    SetObjectsActivity(objectsActivatedIfVip, profile->IsPlayerVIP());
    SetObjectsActivity(objectsActivatedIfNewbieSandBox, !profile->IsPlayerVIP() && IsSandboxRespawnFree());
    SetObjectsActivity(objectsDisactivatedIfVip, !IsRespawnFree());
    // From here on ShowTable() and Refresh() take effect, as both test `rows`.
    rows.emplace(*instantiator, rowTemplates, *tableBody1, *tableBody2, *flagsAtlas);
}

void StatTable::Show(const PlayerStats& statistics, int, TableState state) {
    if (!instance) return;
    instance->ShowTable(&statistics, state);
    // Sent after ShowTable(), so that a listener that asks State() finds the new one.
    Dispatcher::Send(EventId::OnStatTableChangeVisibility, SwitchEvent{true});
}

// The state stays as it was. A caller that also wants the back key released has to set it to None,
// as OnConnectionLost() does.
void StatTable::Hide() {
    Dispatcher::Send(EventId::OnStatTableChangeVisibility, SwitchEvent{false});
}

void StatTable::Refresh(const PlayerStats& statistics) {
    if (instance && instance->rows) instance->FillRows(statistics);
}

bool StatTable::OnScreen() {
    return instance && instance->GetObject().IsActiveInTree();
}

bool StatTable::ChangeVisibilityAllowed() {
    return State() != TableState::AfterDeath && State() != TableState::BattleEnd;
}

// Sets the state before anything else, since the countdowns and FillRows() read it. The statistics
// come last: the own rank is taken over only once the state is BattleEnd.
void StatTable::ShowTable(const PlayerStats* statistics, TableState newState) {
    if (!rows) return;
    state = newState;
    // The new state is kept although nothing is shown yet. OnQuitCancelClick() recognises by it
    // that the player died during the exit countdown, and then shows the respawn screen.
    if (state == TableState::AfterDeath && exitCounter->IsActive()) return;  // until the exit is cancelled
    // Several parts may name the same state; those of other states are switched off.
    for (const TableStatePart& part : tableStateParts)
        part.obj->SetActive(part.name == state);

    switch (state) {
        case TableState::AfterDeath:
            StartRespawnCountdown();
            break;
        case TableState::BattleEnd:
            // A kick shows in the rank already, before the rows are filled, and DoesRankCount()
            // keeps FillRows() from replacing it.
            lblEndReason->SetText(Localizer::GetText(
                MyVehicleRank == kKickedOutRank ? "lblRemovedForInactivity" : "lblBattleIsOver"));
            if (statistics && statistics->Size() > 1) IsEnoughPlayers = true;
            for (const auto& tween : afterBattleTweens)
                tween->SetEnabled(true);
            StopExitCountdown();  // it would report a second end, and a flight
            // StopTimer() raises no OnStop, so no respawn is announced after the end.
            respawnCounter->StopTimer();
            [[fallthrough]];
        case TableState::Quit:
            // Hides the number only. In the Quit state a running respawn count goes on unseen and
            // still raises OnStop.
            respawnCounter->GetObject().SetActive(false);
            break;
        // With 4 seconds of battle left and a respawnTime of 10 the count starts at 5; with 60
        // seconds left it starts at 10.
        case TableState::ExitWaiting:
            // Rounded up: the end of the battle comes first, and saves the prize.
            exitCounter->StartTimer(std::min(BattleController::TimeRemaining() + 1, GameData::respawnTime),
                                    true);
            break;
        case TableState::None:
            break;
    }
    if (statistics) FillRows(*statistics);
}

void StatTable::FillRows(const PlayerStats& statistics) {
    // Empty when the own player isn't in the statistics; the rank then stays as it was.
    const std::optional<int> ownRank = rows->FillRows(statistics);
    if (ownRank && state == TableState::BattleEnd && DoesRankCount()) MyVehicleRank = *ownRank;
}

bool StatTable::DoesRankCount() const {
    // Equal team scores count as a defeat as well: at 300 to 300 the rank stays 99. In a
    // deathmatch this is false whatever the scores are.
    const bool isDefeat =
        BattleController::IsTeamMode() && scoreCounter->EnemyTeamScore() >= scoreCounter->FriendTeamScore();
    // A rank that was stored before is also below 99, so a later Refresh() of the final table can
    // still correct it, say from 3 to 2. The special ranks 100 and 101 stay.
    return !isDefeat && MyVehicleRank <= kUnranked;
}

// --- Respawn

bool StatTable::IsSandboxRespawnFree() const {
    // The limit itself is included: with a playerSandboxLevel of 3, level 3 respawns free and
    // level 4 pays.
    return GameData::isFreeSandboxRespawn && GameData::playerSandboxLevel >= profile->Level();
}

bool StatTable::IsRespawnFree() const {
    return profile->IsPlayerVIP() || IsSandboxRespawnFree();
}

void StatTable::StartRespawnCountdown() {
    respawnIn->SetActive(WillRespawn());
    tooLateToRespawn->SetActive(!WillRespawn());
    // Runs even when it is too late for a normal respawn, just without showing the number:
    // OnInstantRespawnClick() refuses once the counter is inactive, and an instant respawn may
    // still be possible then.
    respawnCounter->StartTimer(battleController->SecondsToRespawn(), WillRespawn());
    RefreshBonusButtons(true);
    OfferInstantRespawn();
}

bool StatTable::WillRespawn() const {
    return BattleController::IsTimeToRespawn(battleController->SecondsToRespawn());
}

void StatTable::OfferInstantRespawn() {
    // Asks for the time without the countdown, so the button can be on although WillRespawn() is
    // false. Called again after a bonus purchase, because the gold left may no longer cover
    // hastenPrice.
    btnInstantRespawn->SetInteractable(
        BattleController::IsTimeToRespawn() &&
        (IsRespawnFree() || profile->CanBuy(Price::Gold(GameData::hastenPrice))));
    // Soon it is too late for that, too.
    if (!WillRespawn() && state == TableState::AfterDeath)
        CallLater({this, &StatTable::OfferInstantRespawn}, 1);
}

// Charges first, then ends the countdown, then tells the server. MoveToEnd() makes the counter
// inactive, so a second click stops at the first test and isn't charged again.
void StatTable::OnInstantRespawnClick() {
    // Otherwise there is nothing left to pay for.
    if (!respawnCounter->IsActive() || !BattleController::IsTimeToRespawn()) return;
    // A free respawn takes the same path with price 0: nothing is written off or logged, but the
    // server is still told.
    const int price = IsRespawnFree() ? 0 : GameData::hastenPrice;
    if (price > 0) {
        // If the write-off fails, the countdown simply goes on.
        if (!profile->WriteoffBalance(Price::Gold(price))) return;
        LogPurchase(sceneLauncher->CurrentMap(), Category::RespawnHastenBuying, Subject::VehicleID,
                    profile->InstalledVehicle(), profile->Level());
    }
    // Raises OnStop, and through it OnStopRespawnCounter, before this call returns.
    respawnCounter->MoveToEnd();
    battleServer->BuyHastenRespawn(price);
}

void StatTable::OnMyVehicleRespawned(EventId, EventInfo*) {
    // Releases the back key and ends the repeated check in OfferInstantRespawn().
    state = TableState::None;
    StopExitCountdown();  // the window closes, so the player could no longer cancel it
}

// After a reconnection the vehicle is alive without a respawn: a countdown that went on would move and repair it, and
// one that had ended meanwhile would leave the table locked.
void StatTable::OnConnectionLost(EventId, EventInfo*) {
    state = TableState::None;
    respawnCounter->StopTimer();
    StopExitCountdown();
    Hide();
}

void StatTable::OnBuyAttackClick() {
    OnBuyBonusClick(BonusType::Attack, *btnBonusBuyAttack);
}

void StatTable::OnBuyReloadClick() {
    OnBuyBonusClick(BonusType::Reload, *btnBonusBuyReload);
}

// Sells one bonus for the next life. The battle and the server both get the price that was paid,
// so they are told before currentBonusPrice goes up.
void StatTable::OnBuyBonusClick(BonusType bonusType, engine::Button& button) {
    if (!profile->WriteoffBalance(Price::Gold(currentBonusPrice))) return;
    BattleController::RememberBonus(bonusType, currentBonusPrice);
    // Has to come before RefreshBonusButtons(false), which recognises a bought bonus by its
    // disabled button.
    button.SetInteractable(false);
    battleServer->BuyRespawnBonus(bonusType, currentBonusPrice);
    // The fraction is cut off. From 10 with a ratio of 1.5 the second bonus costs 15, and the next
    // one, after another death, 22.
    currentBonusPrice =
        static_cast<int>(GameData::BonusPriceIncreaseRatio * static_cast<float>(currentBonusPrice));
    RefreshBonusButtons(false);
    OfferInstantRespawn();

    // One purchase gives two events with the same category, one labelled with the bonus and one
    // with the vehicle.
    LogPurchase(sceneLauncher->CurrentMap(), Category::RespawnBonusBuying, Subject::BonusType, bonusType,
                profile->Level());
    LogPurchase(sceneLauncher->CurrentMap(), Category::RespawnBonusBuying, Subject::VehicleID,
                profile->InstalledVehicle(), profile->Level());
    AppMetricaWrapper::ReportEvent(AppMetricaWrapper::Events::Buying)
        .Next(AppMetricaWrapper::ParameterLevel1::InGame)
        .Next(AppMetricaWrapper::ParameterLevel2::RespawnBonus)
        .AddLevelInValue()
        .Send();
}

// With forceOn, at the start of a respawn countdown, both bonuses are put on offer anew. Without
// it, after a purchase, only a button that is still enabled gets the raised price, and it is
// disabled if the gold no longer suffices.
void StatTable::RefreshBonusButtons(bool forceOn) {
    // No bonus is sold for a life that won't begin before the battle ends.
    const bool isOffered = WillRespawn() && profile->CanBuy(Price::Gold(currentBonusPrice));
    const auto refresh = [&](engine::Button& button, engine::Label& price) {
        if (!forceOn && !button.IsInteractable()) return;  // bought: it keeps the price that was paid
        price.SetText(std::to_string(currentBonusPrice));
        button.SetInteractable(isOffered);
    };
    refresh(*btnBonusBuyAttack, *lblBonusPriceAttack);
    refresh(*btnBonusBuyReload, *lblBonusPriceReload);
}

// --- Leaving

void StatTable::OnExitToHangarClick() {
    if (!profile->IsBattleTutorial()) return StartExitCountdown();
    messageBox->Show(
        IMessageBox::Type::Question, Localizer::GetText("lblSkipTutorialConfirm"),
        [self = engine::Handle(this)](IMessageBox::Answer answer) {
            // The battle goes on behind the question. By the time of the answer the table may be
            // gone, or the battle over, and an exit countdown would then replace the final table.
            if (self && answer == IMessageBox::Answer::Yes && !BattleController::IsBattleFinished())
                self->StartExitCountdown();
        });
}

void StatTable::StartExitCountdown() {
    // Goes past Show(), so no visibility event is sent; the window is already open when its button
    // is clicked.
    ShowTable(BattleController::GameStat(), TableState::ExitWaiting);
}

// Ends the countdown without leaving, as StopTimer() raises no OnStop. The counter has to be
// hidden separately, because StopTimer() leaves its object and text alone.
void StatTable::StopExitCountdown() {
    exitCounter->StopTimer();
    exitCounter->GetObject().SetActive(false);
}

void StatTable::OnQuitCancelClick() {
    // Must come first: ShowTable() returns early for AfterDeath while the exit counter is active.
    StopExitCountdown();
    if (state == TableState::AfterDeath) {
        // Without statistics, so the rows keep their last content while the respawn countdown
        // starts.
        ShowTable(nullptr, TableState::AfterDeath);
        return;
    }
    uiFrame->CloseCurrentWindow();
    Hide();
}

// Reached only when the exit count runs out, not when it is stopped. The flight is announced and
// the server told before the battle is left. The state was never BattleEnd here, so MyVehicleRank
// is still 99.
void StatTable::OnExitCounterStop() {
    splashScreen->SetActive(true);
    Dispatcher::Send(EventId::PlayerFled, EventInfo_SimpleEvent());
    battleServer->EndBattle("NormalDisconnectForUserRequest", {});
    battleController->ExitToHangar(true);
}

// Leaves the final table. The battle is over, so unlike OnExitCounterStop() this reports neither a
// flight nor an end to the server.
void StatTable::OnEndClick() {
    GetObject().SetActive(false);
    battleController->ExitToHangar(true);
}

void StatTable::OnShareButtonClick() {
    engine::LogWarning("Share button pressed");
    socialSettings->ShareScreenshot(Localizer::GetText("textBattleRatingPost"));
}
