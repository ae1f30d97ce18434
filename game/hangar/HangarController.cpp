/*
 * Runs the hangar scene from its start until a battle or quitting. OnCreate claims Instance and
 * subscribes; OnStart then runs RealStart, which credits fuel for the time away, starts the timer,
 * lifts the splash screen and decides on the pop-ups. hasReachedPopUps marks the point from which
 * windows may queue freely; until then EnqueueBehindResult holds them back. OnDestroy stores the
 * time of the visit, from which the next hangar counts the time away.
 */
#include "game/hangar/HangarController.h"

#include "engine/graphics/Graphics.h"
#include "engine/input/InputPlayer.h"
#include "engine/rooms/RoomClient.h"
#include "engine/scene/World.h"
#include "engine/services/Container.h"
#include "game/app/preferences/CacheManager.h"
#include "game/audio/SoundEnums.h"
#include "game/audio/voice/VoiceEventKey.h"
#include "game/battle/matchmaking/MatchMaker.h"
#include "game/economy/daily/IDailyBonusCalendarController.h"
#include "game/economy/kits/IBankKitsController.h"
#include "game/economy/offers/IFlashSaleController.h"
#include "game/hangar/stage/HangarVehicle.h"
#include "game/hud/score/StatTable.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/MapInfo.h"
#include "game/model/profile/UserVehicle.h"
#include "game/ports/IBankServiceCoordinator.h"
#include "game/ports/IBattleEntry.h"
#include "game/ports/IBattleStatistics.h"
#include "game/ports/IConsumableKitsModel.h"
#include "game/ports/IEntity.h"
#include "game/ports/IHangarCamera.h"
#include "game/ports/IHangarController.h"
#include "game/ports/IThirdPartyAdsManager.h"
#include "game/ports/ITutorialsModel.h"
#include "game/ports/VipState.h"
#include "game/progression/leaderboards/Leagues.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/services/push/PushNotifications.h"
#include "game/social/friends/FriendsManager.h"
#include "game/social/helpcalls/IHelpCallController.h"
#include "game/socialnet/SocialSettings.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/ISplashScreen.h"
#include "game/ui/windows/MessageBox.h"
#include "game/ui/windows/UIFrame.h"
#include "game/util/CollectionExtensions.h"

using namespace engine;

namespace {

const ActionName BACK("Back");
constexpr int kLaunchesBeforeRating = 5;

}  // namespace

// The windows are plain fields and may be unset in a template, which is why Open and Enqueue test
// them first.
ENGINE_MEMBERS(HangarController, engine::Component) {
    members.Required("mainMenu", &HangarController::mainMenu);
    members.Field("quitGame", &HangarController::quitGame);
    members.Field("levelUpAward", &HangarController::levelUpAward);
    members.Field("updateGame", &HangarController::updateGame);
    members.Field("enterNickName", &HangarController::enterNickName);
    members.Field("afterBattleStatistic", &HangarController::afterBattleStatistic);
    members.Field("refillGasTank", &HangarController::refillGasTank);
    members.Field("vipPage", &HangarController::vipPage);
    members.Field("bankWindow", &HangarController::bankWindow);
    members.Field("flashSaleWindow", &HangarController::flashSaleWindow);
    members.Field("dailyBonusWindow", &HangarController::dailyBonusWindow);
    members.Field("linkAccountPage", &HangarController::linkAccountPage);
    members.Field("rateThisGame", &HangarController::rateThisGame);
    members.Field("friendInviteWindow", &HangarController::friendInviteWindow);
    members.Field("mapSelection", &HangarController::mapSelection);
    members.Required("screenBlocker", &HangarController::screenBlocker);
    members.Service(&HangarController::sceneLauncher);
    members.Service(&HangarController::splashScreen);
    members.Service(&HangarController::profile);
    members.Service(&HangarController::leagues);
    members.Service(&HangarController::thirdPartyAdsManager);
    members.Service(&HangarController::pushNotifications);
    members.Service(&HangarController::hangarCamera);
    members.Service(&HangarController::uiFrame);
    members.Service(&HangarController::battleEntry);
    members.Service(&HangarController::battleStatistics);
    members.Service(&HangarController::bankServiceCoordinator);
    members.Service(&HangarController::flashSaleController);
    members.Service(&HangarController::dailyBonusCalendarController);
    members.Service(&HangarController::consumableKitsModel);
    members.Service(&HangarController::tutorialsModel);
    members.Service(&HangarController::bankKitsController);
    members.Service(&HangarController::helpCallController);
    members.Service(&HangarController::vipState);
    members.Service(&HangarController::messageBox);
    members.Service(&HangarController::gameData);
}

