/*
 * Reads the options' bonus section, finds the cheapest product that brings the bonus, and tracks
 * whether the player owns the free vehicle. The controller receives the server's options and
 * profile and passes the results to the model. The model repeats its search when the options or
 * the product catalogue change, since the two arrive separately. Views follow the model through
 * its property notifications.
 */
#include "game/economy/offers/BonusForPurchase.h"

#include "engine/base/Log.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/IBankModel.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/util/CollectionExtensions.h"

using CollectionExtensions::Extract;
using engine::Value;

namespace {

/// Logs an error and returns `empty` when the key is missing or of another type.
Value Required(const Value& table, std::string_view key, Value empty) {
    Extract(table, key, empty);
    return empty;
}

std::vector<int> ReadDecorations(const Value& owner) {
    std::vector<int> ids;
    const Value list = Required(owner, "decorations", Value::List());
    // An element that isn't a number becomes 0 and keeps its place, so the list's length stays the
    // same.
    for (const Value& id : list.Items())
        ids.push_back(ConvertTo<int>(id).value_or(0));
    return ids;
}

}  // namespace

BonusForPurchaseOptions BonusForPurchaseOptions::Parse(const Value& options) {
    BonusForPurchaseOptions bonus;
    // Each missing table is replaced by an empty one, so the reads below still work. Without the
    // whole section, every number keeps its default of 0 and the lists stay empty.
    const Value section = Required(options, "BonusItems", Value::Table());
    const Value tank = Required(section, "tank", Value::Table()),
                crew = Required(section, "crew", Value::Table());
    const Value items = Required(section, "items", Value::List());
    Extract(section, "fuel", bonus.FuelBonusValue);
    // Product ids are strings here, whatever type the server sent them in.
    for (const Value& item : items.Items())
        bonus.ItemsToPurchase.push_back(ToText(item));
    Extract(tank, "tankId", bonus.VehicleBonusId);
    Extract(tank, "camouflageId", bonus.CamouflageBonusId);
    Extract(tank, "decalId", bonus.DecalBonusId);
    Extract(crew, "crewId", bonus.CrewBonusId);
    bonus.TankDecorationsIds = ReadDecorations(tank);
    bonus.CrewDecorationsIds = ReadDecorations(crew);
    return bonus;
}

// --- The model

ENGINE_MEMBERS(BonusForPurchaseModel, ModelBase) {
    members.Source("bankModel", &BonusForPurchaseModel::bankModel);
    members.Step("GetMinimumPurchaseCostItem", &BonusForPurchaseModel::GetMinimumPurchaseCostItem)
        .OnChange({"ProductCatalog"});
}

void BonusForPurchaseModel::InitializeParameters(BonusForPurchaseOptions parsed) {
    options = std::move(parsed);
    // The options are assigned directly and not through Set, so the change has to be announced by
    // hand, after the new value is in place.
    OnPropertyChanged("Options");
    GetMinimumPurchaseCostItem();
}

void BonusForPurchaseModel::GetMinimumPurchaseCostItem() {
    // The search needs both the catalogue and the list of ids. Whichever comes first stops here,
    // and the arrival of the other one starts the search again.
    if (bankModel->ProductCatalog().IsEmpty() || options.ItemsToPurchase.empty()) return;
    std::shared_ptr<VequorProduct> cheapest;
    for (const std::string& id : options.ItemsToPurchase) {
        const auto product = bankModel->FindProduct(id);
        if (!product)
            engine::LogError(
                "Item {0} doesn't exist in donate catalog, please, check \"Bonus Items\" section in Server "
                "Options",
                id);
        else if (!cheapest || product->CostForPlayer < cheapest->CostForPlayer)
            cheapest = product;
    }
    Set(minPurchaseCostItem, cheapest ? cheapest->ID : "", "MinPurchaseCostItem");
}

// --- The controller

BonusForPurchaseController::BonusForPurchaseController(BonusForPurchaseModel& model,
                                                       IServerDataSource& source, IProfile& profile)
    : model(model), profile(profile), serverData(source) {
    serverData.OnOptions({this, &BonusForPurchaseController::ProcessServerData});
    serverData.OnProfile({this, &BonusForPurchaseController::ProcessProfileData});
}

void BonusForPurchaseController::ProcessServerData(Value& options) {
    model.InitializeParameters(BonusForPurchaseOptions::Parse(options));
}

void BonusForPurchaseController::ProcessProfileData(Value& profileData) {
    // A message without "Tanks" says nothing about ownership, so the flag stays as it was. The
    // table is keyed by id as text: vehicle 5 is looked up as "5".
    if (profileData.Has("Tanks"))
        model.SetIsFreeVehicleOwned(
            profileData["Tanks"].Has(std::to_string(GameData::CurGameFreeVehicleId())));
}

void BonusForPurchaseController::OnReceiveFreeVehicleClick() const {
    using namespace AnalyticsEnums;
    // The event's value is the player's level at the moment of the click.
    AnalyticsWrapper::LogEvent(AnalyticsEventParameters()
                                   .SetCategory(Category::SpecialOffer)
                                   .SetAction(Subject::FreeVehicle)
                                   .SetLabel(AnalyticsEnums::Label::Accepted)
                                   .SetValue(profile.Level()));
}
