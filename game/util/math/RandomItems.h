// Random picks without repeats: sounds, advice, spawn points.
#pragma once

#include <algorithm>
#include <span>
#include <utility>
#include <vector>

#include "game/util/CollectionExtensions.h"

/// Picks from a list that stays the same.
template <class T>
class RandomItemGetter {
public:
    /// An item is not repeated within `repeatsLimit` picks; -1 means until all others were picked.
    explicit RandomItemGetter(const std::vector<T>& items, int repeatsLimit = 0) {
        const int maxLimit = std::max(0, static_cast<int>(items.size()) - 1);
        this->repeatsLimit = repeatsLimit == -1 ? maxLimit : std::clamp(repeatsLimit, 0, maxLimit);
        for (const T& item : items)
            readyItems.push_back({item, this->repeatsLimit});
    }

    /// The list must not be empty.
    T GetRandomItem() {
        const int index = CollectionExtensions::GetRandomItemIndex(readyItems);
        LimitedItem picked = readyItems[static_cast<std::size_t>(index)];
        if (repeatsLimit == 0) return picked.Item;

        readyItems.erase(readyItems.begin() + index);
        std::erase_if(limitExceededItems, [this](LimitedItem& item) {
            if (--item.Limit > 0) return false;
            readyItems.push_back({item.Item, repeatsLimit});
            return true;
        });
        limitExceededItems.push_back(picked);
        return picked.Item;
    }

private:
    struct LimitedItem {
        T Item;
        int Limit;  // picks until it may be repeated
    };
    std::vector<LimitedItem> readyItems, limitExceededItems;
    int repeatsLimit;
};

/// Picks from lists that differ from call to call.
template <class T>
class RandomItemsGetterLimiter {
public:
    /// Avoids the items of the last `limit` calls, and always the last one, unless nothing else is left. The list must
    /// not be empty.
    T GetRandomItem(std::span<const T> items, int limit) {
        std::vector<T> free;
        for (const T& item : items) {
            if (Find(item) == itemsWithLimits.end()) free.push_back(item);
        }
        const T picked = free.empty() ? CollectionExtensions::GetRandomItem(items)
                                      : CollectionExtensions::GetRandomItem(free);
        std::erase_if(itemsWithLimits, [](auto& item) { return --item.second < 1; });
        const auto held = Find(picked);
        if (held == itemsWithLimits.end())
            itemsWithLimits.emplace_back(picked, limit);
        else
            held->second = limit;
        return picked;
    }

private:
    auto Find(const T& item) {
        return std::find_if(itemsWithLimits.begin(), itemsWithLimits.end(),
                            [&](const auto& held) { return held.first == item; });
    }
    std::vector<std::pair<T, int>> itemsWithLimits;  // with the number of calls for which they are excluded
};
