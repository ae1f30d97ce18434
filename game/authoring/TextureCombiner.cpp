/*
 * Packs up to four one-channel sources into one RGBA image. PackChannels first loads each named
 * file into its ChannelData; GetCombinedTexture then asks each source for a list of floats by
 * GetValues and joins the lists pixel by pixel. Combine writes the same image to a PNG file, and a
 * preview shows one source's values as grey. A texture of the wrong shape or size is replaced by
 * the default value, so it doesn't stop the rest.
 */
#include "game/authoring/TextureCombiner.h"

#include <array>
#include <bit>

#include "engine/base/Bytes.h"
#include "engine/base/Log.h"
#include "engine/content/Packing.h"
#include "engine/graphics/TextureData.h"
#include "engine/recipes/TextureRecipe.h"
#include "engine/system/Files.h"

using namespace engine;

// `texture` isn't listed, so a recipe names only `file`, and PackChannels fills in the texture.
ENGINE_MEMBERS(TextureCombiner::ChannelData) {
    members.Field("useChannel", &ChannelData::useChannel);
    members.Field("file", &ChannelData::file);
    members.Field("channel", &ChannelData::channel);
    members.Field("convertColorSpace", &ChannelData::convertColorSpace);
    members.Field("invert", &ChannelData::invert);
    members.Field("defaultValue", &ChannelData::defaultValue);
}
ENGINE_MEMBERS(TextureCombiner::TextureCombinerAsset) {
    members.Field("width", &TextureCombinerAsset::width);
    members.Field("height", &TextureCombinerAsset::height);
    members.Field("isSquare", &TextureCombinerAsset::isSquare);
    members.Field("channels", &TextureCombinerAsset::channels);
}

namespace TextureCombiner {
namespace {

/// By the sRGB transfer function.
float Convert(float value, ConvertColorSpace conversion) {
    // Linear 0.5 becomes 1.055 * 0.749 - 0.055 = 0.735, and the other branch turns 0.735 back into
    // 0.5.
    if (conversion == ConvertColorSpace::LinearToGamma)
        return value <= 0.0031308f ? value * 12.92f : 1.055f * std::pow(value, 1 / 2.4f) - 0.055f;
    if (conversion == ConvertColorSpace::GammaToLinear)
        return value <= 0.04045f ? value / 12.92f : std::pow((value + 0.055f) / 1.055f, 2.4f);
    return value;
}

void PackChannels(PackSource& source, ByteWriter& packed) {
    auto combiner = source.Read<TextureCombinerAsset>();
    for (ChannelData& channel : combiner.channels) {
        if (channel.file.empty()) continue;
        const std::string bytes = source.ReadFile(channel.file);
        channel.texture = std::make_shared<Texture>(channel.file.ends_with(".texture")
                                                        ? BuildImage(bytes, FilesOf(source))
                                                        : DecodeImage(std::as_bytes(std::span(bytes))));
        channel.texture->SetPath(channel.file);
    }
    TextureData data;
    data.image = combiner.GetCombinedTexture();
    data.format = PixelFormat::Data;
    data.wrap = TextureWrap::Repeat;
    data.Write(packed);
}
const PackStep combinedTextures(".channels.json", Texture::Class(), &PackChannels);

}  // namespace

bool ChannelData::IsValidRatio(const Texture& texture, int width, int height) {
    // Cross-multiplied, so no rounding can hide a difference: 2048x1024 fits 512x256, as 2048 *
    // 256 = 1024 * 512.
    const bool isValid = texture.Width() * height == texture.Height() * width;
    if (!isValid) LogError("Texture \"{0}\" ratio don't match TextureCombiner!", texture.Name());
    return isValid;
}

bool ChannelData::IsValidResolution(const Texture& texture, int width, int height) {
    const bool isValid = texture.Width() >= width && texture.Height() >= height;
    if (!isValid) LogError("Texture \"{0}\" resolution less than desired!", texture.Name());
    return isValid;
}

std::vector<float> ChannelData::GetValues(int width, int height) const {
    // Filled with the default from the start, so each early return below gives a complete list.
    std::vector<float> values(static_cast<std::size_t>(width) * height, defaultValue);
    if (!useChannel || !texture) return values;
    if (!IsValidRatio(*texture, width, height) || !IsValidResolution(*texture, width, height)) return values;
    const Image level = Resized(texture->Pixels(), width, height);  // a box filter, as for mipmaps
    for (std::size_t i = 0; i < values.size(); ++i) {
        const auto components = std::bit_cast<std::array<float, 4>>(ToColor(level.pixels[i]));
        const float value = Convert(components.at(static_cast<std::size_t>(channel)), convertColorSpace);
        // Inverted after the conversion, and the order matters: linear 0.5 to gamma gives 1 -
        // 0.735 = 0.265, while inverting first would give 0.735.
        values[i] = invert ? 1 - value : value;
    }
    return values;
}

const std::shared_ptr<Texture>& ChannelData::GetPreviewTexture(int width, int height) {
    // The size counts only in the call that fills the cache.
    if (previewTexture) return previewTexture;
    Image image(width, height);
    std::ranges::transform(GetValues(width, height), image.pixels.begin(), [](float v) {
        return ToColor32({v, v, v, 1});
    });
    return previewTexture = std::make_shared<Texture>(image);
}

Image TextureCombinerAsset::GetCombinedTexture() const {
    // A copy, so that the asset keeps its own list. An entry added by the resize has no texture
    // but `useChannel` set, so a missing alpha channel gives 0.5, whereas one with `useChannel`
    // false gives 1.
    std::vector<ChannelData> sources = channels;
    sources.resize(4);
    std::array<std::vector<float>, 4> values;
    for (std::size_t c = 0; c < values.size(); ++c)
        values[c] = sources[c].GetValues(Width(), Height());
    Image image(Width(), Height());
    for (std::size_t i = 0; i < image.pixels.size(); ++i)
        image.pixels[i] =
            ToColor32({values[0][i], values[1][i], values[2][i], sources[3].useChannel ? values[3][i] : 1});
    return image;
}

void TextureCombinerAsset::Combine(std::string_view path) const {
    const std::vector<std::byte> png = EncodePng(GetCombinedTexture());
    WriteFile(path, engine::AsText(png));
}

void TextureCombinerAsset::Refresh() {
    for (ChannelData& channel : channels)
        channel.RefreshPreview();
}

}  // namespace TextureCombiner
