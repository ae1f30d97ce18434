// Images in the interface.
#pragma once

#include "engine/graphics/Sprite.h"
#include "engine/interface/Graphic.h"

namespace engine {

ENGINE_ENUM(ImageKind,
            Plain,   // stretched
            Sliced,  // nine-slice: the border keeps its size, the middle is stretched
            Filled)  // only a fraction of it shows

ENGINE_ENUM(FillDirection, Right, Left, Up, Down,
            Clockwise,  // around the middle, from the top
            CounterClockwise)

/// A sprite, or a plain colour without one.
class UIImage : public Graphic {
    ENGINE_CLASS(UIImage)
public:
    const std::shared_ptr<Sprite>& GetSprite() const { return sprite; }
    void SetSprite(std::shared_ptr<Sprite> value);
    /// Shows another sprite for a while; null ends it.
    void SetOverrideSprite(std::shared_ptr<Sprite> value);
    ImageKind Kind() const { return kind; }
    void SetKind(ImageKind value);
    /// 0..1, of a filled image.
    float FillAmount() const { return fillAmount; }
    void SetFillAmount(float value);
    /// Whether a sliced image shows its middle.
    void SetFillsCenter(bool on);

    LayoutSize MeasureLayout(int axis) override;

protected:
    /// A sliced image has 16 vertices: four rows from the top, each from the left. The other kinds consist of
    /// quads.
    void Draw(ShapeMesh& mesh) override;

private:
    Sprite* ActiveSprite() const { return overrideSprite ? overrideSprite.get() : sprite.get(); }
    /// Units of the interface for one pixel of the sprite.
    float UnitsPerPixel() const;
    Rect FittedRect() const;
    void DrawSliced(ShapeMesh& mesh) const;
    void DrawFilled(ShapeMesh& mesh) const;
    void DrawRadialFill(ShapeMesh& mesh, const Rect& bounds, const Rect& uv) const;

    std::shared_ptr<Sprite> sprite, overrideSprite;
    ImageKind kind = ImageKind::Plain;
    FillDirection fillDirection = FillDirection::Right;
    float fillAmount = 1;
    float borderScale = 1;  // of the sprite's border on the screen
    bool fillsCenter = true, keepsAspect = false;
};

/// A texture or a part of it: downloaded images, camera targets.
class RawImage : public Graphic {
    ENGINE_CLASS(RawImage)
public:
    const std::shared_ptr<Texture>& GetTexture() const { return texture; }
    void SetTexture(std::shared_ptr<Texture> value);
    /// The part that shows, 0..1.
    void SetUvRect(const Rect& value);

protected:
    void Draw(ShapeMesh& mesh) override;

private:
    std::shared_ptr<Texture> texture;
    Rect uvRect = {0, 0, 1, 1};
};

}  // namespace engine
