// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/services/Factory.h"
#include "game/ports/IBankModel.h"

/// A VIP time in the store.
class VipStoreItemViewModel {
public:
    using Factory = engine::Factory<VipStoreItemViewModel, std::shared_ptr<VequorProduct>, int>;

    VipStoreItemViewModel(std::shared_ptr<VequorProduct> product, int sortPriority)
        : product(std::move(product)), sortPriority(sortPriority) {}

    const std::shared_ptr<VequorProduct> product;
    const int sortPriority;
};
