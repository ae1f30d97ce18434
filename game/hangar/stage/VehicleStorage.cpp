/*
 * Creates a slot for each catalogue vehicle and keeps the selected one active. Activation is what
 * drives the models: an enabled HangarVehicle loads its own, a disabled one destroys it. Without
 * the server's data no slots are made and Instance is not set.
 */
#include "game/hangar/stage/VehicleStorage.h"

#include "engine/scene/SceneObject.h"
#include "engine/services/Container.h"
#include "game/app/Events.h"
#include "game/model/GameData.h"
#include "game/model/catalogue/VehicleInfo.h"

ENGINE_MEMBERS(VehicleStorage, engine::Component) {
    members.Service(&VehicleStorage::container);
}

void VehicleStorage::OnCreate() {
    if (!GameData::ServerDataReceived()) return;
    Instance = this;
    for (const auto& [id, info] : GameData::vehicleInfos) {
        engine::SceneObject& slot = engine::SceneObject::Create(info->TemplateNameHangar(), &GetObject());
        // Off before the component is added, so that no model loads until its vehicle is selected.
        slot.SetActive(false);
        auto& vehicle = container->Add<HangarVehicle>(slot);
        vehicle.SetVehicleId(id);
        hangarVehicles.Set(id, vehicle);
    }
    subscriptions.Add(EventId::VehicleSelected, {this, &VehicleStorage::OnVehicleSelected});
}

HangarVehicle* VehicleStorage::Find(int vehicleId) const {
    const auto* found = hangarVehicles.Find(vehicleId);
    return found ? found->Get() : nullptr;
}

void VehicleStorage::OnVehicleSelected(EventId, EventInfo* info) {
    const int selected = info->As<ItemEvent>().id;
    // An id that is not in the catalogue switches every slot off.
    for (const auto& [id, vehicle] : hangarVehicles)
        vehicle->GetObject().SetActive(id == selected);
}
