#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/scene/Component.h"

/// Base of a component that keeps the records of one kind of shop item.
template <class TShopItem>
class ShopItemStorage : public engine::Component {
public:
    /// Produced at the first call.
    const std::vector<std::shared_ptr<TShopItem>>& Items() {
        if (!items) items = GetItems();
        return *items;
    }
    /// Null when there is none.
    std::shared_ptr<TShopItem> GetItemById(int id) {
        for (const auto& item : Items()) {
            if (item->Id() == id) return item;
        }
        return nullptr;
    }

protected:
    virtual std::vector<std::shared_ptr<TShopItem>> GetItems() = 0;

private:
    std::optional<std::vector<std::shared_ptr<TShopItem>>> items;
};
