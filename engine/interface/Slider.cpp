/*
 * Turns pointer positions into values and values into anchors, for sliders and scroll bars alike.
 * A press or drag is measured as a fraction of the track, limited in Set, drawn by Show and then
 * reported to the listeners. Because the parts are placed by anchors, as fractions of their
 * parent, no sizes are stored here. Slider also has to decide whether a finger means it or a list
 * around it.
 */
#include "engine/interface/Slider.h"

#include <cmath>

ENGINE_MEMBERS(engine::Slider, engine::Selectable) {
    members.Field("value", &Slider::value);
    members.Field("min", &Slider::min);
    members.Field("max", &Slider::max);
    members.Field("wholeNumbers", &Slider::wholeNumbers);
    members.Field("direction", &Slider::direction);
    members.Field("fill", &Slider::fill);
    members.Field("handle", &Slider::handle);
    members.Event("onValueChanged", &Slider::onValueChanged);
    // Set through here, the value is limited, drawn and reported, which a plain write to the field
    // is not.
    members.Property("Value", &Slider::Value, &Slider::SetValue);
}
ENGINE_MEMBERS(engine::Scrollbar, engine::Selectable) {
    members.Field("value", &Scrollbar::value);
    members.Field("size", &Scrollbar::size);
    members.Field("vertical", &Scrollbar::vertical);
    members.Field("autoHide", &Scrollbar::autoHide);
    members.Field("handle", &Scrollbar::handle);
    members.Event("onValueChanged", &Scrollbar::onValueChanged);
    members.Property("Value", &Scrollbar::Value, &Scrollbar::SetValue);
}

