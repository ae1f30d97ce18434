#pragma once

#include "engine/graphics/Texture.h"

/// Pads the opaque parts of a texture, so that filtering doesn't blend in the colour of transparent pixels.
namespace TextureDilation {

/// Grows them by `padding` pixels. Each new pixel is the alpha-weighted mean of its eight neighbours, which wrap
/// around the edges when `tiled`.
void Dilation(engine::Image& image, int padding, bool tiled);
/// The same by the texture's wrap mode.
void Dilation(engine::Texture& texture, int padding);
/// Uploads the texture's pixels again, as they are.
void Apply(engine::Texture& texture);

}  // namespace TextureDilation
