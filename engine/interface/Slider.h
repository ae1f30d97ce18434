// Sliders and scroll bars.
#pragma once

#include "engine/interface/Selectable.h"

namespace engine {

ENGINE_ENUM(SliderDirection, Right, Left, Up, Down)

/// A value between two others. In a list, a finger sets it by a tap or a swipe along it; other swipes scroll the list.
class Slider : public Selectable, public PointerClickHandler, public DragHandler {
    ENGINE_CLASS(Slider)
public:
    ActionList<float> onValueChanged;

    float Value() const { return value; }
    /// Clamps to the range, and raises onValueChanged on a change.
    void SetValue(float newValue) { Set(newValue, true); }
    void SetValueSilently(float newValue) { Set(newValue, false); }
    float Min() const { return min; }
    float Max() const { return max; }
    void SetRange(float minValue, float maxValue);
    void SetWholeNumbers(bool on);
    /// The value as 0..1 of the range.
    float NormalizedValue() const { return InverseLerp(min, max, value); }
    void SetNormalizedValue(float fraction) { SetValue(LerpUnclamped(min, max, Clamp01(fraction))); }
    /// The fill that grows with the value and the handle that moves with it; each inside a parent that spans
    /// the track.
    void SetParts(UIRect* fill, UIRect* handle);

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override { Follow(event); }
    bool TakesDrag(const PointerEvent& event) const override;
    void OnDrag(PointerEvent& event) override;

protected:
    void OnEnable() override;

private:
    void Set(float newValue, bool notify);
    void Show();
    void Follow(const PointerEvent& event);
    /// The finger may yet turn out to swipe the list.
    bool IsSwipePossible(const PointerEvent& event) const;

    float value = 0, min = 0, max = 1;
    bool wholeNumbers = false;
    SliderDirection direction = SliderDirection::Right;
    Handle<UIRect> fill, handle;
};

/// Shows which part of a list is seen, and moves it.
class Scrollbar : public Selectable, public DragHandler {
    ENGINE_CLASS(Scrollbar)
public:
    ActionList<float> onValueChanged;

    /// 0..1 from the left or the bottom.
    float Value() const { return value; }
    void SetValue(float newValue) { Set(newValue, true); }
    void SetValueSilently(float newValue) { Set(newValue, false); }
    /// The handle's length as a fraction of the bar.
    float HandleSize() const { return size; }
    void SetHandleSize(float fraction);
    void SetHandle(UIRect* rect);

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;

protected:
    void OnEnable() override;

private:
    void Set(float newValue, bool notify);
    void Show();
    float Along(const PointerEvent& event) const;

    float value = 0, size = 0.2f;
    bool vertical = true;
    bool autoHide = false;  // no handle while the whole list is in view
    float grip = 0;         // where the handle was grabbed, as a fraction of the bar
    Handle<UIRect> handle;
};

}  // namespace engine
