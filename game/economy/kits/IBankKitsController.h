#pragma once

#include "engine/base/Delegate.h"

class IBankKitsController {
public:
    virtual ~IBankKitsController() = default;

    /// A kit is being bought, for which the hangar closes its windows. Nothing sells kits, so nothing raises it.
    engine::Event<> OnKitBuyingEvent;
};
