/*
 * Gathers ComparableItems from the children and from the managers' events into one list, and maps
 * ids to items for focusing. A new item only requests a sort, which later writes the order into
 * the sibling indices. A focus request is stored as an id and served by a routine a frame later;
 * while the object is inactive, a flag leaves the start of that routine to OnEnable. The stored id
 * is cleared when OnItemFocused fires.
 */
#include "game/ui/widgets/controls/RegisterScrollRect.h"

#include <algorithm>

#include "engine/base/Log.h"

ENGINE_MEMBERS(RegisterScrollRect, AdvancedScrollRect) {
    members.Field("comparableItemsManagersContainers",
                  &RegisterScrollRect::comparableItemsManagersContainers);
    members.Field("sortItemsByDescending", &RegisterScrollRect::sortItemsByDescending);
    members.Property("ItemToFocus", &RegisterScrollRect::ItemToFocus, &RegisterScrollRect::SetItemToFocus);
}

void RegisterScrollRect::OnStart() {
    for (ComparableItem* item : GetObject().GetAllInChildren<ComparableItem>())
        AddItem(*item);
    if (comparableItemsManagersContainers.empty()) return engine::LogError("Comparable Items Manager Empty");
    for (const auto& object : comparableItemsManagersContainers) {
        for (IComparableItemsManager* manager : object->GetAll<IComparableItemsManager>()) {
            manager->OnItemAdded.Add(this, &RegisterScrollRect::AddItem);
            manager->OnItemRemoved.Add(this, &RegisterScrollRect::RemoveItem);
        }
    }
    OnItemFocused.Add(this, &RegisterScrollRect::ForgetItemToFocus);
}

void RegisterScrollRect::OnEnable() {
    AdvancedScrollRect::OnEnable();
    if (std::exchange(focusesOnEnable, false)) StartRoutine(MarkToFocusOn());
}

void RegisterScrollRect::AddItem(ComparableItem& item) {
    comparableItems.emplace_back(item);
    MarksItemForReposition();
    // An item without an id waits for its event. The handler unsubscribes itself, so it registers
    // just the first id set after that.
    if (item.ComparableId().empty())
        item.OnComparableIdSet.Add(this, &RegisterScrollRect::RegisterItemById);
    else
        RegisterItemById(item);
}

void RegisterScrollRect::RegisterItemById(ComparableItem& item) {
    auto& registered = registeredItemsForFocus[item.ComparableId()];
    // With two items of one id the first keeps the entry.
    if (!registered) registered = item;
    item.OnComparableIdSet.Remove(this, &RegisterScrollRect::RegisterItemById);
}

void RegisterScrollRect::RemoveItem(ComparableItem& item) {
    std::erase(comparableItems, &item);
    // Searched by item and not by id, since a reused item may no longer have the id it was
    // registered under.
    std::erase_if(registeredItemsForFocus, [&](const auto& entry) { return entry.second == &item; });
}

void RegisterScrollRect::MarksItemForReposition() {
    // The exchange returns the old flag: the first call schedules the sort, and later ones find
    // true until RepositionItems clears it.
    if (!std::exchange(itemsShouldBeSorted, true)) CallLater({this, &RegisterScrollRect::RepositionItems}, 0);
}

void RegisterScrollRect::RepositionItems() {
    itemsShouldBeSorted = false;
    // Must come before the sort and the loop, which dereferences each handle.
    std::erase(comparableItems, nullptr);
    const ComparableItemsComparer comparer{sortItemsByDescending};
    // Stable, so that items of equal rank keep their order from one sort to the next.
    std::ranges::stable_sort(comparableItems, [&](const auto& a, const auto& b) {
        return comparer.Compare(a.Get(), b.Get()) < 0;
    });
    int index = 0;
    for (const auto& item : comparableItems)
        item->GetObject().SetSiblingIndex(index++);
}

void RegisterScrollRect::SetItemToFocus(std::string id) {
    // Ignores a repeated request while the first is pending. Since the id is cleared after the
    // move, the same item can be requested again later.
    if (id == itemToFocus) return;
    itemToFocus = std::move(id);
    if (itemToFocus.empty()) return;
    if (GetObject().IsActiveInTree())
        StartRoutine(MarkToFocusOn());
    else
        focusesOnEnable = true;
}

engine::Routine RegisterScrollRect::MarkToFocusOn() {
    // The id is read after the wait and not passed in, so after two requests in one frame both
    // routines scroll to the later one.
    co_await engine::NextFrame();
    if (itemsShouldBeSorted) RepositionItems();  // otherwise it would scroll to the item's old position
    TryToFocusOnItem(itemToFocus);
}

void RegisterScrollRect::TryToFocusOnItem(const std::string& id) {
    const auto found = registeredItemsForFocus.find(id);
    ComparableItem* item = found == registeredItemsForFocus.end() ? nullptr : found->second.Get();
    // The map can be out of date. If an item registered as "7" is now "9", a request for "7" fails
    // the id check and one for "9" finds no entry; both then search the list.
    if (!item || item->ComparableId() != id) {
        // A pooled item gets its next id without a notification.
        const auto reused = std::ranges::find_if(
            comparableItems, [&](const auto& one) { return one && one->ComparableId() == id; });
        // Without the test for an empty id, a cancelled request could match an item that has no id
        // yet.
        item = id.empty() || reused == comparableItems.end() ? nullptr : reused->Get();
    }
    if (item) FocusOn(item->RectTransform());
}
