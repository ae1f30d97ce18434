#pragma once

#include <memory>
#include <optional>

#include "engine/base/OrderedMap.h"
#include "game/consumables/BattleConsumable.h"

class IConsumableInventoryPanelModel;
class IConsumablesModel;

/// The battle consumables of one vehicle.
class CarriedConsumables {
public:
    CarriedConsumables(VehicleController& vehicle, const IConsumablesModel& catalogue,
                       const IConsumableInventoryPanelModel& panel, BattleConsumable::Factory& factory)
        : vehicle(vehicle), catalogue(catalogue), panel(panel), factory(factory) {}

    /// One for each key of the table, in place of those it has.
    void Init(const engine::OrderedMap<int, int>& countsById);
    /// Places the mines that a lost line has removed: a list of [consumable id, position, rotation].
    void ReplaceMines(const engine::Value& mines) const;
    /// What a lost line would cut short: a list of [consumable id, start, end].
    engine::Value Reloads() const;
    void ResumeReloads(const engine::Value& reloads) const;
    /// An id that the catalogue lacks means none.
    void SetSuperWeapon(int consumableId);

    // --- Null when it carries no such one
    BattleConsumable* Find(int consumableId) const;
    /// The one in that slot of the local player's battle panel.
    BattleConsumable* InSlot(int index) const;
    BattleConsumable* SuperWeapon() const;
    const IConsumableInfoModel* SuperWeaponInfo() const { return superWeaponInfoModel; }

    /// The first slot of that panel that holds a super weapon.
    std::optional<int> SuperWeaponSlot() const;

private:
    VehicleController& vehicle;
    const IConsumablesModel& catalogue;
    const IConsumableInventoryPanelModel& panel;
    BattleConsumable::Factory& factory;

    engine::OrderedMap<int, std::shared_ptr<BattleConsumable>> consumables;
    const IConsumableInfoModel* superWeaponInfoModel = nullptr;
};
