// The base of everything visible in the interface.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/graphics/Shapes.h"
#include "engine/interface/UIRect.h"

namespace engine {

/// A rectangle's size request along one axis. Flexible ones share the remaining space by weight.
struct LayoutSize {
    float min = 0, preferred = 0, flexible = 0;
};

/// The vertices of one graphic, in its rectangle's space.
struct ShapeMesh {
    std::vector<ShapeVertex> vertices;
    std::vector<std::uint32_t> indices;  // triangles; empty when every four vertices form a quad
    std::shared_ptr<Texture> texture;    // null when there are only plain colours and text

    void Clear();
    /// Lower left, upper left, upper right, lower right.
    void AddQuad(const Rect& bounds, const Rect& uv, Color32 color);
    void AddPlainQuad(const Rect& bounds, Color32 color);
    /// An untextured vertex, for triangles.
    static ShapeVertex PlainVertex(Vector2 position, Color32 color);
};

/// Base of images, texts and drawn shapes. Its object needs a UIRect. Children are drawn over their parent, and
/// later ones over earlier ones.
class Graphic : public Component {
    ENGINE_CLASS(Graphic)
public:
    UIRect& GetRect() const;

    Color GetColor() const { return color; }
    void SetColor(Color value);
    float Opacity() const { return color.a; }
    void SetOpacity(float value);
    /// Multiplied with the colour: buttons show their state by it.
    Color Tint() const { return tint; }
    void SetTint(Color value);
    /// Fades the tint in real time, replacing a fade that still runs.
    void FadeTint(Color to, float seconds);

    /// Null for the default material.
    const std::shared_ptr<Material>& GetMaterial() const { return material; }
    void SetMaterial(std::shared_ptr<Material> value);
    /// Whether the pointer hits it; what lies beneath is hidden from the pointer then.
    bool AcceptsPointer() const { return acceptsPointer; }
    void SetAcceptsPointer(bool on) { acceptsPointer = on; }

    /// Whether nothing below it shows anywhere on the screen, provided that its texture is opaque and fills its rectangle.
    bool CoversScreen() const;

    /// Whether it may be left out while its rectangle is far outside of its mask. Not if it draws beyond that rectangle.
    void SetCanBeCulled(bool on) { canBeCulled = on; }

    /// Marks its mesh for rebuilding before the next frame is drawn.
    void MarkChanged() { changed = true; }

    virtual LayoutSize MeasureLayout(int /*axis: 0 horizontal, 1 vertical*/) { return {}; }

protected:
    void OnEnable() override;
    void OnDisable() override;
    /// Fills the empty mesh. A class that derives from an image may change what the image has put there.
    virtual void Draw(ShapeMesh& mesh) = 0;
    Color32 DrawnColor() const { return ToColor32(color * tint); }

    Color color;
    bool acceptsPointer = true, canBeCulled = true;
    std::shared_ptr<Material> material;

private:
    friend class CanvasDrawing;
    mutable UIRect* rect = nullptr;
    Color tint;
    ShapeMesh mesh;
    bool changed = true;

protected:
    bool usesText = false;  // its glyphs may move in the atlas
};

}  // namespace engine
