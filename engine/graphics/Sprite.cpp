/*
 * Cuts textures into named rectangles and gathers those that share one texture in an atlas.
 * SpriteAtlas::Write and the reader registered below are two halves of one binary format: they
 * must keep the same fields in the same order. The reader parses and checks the bytes, then
 * returns a maker that creates the texture and a sprite for each entry. Add keeps the sprites
 * sorted by name, and the binary search in Find relies on that order.
 */
#include "engine/graphics/Sprite.h"

#include <algorithm>

#include "engine/content/BundleFile.h"
#include "engine/content/Packing.h"
#include "engine/graphics/Gl.h"

namespace engine {

// Measures through Texture(), so a null pointer gives a sprite with the size of the missing
// texture instead of a crash.
Sprite::Sprite(std::shared_ptr<engine::Texture> whole) : texture(std::move(whole)) {
    rect = {0, 0, Texture()->Size().x, Texture()->Size().y};
}
Sprite::Sprite(std::shared_ptr<engine::Texture> texture, engine::Rect rect, Vector2 pivot, Vector4 border,
               float pixelsPerUnit)
    : texture(std::move(texture)), rect(rect), pivot(pivot), border(border), pixelsPerUnit(pixelsPerUnit) {}

const std::shared_ptr<engine::Texture>& Sprite::Texture() const {
    return texture ? texture : engine::Texture::Missing();
}

// A rectangle at 32, 0 of 64 by 64 pixels in a texture of 128 by 128 gives 0.25, 0, 0.5, 0.5.
Rect Sprite::RelativeRect() const {
    const Vector2 size = Texture()->Size();
    return {rect.x / size.x, rect.y / size.y, rect.width / size.x, rect.height / size.y};
}

void Sprite::OnLoad() {
    // A rectangle without area stands for the whole texture. This waits for loading to finish
    // because the size comes from the texture.
    if (rect.width <= 0 || rect.height <= 0) rect = {0, 0, Texture()->Size().x, Texture()->Size().y};
}

std::shared_ptr<Sprite> SpriteAtlas::Find(std::string_view name) const {
    const auto at =
        std::lower_bound(sprites.begin(), sprites.end(), name,
                         [](const auto& sprite, std::string_view wanted) { return sprite->Name() < wanted; });
    // The search stops at the first name that is not smaller, which may be a different one, or at
    // the end. Hence both tests.
    return at != sprites.end() && (*at)->Name() == name ? *at : nullptr;
}

// The sprite must not be null and must have its name already, since the name decides its place. Of
// equal names the one added last comes first, and Find returns it.
void SpriteAtlas::Add(std::shared_ptr<Sprite> sprite) {
    sprite->packed = true;
    const auto at =
        std::lower_bound(sprites.begin(), sprites.end(), sprite->Name(),
                         [](const auto& known, std::string_view name) { return known->Name() < name; });
    sprites.insert(at, std::move(sprite));
}

// The pixels are compressed before they are written; the reader keeps them so and decompression
// waits until the upload.
void SpriteAtlas::Write(const Image& image, std::span<const Entry> entries, float pixelsPerUnit,
                        ByteWriter& packed) {
    const std::vector<std::byte> pixels = Compress(std::as_bytes(std::span(image.pixels)));
    packed.Add(image.width);
    packed.Add(image.height);
    packed.AddList(pixels);
    packed.Add(pixelsPerUnit);
    packed.Add(static_cast<std::uint32_t>(entries.size()));
    for (const Entry& entry : entries) {
        packed.AddText(entry.name);
        packed.Add(entry.rect);
        packed.Add(entry.pivot);
        packed.Add(entry.border);
    }
}

static const PackStep spriteFiles(".sprite.json", Sprite::Class());

static const AssetKind atlases(SpriteAtlas::Class(), [](std::span<const std::byte> bytes) -> AssetMaker {
    ByteReader reader(bytes);
    struct Content {
        // Smaller mip levels would mix a sprite with its neighbours.
        TextureOptions options = {.mipmaps = true, .maxMipLevels = 3};
        std::vector<std::byte> pixels;  // compressed
        float pixelsPerUnit = 100;
        std::vector<SpriteAtlas::Entry> entries;
    };
    auto content = std::make_shared<Content>();
    content->options.width = reader.Read<int>();
    content->options.height = reader.Read<int>();
    content->pixels = reader.ReadList<std::byte>();
    constexpr int kMaxSide = 16384;
    const auto [width, height] = std::pair(content->options.width, content->options.height);
    // The sides are checked first, so the product is taken only of positive, bounded numbers;
    // `sizeof` makes it a std::size_t, and at most it is 16384 * 16384 * 4 bytes, 1 GiB. A wrong
    // size is reported here, at loading, rather than at the first draw.
    if (width < 1 || height < 1 || width > kMaxSide || height > kMaxSide ||
        UncompressedSize(content->pixels) != sizeof(Color32) * width * height)
        throw Error("the atlas's pixels don't fit its size");
    content->pixelsPerUnit = reader.Read<float>();
    const auto count = reader.Read<std::uint32_t>();
    for (std::uint32_t i = 0; i < count; ++i) {
        SpriteAtlas::Entry& entry = content->entries.emplace_back();
        entry.name = reader.ReadText();
        entry.rect = reader.Read<Rect>();
        entry.pivot = reader.Read<Vector2>();
        entry.border = reader.Read<Vector4>();
    }
    return [content](References&) {
        // Many atlases are loaded with windows that never open: they stay compressed until they are drawn.
        auto texture = std::make_shared<Texture>(content->options);
        // The pixels are moved rather than copied, so a maker has them for one run only.
        texture->Gpu().compressed = std::move(content->pixels);
        texture->SetFilter(TextureFilter::Trilinear);
        texture->SetWrap(TextureWrap::Clamp);
        auto atlas = std::make_shared<SpriteAtlas>();
        for (const SpriteAtlas::Entry& entry : content->entries) {
            auto sprite = std::make_shared<Sprite>(texture, entry.rect, entry.pivot, entry.border,
                                                   content->pixelsPerUnit);
            // The name comes before Add, which sorts by it.
            sprite->SetPath(entry.name);
            atlas->Add(std::move(sprite));
        }
        return atlas;
    };
});

}  // namespace engine

// `packed` is no field: Add sets it when the sprite joins an atlas.
ENGINE_MEMBERS(engine::Sprite, engine::Asset) {
    members.Field("texture", &Sprite::texture);
    members.Field("rect", &Sprite::rect);
    members.Field("pivot", &Sprite::pivot);
    members.Field("border", &Sprite::border);
    members.Field("pixelsPerUnit", &Sprite::pixelsPerUnit);
}
ENGINE_MEMBERS(engine::SpriteAtlas, engine::Asset) {}
