/*
 * Turns a sprite or texture and the object's rectangle into the vertices and indices of a mesh,
 * and tells the layout how large an image would like to be. Setters store a value and call
 * MarkChanged; Draw later reads the fields and picks the plain, sliced or filled way. UIImage
 * takes its picture from ActiveSprite, where an override goes before the sprite itself, and works
 * without one as a plain coloured quad. Sizes in sprite pixels become interface units through
 * UnitsPerPixel, which the layout and the nine-slice share. Positions are in the rectangle's own
 * space, with the pivot as origin and y upwards.
 */
#include "engine/interface/UIImage.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/interface/Canvas.h"

// Field entries name the data members themselves, while Property entries go through getter and
// setter, so a fill amount written as a property is clamped and marks the image as changed. The
// override sprite is not listed.
ENGINE_MEMBERS(engine::UIImage, engine::Graphic) {
    members.Field("sprite", &UIImage::sprite);
    members.Field("kind", &UIImage::kind);
    members.Field("fillDirection", &UIImage::fillDirection);
    members.Field("fillAmount", &UIImage::fillAmount);
    members.Field("borderScale", &UIImage::borderScale);
    members.Field("fillsCenter", &UIImage::fillsCenter);
    members.Field("keepsAspect", &UIImage::keepsAspect);
    members.Property("Sprite", &UIImage::GetSprite, &UIImage::SetSprite);
    members.Property("FillAmount", &UIImage::FillAmount, &UIImage::SetFillAmount);
}
ENGINE_MEMBERS(engine::RawImage, engine::Graphic) {
    members.Field("texture", &RawImage::texture);
    members.Field("uvRect", &RawImage::uvRect);
    members.Property("Texture", &RawImage::GetTexture, &RawImage::SetTexture);
}

