/*
 * Draws the profile's fuel as two bars, the second for what exceeds the ordinary cans. It draws on
 * start and again on each fuel event.
 */
#include "game/hangar/menu/FuelBarManager.h"

#include <cmath>

#include "engine/scene/SceneObject.h"
#include "game/model/IProfile.h"
#include "game/ui/widgets/SimpleProgressBar.h"

namespace {

constexpr float kOrdinaryCans = 10, kVipCans = 2;

}  // namespace

ENGINE_MEMBERS(FuelBarManager, engine::Component) {
    members.Service(&FuelBarManager::profile);
    members.Required("fuelCells", &FuelBarManager::fuelCells);
    members.Required("vipFuelCells", &FuelBarManager::vipFuelCells);
    members.Field("showOnlyFilledCells", &FuelBarManager::showOnlyFilledCells);
}

void FuelBarManager::OnCreate() {
    subscriptions.Add(EventId::FuelUpdated, {this, &FuelBarManager::OnFuelUpdated});
    subscriptions.Add(EventId::MaxFuelUpdated, {this, &FuelBarManager::OnFuelUpdated});
}

void FuelBarManager::Redraw() {
    const auto fuel = static_cast<float>(profile->Fuel());
    const auto shown = [this](float share) {
        // Cuts the share down to whole tenths: 7.5 cans give 0.75, shown as 0.7, so a part-filled
        // can stays empty.
        return showOnlyFilledCells ? std::trunc(share * 10) * 0.1f : share;
    };
    fuelCells->SetProgress(shown(fuel / kOrdinaryCans));
    // Exactly 10 cans still hide the second bar; 11 show it half full.
    vipFuelCells->GetObject().SetActive(fuel > kOrdinaryCans);
    vipFuelCells->SetProgress(shown((fuel - kOrdinaryCans) / kVipCans));
}
