// Flat triangles for the interface: what a canvas hands over to be drawn.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

class Material;
class Texture;

/// One corner; where it lies and what the texture shows there. Corners of pictures and of text stand side by
/// side in one part, so that a whole screen takes few draws.
struct ShapeVertex {
    Vector2 position;
    Vector2 uv;
    Color32 color;

    // Text is stored as distances to its edge: 128 on it, more inside. Moving the edge out gives a contour,
    // softening it a shadow.
    std::uint8_t text = 0;      // 255: `uv` is of the part's text texture, of which only the shape counts
    std::uint8_t edge = 128;    // the distance at which it begins
    std::uint8_t softness = 0;  // over how much distance it fades; 0 for one pixel at any size
    std::uint8_t unused = 0;
};

/// Triangles that share their looks. Neighbours with the same looks are drawn as one.
struct ShapePart {
    std::uint32_t firstIndex = 0, indexCount = 0;
    std::shared_ptr<Texture> texture;    // of pictures; white when there is none
    std::shared_ptr<Texture> text;       // of text: an opacity texture of distances; may be null without text
    std::shared_ptr<Material> material;  // null for the usual one
    std::optional<Rect> clip;            // in the space of the vertices; nothing shows outside
    int mask = 0;                        // shows only inside that many masks, one in another
    int maskStep = 0;                    // 1: is itself a mask, opened where it is not clear; -1: closes it
};

/// Triangles that stay on the GPU until they are set again: an unchanged canvas costs nothing but
/// its drawing. May be filled without a GPU.
class Shapes {
public:
    Shapes();
    ~Shapes();
    Shapes(const Shapes&) = delete;
    Shapes& operator=(const Shapes&) = delete;

    /// Takes copies and reuses its memory.
    void Set(std::span<const ShapeVertex> vertices, std::span<const std::uint32_t> indices,
             std::span<const ShapePart> parts);
    /// Replaces a run of vertices only, as when colours or digits change.
    void SetVertices(std::size_t first, std::span<const ShapeVertex> vertices);
    std::span<const ShapePart> Parts() const { return parts; }

    /// Draws into the picture that is being made: call it from a handler of Graphics::DrawingOverlay (or of a
    /// pass). `place` takes the vertices to pixels of the picture from its lower left corner.
    void Draw(const Matrix4& transform, float opacity = 1) const;

    struct GpuData;  // for the renderer
    GpuData& Gpu() const { return *gpu; }

private:
    std::vector<ShapePart> parts;
    std::unique_ptr<GpuData> gpu;
};

}  // namespace engine
