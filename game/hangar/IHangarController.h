#pragma once

#include "engine/base/Object.h"

class IHangarController {
public:
    /// None outside of the hangar.
    inline static engine::Handle<IHangarController> Instance;
    /// Until the hangar has come up once, and again after the battle tutorial.
    inline static bool FirstEnter = true;

    virtual ~IHangarController() = default;
    virtual bool IsInitialized() const = 0;  // its start is over
    /// Gives the fuel of so many seconds.
    virtual void RefuelByTime(double seconds) = 0;
};
