#pragma once

#include "game/model/records/BankRecords.h"
#include "game/ui/binding/ViewModelBase.h"

class IBankServiceCoordinator;

/// A product's cell in the bank or on the VIP page.
class StoreItemViewModel : public ViewModelBase {
    ENGINE_CLASS(StoreItemViewModel)
public:
    using Product = std::shared_ptr<VequorProduct>;

    const std::string& VequorProductId() const { return product->ID; }
    int SortPriority() const { return sortPriority; }
    bool IsPromoted() const { return isPromoted; }
    /// The page's promoted product has changed.
    void SetPromotedItem(std::string_view id) { Set(isPromoted, id == product->ID, "IsPromoted"); }
    /// Opens the product's page on it.
    void GoToProduct();

protected:
    StoreItemViewModel(Product product, int sortPriority, IBankServiceCoordinator& coordinator)
        : product(std::move(product)), sortPriority(sortPriority), coordinator(coordinator) {}

    const Product product;

private:
    const int sortPriority;
    IBankServiceCoordinator& coordinator;
    bool isPromoted = false;
};
