/*
 * Sets up a battle item from the payload of its network view and works out its power.
 * OnRealtimeInstantiate parses the payload, then finds the consumable's model and the owner.
 * CalcPower reads that model unchecked, so it may run only after a successful set-up. TrySetUp
 * does the same work but turns an Error into a dropped object.
 */
#include "game/battle/BattleItem.h"

#include "engine/base/Log.h"
#include "engine/rooms/NetworkView.h"
#include "game/audio/AudioDispatcher.h"
#include "game/battle/BattleController.h"
#include "game/battle/network/SpawnEvents.h"
#include "game/consumables/IConsumableInfoModel.h"
#include "game/ports/IConsumablesModel.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

ENGINE_MEMBERS(BattleItem, engine::Component) {
    members.Service(&BattleItem::audioDispatcher);
    members.Service(&BattleItem::consumablesModel);
}

NetworkView& BattleItem::RealtimeView() const {
    return *GetObject().Get<NetworkView>();
}

void BattleItem::OnRealtimeInstantiate(const MessageInfo&) {
    instantiationData.Parse(RealtimeView().Payload());
    const auto* model = consumablesModel->InfoModels().Find(instantiationData.ConsumableId);
    if (!model) throw Error(Format("there is no consumable {0}", instantiationData.ConsumableId));
    consumableInfoModel = *model;
    // A missing owner isn't an error: the item stays, and a power that depends on the owner's
    // vehicle becomes 0.
    owner = BattleController::vehicles->TryGetVehicle(instantiationData.OwnerId);
    // A late joiner receives the laid mines before their owners' vehicles are all there; a bot may have left meanwhile.
    if (!owner && BattleController::PlayerInBattle())
        LogWarning("[BattleItem] Can't find owner '{0}' for {1}, {2}", instantiationData.OwnerId,
                   GetClass().name, consumableInfoModel->Name());
}

/// Both messages leave in one packet, so nobody joins in between.
void BattleItem::DestroyForAll() {
    // Withdrawn first, while the view is still there to give its id.
    BattleItemSpawnEvent::Withdraw(RealtimeView().ViewId());
    RealtimeView().DestroyForAll();
}

bool BattleItem::TrySetUp() {
    try {
        // The qualified name bypasses virtual dispatch, so an override may call TrySetUp without
        // ending up in itself. The base ignores the message info, so an empty one will do.
        BattleItem::OnRealtimeInstantiate({});
        return true;
    } catch (const Error& error) {
        LogWarning("The battle item '{0}' is dropped: {1}", GetObject().Name(), error.what());
        GetObject().Destroy();
        return false;
    }
}

Routine BattleItem::VehiclesListLoading() {
    // Checks again every 0.1 seconds until both conditions hold.
    while (!BattleController::PlayerInBattle() || BattleController::vehicles->GetAllVehiclesCount() == 0)
        co_await Seconds(0.1f);
}

const VehicleController* BattleItem::SelectPowerContextVehicle(const VehicleController* target) const {
    switch (consumableInfoModel->Item().PowerContext()) {
        case DamageCalcContext::Owner:
            return owner.Get();
        case DamageCalcContext::Target:
            return target;
        default:
            return nullptr;
    }
}

int BattleItem::CalcPower(const VehicleController* target) const {
    using enum VehicleEffect::ModifierType;
    const ConsumableItemModel& item = consumableInfoModel->Item();
    // A fixed power needs no vehicle, so it is settled before the look-up that may give 0.
    if (item.PowerModifier() == Fixed) return TruncateToInt(item.PowerValue());
    const VehicleController* vehicle = SelectPowerContextVehicle(target);
    if (!vehicle) return 0;
    const float parameter = vehicle->data.GetParameterForCalc(item.PowerParameter());
    // Any modifier other than Fixed and Sum multiplies. With a parameter of 200 and a value of
    // 0.25, Sum gives 200.25, cut to 200, and the product is 50.
    return TruncateToInt(item.PowerModifier() == Sum ? parameter + item.PowerValue()
                                                     : parameter * item.PowerValue());
}
