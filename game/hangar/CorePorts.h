// The core layer (profile, game data) can't include this feature. These adapters forward its ports to the hangar scene while
// there is one.
#pragma once

#include "game/app/Events.h"
#include "game/hangar/HangarController.h"
#include "game/hangar/shops/VehicleShop.h"
#include "game/hangar/stage/VehicleStorage.h"
#include "game/ports/IHangarController.h"
#include "game/ports/IVehicleShop.h"
#include "game/ports/IVehicleStorage.h"

// Lets core code call the hangar through interfaces whether or not its scene is loaded. Each call
// looks up the current scene object afresh, so a reloaded hangar is found without binding anything
// again. With no hangar, commands do nothing and queries answer false or null.
class HangarControllerPort : public IHangarController {
public:
    bool IsOpen() const override { return Hangar(); }
    bool IsInitialized() const override { return Hangar() && Hangar()->IsInitialized(); }
    void RefuelByTime(double seconds) override {
        if (Hangar()) Hangar()->RefuelByTime(seconds);
    }
    void OnBackButtonClick() override {
        if (Hangar()) Hangar()->OnBackButtonClick();
    }
    void QuitGame(IMessageBox::Answer answer) override {
        if (Hangar()) Hangar()->QuitGame(answer);
    }
    void ShowAdsAndQuitGame() override {
        if (Hangar()) Hangar()->ShowAdsAndQuitGame();
    }

private:
    static HangarController* Hangar() { return HangarController::Instance.Get(); }
};

class VehicleShopPort : public IVehicleShop {
public:
    void ShowVehicle(int vehicleId) override {
        const auto& shop = VehicleShop::Instance;
        // Selecting the vehicle that is already selected ends here, so VehicleSelected isn't sent
        // again for it.
        if (!shop || shop->SelectedItemId() == vehicleId) return;
        shop->SelectItem(vehicleId);
        // Sent after the selection, so handlers that ask the shop find the new vehicle there.
        Dispatcher::Send(EventId::VehicleSelected, ItemEvent{vehicleId});
    }
};

class VehicleStoragePort : public IVehicleStorage {
public:
    // Null means either that there is no storage or that it found no such vehicle.
    HangarVehicle* Find(int vehicleId) const override {
        return VehicleStorage::Instance ? VehicleStorage::Instance->Find(vehicleId) : nullptr;
    }
};
