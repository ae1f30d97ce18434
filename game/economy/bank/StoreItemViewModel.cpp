/*
 * Publishes a store cell's ID, priority and promotion mark for binding, and turns GoToProduct into
 * a promotion request that names the product by its ID.
 */
#include "game/economy/bank/StoreItemViewModel.h"

#include "game/ports/IBankServiceCoordinator.h"

ENGINE_MEMBERS(StoreItemViewModel, ViewModelBase) {
    members.Property("VequorProductId", &StoreItemViewModel::VequorProductId);
    members.Property("SortPriority", &StoreItemViewModel::SortPriority);
    members.Property("IsPromoted", &StoreItemViewModel::IsPromoted);
    members.Operation("GoToProduct", &StoreItemViewModel::GoToProduct);
}

void StoreItemViewModel::GoToProduct() {
    coordinator.TriggerPromoteItem(product->ID);
}
