/*
 * Draws a sprite as a quad of four vertices that is rebuilt only after a change. The setters raise
 * `changed`, and Prepare then makes a new mesh and passes the texture and the look on to the
 * material overrides. A lens flare is the same quad, facing the camera and additive, with its
 * brightness as the glow.
 */
#include "engine/graphics/SpriteRenderer.h"

#include "engine/graphics/BillboardMesh.h"

namespace engine {

SpriteRenderer::SpriteRenderer() {
    SetCastsShadows(false);
}

void SpriteRenderer::SetSprite(std::shared_ptr<engine::Sprite> value) {
    sprite = std::move(value);
    changed = true;
    // The size and the pivot come from the sprite, so the bounds change with it; a new colour
    // leaves them alone.
    BoundsChanged();
}
void SpriteRenderer::SetColor(engine::Color value) {
    color = value;
    changed = true;
}

Bounds SpriteRenderer::LocalBounds() const {
    if (!sprite) return {};
    const Vector2 size = sprite->Size() / sprite->PixelsPerUnit(), pivot = sprite->Pivot();
    // A billboard may turn any way around its pivot. With the pivot inside the sprite no corner is
    // farther from it than the diagonal, so that length serves on every axis.
    if (facesCamera) return {{}, Vector3::One() * Length(size)};
    // Centre and half size: 200 by 100 pixels at 100 per unit with the pivot at 0, 0 give the
    // centre 1, 0.5 and the half size 1, 0.5. The small depth keeps the box from being entirely
    // flat.
    return {{(0.5f - pivot.x) * size.x, (0.5f - pivot.y) * size.y, 0}, {size.x / 2, size.y / 2, 0.001f}};
}

void SpriteRenderer::Prepare() {
    if (!changed) return;
    changed = false;
    if (!sprite) {
        // Without a sprite RenderedMesh returns null.
        mesh = nullptr;
        return;
    }
    if (!SharedMaterial()) SetSharedMaterial(Material::BuiltIn("Particle"));
    mesh = std::make_shared<Mesh>();
    const Vector2 size = sprite->Size() / sprite->PixelsPerUnit(), pivot = sprite->Pivot();
    const engine::Rect part = sprite->RelativeRect();
    std::vector<Vector3> positions;
    std::vector<Vector4> corners;
    for (const Vector2 corner : {Vector2{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
        const Vector2 at = {(corner.x - pivot.x) * size.x, (corner.y - pivot.y) * size.y};
        // A billboard has all four vertices at the origin and carries the offset of each corner in
        // z and w of its texture coordinates. A fixed quad has the offset in the position and
        // zeros there.
        positions.push_back(facesCamera ? Vector3() : Vector3{at.x, at.y, 0});
        corners.push_back({part.x + corner.x * part.width, part.y + corner.y * part.height,
                           facesCamera ? at.x : 0, facesCamera ? at.y : 0});
    }
    mesh->SetVertices(positions);
    mesh->SetUv(0, std::span<const Vector4>(corners));
    mesh->SetColors(std::vector<Color32>(4, ToColor32(color)));
    mesh->SetIndices(std::vector<std::uint32_t>{0, 1, 2, 0, 2, 3});
    SetBillboardProperties(Overrides(), sprite->Texture(), additive, glow);
}

LensFlare::LensFlare() {
    facesCamera = additive = true;
    glow = 1;
}
void LensFlare::SetBrightness(float value) {
    static const PropertyName kGlow("_Glow");
    brightness = value;
    // Writes the override directly, so a flickering lamp doesn't rebuild its mesh.
    Overrides().SetFloat(kGlow, brightness);
}
void LensFlare::Prepare() {
    if (!sprite) SetSprite(std::make_shared<engine::Sprite>(Texture::SoftDot()));
    // The base class passes `glow` on when it rebuilds; without this copy a rebuild would bring
    // back an old brightness.
    glow = brightness;
    SpriteRenderer::Prepare();
}

}  // namespace engine

ENGINE_MEMBERS(engine::SpriteRenderer, engine::Renderer) {
    members.Field("sprite", &SpriteRenderer::sprite);
    members.Field("color", &SpriteRenderer::color);
    members.Field("facesCamera", &SpriteRenderer::facesCamera);
    members.Field("glow", &SpriteRenderer::glow);
    members.Field("additive", &SpriteRenderer::additive);
}
ENGINE_MEMBERS(engine::LensFlare, engine::SpriteRenderer) {
    members.Field("brightness", &LensFlare::brightness);
}
