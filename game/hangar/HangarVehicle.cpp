/*
 * Loads the model of one vehicle whenever its place becomes active, and clears it away when the
 * place is switched off. OnEnable starts a coroutine that nobody awaits, so the place can be
 * switched off or destroyed before the model arrives. The coroutine therefore checks its state
 * again before Place puts the model in and tells the camera and the other listeners.
 */
#include "game/hangar/HangarVehicle.h"

#include "engine/base/Log.h"
#include "engine/content/Template.h"
#include "engine/services/Container.h"
#include "game/app/Dispatcher.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/VehicleInfo.h"

using AssetBundles::AssetBundleManager;

ENGINE_MEMBERS(HangarVehicle, engine::Component) {
    members.Service(&HangarVehicle::profile);
    members.Service(&HangarVehicle::container);
}

void HangarVehicle::OnEnable() {
    if (id > 0 && !isLoading) LoadGeometry(*this);
}
void HangarVehicle::OnDisable() {
    if (id > 0) GetObject().DestroyChildren();
}

engine::Task<> HangarVehicle::LoadGeometry(engine::Handle<HangarVehicle> self) {
    self->isLoading = true;
    const std::string name = (*GameData::vehicleInfos.Find(self->id))->TemplateNameHangar();
    std::shared_ptr<engine::Template> model;
    // A failed load leaves the model null and goes on, so that isLoading is still reset below.
    // Left set, it would keep OnEnable from ever loading again.
    try {
        model = co_await AssetBundleManager::LoadGameAssetAsync<engine::Template>("vehicles/hangar", name);
    } catch (const std::exception& failure) {
        engine::LogError("{0}", failure.what());
    }
    if (!self) co_return;
    self->isLoading = false;
    if (!model) {
        engine::LogError("The bundle vehicles/hangar has no {0}", name);
    } else if (self->IsRunning() &&
               self->GetObject().ChildCount() == 0) {  // else another one was chosen meanwhile
        self->Place(*model);
    }
}

void HangarVehicle::Place(const engine::Template& model) {
    engine::SceneObject& vehicle = container->Create(model, &GetObject());
    camParams = vehicle.GetInChildren<HangarVehicleCamParams>();
    CamParamsLoaded(camParams.Get());
    if (profile->VehicleUpgrades().Has(id))
        Dispatcher::Send(EventId::HangarVehicleGeometryLoaded, EventInfo_I(id));
}
