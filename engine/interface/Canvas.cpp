/*
 * Ties canvases, groups and masks to the interface tree and fits root canvases to the screen. Each
 * component notes itself in the UIRect of its object, where walks through the tree find it: a
 * canvas from creation to destruction, groups and masks only while enabled. Whenever one is
 * enabled or disabled, InterfaceLoop::MarkTree is called. Only a root canvas is added to the loop;
 * FitScreen takes its size from the screen or its camera, and its scale from a CanvasScaler on the
 * same object.
 */
#include "engine/interface/Canvas.h"

#include <cmath>

#include "engine/graphics/Camera.h"
#include "engine/interface/CanvasDrawing.h"
#include "engine/interface/Graphic.h"
#include "engine/interface/InterfaceLoop.h"
#include "engine/interface/Selectable.h"

ENGINE_MEMBERS(engine::Canvas, engine::Component) {
    members.Field("order", &Canvas::order);
    members.Field("camera", &Canvas::camera);
}
ENGINE_MEMBERS(engine::CanvasScaler, engine::Component) {
    members.Field("referenceResolution", &CanvasScaler::referenceResolution);
    members.Field("referencePixelsPerUnit", &CanvasScaler::referencePixelsPerUnit);
    members.Field("match", &CanvasScaler::match);
    members.Field("minWidth", &CanvasScaler::minWidth);
}
ENGINE_MEMBERS(engine::UIGroup, engine::Component) {
    members.Field("opacity", &UIGroup::opacity);
    members.Field("interactable", &UIGroup::interactable);
    members.Field("acceptsPointer", &UIGroup::acceptsPointer);
    members.Field("ignoresParentGroups", &UIGroup::ignoresParentGroups);
    // The same values once more, but through their setters, which clamp the opacity or update the
    // selectables; the fields above are the bare members.
    members.Property("Opacity", &UIGroup::Opacity, &UIGroup::SetOpacity);
    members.Property("Interactable", &UIGroup::IsInteractable, &UIGroup::SetInteractable);
    members.Property("AcceptsPointer", &UIGroup::AcceptsPointer, &UIGroup::SetAcceptsPointer);
}
ENGINE_MEMBERS(engine::Mask, engine::Component) {
    members.Field("byShape", &Mask::byShape);
    members.Field("showsImage", &Mask::showsImage);
}

