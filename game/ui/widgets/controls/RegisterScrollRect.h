#pragma once

#include <map>

#include "game/ui/widgets/ComparableItem.h"
#include "game/ui/widgets/ObjectList.h"
#include "game/ui/widgets/controls/AdvancedScrollRect.h"

/// A scroll view of ComparableItems, which it keeps sorted by priority and can scroll to by id. The item managers on
/// the listed objects notify it of new items.
class RegisterScrollRect : public AdvancedScrollRect {
    ENGINE_CLASS(RegisterScrollRect)
public:
    /// Empty for none, and again once the move has ended.
    const std::string& ItemToFocus() const { return itemToFocus; }
    /// The move begins a frame later, or a frame after the list is next shown.
    void SetItemToFocus(std::string id);

    void AddItem(ComparableItem& item);
    void RemoveItem(ComparableItem& item);
    /// Sorts in the next frame, once for any number of calls.
    void MarksItemForReposition();

protected:
    void OnStart() override;
    void OnEnable() override;

private:
    void RegisterItemById(ComparableItem& item);
    void RepositionItems();
    engine::Routine MarkToFocusOn();
    void TryToFocusOnItem(const std::string& id);
    void ForgetItemToFocus() { itemToFocus.clear(); }

    ObjectList comparableItemsManagersContainers;
    bool sortItemsByDescending = false;

    std::vector<engine::Handle<ComparableItem>> comparableItems;
    std::map<std::string, engine::Handle<ComparableItem>> registeredItemsForFocus;
    std::string itemToFocus;
    bool itemsShouldBeSorted = false, focusesOnEnable = false;
};
