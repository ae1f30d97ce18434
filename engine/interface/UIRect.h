// The rectangle of an object of the interface.
#pragma once

#include <array>

#include "engine/scene/SceneObject.h"

namespace engine {

class Canvas;
class ContentFitter;
class Graphic;
class LayoutElement;
class LayoutGroup;
class Mask;
class UIGroup;

/// Positioned relative to the parent's rectangle: each side keeps its distance to an anchor, a point of the
/// parent (0..1 of its size). Coinciding anchors keep the size, separate ones stretch it. The object's local
/// position is that of its pivot relative to the parent's; setting it moves the rectangle. y points up, and
/// on the screen one world unit is one pixel.
class UIRect final : public Component {
    ENGINE_CLASS(UIRect)
public:
    /// A new object with a rectangle, as the last child of `parent`.
    static UIRect& Create(std::string_view name, UIRect& parent);
    /// The rectangle of an object; null when it has none. Faster than asking for the component.
    static UIRect* Of(const SceneObject& object);
    /// Throws when the component's object has none.
    static UIRect& Of(const Component& component);
    UIRect* Parent() const;

    Vector2 AnchorMin() const { return anchorMin; }
    Vector2 AnchorMax() const { return anchorMax; }
    Vector2 Pivot() const { return pivot; }
    void SetAnchorMin(Vector2 value) { SetAnchors(value, anchorMax); }
    void SetAnchorMax(Vector2 value) { SetAnchors(anchorMin, value); }
    void SetAnchors(Vector2 min, Vector2 max);
    void SetPivot(Vector2 value);
    /// The pivot's offset from its reference point between the anchors.
    Vector2 AnchoredPosition() const;
    void SetAnchoredPosition(Vector2 value);
    /// Its size minus the distance between its anchors.
    Vector2 SizeDelta() const { return sizeDelta; }
    void SetSizeDelta(Vector2 value);
    /// Fills the parent but for these margins.
    void Stretch(float left = 0, float bottom = 0, float right = 0, float top = 0);

    Vector2 Size() const;
    float Width() const { return Size().x; }
    float Height() const { return Size().y; }
    /// Keeps the anchors and the pivot's position.
    void SetSize(Vector2 value);
    void SetWidth(float value) { SetSize({value, Size().y}); }
    void SetHeight(float value) { SetSize({Size().x, value}); }

    /// In its own space, whose origin is the pivot.
    Rect LocalRect() const;
    /// Lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> WorldCorners() const;
    /// Its axis-aligned bounds on the screen.
    Rect ScreenRect() const;
    /// Converts a screen position to its own space; gives the pivot when its scale is 0.
    Vector2 FromScreen(Vector2 screen) const;
    /// Whether it contains a screen position, also when it is rotated.
    bool Contains(Vector2 screen) const;

    /// Draws it and what is in it over the rest of its canvas, free of masks: an open list, something dragged.
    void SetOnTop(bool on);

    /// Lays out everything in it at once.
    void RebuildLayout();
    /// Lays it out before the next drawing, together with the groups around it that depend on it.
    void MarkLayout();

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnChildrenChanged() override;

private:
    friend class Canvas;
    friend class CanvasDrawing;
    friend class ContentFitter;
    friend class Graphic;
    friend class InterfaceLoop;
    friend class LayoutElement;
    friend class LayoutGroup;
    friend class LayoutPass;
    friend class Mask;
    friend class UIGroup;

    Vector2 ParentSize() const;
    Vector2 AnchorPoint() const;
    /// Adopts a position that was set through the object instead of the rectangle.
    void SyncWithTransform();
    /// Writes the object's local position from anchors and offset.
    void Place();
    /// After a change of anything here or of the parent's size.
    void Update(bool pivotMoved = false);

    Vector2 anchorMin = {0.5f, 0.5f}, anchorMax = {0.5f, 0.5f}, pivot = {0.5f, 0.5f};
    Vector2 position, sizeDelta = {100, 100};

    Handle<SceneObject> placedIn;  // the parent for which `placed` was set
    Vector3 placed;                // the local position that follows from the fields
    bool isPlaced = false;
    Vector2 lastSize = {-1, -1};

    // The running components of its object, cached for layout and drawing.
    Graphic* graphic = nullptr;
    Mask* mask = nullptr;
    UIGroup* group = nullptr;
    LayoutGroup* layoutGroup = nullptr;
    LayoutElement* layoutElement = nullptr;
    ContentFitter* fitter = nullptr;
    Canvas* canvas = nullptr;  // enabled or not
    bool layoutMarked = false, isOnTop = false;
};

}  // namespace engine
