/*
 * Fills an income column with one row per kind of income that the battle brought. OnCreate first
 * calls the virtual LoadIncome, which copies the battle result into the shared fields, and then
 * makes the rows from those fields. The VIP column reuses this path and overrides LoadIncome to
 * replace two of the figures. After its rows exist it reports the same fields to the analytics and
 * decides whether its sticker and column are shown.
 */
#include "game/hangar/result/AfterBattleIncomeFrame.h"

#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "engine/services/Container.h"
#include "game/economy/SaleSticker.h"
#include "game/economy/bank/Products.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/LoadingState.h"
#include "game/server/BattleServer.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/widgets/state/ColorAlphaVipChanger.h"

ENGINE_MEMBERS(IncomeParameters) {
    members.Field("incomeTypes", &IncomeParameters::incomeTypes);
    members.Field("color", &IncomeParameters::color);
    members.Field("sprite", &IncomeParameters::sprite);
}

ENGINE_MEMBERS(IncomeFrameRow, engine::Component) {
    members.Required("image", &IncomeFrameRow::image);
    members.Required("lblValue", &IncomeFrameRow::lblValue);
    members.Required("lblExplanation", &IncomeFrameRow::lblExplanation);
    members.Required("alphaChanger", &IncomeFrameRow::alphaChanger);
    members.Required("incomeParameters", &IncomeFrameRow::incomeParameters);
    members.Service(&IncomeFrameRow::profile);
}

void IncomeFrameRow::Init(int value, IncomeTypes incomeTypes, std::string_view explanation) {
    // The type's number is the index, so Gold = 2 takes the third entry. The incomeTypes field of
    // the entry is not consulted, and a list that is too short makes at() throw.
    const IncomeParameters& look = incomeParameters.at(static_cast<std::size_t>(incomeTypes));
    lblValue->SetText(GameData::GetCultureSpecificFormatOfNumber(value));
    image->SetSprite(look.sprite);
    image->SetColor(look.color);
    alphaChanger->ChangeColor(profile->IsPlayerVIP());
    // The label's object is switched both ways, so the row doesn't depend on the state it had in
    // the template.
    lblExplanation->GetObject().SetActive(!explanation.empty());
    if (!explanation.empty()) lblExplanation->SetText(Localizer::GetText(explanation));
}

ENGINE_MEMBERS(AfterBattleIncomeFrame, engine::Component) {
    members.Required("frameRowTemplate", &AfterBattleIncomeFrame::frameRowTemplate);
    members.Service(&AfterBattleIncomeFrame::battleServer);
    members.Service(&AfterBattleIncomeFrame::instantiator);
}

void AfterBattleIncomeFrame::OnCreate() {
    // This must come before the rows: the fields start at 0, and a value of 0 creates no row.
    LoadIncome();
    CreateFrameRow(GetObject(), exp, IncomeTypes::Experience);
    CreateFrameRow(GetObject(), silver, IncomeTypes::Silver);
    CreateFrameRow(GetObject(), gold, IncomeTypes::Gold);
    CreateFrameRow(GetObject(), fuel, IncomeTypes::Fuel);
}

void AfterBattleIncomeFrame::LoadIncome() {
    const BattleResult& result = battleServer->Result();
    exp = result.experienceBase;
    silver = result.silverBase;
    gold = result.gold;
    fuel = result.fuel;
}

bool AfterBattleIncomeFrame::CreateFrameRow(engine::SceneObject& container, int value,
                                            IncomeTypes incomeTypes) {
    if (value < 1) return false;
    auto& row = instantiator->Create(frameRowTemplate, &container);
    row.GetObject().SetName(engine::NameOf(incomeTypes));
    // The empty explanation makes Init hide the explanation label.
    row.Init(value, incomeTypes, {});
    return true;
}

ENGINE_MEMBERS(AfterBattleIncomeFrameVip, AfterBattleIncomeFrame) {
    members.Required("column", &AfterBattleIncomeFrameVip::column);
    members.Required("saleSticker", &AfterBattleIncomeFrameVip::saleSticker);
    members.Service(&AfterBattleIncomeFrameVip::bankModel);
    members.Service(&AfterBattleIncomeFrameVip::profile);
    members.Service(&AfterBattleIncomeFrameVip::loading);
}

void AfterBattleIncomeFrameVip::OnCreate() {
    using AnalyticsEnums::Category;
    using AnalyticsEnums::Subject;
    // The base class loads the fields that the reports below read, so it has to run first.
    AfterBattleIncomeFrame::OnCreate();
    const auto report = [this](Category category, Subject label, int amount) {
        // Income that gets no row gets no event either: 0 gold sends nothing, while 1 gold sends
        // two events.
        if (amount < 1) return;
        AnalyticsEventParameters event;
        event.SetCategory(category).SetLabel(label, amount).SetValue(profile->Level());
        // Both events carry the same category, amount and level; the first has the scene as its
        // action, the second the installed vehicle.
        AnalyticsWrapper::LogEvent(event.SetAction(Subject::MapName, loading->PreviousScene));
        AnalyticsWrapper::LogEvent(event.SetAction(Subject::VehicleID, profile->InstalledVehicle()));
    };
    report(Category::SilverEarnedInBattle, Subject::SilverAmount, silver);
    report(Category::GoldEarnedInBattle, Subject::GoldAmount, gold);
    report(Category::ExperienceEarnedInBattle, Subject::ExperienceAmount, exp);
    saleSticker->SetActive(profile->IsVipSaleGoing());
    column->SetActive(Bank::IsVipObtainable(*bankModel, *profile));
}

void AfterBattleIncomeFrameVip::LoadIncome() {
    // The base call sets all four fields, then experience and silver are overwritten. With a
    // silverBase of 100 and a silverVIP of 150, silver ends as 150, while gold and fuel stay as
    // the base loaded them.
    AfterBattleIncomeFrame::LoadIncome();
    exp = battleServer->Result().experienceVIP;
    silver = battleServer->Result().silverVIP;
}
