#pragma once

#include <vector>

#include "game/app/Dispatcher.h"
#include "game/model/catalogue/VehicleInfo.h"

class BodyKitShop;
class SimpleDeltaProgressBar;

struct ParameterBar {
    ENGINE_RECORD(ParameterBar)
    VehicleInfo::VehicleParameter parameter = {};
    engine::Handle<SimpleDeltaProgressBar> bar;
};

/// Compares the installed vehicle with what is selected in a shop. A bar is full at the best value that a vehicle of
/// the group reaches with all its modules, and with the best kit while kits are compared.
class DeltaBarsModule : public engine::Component {
    ENGINE_CLASS(DeltaBarsModule)
public:
    void UpdateBars(ShopItemType itemType);

protected:
    void OnCreate() override;

private:
    using Parameters = VehicleInfo::Parameters;

    void OnSelectionChanged(EventId id, EventInfo*);
    void UpdateVehicleBars();
    void UpdateModuleBars();
    void UpdateBodykitBars(const BodyKitShop* shop, ShopItemType type);
    /// `bestGains` are fractions of the base values.
    static Parameters MaxParams(int group, const Parameters& bestGains = {});
    void Show(const Parameters& current, const Parameters& compared, const Parameters& currentMax,
              const Parameters& comparedMax);

    std::vector<ParameterBar> parameterBars;
    ShopItemType lastSelectedType = ShopItemType::None;
    IProfile* profile = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
