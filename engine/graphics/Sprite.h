// Named regions of textures, for interface images and particles.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/base/Bytes.h"
#include "engine/graphics/Texture.h"

namespace engine {

/// A rectangle of a texture.
class Sprite : public Asset {
    ENGINE_CLASS(Sprite)
public:
    Sprite() = default;
    /// The whole texture.
    explicit Sprite(std::shared_ptr<engine::Texture> texture);
    Sprite(std::shared_ptr<engine::Texture> texture, engine::Rect rect, Vector2 pivot = {0.5f, 0.5f},
           Vector4 border = {}, float pixelsPerUnit = 100);

    /// Never null: a sprite without a texture shows the missing one.
    const std::shared_ptr<engine::Texture>& Texture() const;
    /// In pixels from the texture's lower left corner.
    const engine::Rect& Rect() const { return rect; }
    /// The same as texture coordinates, 0..1.
    engine::Rect RelativeRect() const;
    Vector2 Size() const { return rect.Size(); }
    /// 0..1 of the rectangle, from the lower left.
    Vector2 Pivot() const { return pivot; }
    /// The nine-slice border: left, bottom, right and top, in pixels.
    const Vector4& Border() const { return border; }
    bool HasBorder() const { return border != Vector4(); }
    float PixelsPerUnit() const { return pixelsPerUnit; }
    /// Whether it shares its texture with the other sprites of an atlas.
    bool IsPacked() const { return packed; }

protected:
    void OnLoad() override;

private:
    friend class SpriteAtlas;
    std::shared_ptr<engine::Texture> texture;
    engine::Rect rect;
    Vector2 pivot = {0.5f, 0.5f};
    Vector4 border;
    float pixelsPerUnit = 100;
    bool packed = false;
};

/// Sprites that were packed into one texture.
class SpriteAtlas : public Asset {
    ENGINE_CLASS(SpriteAtlas)
public:
    /// The sprite with exactly this name; null when there is none.
    std::shared_ptr<Sprite> Find(std::string_view name) const;
    std::shared_ptr<Asset> Part(std::string_view name) const override { return Find(name); }
    const std::vector<std::shared_ptr<Sprite>>& Sprites() const { return sprites; }
    void Add(std::shared_ptr<Sprite> sprite);

    struct Entry {  // see the members of Sprite
        std::string name;
        Rect rect;
        Vector2 pivot;
        Vector4 border;
    };
    /// For packing steps: writes the atlas image and its entries.
    static void Write(const Image& image, std::span<const Entry> entries, float pixelsPerUnit,
                      ByteWriter& packed);

private:
    std::vector<std::shared_ptr<Sprite>> sprites;  // by name
};

}  // namespace engine