namespace engine {

void UIImage::SetSprite(std::shared_ptr<Sprite> value) {
    if (value == sprite) return;
    // Read before the pointer is replaced. Going from one 64x64 sprite to another only redraws; a
    // different size also marks the layout, and no sprite counts as size zero.
    const Vector2 old = sprite ? sprite->Size() : Vector2();
    sprite = std::move(value);
    MarkChanged();
    if (IsRunning() && old != (sprite ? sprite->Size() : Vector2())) GetRect().MarkLayout();
}
void UIImage::SetOverrideSprite(std::shared_ptr<Sprite> value) {
    if (value == overrideSprite) return;
    overrideSprite = std::move(value);
    MarkChanged();
}
void UIImage::SetKind(ImageKind value) {
    kind = value;
    MarkChanged();
}
void UIImage::SetFillAmount(float value) {
    // Clamped before the comparison, so setting 1.5 on a full image counts as no change.
    value = Clamp01(value);
    if (value == fillAmount) return;
    fillAmount = value;
    MarkChanged();
}
void UIImage::SetFillsCenter(bool on) {
    fillsCenter = on;
    MarkChanged();
}

// Needs an active sprite; the callers check for one first. With 100 reference pixels per unit,
// also the value without a scaler, and a sprite of 50 pixels per unit the result is 2, so 32
// pixels cover 64 units.
float UIImage::UnitsPerPixel() const {
    const Canvas* canvas = Canvas::Above(GetObject());
    const CanvasScaler* scaler = canvas ? canvas->GetObject().Get<CanvasScaler>() : nullptr;
    return (scaler ? scaler->ReferencePixelsPerUnit() : 100) / ActiveSprite()->PixelsPerUnit();
}

LayoutSize UIImage::MeasureLayout(int axis) {
    if (!ActiveSprite()) return {};
    const Vector4& border = ActiveSprite()->Border();
    const float units = UnitsPerPixel();
    // A sliced image asks only for its borders, as its middle can stretch from nothing: 16 pixels
    // on either side at 1 unit per pixel and a border scale of 1 give 32.
    if (kind == ImageKind::Sliced) {
        const float borders = (axis == 0 ? border.x + border.z : border.y + border.w) * units * borderScale;
        return {0, borders, 0};
    }
    const Vector2 size = ActiveSprite()->Size() * units;
    return {0, axis == 0 ? size.x : size.y, 0};
}

Rect UIImage::FittedRect() const {
    Rect bounds = GetRect().LocalRect();
    const Sprite* active = ActiveSprite();
    // Empty bounds are returned as they are, so the scale below is always positive for a sprite
    // with a size.
    if (!keepsAspect || !active || bounds.width <= 0 || bounds.height <= 0) return bounds;
    const Vector2 size = active->Size();
    const float scale = std::min(bounds.width / size.x, bounds.height / size.y);
    const Vector2 pivot = GetRect().Pivot(), fitted = size * scale;
    // The pivot shares out the space left over. A 64x64 sprite in 200x100 gets the scale 1.5625
    // and becomes 100x100; a pivot of 0.5 moves it 50 to the right, a pivot of 0 leaves it at the
    // left edge.
    return {bounds.x + (bounds.width - fitted.x) * pivot.x, bounds.y + (bounds.height - fitted.y) * pivot.y,
            fitted.x, fitted.y};
}

void UIImage::Draw(ShapeMesh& mesh) {
    const Sprite* active = ActiveSprite();
    if (active) mesh.texture = active->Texture();
    // Comes before the test for a sprite because DrawFilled handles a missing one itself. A sliced
    // image whose sprite has no border falls through to the single quad at the end.
    if (kind == ImageKind::Filled) {
        DrawFilled(mesh);
    } else if (!active) {
        mesh.AddPlainQuad(GetRect().LocalRect(), DrawnColor());
    } else if (kind == ImageKind::Sliced && active->HasBorder()) {
        DrawSliced(mesh);
    } else {
        mesh.AddQuad(FittedRect(), active->RelativeRect(), DrawnColor());
    }
}

// Builds a 4x4 grid of vertices and joins them to nine quads. Border components are x left, y
// bottom, z right and w top, in sprite pixels.
void UIImage::DrawSliced(ShapeMesh& mesh) const {
    const Sprite& active = *ActiveSprite();
    const Rect bounds = GetRect().LocalRect(), uv = active.RelativeRect();
    const Vector4& pixels = active.Border();
    const float units = UnitsPerPixel() * borderScale;
    // A rectangle smaller than its border shrinks the border.
    const float fitX = std::min(1.0f, bounds.width / std::max(1e-3f, (pixels.x + pixels.z) * units)) * units;
    // Each axis shrinks on its own, and the factor already contains the units per pixel. Borders
    // of 16 and 16 in a height of 16 give 0.5, so each becomes 8 high and they meet in the middle.
    // The lower limit of 1e-3 avoids a division by zero when an axis has no border.
    const float fitY = std::min(1.0f, bounds.height / std::max(1e-3f, (pixels.y + pixels.w) * units)) * units;
    const Vector2 size = active.Size();
    const std::array<float, 4> x = {bounds.x, bounds.x + pixels.x * fitX,
                                    bounds.x + bounds.width - pixels.z * fitX, bounds.x + bounds.width};
    const std::array<float, 4> y = {bounds.y + bounds.height, bounds.y + bounds.height - pixels.w * fitY,
                                    bounds.y + pixels.y * fitY, bounds.y};
    // Texture coordinates use the full border in pixels even when it is drawn smaller, so a
    // shrunken border still shows all of its picture.
    const std::array<float, 4> u = {uv.x, uv.x + uv.width * pixels.x / size.x,
                                    uv.x + uv.width * (1 - pixels.z / size.x), uv.x + uv.width};
    const std::array<float, 4> v = {uv.y + uv.height, uv.y + uv.height * (1 - pixels.w / size.y),
                                    uv.y + uv.height * pixels.y / size.y, uv.y};
    const Color32 drawn = DrawnColor();
    for (std::size_t row = 0; row < 4; ++row) {
        for (std::size_t column = 0; column < 4; ++column)
            mesh.vertices.push_back(
                {.position = {x[column], y[row]}, .uv = {u[column], v[row]}, .color = drawn});
    }
    for (std::uint32_t row = 0; row < 3; ++row) {
        for (std::uint32_t column = 0; column < 3; ++column) {
            if (row == 1 && column == 1 && !fillsCenter) continue;
            const std::uint32_t at = row * 4 + column;
            // Two triangles: lower left, upper left, upper right, then upper right, lower right,
            // lower left. The next row lies 4 vertices further, so the middle cell, at 5, gives 9,
            // 5, 6 and 6, 10, 9. Indices count from 0, which relies on a mesh without earlier
            // vertices.
            mesh.indices.insert(mesh.indices.end(), {at + 4, at, at + 1, at + 1, at + 5, at + 4});
        }
    }
}

void UIImage::DrawFilled(ShapeMesh& mesh) const {
    const Sprite* active = ActiveSprite();
    Rect bounds = FittedRect(), uv = active ? active->RelativeRect() : Rect{};
    // Rectangle and texture part are cut by the same fraction, so the sprite is cropped and not
    // squeezed.
    const float rest = 1 - fillAmount;
    switch (fillDirection) {
        // Filling to the left keeps the right edge in place: at 0.25 a width of 100 starts 75
        // further right, and the shared case below then cuts the width to 25.
        case FillDirection::Left:
            bounds.x += bounds.width * rest;
            uv.x += uv.width * rest;
            [[fallthrough]];
        case FillDirection::Right:
            bounds.width *= fillAmount;
            uv.width *= fillAmount;
            break;
        // As y points up, moving the lower edge up by the rest keeps the top edge fixed.
        case FillDirection::Down:
            bounds.y += bounds.height * rest;
            uv.y += uv.height * rest;
            [[fallthrough]];
        case FillDirection::Up:
            bounds.height *= fillAmount;
            uv.height *= fillAmount;
            break;
        case FillDirection::Clockwise:
        case FillDirection::CounterClockwise:
            return DrawRadialFill(mesh, bounds, uv);
    }
    if (fillAmount <= 0) return;
    if (active)
        mesh.AddQuad(bounds, uv, DrawnColor());
    else
        mesh.AddPlainQuad(bounds, DrawnColor());
}

// Makes a fan of triangles around the middle. Angles run from the top in the direction of the
// fill; counterclockwise only mirrors x.
void UIImage::DrawRadialFill(ShapeMesh& mesh, const Rect& bounds, const Rect& uv) const {
    if (fillAmount <= 0) return;
    const float side = fillDirection == FillDirection::Clockwise ? 1.0f : -1.0f;
    const Color32 drawn = DrawnColor();
    const auto add = [&](Vector2 at) {  // -1..1 from the middle
        const Vector2 part = {(at.x + 1) / 2, (at.y + 1) / 2};
        const Vector2 position = {bounds.x + bounds.width * part.x, bounds.y + bounds.height * part.y};
        if (ActiveSprite())
            mesh.vertices.push_back({.position = position,
                                     .uv = {uv.x + uv.width * part.x, uv.y + uv.height * part.y},
                                     .color = drawn});
        else
            mesh.vertices.push_back(ShapeMesh::PlainVertex(position, drawn));
    };
    // Along the border of the square: the top's middle, the corners on the way, and where the angle ends.
    const float end = fillAmount * 360;
    // The fan's centre has to be vertex 0, because every triangle below starts there.
    add({0, 0});
    add({0, 1});
    for (const float corner : {45.0f, 135.0f, 225.0f, 315.0f}) {
        // A corner exactly at the end angle is left to the last point, which lands on it, so it is
        // not added twice.
        if (corner >= end) break;
        add({side * (corner < 180 ? 1.0f : -1.0f), corner > 90 && corner < 270 ? -1.0f : 1.0f});
    }
    const float x = std::sin(end * kRadians), y = std::cos(end * kRadians);
    // Stretches the direction until its larger component is 1, which puts the point on the
    // square's border. At 0.25 the angle is 90 degrees and the point is the middle of the right
    // side; with centre, top and one corner that makes 4 vertices and 2 triangles.
    const float toEdge = 1 / std::max(std::abs(x), std::abs(y));
    add({side * x * toEdge, y * toEdge});
    for (std::uint32_t i = 1; i + 1 < mesh.vertices.size(); ++i)
        mesh.indices.insert(mesh.indices.end(), {0, i, i + 1});
}

void RawImage::SetTexture(std::shared_ptr<Texture> value) {
    texture = std::move(value);
    MarkChanged();
}
void RawImage::SetUvRect(const Rect& value) {
    uvRect = value;
    MarkChanged();
}
void RawImage::Draw(ShapeMesh& mesh) {
    mesh.texture = texture;
    if (texture)
        mesh.AddQuad(GetRect().LocalRect(), uvRect, DrawnColor());
    else
        mesh.AddPlainQuad(GetRect().LocalRect(), DrawnColor());
}

}  // namespace engine
