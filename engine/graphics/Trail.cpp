#include "engine/graphics/Trail.h"

#include <algorithm>

#include "engine/scene/World.h"

namespace engine {
namespace {

const std::shared_ptr<Material>& ParticleMaterial() {
    static const auto& material = *new std::shared_ptr<Material>(std::make_shared<Material>("Particle"));
    return material;
}
const PropertyName kMap("_BaseMap"), kAdditive("_Additive"), kGlow("_Glow");

}  // namespace

Trail::Trail() {
    SetCastsShadows(false);
}

void Trail::OnEnable() {
    Renderer::OnEnable();
    points.clear();
}

const Matrix4* Trail::WorldTransform() const {
    static const Matrix4 world;
    return &world;
}

void Trail::OnLateFrame() {
    const float passed = World::Current().DeltaTime();
    for (Point& point : points)
        point.age += passed;
    std::erase_if(points, [&](const Point& point) { return point.age > seconds; });
    if (!emission) return;
    const Vector3 position = GetObject().Position();
    // The newest point follows the object until it is far enough from the previous one.
    if (points.size() >= 2 && Distance(points[points.size() - 2].position, position) < step) {
        points.back() = {position, 0};
        return;
    }
    if (points.size() == kMaxPoints) points.erase(points.begin());
    points.push_back({position, 0});
}

void Trail::Prepare() {
    if (!mesh) {
        mesh = std::make_shared<Mesh>();
        mesh->MarkDynamic();
        positions.assign(kMaxPoints * 2, {});
        corners.assign(kMaxPoints * 2, {});
        axes.assign(kMaxPoints * 2, {});
        colors.assign(kMaxPoints * 2, {});
        std::vector<std::uint32_t> order;
        for (std::uint32_t i = 0; i + 3 < kMaxPoints * 2; i += 2) {
            for (const std::uint32_t corner : {0, 1, 2, 2, 1, 3})
                order.push_back(i + corner);
        }
        mesh->SetVertices(positions);
        mesh->SetIndices(order);
        mesh->SetColors(colors);
        mesh->SetUv(0, std::span<const Vector4>(corners));
        mesh->SetUv(1, std::span<const Vector4>(axes));
        if (!SharedMaterial()) SetSharedMaterial(ParticleMaterial());
    }
    Overrides().SetTexture(kMap, texture ? texture : Texture::White());
    Overrides().SetFloat(kAdditive, additive ? 1 : 0);
    Overrides().SetFloat(kGlow, glow);
    if (points.size() < 2) {
        mesh->SetIndexLimit(0);
        return;
    }
    Vector3 low = points[0].position, high = low;
    for (std::size_t i = 0; i < points.size(); ++i) {
        const Vector3 position = points[i].position;
        const Vector3 way =
            Normalized(points[std::min(i + 1, points.size() - 1)].position - points[i ? i - 1 : 0].position);
        const float old = Clamp01(points[i].age / std::max(seconds, 0.001f));
        const float half = width / 2 * (widthAlong.Keys().empty() ? 1 - old : widthAlong.At(old));
        const Color32 color = ToColor32(colorAlong.At(old));
        for (const int side : {0, 1}) {
            positions[i * 2 + side] = position;
            colors[i * 2 + side] = color;
            corners[i * 2 + side] = {old, float(side), side ? half : -half, 0};
            axes[i * 2 + side] = {way.x, way.y, way.z, 0.0001f};
        }
        low = {std::min(low.x, position.x), std::min(low.y, position.y), std::min(low.z, position.z)};
        high = {std::max(high.x, position.x), std::max(high.y, position.y), std::max(high.z, position.z)};
    }
    const std::size_t count = points.size() * 2;
    mesh->UpdateVertices(0, std::span(positions).first(count));
    mesh->UpdateColors(0, std::span(colors).first(count));
    mesh->UpdateUv(0, 0, std::span(corners).first(count));
    mesh->UpdateUv(1, 0, std::span(axes).first(count));
    mesh->SetIndexLimit((points.size() - 1) * 6);
    const Vector3 room = Vector3::One() * width;
    bounds = Transformed(Bounds::FromMinMax(low - room, high + room), GetObject().WorldToLocal());
    BoundsChanged();
}

// --- Sprites

SpriteRenderer::SpriteRenderer() {
    SetCastsShadows(false);
}

void SpriteRenderer::SetSprite(std::shared_ptr<engine::Sprite> value) {
    sprite = std::move(value);
    changed = true;
    BoundsChanged();
}
void SpriteRenderer::SetColor(engine::Color value) {
    color = value;
    changed = true;
}

Bounds SpriteRenderer::LocalBounds() const {
    if (!sprite) return {};
    const Vector2 size = sprite->Size() / sprite->PixelsPerUnit(), pivot = sprite->Pivot();
    if (facesCamera) return {{}, Vector3::One() * Length(size)};
    return {{(0.5f - pivot.x) * size.x, (0.5f - pivot.y) * size.y, 0}, {size.x / 2, size.y / 2, 0.001f}};
}

void SpriteRenderer::Prepare() {
    if (!changed) return;
    changed = false;
    if (!sprite) {
        mesh = nullptr;
        return;
    }
    if (!SharedMaterial()) SetSharedMaterial(ParticleMaterial());
    mesh = std::make_shared<Mesh>();
    const Vector2 size = sprite->Size() / sprite->PixelsPerUnit(), pivot = sprite->Pivot();
    const engine::Rect part = sprite->RelativeRect();
    std::vector<Vector3> positions;
    std::vector<Vector4> corners;
    for (const Vector2 corner : {Vector2{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
        const Vector2 at = {(corner.x - pivot.x) * size.x, (corner.y - pivot.y) * size.y};
        positions.push_back(facesCamera ? Vector3() : Vector3{at.x, at.y, 0});
        corners.push_back({part.x + corner.x * part.width, part.y + corner.y * part.height,
                           facesCamera ? at.x : 0, facesCamera ? at.y : 0});
    }
    mesh->SetVertices(positions);
    mesh->SetUv(0, std::span<const Vector4>(corners));
    mesh->SetColors(std::vector<Color32>(4, ToColor32(color)));
    mesh->SetIndices(std::vector<std::uint32_t>{0, 1, 2, 0, 2, 3});
    Overrides().SetTexture(kMap, sprite->Texture());
    Overrides().SetFloat(kAdditive, additive ? 1 : 0);
    Overrides().SetFloat(kGlow, glow);
}

LensFlare::LensFlare() {
    facesCamera = additive = true;
    glow = 1;
}
void LensFlare::SetBrightness(float value) {
    brightness = value;
    Overrides().SetFloat(kGlow, brightness);
}
void LensFlare::Prepare() {
    if (!sprite) SetSprite(std::make_shared<engine::Sprite>(Texture::SoftDot()));
    glow = brightness;
    SpriteRenderer::Prepare();
}

}  // namespace engine

ENGINE_MEMBERS(engine::Trail, engine::Renderer) {
    members.Field("seconds", &Trail::seconds);
    members.Field("width", &Trail::width);
    members.Field("widthAlong", &Trail::widthAlong);
    members.Field("colorAlong", &Trail::colorAlong);
    members.Field("step", &Trail::step);
    members.Field("emission", &Trail::emission);
    members.Field("additive", &Trail::additive);
    members.Field("glow", &Trail::glow);
    members.Field("texture", &Trail::texture);
}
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