// --- Start and end

void HangarController::OnCreate() {
    // Leaves Instance unclaimed, and by that OnStart and OnDestroy know that this object has
    // nothing to start or store.
    if (!GameData::ServerDataReceived()) return sceneLauncher->GotoLoadingScene();
    Instance = this;
    Graphics::KeepAwake(true);
    // The first timer tick refuels for the time since this moment.
    lastTick = GameData::GetCorrectedTime();
    // A room that is still joined, as after a battle, is left before the hangar goes on.
    if (RoomClient::Current().State() != RoomState::Disconnected) RoomClient::Current().Disconnect();

    // Handlers of a destroyed object are dropped, so these need no removal.
    bankServiceCoordinator->OnNavigateToBank.Add(this, &HangarController::PassEnterToBank);
    // Unlike the handlers around it, this override is taken back in OnDestroy.
    bankServiceCoordinator->AddBankNavigationOverride(ProductType::Vip,
                                                      {this, &HangarController::PassEnterToVipShop});
    flashSaleController->OnNavigateToFlashSale.Add(this, &HangarController::PassEnterToFlashSale);
    flashSaleController->OnFlashSaleExpired.Add(this, &HangarController::CloseFlashSaleWindow);
    dailyBonusCalendarController->OnNavigateToDailyBonus.Add(this, &HangarController::PassEnterToDailyBonus);
    bankKitsController->OnKitBuyingEvent.Add(this, &HangarController::CloseAllWindows);
    helpCallController->OnMessageClick.Add(this, &HangarController::OpenMapSelectionWindow);
}

void HangarController::OnStart() {
    if (Instance == this) StartRoutine(RealStart());
}

void HangarController::OnDestroy() {
    if (Instance != this) return;
    // VIP time that ended during a battle: the next hangar shows its result.
    if (!hasReachedPopUps) vipState->IsHangarReloadRequired = false;
    bankServiceCoordinator->RemoveBankNavigationOverride(ProductType::Vip);
    // Without a loaded clock there is no time to store. FirstEnter then stays as it was too.
    if (!GameData::TimeLoaded()) return;
    profile->SetLastVisit(GameData::CurrentTimeStamp());
    IHangarController::FirstEnter = false;
}

Routine HangarController::RealStart() {
    Dispatcher::Send(EventId::AfterLocalizationLoad, EventInfo_SimpleEvent());
    co_await NextFrame();
    co_await NextFrame();
    // The first frames compile shaders and take longest, so they are drawn behind the splash screen.
    hangarCamera->SetIsOn(true);

    if (IHangarController::FirstEnter) {
        // Both have to be zero: a player who has spent all the silver but owns a vehicle keeps the
        // profile as it is.
        if (profile->InstalledVehicle() == 0 && profile->Silver() == 0) profile->LoadDefaults();
        // From seconds: 12.5 becomes 12500.
        const auto milliseconds = static_cast<std::int64_t>(World::Current().RealTime() * 1000);
        AnalyticsWrapper::LogTiming(
            AnalyticsTimingParameters().SetTimingCategory("Loading").SetTimingInterval(milliseconds));
        // A required update ends the routine here. isInitialized stays false, so the Back key does
        // nothing, and neither the refuelling timer nor the pop-ups start.
        if (gameData->ImportantUpdate()) {
            Open(updateGame);
            Dispatcher::Send(EventId::GameUpdateRequired);
            co_await RealSeconds(1);
            co_await RevealHangar();
            co_return;
        }
    }

    // A last visit of 0 means that none is stored, and a clock that went back gives a negative
    // time; neither adds fuel.
    const double away = GameData::CurrentTimeStamp() - profile->LastVisit();
    if (profile->LastVisit() > 0 && away > 0) RefuelByTime(away);
    subscriptions.Add(EventId::TimerTick, {this, &HangarController::HangarTimerTick});
    // From here OnFrame answers the Back key. The time away has been credited by now, so the ticks
    // add to the full amount.
    isInitialized = true;
    if (!IHangarController::FirstEnter) profile->SaveToServer();  // the battle's results

    co_await RealSeconds(0.4f);
    // Sent while the splash screen is still up, so what its handlers build or open can appear
    // together with the hangar.
    Dispatcher::Send(EventId::AfterHangarInit, EventInfo_SimpleEvent());
    co_await RevealHangar();
    CacheManager::ClearOutdatedCache();

    // A reload is no return from a battle: the player has seen the pop-ups.
    hasReachedPopUps = std::exchange(vipState->IsHangarReloadRequired, false);
    // The right side of |= runs even when the first flag was set, so both are cleared. With || the
    // second could stay set and suppress the pop-ups of a later hangar.
    hasReachedPopUps |= std::exchange(ISocialSettings::IsHangarReloadRequired, false);
    if (!hasReachedPopUps) ShowPopUps();
    co_await Until([this] { return hasReachedPopUps; });  // a video may come before the result
    // The list is emptied before the windows are queued. By now hasReachedPopUps is set, so later
    // ones go straight to the queue.
    for (const Window& window : std::exchange(windowsBehindResult, {}))
        Enqueue(window);
}

