#pragma once

#include "engine/interface/Selectable.h"

/// Follows the pointer while it is dragged.
class DraggableItem : public engine::Component, public engine::DragHandler {
    ENGINE_CLASS(DraggableItem)
public:
    void OnDrag(engine::PointerEvent& event) override;
};
