/*
 * Stores an item's id and priority, raises events about them, and compares items for sorting.
 */
#include "game/ui/widgets/ComparableItem.h"

#include "engine/interface/UIRect.h"

ENGINE_MEMBERS(ComparableItem, engine::Component) {
    members.Field("orderPriority", &ComparableItem::orderPriority);
    members.Property("ComparableId", &ComparableItem::ComparableId, &ComparableItem::SetComparableId);
    members.Property("OrderPriority", &ComparableItem::OrderPriority, &ComparableItem::SetOrderPriority);
}

void ComparableItem::SetComparableId(std::string id) {
    comparableId = std::move(id);
    // The id is stored before the event, so handlers can read it; later ids raise nothing.
    if (!std::exchange(isInited, true)) OnComparableIdSet(*this);
}

void ComparableItem::SetOrderPriority(int priority) {
    if (std::exchange(orderPriority, priority) != priority) OnOrderPriorityChanges(*this);
}

engine::UIRect& ComparableItem::RectTransform() const {
    return engine::UIRect::Of(*this);
}

int ComparableItemsComparer::Compare(const ComparableItem* first, const ComparableItem* second) const {
    // Decided before the direction is applied, so a null item stays first either way; two nulls
    // are equal.
    if (!first || !second) return (first != nullptr) - (second != nullptr);
    const int a = first->OrderPriority(), b = second->OrderPriority();
    // Gives -1, 0 or 1 without a subtraction of priorities that could overflow.
    const int ascending = (a > b) - (a < b);
    return sortByDescending ? -ascending : ascending;
}