// Either way OpenFirstWindow has to run in the end, since RealStart waits for the flag that it
// sets. The three checks at the end don't wait for the video.
void HangarController::ShowPopUps() {
    if (IHangarController::FirstEnter || !tutorialsModel->AllTutorialsCompleted()) {
        OpenFirstWindow();
    } else {
        splashScreen->ShowWaitingIndicator(true);
        thirdPartyAdsManager->ShowInterstitialVideo(
            AdsShowingMode::AfterBattle, Delegate<void()>(this, &HangarController::OpenFirstWindow));
    }
    CheckForDiscountsStates();
    CheckForLevelUpPopup();
    CheckForRateThisGame();
}

// With no installed vehicle the splash screen goes at once; otherwise it stays until the vehicle
// has loaded, so that the player doesn't see an empty stage.
Routine HangarController::RevealHangar() {
    const HangarVehicle* vehicle = profile->InstalledHangarVehicle();
    co_await Until([&] { return !vehicle || !vehicle->IsLoading(); });
    splashScreen->SetActive(false);
    splashScreen->ShowWaitingIndicator(false);
}

void HangarController::OpenFirstWindow() {
    // Set before the early return below, because RealStart waits for it on a first entry too.
    hasReachedPopUps = true;
    splashScreen->ShowWaitingIndicator(false);
    if (IHangarController::FirstEnter) {
        // Forced: a window that opened on AfterHangarInit may still be fading in.
        if (enterNickName && !profile->NickEntered() && !profile->NickRejected())
            uiFrame->ForceOpenWindow(enterNickName);
        // A first entry follows no battle, so there is no result to show.
        return;
    }
    // An id of 0 means that the player got no vehicle in the battle, and then the result window is
    // left out.
    const bool hadVehicle = battleStatistics->BattleStats().At("MyPlayerId") > 0;
    if (hadVehicle) Enqueue(afterBattleStatistic);
}

// Runs with the pop-ups and on each timer tick, but sends an event just when a discount has begun
// or ended since the last look.
void HangarController::CheckForDiscountsStates() {
    for (const auto& [id, kit] : consumableKitsModel->InfoModels()) {
        std::optional<DiscountInfo> discount = kit->Discount();
        if (!discount || !discount->IsStateChanged()) continue;
        discount->LastCheckDiscountState = discount->IsActive();
        // The discount is a local copy. Without handing it back the remembered state would be
        // lost, and the same change would be reported on the next tick.
        kit->SetDiscount(discount);
        Dispatcher::Send(
            EventId::DiscountStateChanged,
            EventInfo_U({static_cast<int>(Entities::EntityTypes::consumableKit), id, discount->IsActive()}));
    }
}

void HangarController::CheckForLevelUpPopup() {
    // One window serves several awards, so a single pending one is enough and it is queued once.
    // Level 7 with 6 as the last awarded level opens it, for example.
    if (profile->Level() > profile->LastLevelUpAward() || !profile->GoldKitAwardIsObtained() ||
        profile->AnyProKitAwardsAvailable() || leagues->AnyLeagueAwardAvailable())
        Enqueue(levelUpAward);
}

