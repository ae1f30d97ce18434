/*
 * Keeps the selected vehicle's id up to date from VehicleSelected events, between creation and
 * destruction.
 */
#include "game/hangar/VehicleShop.h"

#include "game/app/Dispatcher.h"

ENGINE_MEMBERS(VehicleShop, engine::Component) {}

void VehicleShop::OnCreate() {
    Instance = this;
    Dispatcher::Subscribe(EventId::VehicleSelected, {this, &VehicleShop::OnVehicleSelected});
}
void VehicleShop::OnDestroy() {
    Dispatcher::Unsubscribe(EventId::VehicleSelected, {this, &VehicleShop::OnVehicleSelected});
}

void VehicleShop::OnVehicleSelected(EventId, EventInfo* info) {
    // The event must carry an EventInfo_I; the reference cast throws on another type.
    selected = dynamic_cast<EventInfo_I&>(*info).int1;
}
