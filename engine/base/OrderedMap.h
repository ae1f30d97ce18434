// A hash map that iterates in insertion order, the order in which catalogues, profiles and rules are shown
// and sent.
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/base/Object.h"

namespace engine {

/// Lookup is O(1), removal O(n).
template <class K, class V>
class OrderedMap {
public:
    using Item = std::pair<K, V>;  // the key must not be modified
    /// What keys are looked up with.
    using Key = std::conditional_t<std::is_same_v<K, std::string>, std::string_view, const K&>;
    static constexpr std::size_t kNotFound = static_cast<std::size_t>(-1);

    OrderedMap() = default;
    OrderedMap(std::initializer_list<Item> list) {
        for (const auto& [key, value] : list)
            Set(key, value);
    }

    std::size_t Size() const { return items.size(); }
    bool IsEmpty() const { return items.empty(); }
    bool Has(Key key) const { return IndexOf(key) != kNotFound; }
    /// Null when there is none.
    V* Find(Key key) {
        const std::size_t index = IndexOf(key);
        return index == kNotFound ? nullptr : &items[index].second;
    }
    const V* Find(Key key) const { return const_cast<OrderedMap*>(this)->Find(key); }
    /// Throws when there is none.
    const V& At(Key key) const {
        const V* found = Find(key);
        if (!found) throw Error("a map has no such key");
        return *found;
    }
    /// Adds a default value at the end when there is none.
    V& operator[](Key key) {
        const std::size_t index = IndexOf(key);
        return index == kNotFound ? Append(key, V()) : items[index].second;
    }
    /// Replaces the value in its place, or adds it at the end.
    void Set(Key key, V value) {
        const std::size_t index = IndexOf(key);
        if (index == kNotFound)
            Append(key, std::move(value));
        else
            items[index].second = std::move(value);
    }
    /// Returns whether the key existed.
    bool Remove(Key key) {
        const std::size_t index = IndexOf(key);
        if (index == kNotFound) return false;
        RemoveAt(index);
        return true;
    }
    void RemoveAt(std::size_t index) {
        items.erase(items.begin() + static_cast<std::ptrdiff_t>(index));
        Rehash();
    }
    void Clear() {
        items.clear();
        slots.clear();
    }

    std::span<const Item> Items() const { return items; }
    std::size_t IndexOf(Key key) const {
        if (slots.empty()) {
            for (std::size_t i = 0; i < items.size(); ++i) {
                if (items[i].first == key) return i;
            }
            return kNotFound;
        }
        for (std::size_t slot = SlotOf(key);; slot = (slot + 1) & (slots.size() - 1)) {
            const std::uint32_t index = slots[slot];
            if (index == 0) return kNotFound;
            if (items[index - 1].first == key) return index - 1;
        }
    }

    auto begin() { return items.begin(); }
    auto end() { return items.end(); }
    auto begin() const { return items.begin(); }
    auto end() const { return items.end(); }
    /// The same keys and values in the same order.
    friend bool operator==(const OrderedMap& a, const OrderedMap& b) { return a.items == b.items; }

private:
    static constexpr std::size_t kSmall = 12;  // up to this size a linear search is faster

    V& Append(Key key, V value) {
        items.emplace_back(K(key), std::move(value));
        if (items.size() * 2 > slots.size())
            Rehash();
        else
            InsertSlot(items.size() - 1);
        return items.back().second;
    }
    void Rehash() {
        slots.clear();
        if (items.size() <= kSmall) return;
        std::size_t size = 64;
        while (size < items.size() * 4)
            size *= 2;
        slots.resize(size);
        for (std::size_t i = 0; i < items.size(); ++i)
            InsertSlot(i);
    }
    void InsertSlot(std::size_t index) {
        std::size_t slot = SlotOf(items[index].first);
        while (slots[slot] != 0)
            slot = (slot + 1) & (slots.size() - 1);
        slots[slot] = static_cast<std::uint32_t>(index + 1);
    }
    std::size_t SlotOf(Key key) const {
        // Fibonacci hashing: std::hash is the identity for integers, whose low bits often coincide.
        const std::uint64_t hash = std::hash<std::remove_cvref_t<Key>>()(key) * 0x9e3779b97f4a7c15u;
        return static_cast<std::size_t>(hash >> 32) & (slots.size() - 1);
    }

    std::vector<Item> items;
    // Open addressing with linear probing: item index + 1, or 0 for a free slot. The size is a power of two,
    // or zero.
    std::vector<std::uint32_t> slots;
};

}  // namespace engine
