#pragma once

#include "engine/interface/Label.h"

/// The offer of the free vehicle: shows the gain of the camouflage that comes with it.
class FreeVehicleItem : public engine::Component {
    ENGINE_CLASS(FreeVehicleItem)
public:
    void Initialize();

private:
    engine::Handle<engine::Label> lblGain;
};
