#include "engine/graphics/Sprite.h"

#include <algorithm>

namespace engine {

Sprite::Sprite(std::shared_ptr<engine::Texture> whole) : texture(std::move(whole)) {
    rect = {0, 0, Texture()->Size().x, Texture()->Size().y};
}
Sprite::Sprite(std::shared_ptr<engine::Texture> texture, engine::Rect rect, Vector2 pivot, Vector4 border,
               float pixelsPerUnit)
    : texture(std::move(texture)), rect(rect), pivot(pivot), border(border), pixelsPerUnit(pixelsPerUnit) {}

const std::shared_ptr<engine::Texture>& Sprite::Texture() const {
    return texture ? texture : engine::Texture::Missing();
}

Rect Sprite::RelativeRect() const {
    const Vector2 size = Texture()->Size();
    return {rect.x / size.x, rect.y / size.y, rect.width / size.x, rect.height / size.y};
}

void Sprite::OnLoad() {
    if (rect.width <= 0 || rect.height <= 0) rect = {0, 0, Texture()->Size().x, Texture()->Size().y};
}

std::shared_ptr<Sprite> SpriteAtlas::Find(std::string_view name) const {
    const auto at =
        std::lower_bound(sprites.begin(), sprites.end(), name,
                         [](const auto& sprite, std::string_view wanted) { return sprite->Name() < wanted; });
    return at != sprites.end() && (*at)->Name() == name ? *at : nullptr;
}

void SpriteAtlas::Add(std::shared_ptr<Sprite> sprite) {
    sprite->packed = true;
    const auto at =
        std::lower_bound(sprites.begin(), sprites.end(), sprite->Name(),
                         [](const auto& known, std::string_view name) { return known->Name() < name; });
    sprites.insert(at, std::move(sprite));
}

}  // namespace engine

ENGINE_MEMBERS(engine::Sprite, engine::Asset) {
    members.Field("texture", &Sprite::texture);
    members.Field("rect", &Sprite::rect);
    members.Field("pivot", &Sprite::pivot);
    members.Field("border", &Sprite::border);
    members.Field("pixelsPerUnit", &Sprite::pixelsPerUnit);
}
ENGINE_MEMBERS(engine::SpriteAtlas, engine::Asset) {}
