#include "game/ui/widgets/controls/DraggableItem.h"

ENGINE_MEMBERS(DraggableItem, engine::Component) {}

void DraggableItem::OnDrag(engine::PointerEvent& event) {
    // On a screen canvas a world unit is a pixel.
    GetObject().SetPosition(GetObject().Position() + engine::Vector3{event.delta.x, event.delta.y, 0});
}
