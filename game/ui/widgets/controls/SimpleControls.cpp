/*
 * Registers the members of the slider and the toggle with the engine, and moves a dragged object
 * along with the pointer.
 */
#include "game/ui/widgets/controls/SimpleControls.h"

ENGINE_MEMBERS(AdvancedSlider, engine::Slider) {
    members.Operation("AddValue", &AdvancedSlider::AddValue);
}

ENGINE_MEMBERS(TriggeringToggle, engine::Toggle) {
    members.Event("onToggled", &TriggeringToggle::OnToggled);
    members.Event("onUntoggled", &TriggeringToggle::OnUntoggled);
}

ENGINE_MEMBERS(DraggableItem, engine::Component) {}

// Adding the delta, not taking the pointer's position, keeps the offset at which the object was
// grabbed.
void DraggableItem::OnDrag(engine::PointerEvent& event) {
    // On a screen canvas a world unit is a pixel.
    GetObject().SetPosition(GetObject().Position() + engine::Vector3{event.delta.x, event.delta.y, 0});
}
