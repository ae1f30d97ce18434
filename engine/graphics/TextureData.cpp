/*
 * Turns image files into packed bytes and those bytes back into textures. While packing, a step
 * chosen by file ending decodes the image, joins it with its settings and stores both through
 * Write. While loading, the registered asset kind restores them with Read and returns a maker,
 * which calls MakeTexture when it is run. Write and Read describe one format between them, so a
 * change to one needs the same change in the other.
 */
#include "engine/graphics/TextureData.h"

#include "engine/content/AssetPlaceholder.h"
#include "engine/content/Packing.h"

namespace engine {

std::shared_ptr<Texture> TextureData::MakeTexture() const {
    // No size is given here: the texture starts at 1 x 1, and SetImage brings in the real size.
    auto texture =
        std::make_shared<Texture>(TextureOptions{.format = format, .mipmaps = mipmaps, .readable = readable});
    texture->SetImage(image);
    texture->SetFilter(filter);
    texture->SetWrap(wrap);
    texture->SetAnisotropy(anisotropy);
    return texture;
}

void TextureData::Write(ByteWriter& bytes) const {
    bytes.Add(image.width);
    bytes.Add(image.height);
    // One byte apiece, so these values must lie within 0..255; an anisotropy of 256 would come
    // back as 0.
    for (const int value :
         {static_cast<int>(format), static_cast<int>(filter), static_cast<int>(wrap), anisotropy})
        bytes.Add(static_cast<std::uint8_t>(value));
    bytes.Add(mipmaps);
    bytes.Add(readable);
    bytes.AddList(image.pixels);
}

TextureData TextureData::Read(ByteReader& bytes) {
    TextureData data;
    // Separate statements keep the reads in the order of Write; the four small values are bytes,
    // the sizes whole ints.
    data.image.width = bytes.Read<int>();
    data.image.height = bytes.Read<int>();
    data.format = static_cast<PixelFormat>(bytes.Read<std::uint8_t>());
    data.filter = static_cast<TextureFilter>(bytes.Read<std::uint8_t>());
    data.wrap = static_cast<TextureWrap>(bytes.Read<std::uint8_t>());
    data.anisotropy = bytes.Read<std::uint8_t>();
    data.mipmaps = bytes.ReadBool();
    data.readable = bytes.ReadBool();
    data.image.pixels = bytes.ReadList<Color32>();
    // Textures of the other formats are drawn, not loaded.
    if (data.format != PixelFormat::Color && data.format != PixelFormat::Data &&
        data.format != PixelFormat::Alpha)
        throw Error("a texture can't be loaded in this format");
    // Sizes below 1 are ruled out first, as a negative one would turn into a huge unsigned number.
    // The product is then formed as size_t: 70000 x 70000 would overflow an int.
    if (data.image.width < 1 || data.image.height < 1 ||
        data.image.pixels.size() != static_cast<std::size_t>(data.image.width) * data.image.height)
        throw Error("the texture's pixels don't fit its size");
    return data;
}

/// "sand.texture.json": an image file with other than the default settings.
struct TextureSource {
    ENGINE_RECORD(TextureSource)
    std::string image;
    PixelFormat format = PixelFormat::Color;
    TextureFilter filter = TextureFilter::Trilinear;
    // Repeat and an anisotropy of 4 hold only for images with a settings file; plain ones get
    // Clamp and 1 from TextureData.
    TextureWrap wrap = TextureWrap::Repeat;
    int anisotropy = 4;
    bool mipmaps = true, readable = false;
};

namespace {

// Reading happens before the maker exists, so damaged bytes throw here. Copies of the maker share
// one TextureData through the pointer.
const AssetKind textures(Texture::Class(), [](std::span<const std::byte> bytes) -> AssetMaker {
    ByteReader reader(bytes);
    auto data = std::make_shared<TextureData>(TextureData::Read(reader));
    return [data](References&) { return data->MakeTexture(); };
});

const AssetPlaceholder missingTextures(Texture::Class(), &Texture::Missing);

Image ImageOf(std::string_view file) {
    return DecodeImage(std::as_bytes(std::span(file)));
}

// Packs an image without a settings file, so everything but the pixels keeps TextureData's
// defaults.
void PackImageFile(PackSource& source, ByteWriter& packed) {
    TextureData data;
    data.image = ImageOf(source.Text());
    data.Write(packed);
}
const PackStep png(".png", Texture::Class(), &PackImageFile), jpg(".jpg", Texture::Class(), &PackImageFile);

void PackTexture(PackSource& source, ByteWriter& packed) {
    const auto wanted = source.Read<TextureSource>();
    // The values follow the order of TextureData's members. Swapping the last two, both bool,
    // would still compile.
    const TextureData data = {ImageOf(source.ReadFile(wanted.image)),
                              wanted.format,
                              wanted.filter,
                              wanted.wrap,
                              wanted.anisotropy,
                              wanted.mipmaps,
                              wanted.readable};
    data.Write(packed);
}
const PackStep withSettings(".texture.json", Texture::Class(), &PackTexture);

}  // namespace
}  // namespace engine

// These names are the keys in a ".texture.json" file, so renaming one affects existing files.
ENGINE_MEMBERS(engine::TextureSource) {
    members.Field("image", &TextureSource::image);
    members.Field("format", &TextureSource::format);
    members.Field("filter", &TextureSource::filter);
    members.Field("wrap", &TextureSource::wrap);
    members.Field("anisotropy", &TextureSource::anisotropy);
    members.Field("mipmaps", &TextureSource::mipmaps);
    members.Field("readable", &TextureSource::readable);
}
