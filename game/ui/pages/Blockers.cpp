/*
 * Closes things on input elsewhere, in two ways. UIBlocker receives pointer events itself: a press
 * hides its items, a click switches the blocker off, and each event is handed on to the other
 * objects at that position. ContextMenuBlocker polls the mouse and touches every frame and hides
 * its own object.
 */
#include "game/ui/pages/Blockers.h"

#include "engine/interface/UIRect.h"
#include "game/util/MiscTools.h"

using engine::PointerEvent;
using engine::SceneObject;
using engine::TouchPhase;

ENGINE_MEMBERS(UIBlocker, engine::Component) {
    members.Field("itemsToHide", &UIBlocker::itemsToHide);
    members.Operation("HideItems", &UIBlocker::HideItems);
}

ENGINE_MEMBERS(ContextMenuBlocker, engine::Component) {
    members.Operation("Hide", &ContextMenuBlocker::Hide);
}

template <class Handler>
void UIBlocker::PassOn(void (Handler::*kind)(PointerEvent&), PointerEvent& event) {
    const std::vector<SceneObject*> found = engine::Pointer::HitsAt(event.position);
    // A handler may destroy some.
    const std::vector<engine::Handle<SceneObject>> hits(found.begin(), found.end());
    const SceneObject* own = &GetObject();
    for (const auto& hit : hits) {
        // Handles of destroyed objects are empty and are skipped. The blocker itself must be left
        // out, or its handler would call PassOn again without end.
        if (hit && hit != own) engine::Pointer::Run(*hit, kind, event);
    }
}

void UIBlocker::HideItems() {
    MiscTools::SetObjectsActivity(itemsToHide, false);
}

void UIBlocker::OnPointerDown(PointerEvent& event) {
    HideItems();
    PassOn(&PointerDownHandler::OnPointerDown, event);
}

void UIBlocker::OnPointerUp(PointerEvent& event) {
    PassOn(&PointerUpHandler::OnPointerUp, event);
}

void UIBlocker::OnPointerClick(PointerEvent& event) {
    // Done at the click and not at the press, so that the blocker is still there to pass on the
    // release and the click of the same tap.
    GetObject().SetActive(false);
    PassOn(&PointerClickHandler::OnPointerClick, event);
}

bool ContextMenuBlocker::IsPointOutsideRect(engine::Vector2 point) const {
    return !engine::UIRect::Of(*this).Contains(point);
}

void ContextMenuBlocker::OnFrame() {
    const engine::Devices& devices = engine::Devices::Get();
    // Else the row that the menu belongs to would move away below it.
    if (devices.GetMouse().wheel != engine::Vector2() && IsPointOutsideRect(devices.GetMouse().position))
        return Hide();
    for (const engine::Touch& touch : devices.Touches()) {
        // Ignore a touch that is ending: it may be the tap that has just opened the menu.
        const bool isDown = touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Cancelled;
        // The mouse counts only in the frame of its press, a finger for as long as it is down.
        // Dragging a finger out of the menu thus hides it, dragging the mouse does not.
        const bool counts =
            touch.id == engine::Devices::kMouseTouch ? touch.phase == TouchPhase::Began : isDown;
        if (counts && IsPointOutsideRect(touch.position)) return Hide();
    }
}
