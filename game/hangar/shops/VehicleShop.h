#pragma once

#include <map>

#include "engine/base/ActionList.h"
#include "game/hangar/shops/ShopBase.h"

class HangarVehicle;
class VehicleStorage;
class VehicleInfo;
namespace engine {
class Material;
}

/// Lists the catalogue's vehicles, puts the selected one on the stage, and buys or installs it.
class VehicleShop : public ShopBase {
    ENGINE_CLASS(VehicleShop)
public:
    inline static engine::Handle<VehicleShop> Instance;

    void OnOpen() override;
    /// The stage returns to the installed vehicle.
    void OnClose() override;
    void OnReceiveFreeVehicleClick() { onFreeVehicleClick(); }

    // --- The selected vehicle; 0 or null for none
    int VehicleInViewId() const;
    int SelectedItemId() const { return VehicleInViewId(); }
    std::shared_ptr<VehicleInfo> VehicleInViewInfo() const;
    HangarVehicle* HangarVehicleInView() const;

    /// How the stage shows a vehicle that is coming soon; either may be null.
    const std::shared_ptr<engine::Template>& ComingSoonTemplate() const { return comingSoonTemplate; }
    const std::shared_ptr<engine::Material>& ComingSoonMaterial() const { return comingSoonMaterial; }

    /// The listed vehicles.
    std::map<int, std::vector<std::shared_ptr<VehicleInfo>>> vehiclesByGroups;

protected:
    void OnCreate() override;
    void FillPanel() override;
    void OnItemSelected(int id) override;
    void SetupActionBox() override;

private:
    ActionBoxType ActionFor(const VehicleInfo& vehicle) const;
    void OnActionBoxButtonClicked(EventId, EventInfo* info);
    void TryBuy(const VehicleInfo& vehicle, const ActionBoxPress& press);
    void Buy(int id, const ActionBoxPress& press);
    void Install(int id, const ActionBoxPress& press);
    /// After a purchase too: the player drives what he has bought.
    void OnInstalled();
    void OnVehicleBought(EventId, EventInfo*) { ShowDetails(VehicleInViewId()); }
    /// Name, type and tier, and the double-experience note.
    void ShowDetails(int id);

    std::vector<engine::Color> colorsForGroups;                       // from group 1
    std::vector<std::shared_ptr<engine::Sprite>> vehicleTypeSprites;  // by VehicleInfo::TankType
    engine::Handle<engine::Label> lblVehicleName, lblVehicleType;
    engine::Handle<engine::UIImage> imgVehicleType;
    engine::Handle<engine::SceneObject> doubleExpWrapper;
    std::shared_ptr<engine::Template> comingSoonTemplate;
    std::shared_ptr<engine::Material> comingSoonMaterial;
    engine::ActionList<> onFreeVehicleClick;
    VehicleStorage* vehicleStorage = nullptr;
};
