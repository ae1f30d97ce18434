// The score table of a battle. The same window is the respawn screen, the exit confirmation and the final table.
//
//     frame.ForceOpenWindow(battleStatTable);
//     StatTable::Show(statistics, ownId, StatTable::TableState::AfterDeath);
#pragma once

#include "engine/content/Template.h"
#include "game/app/Dispatcher.h"
#include "game/battle/score/PlayerStat.h"
#include "game/hud/Widgets.h"
#include "game/hud/score/StatTableRows.h"
#include "game/model/records/BonusType.h"

class BattleServer;
class Counter;
class IMessageBox;
class ISceneLauncher;
class ISocialSettings;
class ISplashScreen;
class ScoreCounter;
class UIFrame;

class StatTable : public engine::Component {
    ENGINE_CLASS(StatTable)
public:
    ENGINE_NESTED_ENUM(TableState, AfterDeath = 0, Quit = 1, BattleEnd = 2, ExitWaiting = 3, None = 4)
    /// An object that is shown in one state only.
    struct TableStatePart {
        ENGINE_RECORD(TableStatePart)
        TableState name = TableState::None;
        engine::Handle<engine::SceneObject> obj;
    };

    /// MyVehicleRank of a player who was removed for inactivity.
    static constexpr int kKickedOutRank = 101;

    // --- The last battle; these outlive its scene.
    /// The own place from 1; 99 before the end, after a defeat or after leaving, 100 after a failure, 101 after a kick.
    inline static int MyVehicleRank = 0;
    /// The final table had more than one vehicle.
    inline static bool IsEnoughPlayers = false;

    // --- The table of the running battle. Without one these do nothing.
    inline static engine::Handle<StatTable> instance;
    /// The respawn countdown has ended. Cleared with the table.
    inline static engine::Event<> OnStopRespawnCounter;

    /// The caller opens the window.
    static void Show(const PlayerStats& statistics, int ownId, TableState state);
    /// Tells the HUD that the table is gone; the caller closes the window.
    static void Hide();
    static void Refresh(const PlayerStats& statistics);
    static TableState State() { return instance ? instance->state : TableState::None; }
    static bool OnScreen();
    /// False after a death and after the battle: the back key can't close the table then.
    static bool ChangeVisibilityAllowed();

    // --- Buttons
    void OnInstantRespawnClick();
    void OnExitToHangarClick();
    void OnQuitCancelClick();
    void OnEndClick();
    void OnShareButtonClick();

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    static constexpr int kUnranked = 99;

    void Initialize(EventId, EventInfo*);
    void OnMyVehicleRespawned(EventId, EventInfo*);
    void OnConnectionLost(EventId, EventInfo*);

    /// Without statistics the rows stay as they are.
    void ShowTable(const PlayerStats* statistics, TableState newState);
    void StartRespawnCountdown();
    void OfferInstantRespawn();
    /// Whether the countdown will end before the battle does.
    bool WillRespawn() const;
    void StopRespawnCounter() { OnStopRespawnCounter(); }
    void StartExitCountdown();
    void StopExitCountdown();
    void OnExitCounterStop();
    bool IsSandboxRespawnFree() const;
    bool IsRespawnFree() const;

    void OnBuyAttackClick();
    void OnBuyReloadClick();
    void OnBuyBonusClick(BonusType bonusType, engine::Button& button);
    void RefreshBonusButtons(bool forceOn);

    void FillRows(const PlayerStats& statistics);
    /// Not after a team's defeat, a failure or a kick: the server pays the award of the place that it is told.
    bool DoesRankCount() const;

    std::vector<StatTableRows::RowTemplate> rowTemplates;
    std::vector<TableStatePart> tableStateParts;
    engine::Handle<Counter> respawnCounter, exitCounter;
    ObjectList objectsActivatedIfNewbieSandBox, objectsActivatedIfVip, objectsDisactivatedIfVip;
    ObjectList objectsActivatedIfDeathmatch, objectsActivatedIfTeamMode;
    engine::Handle<engine::Button> btnInstantRespawn, btnBonusBuyAttack, btnBonusBuyReload;
    engine::Handle<engine::Label> lblBonusPriceAttack, lblBonusPriceReload, lblHeader, lblEndReason;
    engine::Handle<engine::Label> lblHastenPrice, lblNextLifeBonuses;
    engine::Handle<engine::SceneObject> respawnIn, tooLateToRespawn;  // one of them
    std::vector<engine::Handle<TweenBase>> afterBattleTweens;
    engine::Handle<engine::SceneObject> tableBody1, tableBody2;
    std::shared_ptr<engine::SpriteAtlas> flagsAtlas;

    IProfile* profile = nullptr;
    ISceneLauncher* sceneLauncher = nullptr;
    ISocialSettings* socialSettings = nullptr;
    BattleController* battleController = nullptr;
    BattleServer* battleServer = nullptr;
    ScoreCounter* scoreCounter = nullptr;
    engine::Container* instantiator = nullptr;
    ISplashScreen* splashScreen = nullptr;
    UIFrame* uiFrame = nullptr;
    IMessageBox* messageBox = nullptr;

    Dispatcher::Subscriptions subscriptions;
    std::optional<StatTableRows> rows;  // once the room is joined
    TableState state = TableState::None;
    int currentBonusPrice = 0;  // in gold
};
