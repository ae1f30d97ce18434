// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/base/Delegate.h"

/// Offers the bank's kits.
class IBankKitsController {
public:
    virtual ~IBankKitsController() = default;
    engine::Event<> OnKitBuyingEvent;
};
