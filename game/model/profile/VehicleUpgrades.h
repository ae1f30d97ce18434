#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/base/OrderedMap.h"
#include "game/model/catalogue/BodykitData.h"

/// The state of an owned vehicle: module levels, pending delivery, camouflage and decal. The server resends it after
/// each change.
class VehicleUpgrades {
public:
    using Levels = engine::OrderedMap<ModuleType, int>;  // 0 is the stock level
    using Camouflages = engine::OrderedMap<int, PurchasedPattern>;
    using Decals = engine::OrderedMap<int, PurchasedDecal>;

    /// With every module at level 0.
    explicit VehicleUpgrades(int vehicleId = 0);
    /// With every module at its highest level.
    static VehicleUpgrades GetFullModuleUpgrades(int vehicleId);

    /// Parses the format used in the profile and at battle start. Invalid fields are skipped.
    static VehicleUpgrades FromDictionary(const engine::Value& dict);
    static Levels ParseModules(const engine::Value& dict);
    engine::Value ToDictionary() const;

    // --- Modules
    int GetModuleLevel(ModuleType type) const;
    void SetModuleLevel(ModuleType type, int level) { moduleLevels.Set(type, level); }
    bool IsModuleUpgradedMaximally(ModuleType type) const;
    bool IsAnyModuleCanBePurchasedOrDelivered() const;

    // --- The module that is on its way
    int AwaitedModuleLevel() const { return GetModuleLevel(awaitedModule); }
    bool IsWaitingForAnyModule() const;
    bool IsWaitingForNeededModule(ModuleType type) const;
    /// In seconds since 1970; 0 when none was ordered.
    double ModuleReadyTime() const;
    std::int64_t ModuleReadyTimeCeiling() const;
    /// Negative once the delivery is complete.
    float ModuleDeliveryRemainingTimeInSecondsFloat() const;
    int ModuleDeliveryRemainingTimeInSecondsCeilingInt() const;
    float ModuleDeliveryRemainingTimeInMinutes() const;
    /// From 1 down to 0.
    float AwaitedModuleDeliveryProgress() const;
    /// The price of instant delivery.
    VQ::Price GetQuickDeliveryPrice() const;
    std::string GetRemainingTimeString() const;

    // --- Camouflage and decal: 0 for none, and for one that isn't rented any more
    int CamouflageId() const { return ownedCamouflages.Has(camouflageId) ? camouflageId : 0; }
    int DecalId() const { return ownedDecals.Has(decalId) ? decalId : 0; }
    /// Also rents it from now on, unless it is rented already.
    void SetCamouflageById(int id);
    void SetDecalById(int id);
    /// Null when this vehicle doesn't have it.
    const PurchasedPattern* GetPurchasedBodykit(ShopItemType type, int id) const;

    int vehicleId = 0;
    int battlesCount = 0;
    Levels moduleLevels;
    ModuleType awaitedModule = ModuleType::None;
    double moduleReadyTime = 0;  // by GameData::CurrentTimeStamp
    Camouflages ownedCamouflages;
    Decals ownedDecals;
    int camouflageId = 0, decalId = 0;  // as they are stored
};