void HangarController::CheckForRateThisGame() {
    // The rank is that of the last battle, so it says nothing on a first entry.
    const bool hasJustWon = !IHangarController::FirstEnter && StatTable::MyVehicleRank == 1;
    const bool isWorthAsking =
        !profile->RatedForBonus() && !profile->IsGameRated() && !gameData->MarketURL().empty();
    // Asks after a first place, from the fifth launch on, and just where there is a store page to
    // rate on.
    if (!SocialSettings::IsWebPlatform() && hasJustWon && isWorthAsking &&
        profile->LaunchesCount() >= kLaunchesBeforeRating)
        Enqueue(rateThisGame);
}

// --- Fuel

void HangarController::HangarTimerTick(EventId, EventInfo*) {
    const float now = GameData::GetCorrectedTime();
    // exchange returns the old time and stores the new one in a single step: with 100 stored and
    // 103 now, 3 seconds are credited. A late tick thus loses no fuel.
    RefuelByTime(now - std::exchange(lastTick, now));
    CheckForDiscountsStates();
    FriendsManager::UpdateFriends();
}

// With a refuellingTime of 300, 600 seconds add 2 units of fuel. A refuellingTime of 0 adds none
// and avoids the division.
void HangarController::RefuelByTime(double seconds) {
    // The server's clock may be a moment ahead of ours, which must not drain a tank that it has just filled.
    if (seconds > 0 && GameData::refuellingTime > 0)
        profile->SetFuel(profile->Fuel() + seconds / GameData::refuellingTime);
}

// --- Entering a battle

bool HangarController::HasFuelFor(int fuelRequired) {
    // Exactly enough passes. On a shortage the refill window and the voice are started here, so
    // the caller has nothing left to do but return.
    if (profile->Fuel() >= fuelRequired) return true;
    OpenRefillGasTank();
    Dispatcher::Send(EventId::VoiceRequired, VoiceEvent{VoiceEventKey::NotEnoughFuel});
    return false;
}

// Checks come first and changes after them, so a failed attempt leaves the hangar usable and can
// be repeated. While a battle is being entered, further calls just refresh the friends.
void HangarController::EnterBattle(MapId mapId, ISceneLauncher::ExtraBindings extraBindings) {
    FriendsManager::ForceUpdateFriends();
    if (isBattleEntering) return;
    const auto* map = GameData::allMapsDic.Find(mapId);
    if (!map) return LogError("The map {0} is not found in server data!", mapId);
    // Read before mapId is replaced by the drawn map, whose price may differ.
    const int fuelRequired = (*map)->fuelRequired;  // a random map has its own price

    if (mapId == MapId::random_map) {
        // Drawing from an empty set has no result, so it is ruled out first.
        if (GameData::availableMapsDic.IsEmpty()) return LogError("No map is available");
        mapId = CollectionExtensions::GetRandomItem(GameData::availableMapsDic.Items()).first;
        LogInfo("Go to map {0}, Chosen random map", mapId);
    } else {
        LogInfo("Go to map {0}", mapId);
    }

    if (!HasFuelFor(fuelRequired)) return;
    // Set after the last check that can fail. From now on a second press is ignored, and so is the
    // Back key in OnFrame; set earlier, a lack of fuel would lock the player out of battles.
    isBattleEntering = true;
    // Battles cost nothing until the battle tutorial is completed. The price is recorded here, and
    // the tank isn't touched.
    profile->SetFuelRequired(profile->IsBattleTutorialCompleted() ? fuelRequired : 0);
    battleEntry->SetMainVehicle(
        std::make_shared<UserVehicle>(profile->InstalledVehicle(), profile->InstalledVehicleUpgrades()));
    // Covers the screen before the launch, so that no other button is pressed while the battle
    // loads.
    uiFrame->ShowPanel(screenBlocker);
    sceneLauncher->EnterBattle(mapId, std::move(extraBindings));
}

// At level 1 or below the player goes straight to the first available map with an ordinary
// matchmaker. True means that the matter is dealt with, even when no map was available or the fuel
// ran short, so the caller shouldn't open the selection.
bool HangarController::SkipMapSelection() {
    if (profile->Level() > 1) return false;
    if (GameData::availableMapsDic.IsEmpty())
        LogError("No map is available");
    else
        EnterBattle(GameData::availableMapsDic.begin()->first,
                    [](Container& battle) { battle.Bind<IMatchMaker>().To<MatchMaker>(); });
    return true;
}

