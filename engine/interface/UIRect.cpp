/*
 * Computes a rectangle from its anchors, pivot, offset and size relative to the parent's, and
 * writes the result to the object's local position. Most setters first adopt a move made directly
 * on the object, then change a field and call Update, which places the object and, when its size
 * or pivot changed, goes on to the children. What was last written is remembered in `placed` and
 * `placedIn`, and a difference from it is how a move from outside is noticed. Conversions to and
 * from the screen start from LocalRect and the object's world matrix.
 */
#include "engine/interface/UIRect.h"

#include <algorithm>

#include "engine/interface/Graphic.h"
#include "engine/interface/InterfaceLoop.h"
#include "engine/interface/LayoutPass.h"

ENGINE_MEMBERS(engine::UIRect, engine::Component) {
    members.Field("anchorMin", &UIRect::anchorMin);
    members.Field("anchorMax", &UIRect::anchorMax);
    members.Field("pivot", &UIRect::pivot);
    members.Field("position", &UIRect::position);
    members.Field("size", &UIRect::sizeDelta);
    members.Property("AnchorMin", &UIRect::AnchorMin, &UIRect::SetAnchorMin);
    members.Property("AnchorMax", &UIRect::AnchorMax, &UIRect::SetAnchorMax);
    members.Property("AnchoredPosition", &UIRect::AnchoredPosition, &UIRect::SetAnchoredPosition);
    members.Property("Size", &UIRect::Size, &UIRect::SetSize);
}

namespace engine {
namespace {

/// Of the 2D part; 0 when the rectangle has collapsed.
float Determinant(const Matrix4& transform) {
    return transform.m[0] * transform.m[5] - transform.m[1] * transform.m[4];
}

}  // namespace

UIRect& UIRect::Create(std::string_view name, UIRect& parent) {
    return SceneObject::Create(name, &parent.GetObject()).Add<UIRect>();
}

UIRect* UIRect::Of(const SceneObject& object) {
    for (const auto& component : object.Components()) {
        Component& one = *component;
        // Comparing the exact type is enough because UIRect is final.
        if (typeid(one) == typeid(UIRect)) return static_cast<UIRect*>(&one);
    }
    return nullptr;
}

UIRect& UIRect::Of(const Component& component) {
    UIRect* const rect = Of(component.GetObject());
    if (!rect) throw Error(component.GetObject().Path() + " is a part of the interface and needs a UIRect");
    return *rect;
}

UIRect* UIRect::Parent() const {
    const SceneObject* parent = GetObject().Parent();
    return parent ? Of(*parent) : nullptr;
}

Vector2 UIRect::ParentSize() const {
    const UIRect* parent = Parent();
    return parent ? parent->Size() : Vector2();
}

Vector2 UIRect::Size() const {
    // With coinciding anchors the parent is not asked, so the walk up the tree ends at the first
    // rectangle that is not stretched. Anchors at 0 and 1 in a parent 400 wide with a size delta
    // of -20 give 380.
    if (anchorMin == anchorMax) return sizeDelta;
    const Vector2 parentExtent = ParentSize();
    return {sizeDelta.x + (anchorMax.x - anchorMin.x) * parentExtent.x,
            sizeDelta.y + (anchorMax.y - anchorMin.y) * parentExtent.y};
}

// The point from which the offset counts, in the parent's space. In a parent 200 wide with its
// pivot in the middle, x runs from -100; anchors at 0.25 and 0.75 with an own pivot of 0 give -100
// + 200 * 0.25 = -50.
Vector2 UIRect::AnchorPoint() const {
    const UIRect* parent = Parent();
    if (!parent) return {};
    const Rect parentExtent = parent->LocalRect();
    const auto between = [](float from, float to, float fraction) { return from + (to - from) * fraction; };
    return {parentExtent.x + parentExtent.width * between(anchorMin.x, anchorMax.x, pivot.x),
            parentExtent.y + parentExtent.height * between(anchorMin.y, anchorMax.y, pivot.y)};
}

void UIRect::SetAnchors(Vector2 min, Vector2 max) {
    // Has to come before the anchors change: after a change of parent the offset is measured from
    // the anchor point, which must still be the old one.
    SyncWithTransform();
    anchorMin = min;
    anchorMax = max;
    Update();
}

void UIRect::SetPivot(Vector2 value) {
    SyncWithTransform();
    pivot = value;
    // The size stays the same, but LocalRect shifts with the pivot and the children's anchor
    // points with it, so Update must not stop early.
    Update(true);
}

Vector2 UIRect::AnchoredPosition() const {
    const SceneObject& object = GetObject();
    const Vector3 now = object.LocalPosition();
    // Until the first placing, the field alone counts. Later, an offset of 5 placed at x = 10
    // whose object now stands at 13 gives 8.
    if (!isPlaced || now == placed) return position;
    // In a new parent the distance to the new anchor counts, else only how far it was moved.
    if (placedIn != object.Parent()) return Vector2{now.x, now.y} - AnchorPoint();
    return position + Vector2{now.x - placed.x, now.y - placed.y};
}

void UIRect::SetAnchoredPosition(Vector2 value) {
    position = value;
    // Otherwise Place would adopt the object's difference from its last placing on top of the new
    // value. Children need no update, as their positions are relative to this object.
    isPlaced = false;
    Place();
}

void UIRect::SetSizeDelta(Vector2 value) {
    if (value == sizeDelta) return;
    SyncWithTransform();
    sizeDelta = value;
    Update();
}

void UIRect::Stretch(float left, float bottom, float right, float top) {
    anchorMin = {0, 0};
    anchorMax = {1, 1};
    sizeDelta = {-left - right, -bottom - top};
    // Margins of 10 left and 30 right with a pivot of 0.5 give a size delta of -40 and an offset
    // of 10 - 20 = -10. In a parent 200 wide the result is 160 wide and starts 10 from the left
    // edge.
    position = {left + sizeDelta.x * pivot.x, bottom + sizeDelta.y * pivot.y};
    isPlaced = false;
    Update();
}

void UIRect::SetSize(Vector2 value) {
    // The inverse of Size: what the anchors contribute is subtracted, so 380 in a fully stretched
    // 400 is stored as -20.
    const Vector2 parentExtent = anchorMin == anchorMax ? Vector2() : ParentSize();
    SetSizeDelta({value.x - (anchorMax.x - anchorMin.x) * parentExtent.x,
                  value.y - (anchorMax.y - anchorMin.y) * parentExtent.y});
}

Rect UIRect::LocalRect() const {
    const Vector2 size = Size();
    return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y};
}

