#pragma once

#include <string_view>

#include "engine/content/Template.h"
#include "game/hangar/result/BattleStatisticsFrameRow.h"
#include "game/model/Price.h"

class AudioDispatcher;
class BattleServer;
class ColorAlphaVipChanger;
class HangarController;
class ISocialSettings;
class PriceRenderer;
class ScoreCounter;
class ThirdPartyAdsManager;
struct BattleResult;
namespace Http {
class IManager;
}

/// The hangar's window after a battle: the outcome, the statistics and the income, as the game server has counted them.
class AfterBattleStatistic : public engine::Component {
    ENGINE_CLASS(AfterBattleStatistic)
public:
    void OnSubmitClick();
    void OnGetDoubleRewardForAdsViewingClick();
    void OnShareButtonClick();

    /// Shows the award for the place or the victory.
    void UpdateReward(const VQ::Price& price);
    /// A value below 1 gets no row.
    void CreateRow(int value, std::string_view locKey, BattleStatisticsType type);

protected:
    void OnCreate() override;

private:
    void ShowOutcome(const BattleResult& result);
    void ShowDeathmatchOutcome(const BattleResult& result);
    void ShowTeamOutcome(const BattleResult& result);
    void ShowStatistics(const BattleResult& result);
    bool HasIncome(const BattleResult& result) const;

    engine::Handle<engine::SceneObject> battleStatisticsFrame;
    engine::TemplateOf<BattleStatisticsFrameRow> battleStatisticsTableRowTemplate;
    engine::Handle<engine::Label> lblBattleResult, lblWinLose;
    engine::Handle<PriceRenderer> winnerReward;
    ObjectList teamModeObjects, deathmatchObjects;
    ObjectList winObjects, defeatObjects;  // a first place is a victory too
    ObjectList objectsActivatedIfVip, objectsDisactivatedIfVip;
    engine::Color colorTeamModeWin, colorTeamModeDefeat;
    engine::Handle<engine::SceneObject> btnGetDoubleRewardForAdsViewing;
    std::vector<engine::Handle<ColorAlphaVipChanger>> alphaChangers;

    IProfile* profile = nullptr;
    ISocialSettings* socialSettings = nullptr;
    BattleServer* battleServer = nullptr;
    AudioDispatcher* audioDispatcher = nullptr;
    ScoreCounter* scoreCounter = nullptr;
    HangarController* hangarController = nullptr;
    ThirdPartyAdsManager* thirdPartyAdsManager = nullptr;
    Http::IManager* http = nullptr;
    bool playMoneySound = false;
};
