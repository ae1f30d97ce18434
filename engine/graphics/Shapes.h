// 2D geometry for the interface: what a canvas submits for drawing.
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

/// A vertex of the interface. Images and text share one batch, so that a whole screen takes few draw calls.
struct ShapeVertex {
    Vector2 position;
    Vector2 uv;
    Color32 color;

    // Text is a signed distance field: 128 on the edge, more inside. Moving the threshold out gives an
    // outline, softening it a shadow.
    std::uint8_t text = 0;      // 255: `uv` refers to the part's distance field texture
    std::uint8_t edge = 128;    // distance threshold
    std::uint8_t softness = 0;  // width of the fade; 0 for one pixel at any size
    std::uint8_t unused = 0;
};

/// A batch of triangles with the same render state. Consecutive equal parts are drawn as one.
struct ShapePart {
    std::uint32_t firstIndex = 0, indexCount = 0;
    std::shared_ptr<Texture> texture;    // for images; white when null
    std::shared_ptr<Texture> text;       // the glyphs' distance field; may be null without text
    std::shared_ptr<Material> material;  // null for the default
    std::optional<Rect> clip;            // scissor rectangle, in vertex space
    int mask = 0;                        // stencil reference: the number of enclosing masks
    int maskStep = 0;                    // 1: pushes a stencil mask where it is opaque; -1: pops it
};

/// Retained geometry: it stays on the GPU until it is set again, so an unchanged canvas costs only its draw
/// calls. May be filled without a GPU.
class Shapes {
public:
    Shapes();
    ~Shapes();
    Shapes(const Shapes&) = delete;
    Shapes& operator=(const Shapes&) = delete;

    /// Takes copies and reuses its memory.
    void Set(std::span<const ShapeVertex> vertices, std::span<const std::uint32_t> indices,
             std::span<const ShapePart> parts);
    /// Replaces a range of vertices only, as when colours or digits change.
    void SetVertices(std::size_t first, std::span<const ShapeVertex> vertices);
    std::span<const ShapePart> Parts() const { return parts; }

    /// Draws into the current target: call it from a handler of Graphics::DrawingOverlay or from a pass.
    /// `transform` maps the vertices to pixels from the lower left corner.
    void Draw(const Matrix4& transform, float opacity = 1) const;

private:
    struct GpuData;

    std::vector<ShapePart> parts;
    std::unique_ptr<GpuData> gpu;
};

}  // namespace engine
