/*
 * Turns the kit entries of the profile into the list of kits on offer. ProcessProfileData,
 * subscribed in the constructor, runs the entries of both levels through BankKitModel::Parse,
 * collects those to show and compares vehicle kits with the model's current list through IsListed.
 * If the comparison calls for it, SetBankKitModels swaps the whole list and raises the property
 * change.
 */
#include "game/economy/kits/BankKitsModel.h"

#include <algorithm>

#include "game/util/CollectionExtensions.h"

using CollectionExtensions::Extract;
using engine::Value;

ENGINE_MEMBERS(Bank::BankKitsModel, ModelBase) {}

namespace Bank {
namespace {

// A key without a row here makes Parse return nullopt, and ProcessProfileData then skips the
// entry.
constexpr std::pair<std::string_view, KitType> kKinds[] = {
    {"vequor.vip_kit", KitType::Vip},
    {"vequor.gold_kit", KitType::Currency},
    {"vequor.silver_kit", KitType::Currency},
    {"vequor.vehicle_kit", KitType::Vehicle},
    {"vequor.vehicle_next_kit", KitType::Vehicle},
    {"vequor.vehicle_after_next_kit", KitType::Vehicle}};

}  // namespace

std::optional<BankKitModel> BankKitModel::Parse(Bank::KitLevel level, std::string_view key,
                                                const Value& entry) {
    const auto* kind = std::ranges::find(kKinds, key, [](const auto& known) { return known.first; });
    if (kind == std::end(kKinds)) return std::nullopt;
    BankKitModel kit;
    kit.KitLevel = level;
    kit.KitType = kind->second;
    Extract(entry, "needToShow", kit.NeedToShow);
    if (!kit.NeedToShow) return kit;

    kit.KitName = key;
    Extract(entry, "itemId", kit.ItemId);
    Extract(entry, "availableTo", kit.AvailableTo);
    Extract(entry, "availableFrom", kit.AvailableFrom);
    // Qualified with Bank:: because inside this struct the member KitType hides the enum of the
    // same name.
    if (kit.KitType == Bank::KitType::Currency) {
        Extract(entry, "displayedAmount", kit.TotalAmount);
        Extract(entry, "dailyReward", kit.DailyReward);
        Extract(entry, "duration", kit.Duration);
    } else if (kit.KitType == Bank::KitType::Vehicle) {
        Extract(entry["content"], "Vehicle", kit.VehicleId, false);
        Extract(entry["content"], "Decal", kit.DecalId, false);
        Extract(entry["content"], "Pattern", kit.PatternId, false);
    }
    return kit;
}

void BankKitsModel::SetBankKitModels(std::vector<BankKitModel> offered) {
    kits = std::move(offered);
    OnPropertyChanged("BankKitModels");
}

BankKitsController::BankKitsController(BankKitsModel& model, IServerDataSource& source)
    : model(model), serverData(source) {
    serverData.OnProfileOrChanges({this, &BankKitsController::ProcessProfileData});
}

void BankKitsController::ProcessProfileData(Value& profileData) {
    std::vector<BankKitModel> offered;
    bool needToUpdate = false;
    for (const KitLevel level : {KitLevel::Newbie, KitLevel::Pro}) {
        for (const auto& [key, entry] : profileData["Kits"][engine::NameOf(level)].Members()) {
            const auto kit = BankKitModel::Parse(level, key, entry);
            if (!kit) continue;
            // Gathered with |= over both levels, and compared before the model's list is replaced
            // below, while the old offers are still there.
            needToUpdate |= kit->KitType == KitType::Vehicle && !IsListed(*kit);
            if (kit->NeedToShow) offered.push_back(*kit);
        }
    }
    if (needToUpdate) model.SetBankKitModels(std::move(offered));
}

bool BankKitsController::IsListed(const BankKitModel& kit) const {
    // Only the first listed kit with this ItemId is compared. If that one is a Newbie kit and the
    // new one a Pro kit, IsSameOffer is false and the kit counts as not listed.
    const auto listed = std::ranges::find(model.BankKitModels(), kit.ItemId, &BankKitModel::ItemId);
    return listed != model.BankKitModels().end() && listed->IsSameOffer(kit);
}

}  // namespace Bank
