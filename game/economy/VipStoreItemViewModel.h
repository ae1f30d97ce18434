/*
 * Pairs a product with its sort priority. Neither can be replaced after construction, so a
 * different pairing needs a new object, for which Factory takes the same two arguments.
 */
#pragma once

#include "engine/services/Factory.h"
#include "game/economy/IBankModel.h"

/// A VIP time in the store.
class VipStoreItemViewModel {
public:
    using Factory = engine::Factory<VipStoreItemViewModel, std::shared_ptr<VequorProduct>, int>;

    VipStoreItemViewModel(std::shared_ptr<VequorProduct> product, int sortPriority)
        : product(std::move(product)), sortPriority(sortPriority) {}

    const std::shared_ptr<VequorProduct> product;
    const int sortPriority;
};
