/*
 * Builds quads for interface meshes and keeps the state that decides how a visible element looks.
 * Colour and tint setters compare first and then flag the mesh for rebuilding, while a new
 * material, enabling or disabling marks the interface tree instead or as well. A fade is a tween
 * that feeds SetTint, so it takes the same path as a direct change.
 */
#include "engine/interface/Graphic.h"

#include "engine/graphics/Material.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/GlyphAtlas.h"
#include "engine/interface/InterfaceLoop.h"
#include "engine/interface/Tween.h"

ENGINE_MEMBERS(engine::Graphic, engine::Component) {
    members.Field("color", &Graphic::color);
    members.Field("acceptsPointer", &Graphic::acceptsPointer);
    members.Field("material", &Graphic::material);
    members.Property("Color", &Graphic::GetColor, &Graphic::SetColor);
    members.Property("Opacity", &Graphic::Opacity, &Graphic::SetOpacity);
    members.Property("AcceptsPointer", &Graphic::AcceptsPointer, &Graphic::SetAcceptsPointer);
}

namespace engine {

// Dropping the texture matters when a graphic that showed an image is refilled with plain colours.
void ShapeMesh::Clear() {
    vertices.clear();
    indices.clear();
    texture = nullptr;
}

// Adds no indices, because an unindexed mesh is read as one quad per four vertices. The corner
// order must stay the same for that.
void ShapeMesh::AddQuad(const Rect& bounds, const Rect& uv, Color32 color) {
    const Vector2 min = bounds.Min(), max = bounds.Max(), uvMin = uv.Min(), uvMax = uv.Max();
    vertices.push_back({.position = min, .uv = uvMin, .color = color});
    vertices.push_back({.position = {min.x, max.y}, .uv = {uvMin.x, uvMax.y}, .color = color});
    vertices.push_back({.position = max, .uv = uvMax, .color = color});
    vertices.push_back({.position = {max.x, min.y}, .uv = {uvMax.x, uvMin.y}, .color = color});
}

void ShapeMesh::AddPlainQuad(const Rect& bounds, Color32 color) {
    const Vector2 min = bounds.Min(), max = bounds.Max();
    for (const Vector2 corner : {min, Vector2{min.x, max.y}, max, Vector2{max.x, min.y}})
        vertices.push_back(PlainVertex(corner, color));
}

ShapeVertex ShapeMesh::PlainVertex(Vector2 position, Color32 color) {
    // Samples the atlas's opaque texel, so that plain colours batch with text and images alike.
    return {.position = position, .uv = GlyphAtlas::kSolid, .color = color, .text = 255};
}

UIRect& Graphic::GetRect() const {
    if (!rect) rect = &UIRect::Of(*this);
    return *rect;
}

void Graphic::SetColor(Color value) {
    if (value == color) return;
    color = value;
    MarkChanged();
}

void Graphic::SetOpacity(float value) {
    SetColor({color.r, color.g, color.b, value});
}

void Graphic::SetTint(Color value) {
    if (value == tint) return;
    tint = value;
    MarkChanged();
}

void Graphic::FadeTint(Color to, float seconds) {
    // Comes before the early returns, since a fade still running would overwrite the tint set
    // here.
    Tween::Kill(*this, "tint");
    if (seconds <= 0 || !IsRunning()) return SetTint(to);
    if (to == tint) return;
    // Read at the start, so a fade that replaces another begins at the tint reached so far.
    const Color from = tint;
    Tween::Run(*this, seconds, [this, from, to](float progress) { SetTint(Lerp(from, to, progress)); })
        .Unscaled()
        .Tag("tint");
}

void Graphic::SetMaterial(std::shared_ptr<Material> value) {
    if (value == material) return;
    material = std::move(value);
    InterfaceLoop::MarkTree();  // materials decide the batches
}

bool Graphic::CoversScreen() const {
    if (!IsRunning() || material || DrawnColor().a < 255) return false;
    // Turns false above a group that ignores its parents: an outer group at opacity 0.5 then no
    // longer matters. Masks and canvases are still checked up to the root.
    bool countsGroups = true;
    for (const SceneObject* at = &GetObject(); at; at = at->Parent()) {
        const UIRect* above = UIRect::Of(*at);
        if (!above) continue;
        if (above->mask || (above->canvas && (!above->canvas->IsEnabled() || above->canvas->GetCamera())))
            return false;
        if (!above->group || !countsGroups) continue;
        if (above->group->Opacity() < 1) return false;
        countsGroups = !above->group->ignoresParentGroups;
    }
    constexpr float kTolerance = 0.5f;  // pixels whose centres are covered are drawn
    // On a screen 1920 wide, a right edge at 1919.6 passes and one at 1919.5 does not.
    const Rect area = GetRect().ScreenRect();
    const Vector2 screen = InterfaceLoop::ScreenSize();
    return area.x < kTolerance && area.y < kTolerance && area.Max().x > screen.x - kTolerance &&
           area.Max().y > screen.y - kTolerance;
}

void Graphic::OnEnable() {
    GetRect().graphic = this;
    changed = true;
    InterfaceLoop::MarkTree();
    GetRect().MarkLayout();
}

void Graphic::OnDisable() {
    // Another graphic may have registered with the rectangle since, and its entry must stay.
    if (GetRect().graphic == this) GetRect().graphic = nullptr;
    InterfaceLoop::MarkTree();
    GetRect().MarkLayout();
}

}  // namespace engine
