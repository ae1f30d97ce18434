// The input of the layout editor.
#pragma once

#include "engine/base/ActionList.h"
#include "game/hud/layout/BattleInterfaceAgent.h"

namespace engine {
class ToggleGroup;
}

/// Lies beneath the elements and scales the selected one: by a pinch, or on a desktop by the mouse wheel.
class BattleInterfaceScaleable : public engine::Component,
                                 public engine::PointerDownHandler,
                                 public engine::ScrollHandler {
    ENGINE_CLASS(BattleInterfaceScaleable)
public:
    static constexpr float MIN_SCALE = 0.5f, MAX_SCALE = 2;

    void OnPointerDown(engine::PointerEvent& event) override;
    void OnScroll(engine::PointerEvent& event) override;

protected:
    void OnCreate() override;
    void OnFrame() override;

private:
    void TakeSelection();
    void ScaleSelectionBy(float factor);

    engine::Handle<BattleInterfaceTemplateHolder> battleInterfaceTemplateHolder;

    engine::Handle<engine::ToggleGroup> toggleGroup;  // one toggle per element
    engine::Handle<engine::SceneObject> myToggleTransform;
    float startLength = 0;  // between the fingers in the last frame, in pixels; 0 while there is no pinch
};

/// Selects its element when it is pressed, and lets one finger drag it within its parent.
class BattleInterfaceDraggable : public engine::Component,
                                 public engine::PointerDownHandler,
                                 public engine::DragHandler {
    ENGINE_CLASS(BattleInterfaceDraggable)
public:
    void OnPointerDown(engine::PointerEvent& event) override;
    void OnDrag(engine::PointerEvent& event) override;

private:
    engine::ActionList<> onDragged;
};