std::array<Vector3, 4> UIRect::WorldCorners() const {
    const Rect rect = LocalRect();
    const Matrix4& transform = GetObject().LocalToWorld();
    const Vector2 min = rect.Min(), max = rect.Max();
    return {transform.Point({min.x, min.y, 0}), transform.Point({min.x, max.y, 0}),
            transform.Point({max.x, max.y, 0}), transform.Point({max.x, min.y, 0})};
}

Rect UIRect::ScreenRect() const {
    const auto corners = WorldCorners();
    // Under rotation any corner can be the outermost, so all four are compared. This form of
    // minmax returns copies, so nothing refers to the temporary list.
    const auto [left, right] = std::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
    const auto [low, high] = std::minmax({corners[0].y, corners[1].y, corners[2].y, corners[3].y});
    return {left, low, right - left, high - low};
}

Vector2 UIRect::FromScreen(Vector2 screen) const {
    const Matrix4& transform = GetObject().LocalToWorld();
    const float determinant = Determinant(transform);
    if (determinant == 0) return {};
    const Vector2 offset = {screen.x - transform.m[12], screen.y - transform.m[13]};
    // Inverts the 2D part of the matrix by hand. With a scale of 2 and the origin at 100, a screen
    // x of 110 gives 10 * 2 / 4 = 5.
    return {(offset.x * transform.m[5] - offset.y * transform.m[4]) / determinant,
            (offset.y * transform.m[0] - offset.x * transform.m[1]) / determinant};
}

bool UIRect::Contains(Vector2 screen) const {
    // The determinant is tested first because FromScreen gives the pivot for a collapsed
    // rectangle, which would usually count as inside.
    return Determinant(GetObject().LocalToWorld()) != 0 && LocalRect().Contains(FromScreen(screen));
}

void UIRect::SyncWithTransform() {
    position = AnchoredPosition();
    placed = GetObject().LocalPosition();
    placedIn = GetObject().Parent();
}

void UIRect::Place() {
    SceneObject* parent = GetObject().Parent();
    if (!parent || !Of(*parent)) return;  // a root has no anchors
    SyncWithTransform();
    const Vector2 anchor = AnchorPoint();
    const Vector3 now = GetObject().LocalPosition();
    // Depth is not governed by the anchors and keeps its value.
    const Vector3 wanted = {anchor.x + position.x, anchor.y + position.y, now.z};
    if (wanted != now) GetObject().SetLocalPosition(wanted);
    placed = wanted;
    placedIn = parent;
    isPlaced = true;
}

void UIRect::Update(bool pivotMoved) {
    // Done even when the size stays the same, since a change of the parent can move the anchor
    // point.
    Place();
    const Vector2 size = Size();
    // Ends the walk down: a child that has only moved leaves its own children's local positions
    // valid. The initial last size of -1 lets the first update through.
    if (size == lastSize && !pivotMoved) return;
    lastSize = size;
    if (graphic) graphic->MarkChanged();
    if (mask) InterfaceLoop::MarkTree();
    if (IsRunning()) MarkLayout();
    for (const SceneObject* child : GetObject().Children()) {
        if (UIRect* rect = Of(*child)) rect->Update();
    }
}

void UIRect::OnEnable() {
    Update();
    InterfaceLoop::MarkTree();
    if (UIRect* parent = Parent()) parent->MarkLayout();
}

void UIRect::OnDisable() {
    InterfaceLoop::MarkTree();
    if (UIRect* parent = Parent()) parent->MarkLayout();
}

void UIRect::OnChildrenChanged() {
    for (SceneObject* child : GetObject().Children()) {
        UIRect* rect = Of(*child);
        // A child placed under another parent gets its offset measured anew from its anchor here;
        // one that was never placed is left alone. This happens even while this component is not
        // running.
        if (rect && rect->isPlaced && rect->placedIn != &GetObject()) rect->Update();
    }
    if (!IsRunning()) return;
    InterfaceLoop::MarkTree();
    MarkLayout();
}

void UIRect::SetOnTop(bool on) {
    isOnTop = on;
    InterfaceLoop::MarkTree();
}

void UIRect::RebuildLayout() {
    LayoutPass::Run(*this);
}

void UIRect::MarkLayout() {
    InterfaceLoop::MarkLayout(*this);
}

}  // namespace engine
