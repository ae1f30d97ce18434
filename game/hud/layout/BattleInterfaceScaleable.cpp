/*
 * Turns touches, the mouse wheel and drags into changes of the layout elements. The number of
 * touches divides the work: with fewer than two, BattleInterfaceDraggable selects and moves its
 * element, and with two or more, BattleInterfaceScaleable scales the selected one. The active
 * toggle of the group carries the selection from one to the other, and both mark the holder as
 * modified.
 */
#include "game/hud/layout/BattleInterfaceScaleable.h"

#include <algorithm>
#include <cmath>

#include "engine/input/Devices.h"
#include "engine/interface/Selectable.h"

ENGINE_MEMBERS(BattleInterfaceScaleable, engine::Component) {
    members.Required("battleInterfaceTemplateHolder",
                     &BattleInterfaceScaleable::battleInterfaceTemplateHolder);
}

void BattleInterfaceScaleable::OnCreate() {
    toggleGroup = GetObject().Get<engine::ToggleGroup>();
}

void BattleInterfaceScaleable::OnPointerDown(engine::PointerEvent&) {
    if (engine::Devices::Get().Touches().size() >= 2) TakeSelection();
}

void BattleInterfaceScaleable::OnScroll(engine::PointerEvent& event) {
    constexpr float kFactorPerNotch = 1.1f;
    TakeSelection();
    // The power makes equal scrolls up and down cancel out: 2 gives a factor of 1.21, and -2 gives
    // 1 / 1.21.
    ScaleSelectionBy(std::pow(kFactorPerNotch, event.scroll.y));
}

void BattleInterfaceScaleable::OnFrame() {
    const auto touches = engine::Devices::Get().Touches();
    // The factor is relative to the last frame, not to the start of the pinch: from 200 to 220
    // pixels it is 1.1. The first frame of a pinch has no earlier length and only takes the
    // selection. Lifting a finger sets the length to 0, so the next pinch starts without a jump.
    const float length = touches.size() >= 2 ? Distance(touches[0].position, touches[1].position) : 0;
    if (length > 0 && startLength > 0)
        ScaleSelectionBy(length / startLength);
    else if (length > 0)
        TakeSelection();  // both fingers may be on elements, which take the press themselves
    startLength = length;
}

void BattleInterfaceScaleable::TakeSelection() {
    // With no active toggle the element taken earlier stays the target.
    if (const engine::Toggle* toggle = toggleGroup->ActiveToggle()) myToggleTransform = toggle->GetObject();
}

void BattleInterfaceScaleable::ScaleSelectionBy(float factor) {
    if (!myToggleTransform) return;
    // The x scale stands for all three axes. At 1.9 a factor of 1.1 would give 2.09, which is cut
    // to 2.
    const float scale = std::clamp(myToggleTransform->LocalScale().x * factor, MIN_SCALE, MAX_SCALE);
    myToggleTransform->SetLocalScale({scale, scale, scale});
    // A move by nothing fits the element into its parent again after its size has changed.
    myToggleTransform->Get<BattleInterfaceAgent>()->Move({});
    battleInterfaceTemplateHolder->IsParamsModified = true;
}

ENGINE_MEMBERS(BattleInterfaceDraggable, engine::Component) {
    members.Event("onDragged", &BattleInterfaceDraggable::onDragged);
}

void BattleInterfaceDraggable::OnPointerDown(engine::PointerEvent&) {
    // A mouse press counts as zero touches and so selects as well.
    if (engine::Devices::Get().Touches().size() < 2) GetObject().Get<engine::Toggle>()->SetOn(true);
}

void BattleInterfaceDraggable::OnDrag(engine::PointerEvent& event) {
    if (engine::Devices::Get().Touches().size() >= 2) return;
    GetObject().Get<BattleInterfaceAgent>()->Move(event.delta);
    GetObject().GetInParents<BattleInterfaceTemplateHolder>()->IsParamsModified = true;
    onDragged();
}