// --- Windows

void HangarController::Open(const Window& window) {
    if (window) uiFrame->OpenWindow(window, false);
}
void HangarController::Enqueue(const Window& window) {
    if (window) uiFrame->EnqueueWindow(window);
}
// Before the pop-ups a window is held back, once at most; afterwards it goes directly to the
// queue. RealStart releases the held ones in the order in which they came.
void HangarController::EnqueueBehindResult(const Window& window) {
    if (hasReachedPopUps)
        Enqueue(window);
    else if (std::ranges::find(windowsBehindResult, window) == windowsBehindResult.end())
        windowsBehindResult.push_back(window);
}
void HangarController::OpenLinkAccountPage() {
    if (SocialSettings::IsAnyServiceAvailable()) Open(linkAccountPage);
}
void HangarController::CloseFlashSaleWindow() {
    // The window may still be held back. Left in the list, it would open after the sale had ended.
    std::erase(windowsBehindResult, flashSaleWindow);
    if (flashSaleWindow) uiFrame->ForceCloseWindow(flashSaleWindow);
}
void HangarController::CloseAllWindows() {
    uiFrame->CloseAllWindows();
}

void HangarController::NavigateToVipShop(bool showMessageBox, std::function<void()> negativeCallback,
                                         std::function<void()> positiveCallback) {
    // Without the question neither callback is called.
    if (!showMessageBox) return PassEnterToVipShop();
    // The hangar may be gone by the time the player answers, so it is held by a handle. The
    // callbacks are copied and run even then; just the way to the shop is dropped.
    const auto answered = [self = Handle(this), negativeCallback,
                           positiveCallback](MessageBox::Answer answer) {
        if (answer == MessageBox::Answer::No && negativeCallback) negativeCallback();
        if (answer != MessageBox::Answer::Yes) return;
        // Runs before the shop opens, so the caller can still close or store its own things.
        if (positiveCallback) positiveCallback();
        if (self) self->PassEnterToVipShop();
    };
    messageBox->Show(MessageBox::Type::Question, Localizer::GetText("allOnlyForVip"), answered);
}

// --- Back key and quitting

void HangarController::OnFrame() {
    if (isInitialized && !isBattleEntering && InputPlayer::Get().WentDown(BACK)) OnBackButtonClick();
}
// Remembers whether a message box was up when the last frame ended. A box may close on the same
// press that OnFrame sees; without this flag that one press would close the box and also go back
// in the hangar.
void HangarController::OnLateFrame() {
    isBackTaken = MessageBox::IsShown();
}

void HangarController::OnBackButtonClick() {
    // Played even when the press is then ignored.
    Dispatcher::Send(EventId::HangarSoundRequired, HangarSoundEvent{UIHangarSoundEnum::Back, false});
    if (isBackTaken || MessageBox::IsShown()) return;
    const WindowController* window = uiFrame->CurrentWindow();
    // At the bottom, with no window or the main menu, Back leads to the question about quitting.
    // Elsewhere it goes one window back, unless that window forbids it.
    if (!window || window->ScreenId() == UIFrame::IdOf(mainMenu))
        Open(quitGame);
    else if (!window->DisableBackButton())
        uiFrame->GoBack();
}

void HangarController::QuitGame(IMessageBox::Answer answer) {
    if (answer != IMessageBox::Answer::Yes) return;
    // Has to come before quitting, since nothing can be scheduled after that.
    pushNotifications->ScheduleLocalNotifications();
    GameData::QuitGame();
}

// Quits through QuitGame with a Yes, so the notifications are scheduled on this way too. If the
// hangar is destroyed before the video ends, the callback does nothing and the game goes on.
void HangarController::ShowAdsAndQuitGame() {
    splashScreen->ShowWaitingIndicator(true);
    thirdPartyAdsManager->ShowInterstitialVideo(AdsShowingMode::OnQuit, [self = Handle(this)] {
        if (!self) return;
        self->splashScreen->ShowWaitingIndicator(false);
        self->QuitGame(IMessageBox::Answer::Yes);
    });
}
