#pragma once

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"

class IProfile;
class SimpleProgressBar;

/// The fuel in cans: ten that everybody has, two more for VIPs.
class FuelBarManager : public engine::Component {
    ENGINE_CLASS(FuelBarManager)
protected:
    void OnCreate() override;
    void OnStart() override { Redraw(); }

private:
    void OnFuelUpdated(EventId, EventInfo*) { Redraw(); }
    void Redraw();

    engine::Handle<SimpleProgressBar> fuelCells, vipFuelCells;
    bool showOnlyFilledCells = false;
    IProfile* profile = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
