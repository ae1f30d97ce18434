/*
 * Creates and looks up the consumables that a vehicle takes into battle, and saves and restores
 * their reload times. Init fills the table, and the other methods find entries in it by id, by
 * panel slot or through the chosen super weapon. An id that is not carried is skipped or gives
 * null.
 */
#include "game/vehicle/parts/CarriedConsumables.h"

#include "engine/base/Log.h"
#include "game/consumables/IConsumableInfoModel.h"
#include "game/ports/IConsumableInventoryPanelModel.h"
#include "game/ports/IConsumablesModel.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

void CarriedConsumables::Init(const OrderedMap<int, int>& countsById) {
    consumables.Clear();
    // Only the key matters here: the count is not read, so an entry with a count of 0 also yields
    // a consumable.
    for (const auto& [consumableId, count] : countsById) {
        if (const auto* info = catalogue.InfoModels().Find(consumableId))
            consumables.Set(consumableId, factory.Create(vehicle, **info));
        else
            LogError("Consumable {0} is not in the catalogue and stays out of the battle", consumableId);
    }
}

void CarriedConsumables::ReplaceMines(const Value& mines) const {
    for (const Value& mine : mines.Items()) {
        if (const BattleConsumable* carried = Find(mine[0].ToInt()))
            carried->SpawnItem(mine[1].As<Vector3>(), mine[2].As<Quaternion>());
    }
}

// The order of the three values must match what ResumeReloads reads: id, start, end.
Value CarriedConsumables::Reloads() const {
    Value reloads = Value::List();
    for (const auto& [consumableId, carried] : consumables)
        reloads.Add(Value::List({consumableId, carried->reload.start, carried->reload.end}));
    return reloads;
}

void CarriedConsumables::ResumeReloads(const Value& reloads) const {
    for (const Value& reload : reloads.Items()) {
        if (BattleConsumable* carried = Find(reload[0].ToInt()))
            carried->reload = {reload[1].ToDouble(), reload[2].ToDouble()};
    }
}

BattleConsumable* CarriedConsumables::Find(int consumableId) const {
    // The table holds shared pointers and the caller gets a plain one, which does not keep the
    // consumable alive after Init clears the table.
    const auto* found = consumables.Find(consumableId);
    return found ? found->get() : nullptr;
}

BattleConsumable* CarriedConsumables::SuperWeapon() const {
    // Choosing a super weapon does not mean carrying it: the info may be set while this is still
    // null.
    return superWeaponInfoModel ? Find(superWeaponInfoModel->Id()) : nullptr;
}

BattleConsumable* CarriedConsumables::InSlot(int index) const {
    return Find(panel.ItemsIds().at(index));
}

std::optional<int> CarriedConsumables::SuperWeaponSlot() const {
    for (int slot = 0; slot < std::ssize(panel.ItemsIds()); ++slot) {
        // A slot whose item this vehicle does not carry gives null and is passed over.
        const BattleConsumable* carried = InSlot(slot);
        if (carried && carried->info.IsSuperWeapon()) return slot;
    }
    return {};
}

void CarriedConsumables::SetSuperWeapon(int consumableId) {
    superWeaponInfoModel = catalogue.GetInfo(consumableId);
}
