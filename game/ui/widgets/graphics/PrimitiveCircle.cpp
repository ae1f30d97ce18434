/*
 * Builds the disc or ring from triangles, one segment after another. Draw turns the fill amount
 * into a number of segments, takes the radii from the rectangle and walks along the edge, where
 * the end point of one segment is the start of the next.
 */
#include "game/ui/widgets/graphics/PrimitiveCircle.h"

#include <numbers>

using engine::Vector2;

ENGINE_MEMBERS(PrimitiveCircle, engine::Graphic) {
    members.Field("fillAmount", &PrimitiveCircle::fillAmount);
    members.Field("fill", &PrimitiveCircle::fill);
    members.Field("thickness", &PrimitiveCircle::thickness);
    members.Field("segments", &PrimitiveCircle::segments);
    members.Field("sprite", &PrimitiveCircle::sprite);
    members.Property("FillAmount", &PrimitiveCircle::FillAmount, &PrimitiveCircle::SetFillAmount);
}

void PrimitiveCircle::SetFillAmount(float fraction) {
    if (std::exchange(fillAmount, engine::Clamp01(fraction)) != fillAmount) MarkChanged();
}

void PrimitiveCircle::Draw(engine::ShapeMesh& mesh) {
    // With 360 segments, a fill of 1 gives 361 - 1 = 360 and one of 0.5 gives 180 - 1 = 179. A
    // fill of 0 gives -1 and draws nothing.
    const int drawn = static_cast<int>(engine::Clamp01(fillAmount) * static_cast<float>(segments + 1)) - 1;
    if (drawn < 1) return;
    const engine::UIRect& rect = GetRect();
    const float outer = rect.Pivot().x * std::min(rect.Width(), rect.Height());
    // In a rectangle of 100 x 60 with a centred pivot the outer radius is 0.5 * 60 = 30, and a
    // thickness of 5 puts the inner edge at 25.
    const float inner = fill ? 0 : outer - static_cast<float>(thickness);
    const float step = 2 * std::numbers::pi_v<float> / static_cast<float>(segments);
    const engine::Color32 shade = DrawnColor();
    const engine::Rect uv = sprite ? sprite->RelativeRect() : engine::Rect();
    if (sprite) mesh.texture = sprite->Texture();

    // `u` and `v` run from 0 to 1 within the sprite and are mapped to its part of the texture.
    const auto addVertex = [&](Vector2 position, float u, float v) {
        const auto index = static_cast<std::uint32_t>(mesh.vertices.size());
        if (sprite)
            mesh.vertices.push_back(
                {.position = position, .uv = {uv.x + u * uv.width, uv.y + v * uv.height}, .color = shade});
        else
            mesh.vertices.push_back(engine::ShapeMesh::PlainVertex(position, shade));
        return index;
    };
    // The direction at angle 0; a quarter turn later it is {0, -1}, straight down.
    Vector2 from = {-1, 0};
    for (int segment = 1; segment <= drawn; ++segment) {
        const float angle = step * static_cast<float>(segment);
        const Vector2 to = {-std::cos(angle), -std::sin(angle)};
        // Vertices are not shared between segments, as the same point has u = 1 at the end of one
        // and u = 0 at the start of the next.
        const std::uint32_t outerFrom = addVertex(from * outer, 0, 1),
                            innerFrom = addVertex(from * inner, 0, 0), outerTo = addVertex(to * outer, 1, 1);
        mesh.indices.insert(mesh.indices.end(), {outerFrom, innerFrom, outerTo});
        // In a disc the inner points are all the centre, so one triangle fills the segment. A ring
        // needs this second one to close the quad.
        if (!fill) mesh.indices.insert(mesh.indices.end(), {outerTo, innerFrom, addVertex(to * inner, 1, 0)});
        from = to;
    }
}