namespace engine {

// --- Canvas

Canvas::Canvas() : drawing(std::make_unique<CanvasDrawing>(*this)) {}
// Defined here because the header only declares CanvasDrawing, and unique_ptr needs the complete
// type to delete it.
Canvas::~Canvas() = default;

// Walks up to the top and keeps the last canvas met. Disabled ones count too, since OnCreate sets
// the pointer.
Canvas* Canvas::Above(const SceneObject& object) {
    Canvas* found = nullptr;
    for (const SceneObject* at = &object; at; at = at->Parent()) {
        const UIRect* rect = UIRect::Of(*at);
        if (rect && rect->canvas) found = rect->canvas;
    }
    return found;
}

bool Canvas::IsRoot() const {
    return Above(GetObject()) == this;
}

void Canvas::SetOrder(int value) {
    order = value;
    if (IsRunning() && IsRoot()) {
        // Taken out and added again, so that Add meets the new order. Before it runs this isn't
        // needed, as OnEnable adds it.
        InterfaceLoop::Remove(*this);
        InterfaceLoop::Add(*this);
    }
}

void Canvas::SetCamera(Camera* value) {
    camera = value;
    if (IsRunning() && IsRoot()) FitScreen();
}

bool Canvas::IsOnScreen() const {
    return !camera || !camera->target;
}

void Canvas::FitScreen() {
    Vector2 screen = InterfaceLoop::ScreenSize(), corner;
    if (camera) {
        corner = {screen.x * camera->viewport.x, screen.y * camera->viewport.y};
        // The viewport's offset applies only on the screen, where a viewport at 0.5 of 1920 pixels
        // puts the corner at 960; a texture starts at zero.
        if (camera->target) corner = {};
        screen = camera->PixelSize();
    }
    const CanvasScaler* scaler = GetObject().Get<CanvasScaler>();
    scaleFactor = scaler && scaler->IsRunning() ? scaler->ScaleFor(screen) : 1;
    UIRect& rect = UIRect::Of(*this);
    SceneObject& object = GetObject();
    const Vector3 scale = {scaleFactor, scaleFactor, scaleFactor};
    const Vector3 pivot = {corner.x + screen.x * rect.Pivot().x, corner.y + screen.y * rect.Pivot().y, 0};
    // Set only when different, since CanvasDrawing writes vertices anew when a transform's version
    // changes.
    if (object.LocalScale() != scale) object.SetLocalScale(scale);
    if (object.Position() != pivot) object.SetPosition(pivot);
    // In interface units: 1920 x 1080 pixels at a scale of 1.5 make 1280 x 720.
    rect.SetSize(screen / scaleFactor);
}

void Canvas::OnCreate() {
    // Set before it is ever enabled, so that CanvasDrawing can recognise a disabled canvas and
    // leave out its subtree.
    UIRect::Of(*this).canvas = this;
}

void Canvas::OnEnable() {
    if (IsRoot()) {
        InterfaceLoop::Add(*this);
        FitScreen();
    }
    InterfaceLoop::MarkTree();
}

void Canvas::OnDisable() {
    drawing->Clear();
    InterfaceLoop::Remove(*this);
    InterfaceLoop::MarkTree();
}

void Canvas::OnDestroy() {
    UIRect::Of(*this).canvas = nullptr;
}

// --- CanvasScaler

float CanvasScaler::ScaleFor(Vector2 screen) const {
    // Interpolated logarithmically: half as wide and twice as high cancel each other.
    const float byWidth = std::log2(screen.x / referenceResolution.x);
    const float byHeight = std::log2(screen.y / referenceResolution.y);
    // For 2560 x 720 against 1280 x 720 with a match of 0.5, the logarithms 1 and 0 give 0.5, a
    // scale of about 1.41.
    const float scale = std::exp2(Lerp(byWidth, byHeight, match));
    // On 720 x 1280 pixels the height alone gives 1.78; a minWidth of 600 lowers that to 1.2.
    return minWidth > 0 ? std::min(scale, screen.x / minWidth) : scale;
}

void CanvasScaler::SetReferenceResolution(Vector2 size) {
    referenceResolution = size;
    if (Canvas* canvas = GetObject().Get<Canvas>()) canvas->FitScreen();
}

void CanvasScaler::SetReferencePixelsPerUnit(float value) {
    referencePixelsPerUnit = value;
    for (Graphic* graphic : GetObject().GetAllInChildren<Graphic>())
        graphic->MarkChanged();
}

void CanvasScaler::OnEnable() {
    Canvas* canvas = GetObject().Get<Canvas>();
    // If the scaler is enabled before the canvas, the canvas fits itself in its own OnEnable.
    if (canvas && canvas->IsRunning()) canvas->FitScreen();
}

// --- UIGroup

void UIGroup::SetInteractable(bool on) {
    if (on == interactable) return;
    interactable = on;
    UpdateSelectables();
}

void UIGroup::UpdateSelectables() const {
    for (Selectable* selectable : GetObject().GetAllInChildren<Selectable>())
        selectable->UpdateState();
}

// A group's own flag is asked before ignoresParentGroups ends the walk, so such a group can still
// forbid.
bool UIGroup::Allows(const SceneObject& object) {
    for (const SceneObject* at = &object; at; at = at->Parent()) {
        const UIRect* rect = UIRect::Of(*at);
        if (!rect || !rect->group) continue;
        if (!rect->group->interactable) return false;
        if (rect->group->ignoresParentGroups) break;
    }
    return true;
}

void UIGroup::OnEnable() {
    // Set before the selectables update, so that Allows already finds this group.
    UIRect::Of(*this).group = this;
    InterfaceLoop::MarkTree();
    if (!interactable) UpdateSelectables();
}
void UIGroup::OnDisable() {
    UIRect::Of(*this).group = nullptr;
    InterfaceLoop::MarkTree();
    if (!interactable) UpdateSelectables();
}

// --- Mask

void Mask::OnEnable() {
    UIRect::Of(*this).mask = this;
    InterfaceLoop::MarkTree();
}
void Mask::OnDisable() {
    UIRect::Of(*this).mask = nullptr;
    InterfaceLoop::MarkTree();
}

}  // namespace engine
