#pragma once

#include <memory>
#include <vector>

#include "game/consumables/IConsumableInfoModel.h"
#include "game/ui/binding/ModelBase.h"

/// So many units of one consumable.
struct ConsumableInventoryItemModel {
    std::shared_ptr<IConsumableInfoModel> ConsumableInfoModel;  // never null
    int Count = 0;

    int Id() const { return ConsumableInfoModel->Id(); }
};

/// The player's stock.
class ConsumableInventoryModel : public ModelBase {
public:
    const std::vector<ConsumableInventoryItemModel>& Items() const { return items; }
    /// Also one whose count is 0. Null when the stock has no record of it.
    const ConsumableInventoryItemModel* Find(int consumableId) const {
        const auto found = std::ranges::find(items, consumableId, &ConsumableInventoryItemModel::Id);
        return found == items.end() ? nullptr : &*found;
    }

    void InitializeItems(std::vector<ConsumableInventoryItemModel> stock) {
        items = std::move(stock);
        OnPropertyChanged("Items");
    }

private:
    std::vector<ConsumableInventoryItemModel> items;
};
