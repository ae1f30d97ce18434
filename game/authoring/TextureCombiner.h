// Channel packing: four greyscale sources in the red, green, blue and alpha of one texture.
//
// "masks.channels.json" does it while content is packed; its sources are texture recipes or image files:
//     {"width": "_256", "channels": [{"file": "ripples.texture"}, {"file": "foam.png", "invert": true},
//                                    {"useChannel": false}, {"useChannel": false}]}
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/graphics/Texture.h"

namespace TextureCombiner {

ENGINE_ENUM(Channel, R = 0, G = 1, B = 2, A = 3)
ENGINE_ENUM(ConvertColorSpace, None = 0, LinearToGamma = 1, GammaToLinear = 2)
ENGINE_ENUM(Resolution, _32 = 32, _64 = 64, _128 = 128, _256 = 256, _512 = 512, _1024 = 1024, _2048 = 2048,
            _4096 = 4096)

/// The source of one channel.
struct ChannelData {
    ENGINE_RECORD(ChannelData)
    bool useChannel = true;
    std::string file;  // for the packing step, which loads `texture` from it
    std::shared_ptr<engine::Texture> texture;
    Channel channel = Channel::R;  // of the texture
    ConvertColorSpace convertColorSpace = ConvertColorSpace::None;
    bool invert = false;
    float defaultValue = 0.5f;  // without a usable texture; never converted or inverted

    /// Row by row. A texture of other proportions or of a lower resolution is logged, and not used.
    std::vector<float> GetValues(int width, int height) const;
    /// The values as grey; cached until RefreshPreview.
    const std::shared_ptr<engine::Texture>& GetPreviewTexture(int width, int height);
    void RefreshPreview() { previewTexture = nullptr; }
    static bool IsValidRatio(const engine::Texture& texture, int width, int height);
    static bool IsValidResolution(const engine::Texture& texture, int width, int height);

private:
    std::shared_ptr<engine::Texture> previewTexture;
};

struct TextureCombinerAsset {
    ENGINE_RECORD(TextureCombinerAsset)
    Resolution width = Resolution::_1024, height = Resolution::_1024;
    bool isSquare = true;               // ignores `height`
    std::vector<ChannelData> channels;  // red, green, blue, alpha; missing ones have their defaults

    int Width() const { return static_cast<int>(width); }
    int Height() const { return static_cast<int>(isSquare ? width : height); }
    /// Opaque unless the alpha channel is in use.
    engine::Image GetCombinedTexture() const;
    /// Writes it as a PNG file. An engine::Error when that fails.
    void Combine(std::string_view path) const;
    /// Drops the previews of all channels.
    void Refresh();
};

}  // namespace TextureCombiner