namespace engine {
namespace {

bool IsVertical(SliderDirection direction) {
    return direction == SliderDirection::Up || direction == SliderDirection::Down;
}
bool IsReversed(SliderDirection direction) {
    // These two have their minimum at the right or the top, so fractions are mirrored on the way
    // in and out.
    return direction == SliderDirection::Left || direction == SliderDirection::Down;
}

/// The pointer's position along a rectangle, 0..1 from the left or the bottom.
float FractionAlong(const UIRect& track, Vector2 screen, bool isVertical) {
    // With bounds from -100 and a width of 200, a local x of 50 gives 0.75.
    const Vector2 local = track.FromScreen(screen);
    const Rect bounds = track.LocalRect();
    return isVertical ? InverseLerp(bounds.y, bounds.y + bounds.height, local.y)
                      : InverseLerp(bounds.x, bounds.x + bounds.width, local.x);
}

}  // namespace

// --- Slider

void Slider::Set(float newValue, bool notify) {
    newValue = Clamp(newValue, min, max);
    if (wholeNumbers) newValue = Round(newValue);
    // Compared after rounding, so a drag from 3.2 to 3.4 with whole numbers raises nothing.
    if (newValue == value) return;
    value = newValue;
    Show();
    if (notify) onValueChanged(value);
}

void Slider::SetRange(float minValue, float maxValue) {
    min = minValue;
    max = maxValue;
    Set(value, true);
    // Set returns early when the value still fits, yet its place changes: 5 is the middle of 0..10
    // but a quarter of 0..20.
    Show();
}
void Slider::SetWholeNumbers(bool on) {
    wholeNumbers = on;
    // Passing its own value rounds it, and reports it if that changed it.
    Set(value, true);
}
void Slider::SetParts(UIRect* newFill, UIRect* newHandle) {
    fill = newFill;
    handle = newHandle;
    Show();
}

void Slider::Show() {
    // Measured from the left or the bottom. At 0.3, Right fills 0 to 0.3 and Left fills 0.7 to 1,
    // with the handle at 0.3 and 0.7.
    const float fraction = IsReversed(direction) ? 1 - NormalizedValue() : NormalizedValue();
    const bool isVertical = IsVertical(direction);
    if (fill) {
        const float from = IsReversed(direction) ? fraction : 0, to = IsReversed(direction) ? 1 : fraction;
        fill->SetAnchors(isVertical ? Vector2{0, from} : Vector2{from, 0},
                         isVertical ? Vector2{1, to} : Vector2{to, 1});
    }
    if (handle) {
        // The handle's anchors across the track are kept; along it both are set to the same point.
        const Vector2 low = handle->AnchorMin(), high = handle->AnchorMax();
        handle->SetAnchors(isVertical ? Vector2{low.x, fraction} : Vector2{fraction, low.y},
                           isVertical ? Vector2{high.x, fraction} : Vector2{fraction, high.y});
    }
}

void Slider::Follow(const PointerEvent& event) {
    // The parts are anchored within their parent, so measuring along that same parent puts the
    // handle under the pointer.
    const UIRect* track = handle ? handle->Parent() : fill ? fill->Parent() : UIRect::Of(GetObject());
    if (!track || !IsUsable()) return;
    const float fraction = FractionAlong(*track, event.position, IsVertical(direction));
    SetNormalizedValue(IsReversed(direction) ? 1 - fraction : fraction);
}

void Slider::OnPointerDown(PointerEvent& event) {
    Selectable::OnPointerDown(event);
    // If the finger may be swiping, nothing moves yet; a tap then sets the value in
    // OnPointerClick, a swipe along the track in OnDrag.
    if (!IsSwipePossible(event)) Follow(event);
}
bool Slider::IsSwipePossible(const PointerEvent& event) const {
    // The search starts at the parent, because the slider is a DragHandler itself. The mouse never
    // waits.
    return event.id != Devices::kMouseTouch && Pointer::FindHandler<DragHandler>(GetObject().Parent());
}
bool Slider::TakesDrag(const PointerEvent& event) const {
    const Vector2 moved = event.position - event.pressPosition;
    // A move of (30, 10) is along a horizontal slider and not along a vertical one. Equal parts
    // count as horizontal.
    const bool isAlong = (std::abs(moved.y) > std::abs(moved.x)) == IsVertical(direction);
    return isAlong || !IsSwipePossible(event);
}
void Slider::OnDrag(PointerEvent& event) {
    Follow(event);
}
void Slider::OnEnable() {
    Selectable::OnEnable();
    Show();
}

// --- Scrollbar

void Scrollbar::Set(float newValue, bool notify) {
    newValue = Clamp01(newValue);
    if (newValue == value) return;
    value = newValue;
    Show();
    if (notify) onValueChanged(value);
}
void Scrollbar::SetHandleSize(float fraction) {
    // However long the list is, the handle keeps a twentieth of the bar: 0.01 becomes 0.05.
    fraction = Clamp(fraction, 0.05f, 1);
    if (fraction == size) return;
    size = fraction;
    Show();
}
void Scrollbar::SetHandle(UIRect* rect) {
    handle = rect;
    Show();
}

void Scrollbar::Show() {
    if (!handle) return;
    if (autoHide) handle->GetObject().SetActive(size < 1);
    // The handle travels over what it leaves free. At value 0.5 and size 0.2 it covers 0.4 to 0.6,
    // and at value 1 it ends exactly at 1.
    const float from = value * (1 - size), to = from + size;
    handle->SetAnchors(vertical ? Vector2{0, from} : Vector2{from, 0},
                       vertical ? Vector2{1, to} : Vector2{to, 1});
}

float Scrollbar::Along(const PointerEvent& event) const {
    const UIRect* track = handle ? handle->Parent() : nullptr;
    return track ? FractionAlong(*track, event.position, vertical) : 0;
}

void Scrollbar::OnPointerDown(PointerEvent& event) {
    Selectable::OnPointerDown(event);
    const float at = Along(event), from = value * (1 - size);
    // A press on the handle keeps that point under the pointer, so nothing jumps: at 0.45 on a
    // handle from 0.4 to 0.6 the grip is 0.05 and the value stays 0.5. A press beside it centers
    // the handle there.
    grip = at >= from && at <= from + size ? at - from : size / 2;
    OnDrag(event);
}
void Scrollbar::OnDrag(PointerEvent& event) {
    // The reverse of Show. A handle as long as the bar has nowhere to go, and would divide by
    // zero.
    if (IsUsable() && size < 1) SetValue((Along(event) - grip) / (1 - size));
}
void Scrollbar::OnEnable() {
    Selectable::OnEnable();
    Show();
}

}  // namespace engine
