// The income columns of the result window: as an ordinary player earns it, and as a VIP does.
#pragma once

#include <string_view>

#include "engine/content/Template.h"
#include "game/hud/Widgets.h"

class BattleServer;
class ColorAlphaVipChanger;
class IBankModel;
class SaleSticker;
struct LoadingState;

ENGINE_ENUM(IncomeTypes, Experience = 0, Silver = 1, Gold = 2, Fuel = 3)

struct IncomeParameters {
    ENGINE_RECORD(IncomeParameters)
    IncomeTypes incomeTypes = IncomeTypes::Experience;
    engine::Color color = engine::Color::White();
    std::shared_ptr<engine::Sprite> sprite;
};

class IncomeFrameRow : public engine::Component {
    ENGINE_CLASS(IncomeFrameRow)
public:
    /// `explanation` is the key of a text; empty for none.
    void Init(int value, IncomeTypes incomeTypes, std::string_view explanation);

private:
    engine::Handle<engine::UIImage> image;
    engine::Handle<engine::Label> lblValue, lblExplanation;
    engine::Handle<ColorAlphaVipChanger> alphaChanger;
    std::vector<IncomeParameters> incomeParameters;  // in the order of the types
    IProfile* profile = nullptr;
};

class AfterBattleIncomeFrame : public engine::Component {
    ENGINE_CLASS(AfterBattleIncomeFrame)
public:
    /// False, and no row, for a value below 1.
    bool CreateFrameRow(engine::SceneObject& container, int value, IncomeTypes incomeTypes);

protected:
    void OnCreate() override;
    virtual void LoadIncome();

    BattleServer* battleServer = nullptr;
    int exp = 0, gold = 0, silver = 0, fuel = 0;

private:
    engine::TemplateOf<IncomeFrameRow> frameRowTemplate;
    engine::Container* instantiator = nullptr;
};

/// It also reports the income to the analytics. Its column is hidden while no player can be a VIP.
class AfterBattleIncomeFrameVip : public AfterBattleIncomeFrame {
    ENGINE_CLASS(AfterBattleIncomeFrameVip)
protected:
    void OnCreate() override;
    void LoadIncome() override;

private:
    engine::Handle<engine::SceneObject> column;
    engine::Handle<SaleSticker> saleSticker;
    IBankModel* bankModel = nullptr;
    IProfile* profile = nullptr;
    LoadingState* loading = nullptr;
};
