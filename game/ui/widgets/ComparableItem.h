// List items that carry a sort priority and an id, so that a scroll list can order them and find one.
#pragma once

#include <string>

#include "engine/scene/Component.h"

namespace engine {
class UIRect;
}

class ComparableItem : public engine::Component {
    ENGINE_CLASS(ComparableItem)
public:
    /// Raised when the item first gets an id.
    engine::Event<ComparableItem&> OnComparableIdSet;
    engine::Event<ComparableItem&> OnOrderPriorityChanges;

    const std::string& ComparableId() const { return comparableId; }
    void SetComparableId(std::string id);
    int OrderPriority() const { return orderPriority; }
    void SetOrderPriority(int priority);
    engine::UIRect& RectTransform() const;

private:
    int orderPriority = 5;
    std::string comparableId;
    bool isInited = false;
};

/// Implemented by lists that create items.
class IComparableItemsManager {
public:
    virtual ~IComparableItemsManager() = default;
    engine::Event<ComparableItem&> OnItemAdded, OnItemRemoved;
};

/// Orders by priority; a missing item comes first in both directions.
struct ComparableItemsComparer {
    /// Negative when `first` comes before `second`.
    int Compare(const ComparableItem* first, const ComparableItem* second) const;

    bool sortByDescending = false;
};
