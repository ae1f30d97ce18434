#pragma once

#include <functional>

#include "engine/content/Template.h"
#include "game/app/Dispatcher.h"
#include "game/ports/ISceneLauncher.h"
#include "game/ui/windows/IMessageBox.h"

class GameData;
class IBankKitsController;
class IBankServiceCoordinator;
class IBattleEntry;
class IBattleStatistics;
class IConsumableKitsModel;
class IDailyBonusCalendarController;
class IFlashSaleController;
class IHangarCamera;
class IHelpCallController;
class IProfile;
class ISplashScreen;
class IThirdPartyAdsManager;
class ITutorialsModel;
class Leagues;
class PushNotifications;
class UIFrame;
struct VipState;

/// Runs the scene between battles: its start, refuelling, window navigation and entering a battle.
///
///     AfterLocalizationLoad -> fuel for the time away -> AfterHangarInit -> splash screen hidden -> pop-ups
class HangarController : public engine::Component {
    ENGINE_CLASS(HangarController)
public:
    /// None outside of the hangar.
    inline static engine::Handle<HangarController> Instance;

    // --- What the layers below reach through IHangarController, which describes it
    bool IsInitialized() const { return isInitialized; }
    void RefuelByTime(double seconds);
    void OnBackButtonClick();
    void QuitGame(IMessageBox::Answer answer);
    void ShowAdsAndQuitGame();

    // --- Entering a battle
    /// Offers a refill when there is too little.
    bool HasFuelFor(int fuelRequired);
    /// `random_map` stands for any available one. With too little fuel it offers a refill instead. The bindings name
    /// the battle's matchmaker.
    void EnterBattle(MapId mapId, ISceneLauncher::ExtraBindings extraBindings);
    /// Takes a player of level 1 to the first map at once; false for all others.
    bool SkipMapSelection();

    // --- Windows
    /// For what the hangar brings up by itself: after a battle its result comes first.
    void EnqueueBehindResult(const std::shared_ptr<engine::Template>& window);
    void PassEnterToBank() { Open(bankWindow); }
    void PassEnterToVipShop() { Open(vipPage); }
    /// With `showMessageBox` it asks first, and one of the callbacks runs on the answer.
    void NavigateToVipShop(bool showMessageBox, std::function<void()> negativeCallback = {},
                           std::function<void()> positiveCallback = {});
    void PassEnterToFlashSale() { EnqueueBehindResult(flashSaleWindow); }
    void CloseFlashSaleWindow();
    void PassEnterToDailyBonus() { EnqueueBehindResult(dailyBonusWindow); }
    void OpenRefillGasTank() { Open(refillGasTank); }
    /// Does nothing where there is no social network.
    void OpenLinkAccountPage();
    void OpenFriendInviteWindow() { Open(friendInviteWindow); }
    void OpenMapSelectionWindow() { Open(mapSelection); }
    void CloseAllWindows();

    /// The lock of everything that spends: set from the sending of a shop's request to its response. The bank lets no
    /// other purchase begin meanwhile.
    bool isWaitingForSaving = false;

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void OnDestroy() override;

private:
    using Window = std::shared_ptr<engine::Template>;

    engine::Routine RealStart();
    engine::Routine RevealHangar();
    void ShowPopUps();
    void OpenFirstWindow();
    void CheckForDiscountsStates();
    void CheckForLevelUpPopup();
    void CheckForRateThisGame();
    void HangarTimerTick(EventId, EventInfo*);

    /// A window that the template leaves out is skipped.
    void Open(const Window& window);
    void Enqueue(const Window& window);

    Window mainMenu, quitGame, levelUpAward, updateGame, enterNickName, afterBattleStatistic, refillGasTank,
        vipPage, bankWindow, flashSaleWindow, dailyBonusWindow, linkAccountPage, rateThisGame,
        friendInviteWindow, mapSelection;
    Window screenBlocker;  // a panel that covers the screen on the way into a battle

    bool isInitialized = false, hasReachedPopUps = false, isBattleEntering = false;
    std::vector<Window> windowsBehindResult;  // asked for before the hangar has reached its pop-ups
    bool isBackTaken = false;                 // by the message box that was open when the frame began
    float lastTick = 0;                       // GameData::GetCorrectedTime

    ISceneLauncher* sceneLauncher = nullptr;
    ISplashScreen* splashScreen = nullptr;
    IProfile* profile = nullptr;
    GameData* gameData = nullptr;
    IMessageBox* messageBox = nullptr;
    VipState* vipState = nullptr;
    Leagues* leagues = nullptr;
    IThirdPartyAdsManager* thirdPartyAdsManager = nullptr;
    PushNotifications* pushNotifications = nullptr;
    UIFrame* uiFrame = nullptr;
    IHangarCamera* hangarCamera = nullptr;
    IBattleEntry* battleEntry = nullptr;
    IBattleStatistics* battleStatistics = nullptr;
    IBankServiceCoordinator* bankServiceCoordinator = nullptr;
    IFlashSaleController* flashSaleController = nullptr;
    IDailyBonusCalendarController* dailyBonusCalendarController = nullptr;
    IConsumableKitsModel* consumableKitsModel = nullptr;
    ITutorialsModel* tutorialsModel = nullptr;
    IBankKitsController* bankKitsController = nullptr;
    IHelpCallController* helpCallController = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
