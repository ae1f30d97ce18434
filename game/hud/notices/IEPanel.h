// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include <memory>

#include "engine/scene/Component.h"

class VehicleEffect;

/// The timed effects on the own vehicle.
class IEPanel : public engine::Component {
public:
    inline static engine::Handle<IEPanel> Instance;

    void AddCell(std::shared_ptr<const VehicleEffect>) {}
    void UpdateCell(int) {}
    void RemoveCell(int) {}
};
