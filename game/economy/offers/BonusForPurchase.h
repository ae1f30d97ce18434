// What any purchase from a list of products brings on top: a larger fuel tank, a vehicle with its paint, and a crew.
#pragma once

#include "game/economy/ServerDataSubscriptions.h"
#include "game/ui/binding/ModelBase.h"

class IBankModel;
class IProfile;

/// The options' section "BonusItems".
struct BonusForPurchaseOptions {
    static BonusForPurchaseOptions Parse(const engine::Value& options);

    int FuelBonusValue = 0;  // the tank's new capacity
    std::vector<std::string> ItemsToPurchase;
    int VehicleBonusId = 0, CamouflageBonusId = 0, DecalBonusId = 0, CrewBonusId = 0;
    std::vector<int> TankDecorationsIds, CrewDecorationsIds;
};

class BonusForPurchaseModel : public ModelBase {
    ENGINE_CLASS(BonusForPurchaseModel)
public:
    explicit BonusForPurchaseModel(IBankModel& bankModel) : bankModel(&bankModel) {}

    const BonusForPurchaseOptions& Options() const { return options; }
    void InitializeParameters(BonusForPurchaseOptions parsed);
    /// The cheapest product that brings the bonus; empty for none.
    const std::string& MinPurchaseCostItem() const { return minPurchaseCostItem; }
    bool IsFreeVehicleOwned() const { return isFreeVehicleOwned; }
    void SetIsFreeVehicleOwned(bool owned) { Set(isFreeVehicleOwned, owned, "IsFreeVehicleOwned"); }

private:
    void GetMinimumPurchaseCostItem();

    IBankModel* bankModel;
    BonusForPurchaseOptions options;
    std::string minPurchaseCostItem;
    bool isFreeVehicleOwned = false;
};

class BonusForPurchaseController : public engine::Object, public engine::Disposable {
public:
    BonusForPurchaseController(BonusForPurchaseModel& model, IServerDataSource& source, IProfile& profile);
    void Dispose() override { serverData.Clear(); }

    /// Sends the analytics event, and nothing else.
    void OnReceiveFreeVehicleClick() const;

private:
    void ProcessServerData(engine::Value& options);
    void ProcessProfileData(engine::Value& profileData);

    BonusForPurchaseModel& model;
    IProfile& profile;
    ServerDataSubscriptions serverData;
};
