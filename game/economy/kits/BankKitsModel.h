// The offered kits as the bank's cards show them.
#pragma once

#include "game/economy/ServerDataSubscriptions.h"
#include "game/economy/kits/IBankKitsController.h"
#include "game/model/records/BankKits.h"
#include "game/ui/binding/ModelBase.h"

namespace Bank {

using KitLevel = BankKits::Type;
ENGINE_ENUM(KitType, Vip = 0, Currency = 1, Vehicle = 2)

struct BankKitModel {
    /// None for a key that names no kind of kit. Of a kit that isn't offered, only the kind and the level are read.
    static std::optional<BankKitModel> Parse(Bank::KitLevel level, std::string_view key,
                                             const engine::Value& entry);
    bool IsSameOffer(const BankKitModel& other) const {
        return KitLevel == other.KitLevel && KitType == other.KitType && ItemId == other.ItemId;
    }

    Bank::KitLevel KitLevel = {};
    Bank::KitType KitType = {};
    std::string KitName, ItemId;  // its key, and the product that sells it
    bool NeedToShow = false;
    std::int64_t AvailableFrom = 0, AvailableTo = 0;     // in seconds since 1970
    int TotalAmount = 0, DailyReward = 0, Duration = 0;  // of a currency kit
    int VehicleId = 0, DecalId = 0, PatternId = 0;       // of a vehicle kit
};

class BankKitsModel : public ModelBase {
    ENGINE_CLASS(BankKitsModel)
public:
    const std::vector<BankKitModel>& BankKitModels() const { return kits; }
    void SetBankKitModels(std::vector<BankKitModel> offered);

private:
    std::vector<BankKitModel> kits;
};

/// Replaces the model's list only when a vehicle kit is another one than before.
class BankKitsController : public engine::Object, public IBankKitsController, public engine::Disposable {
public:
    BankKitsController(BankKitsModel& model, IServerDataSource& source);
    void Dispose() override { serverData.Clear(); }

private:
    void ProcessProfileData(engine::Value& profileData);
    bool IsListed(const BankKitModel& kit) const;

    BankKitsModel& model;
    ServerDataSubscriptions serverData;
};

}  // namespace Bank
