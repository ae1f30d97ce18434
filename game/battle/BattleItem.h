#pragma once

#include <memory>

#include "engine/scene/Component.h"
#include "game/battle/network/InstantiationData.h"

class AudioDispatcher;
class IConsumableInfoModel;
class IConsumablesModel;
class VehicleController;
namespace engine {
class NetworkView;
struct MessageInfo;
}  // namespace engine

/// The base of what a consumable puts into the battle: landmines, shields, consumable weapons and super weapons.
class BattleItem : public engine::Component {
    ENGINE_CLASS(BattleItem)
public:
    /// Once its network view has its id and payload. Overrides call this first. An engine::Error for a payload that is
    /// malformed or names an unknown consumable; the object is destroyed then.
    virtual void OnRealtimeInstantiate(const engine::MessageInfo& info);

    /// Its damage or strength, from the consumable's settings. `target` may be null.
    int CalcPower(const VehicleController* target) const;
    /// Null when he has left.
    VehicleController* Owner() const { return owner.Get(); }
    engine::NetworkView& RealtimeView() const;

protected:
    /// Removes one that the room keeps for later joiners, on all clients. Only for its owner, who may not be the client that
    /// placed it: a bot's items pass on with the master role.
    void DestroyForAll();
    /// Ends once the own vehicle is in the battle.
    static engine::Routine VehiclesListLoading();
    /// OnRealtimeInstantiate's work, for an item that puts it off. False when the item is dropped for its payload.
    bool TrySetUp();
    const VehicleController* SelectPowerContextVehicle(const VehicleController* target) const;

    InstantiationDataConsumable instantiationData;
    std::shared_ptr<IConsumableInfoModel> consumableInfoModel;
    engine::Handle<VehicleController> owner;
    AudioDispatcher* audioDispatcher = nullptr;
    IConsumablesModel* consumablesModel = nullptr;
};
