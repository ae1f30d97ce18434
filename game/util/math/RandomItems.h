// Random picks that don't repeat themselves: sounds, advice, spawn points.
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
    /// No item comes again before `repeatsLimit` others; -1 is as many as there are others.
    explicit RandomItemGetter(const std::vector<T>& items, int repeatsLimit = 0) {
        const int maxLimit = std::max(0, static_cast<int>(items.size()) - 1);
        this->repeatsLimit = repeatsLimit == -1 ? maxLimit : std::clamp(repeatsLimit, 0, maxLimit);
        for (const T& item : items)
            readyItems.push_back({item, this->repeatsLimit});
    }

    /// There must be one.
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
        int Limit;  // picks until it may come again
    };
    std::vector<LimitedItem> readyItems, limitExceededItems;
    int repeatsLimit;
};

/// Picks from lists that differ from call to call.
template <class T>
class RandomItemsGetterLimiter {
public:
    /// None that came in the last `limit` calls, and not the last one, unless there is nothing else. There must be an
    /// item.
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
    std::vector<std::pair<T, int>> itemsWithLimits;  // and the calls for which they stay out
};
