// An extra material draws a renderer's mesh once more, over itself: highlights, outlines, stickers.
#pragma once

#include <memory>

namespace engine {
class Material;
class Renderer;
}  // namespace engine

namespace OverlayMaterial {

/// Nothing happens when the renderer has it already.
void Add(engine::Renderer& renderer, const std::shared_ptr<engine::Material>& material);
void Remove(engine::Renderer& renderer, const std::shared_ptr<engine::Material>& material);

}  // namespace OverlayMaterial
