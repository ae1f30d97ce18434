// Rows, columns and grids that place their children, and rectangles that fit their content.
#pragma once

#include "engine/interface/Graphic.h"

namespace engine {

/// Overrides the size request of its rectangle. Negative values leave it to the content.
class LayoutElement : public Component {
    ENGINE_CLASS(LayoutElement)
public:
    /// Groups leave it where it is.
    bool ignoresLayout = false;
    Vector2 min = {-1, -1}, preferred = {-1, -1}, flexible = {-1, -1};

    void SetPreferred(Vector2 size);

protected:
    void OnEnable() override;
    void OnDisable() override;
};

/// Base of the groups: they place their active children in the order of the tree.
class LayoutGroup : public Component {
    ENGINE_CLASS(LayoutGroup)
public:
    Vector4 padding;              // left, bottom, right, top
    Vector2 align = {0, 1};       // of the children in the free space: 0..1 from the lower left
    bool usesChildScale = false;  // a child that is scaled takes as much more or less room

    virtual LayoutSize MeasureLayout(int axis) = 0;
    /// Sets the children's positions and sizes along one axis. Widths come before heights.
    virtual void Arrange(int axis) = 0;

protected:
    void OnEnable() override;
    void OnDisable() override;
    UIRect& GetRect() const;
    /// Those that it places, for the current pass.
    const std::vector<UIRect*>& Children();
    /// `from` is the distance from the left or the top of this rectangle.
    void SetChild(UIRect& child, int axis, float from, float size) const;
    float ScaleOf(const UIRect& child, int axis) const;
    float PaddingAlong(int axis) const { return axis == 0 ? padding.x + padding.z : padding.y + padding.w; }
    float PaddingBefore(int axis) const { return axis == 0 ? padding.x : padding.w; }
    /// 0 puts the children at the left or top.
    float AlignAlong(int axis) const { return axis == 0 ? align.x : 1 - align.y; }

private:
    std::vector<UIRect*> children;
};

/// Children beside each other, or one below the other.
class LinearLayout : public LayoutGroup {
    ENGINE_CLASS(LinearLayout)
public:
    float spacing = 0;
    bool controlsWidth = true, controlsHeight = true;  // children get the size that they ask for
    bool expandsWidth = false, expandsHeight = false;  // children share the free space

    LayoutSize MeasureLayout(int axis) override;
    void Arrange(int axis) override;

protected:
    virtual int Axis() const { return 0; }

private:
    LayoutSize ChildSize(UIRect& child, int axis);
    void ArrangeAlong(int axis);
    void ArrangeAcross(int axis);
};

class HorizontalLayout : public LinearLayout {
    ENGINE_CLASS(HorizontalLayout)
};

class VerticalLayout : public LinearLayout {
    ENGINE_CLASS(VerticalLayout)
protected:
    int Axis() const override { return 1; }
};

/// Rows of equal cells.
class GridLayout : public LayoutGroup {
    ENGINE_CLASS(GridLayout)
public:
    Vector2 cellSize = {100, 100}, spacing;
    int columns = 0;  // 0: as many as fit

    LayoutSize MeasureLayout(int axis) override;
    void Arrange(int axis) override;

private:
    int ColumnCount(std::size_t children);
};

ENGINE_ENUM(FitMode, None, Min, Preferred)

/// Makes its rectangle as large as the content asks for.
class ContentFitter : public Component {
    ENGINE_CLASS(ContentFitter)
public:
    FitMode width = FitMode::None, height = FitMode::None;

    void Fit(int axis);

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace engine
