/*
 * Sizes and places the children of interface rectangles one axis at a time, width before height.
 * Enabled components store themselves in their rectangle, where marking and layout find them. A
 * group's MeasureLayout combines the size requests of its children, and its Arrange divides the
 * real space and writes the result through SetChild. The fitter goes the other way and gives its
 * own rectangle the measured size.
 */
#include "engine/interface/Layout.h"

#include <algorithm>
#include <cmath>

#include "engine/interface/LayoutPass.h"

ENGINE_MEMBERS(engine::LayoutElement, engine::Component) {
    members.Field("ignoresLayout", &LayoutElement::ignoresLayout);
    members.Field("min", &LayoutElement::min);
    members.Field("preferred", &LayoutElement::preferred);
    members.Field("flexible", &LayoutElement::flexible);
}
ENGINE_MEMBERS(engine::LayoutGroup, engine::Component) {
    members.Field("padding", &LayoutGroup::padding);
    members.Field("align", &LayoutGroup::align);
    members.Field("usesChildScale", &LayoutGroup::usesChildScale);
}
ENGINE_MEMBERS(engine::LinearLayout, engine::LayoutGroup) {
    members.Field("spacing", &LinearLayout::spacing);
    members.Field("controlsWidth", &LinearLayout::controlsWidth);
    members.Field("controlsHeight", &LinearLayout::controlsHeight);
    members.Field("expandsWidth", &LinearLayout::expandsWidth);
    members.Field("expandsHeight", &LinearLayout::expandsHeight);
}
ENGINE_MEMBERS(engine::HorizontalLayout, engine::LinearLayout) {}
ENGINE_MEMBERS(engine::VerticalLayout, engine::LinearLayout) {}
ENGINE_MEMBERS(engine::GridLayout, engine::LayoutGroup) {
    members.Field("cellSize", &GridLayout::cellSize);
    members.Field("spacing", &GridLayout::spacing);
    members.Field("columns", &GridLayout::columns);
}
ENGINE_MEMBERS(engine::ContentFitter, engine::Component) {
    members.Field("width", &ContentFitter::width);
    members.Field("height", &ContentFitter::height);
}

namespace engine {
// --- LayoutElement

void LayoutElement::SetPreferred(Vector2 size) {
    preferred = size;
    UIRect::Of(*this).MarkLayout();
}
void LayoutElement::OnEnable() {
    UIRect::Of(*this).layoutElement = this;
    UIRect::Of(*this).MarkLayout();
}
void LayoutElement::OnDisable() {
    UIRect::Of(*this).layoutElement = nullptr;
    UIRect::Of(*this).MarkLayout();
}

// --- LayoutGroup

UIRect& LayoutGroup::GetRect() const {
    return UIRect::Of(*this);
}

void LayoutGroup::OnEnable() {
    GetRect().layoutGroup = this;
    GetRect().MarkLayout();
}
void LayoutGroup::OnDisable() {
    // Cleared first, because InterfaceLoop::MarkLayout reads this pointer: the rectangle no longer
    // counts as a group, and only a fitter on it or groups and fitters above it are marked.
    GetRect().layoutGroup = nullptr;
    GetRect().MarkLayout();
}

const std::vector<UIRect*>& LayoutGroup::Children() {
    // The list is reused: each call refills it, so no loop over it may call Children or
    // MeasureLayout of the same group.
    children.clear();
    for (const SceneObject* child : GetObject().Children()) {
        if (!child->IsActive()) continue;
        UIRect* rect = UIRect::Of(*child);
        if (rect && !(rect->layoutElement && rect->layoutElement->ignoresLayout)) children.push_back(rect);
    }
    return children;
}

float LayoutGroup::ScaleOf(const UIRect& child, int axis) const {
    if (!usesChildScale) return 1;
    const Vector3 scale = child.GetObject().LocalScale();
    return axis == 0 ? scale.x : scale.y;
}

void LayoutGroup::SetChild(UIRect& child, int axis, float from, float size) const {
    const Vector2 pivot = child.Pivot();
    const float space = size * ScaleOf(child, axis);
    // Both anchors go to the upper left corner, where the size delta equals the size. The old size
    // is read first and written back, so the axis not being arranged keeps its length.
    if (child.AnchorMin() != Vector2{0, 1} || child.AnchorMax() != Vector2{0, 1}) {
        const Vector2 old = child.Size();
        child.SetAnchors({0, 1}, {0, 1});
        child.SetSizeDelta(old);
    }
    Vector2 sizes = child.SizeDelta(), position = child.AnchoredPosition();
    if (axis == 0) {
        sizes.x = size;
        position.x = from + space * pivot.x;
    } else {
        sizes.y = size;
        // y points up, while from counts down from the top. From 10 with size 40, scale 1 and
        // pivot 0.5 gives -10 - 20 = -30.
        position.y = -from - space * (1 - pivot.y);
    }
    child.SetSizeDelta(sizes);
    if (child.AnchoredPosition() != position) child.SetAnchoredPosition(position);
}

// --- LinearLayout

LayoutSize LinearLayout::ChildSize(UIRect& child, int axis) {
    const bool controls = axis == 0 ? controlsWidth : controlsHeight;
    const bool expands = axis == 0 ? expandsWidth : expandsHeight;
    LayoutSize size;
    if (controls) {
        size = LayoutPass::MeasureLayout(child, axis);
    } else {
        // Equal min and preferred keep ArrangeAlong from shrinking a child whose size the group
        // does not control.
        size.min = size.preferred = LayoutPass::OwnSize(child, axis);
    }
    if (expands) size.flexible = std::max(size.flexible, 1.0f);
    return size;
}

LayoutSize LinearLayout::MeasureLayout(int axis) {
    LayoutSize total;
    const auto& all = Children();
    for (UIRect* child : all) {
        const LayoutSize size = ChildSize(*child, axis);
        const float scale = ScaleOf(*child, axis);
        // Along the axis the children add up; across it the largest decides. flexible is a weight,
        // not a length, so scale does not apply to it.
        if (axis == Axis()) {
            total.min += size.min * scale;
            total.preferred += size.preferred * scale;
            total.flexible += size.flexible;
        } else {
            total.min = std::max(total.min, size.min * scale);
            total.preferred = std::max(total.preferred, size.preferred * scale);
            total.flexible = std::max(total.flexible, size.flexible);
        }
    }
    // Gaps lie only between children: three with spacing 10 give 20. The test for empty keeps the
    // unsigned size() - 1 from wrapping around.
    const float gaps = axis == Axis() && !all.empty() ? spacing * float(all.size() - 1) : 0;
    total.min += gaps + PaddingAlong(axis);
    total.preferred += gaps + PaddingAlong(axis);
    return total;
}

void LinearLayout::Arrange(int axis) {
    if (axis == Axis())
        ArrangeAlong(axis);
    else
        ArrangeAcross(axis);
}

void LinearLayout::ArrangeAlong(int axis) {
    const LayoutSize total = MeasureLayout(axis);
    const float space = OnAxis(GetRect().Size(), axis);
    const bool controls = axis == 0 ? controlsWidth : controlsHeight;

    // Too little space: all shrink between preferred and min size. Too much: the flexible ones grow.
    float shrink = 1, perWeight = 0, rest = space - total.preferred;
    // Two children of min 50 and preferred 100 in 150 units give shrink 0.5, so 75 each. Below 100
    // units shrink is 0 and they overflow at their minimum. The second condition avoids a division
    // by zero.
    if (rest < 0 && total.preferred > total.min)
        shrink = Clamp01((space - total.min) / (total.preferred - total.min));
    if (rest > 0 && total.flexible > 0) {
        // With 100 units to spare and weights 1 and 3, the children gain 25 and 75. Nothing is
        // then left to align, hence rest = 0.
        perWeight = rest / total.flexible;
        rest = 0;
    }
    float at = PaddingBefore(axis) + std::max(rest, 0.0f) * AlignAlong(axis);
    for (UIRect* child : Children()) {
        const LayoutSize wanted = ChildSize(*child, axis);
        const float scale = ScaleOf(*child, axis);
        const float cell = Lerp(wanted.min, wanted.preferred, shrink) * scale + wanted.flexible * perWeight;
        if (controls) {
            // cell is in the group's units, but SetChild wants the size before scaling: a cell of
            // 50 at scale 0.5 means a size of 100.
            SetChild(*child, axis, at, scale != 0 ? cell / scale : cell);
        } else {
            const float own = wanted.preferred;
            // Such a child keeps its size and only moves within its cell: 100 centred in 150
            // starts 25 further on.
            SetChild(*child, axis, at + (cell - own * scale) * AlignAlong(axis), own);
        }
        at += cell + spacing;
    }
}

void LinearLayout::ArrangeAcross(int axis) {
    const float space = OnAxis(GetRect().Size(), axis) - PaddingAlong(axis);
    const bool controls = axis == 0 ? controlsWidth : controlsHeight;
    for (UIRect* child : Children()) {
        const LayoutSize wanted = ChildSize(*child, axis);
        const float scale = ScaleOf(*child, axis);
        float size = wanted.preferred;
        // A flexible child gets the full space, others what there is between min and preferred.
        // With space 80 and min 100 the child gets 100 and, when centred, sticks out by 10 on
        // either side.
        if (controls) size = wanted.flexible > 0 ? space : Clamp(space, wanted.min, wanted.preferred);
        SetChild(*child, axis, PaddingBefore(axis) + (space - size * scale) * AlignAlong(axis), size);
    }
}

// --- GridLayout

int GridLayout::ColumnCount(std::size_t children) {
    if (columns > 0) return columns;
    // n cells need only n - 1 gaps, so one gap is added before dividing: width 320 with cells of
    // 100 and gaps of 10 gives 330 / 110 = 3. The 0.001 keeps a result rounded to just below 3
    // from losing a column.
    const float space = GetRect().Width() - PaddingAlong(0) + spacing.x;
    const int fitting = int(std::floor(space / (cellSize.x + spacing.x) + 0.001f));
    // At least 1 even without children, since the callers divide by it.
    return std::clamp(fitting, 1, std::max(1, int(children)));
}

LayoutSize GridLayout::MeasureLayout(int axis) {
    const std::size_t count = Children().size();
    int cells = 0;
    if (axis == 0) {
        // Without fixed columns the preferred width aims at a square: 10 children ask for 4
        // columns. The minimum returned below is a single column.
        cells = columns > 0 ? columns : int(std::ceil(std::sqrt(float(count))));
    } else {
        const int columnCount = ColumnCount(count);
        // Rounds up: 7 children in 3 columns take (7 + 2) / 3 = 3 rows. Free columns depend on the
        // current width, so that must be set before heights are measured.
        cells = (int(count) + columnCount - 1) / columnCount;
    }
    const float size = OnAxis(cellSize, axis), gap = OnAxis(spacing, axis);
    const float length = PaddingAlong(axis) + float(cells) * size + float(std::max(0, cells - 1)) * gap;
    return {axis == 0 && columns == 0 ? PaddingAlong(axis) + size : length, length, 0};
}

void GridLayout::Arrange(int axis) {
    const auto& all = Children();
    const int columnCount = ColumnCount(all.size());
    const int rows = (int(all.size()) + columnCount - 1) / columnCount;
    // Columns that stay empty do not count for the alignment: two children in five fixed columns
    // are aligned as two cells.
    const int cells = axis == 0 ? std::min(columnCount, int(all.size())) : rows;
    const float size = OnAxis(cellSize, axis), gap = OnAxis(spacing, axis);
    const float used = float(cells) * size + float(std::max(0, cells - 1)) * gap;
    const float space = OnAxis(GetRect().Size(), axis) - PaddingAlong(axis);
    const float start = PaddingBefore(axis) + (space - used) * AlignAlong(axis);
    for (int i = 0; i < int(all.size()); ++i) {
        // Fills row by row: with 3 columns, index 4 lands in column 1 of row 1, both counted from
        // 0.
        const int cell = axis == 0 ? i % columnCount : i / columnCount;
        SetChild(*all[std::size_t(i)], axis, start + float(cell) * (size + gap), size);
    }
}

// --- ContentFitter

void ContentFitter::Fit(int axis) {
    const FitMode mode = axis == 0 ? width : height;
    if (mode == FitMode::None) return;
    UIRect& rect = UIRect::Of(*this);
    // The height asked for can depend on the width, as with wrapped text, so Fit(0) has to come
    // before Fit(1).
    const LayoutSize wanted = LayoutPass::MeasureLayout(rect, axis);
    const float size = mode == FitMode::Min ? wanted.min : wanted.preferred;
    if (axis == 0)
        rect.SetWidth(size);
    else
        rect.SetHeight(size);
}

void ContentFitter::OnEnable() {
    UIRect::Of(*this).fitter = this;
    UIRect::Of(*this).MarkLayout();
}
void ContentFitter::OnDisable() {
    UIRect::Of(*this).fitter = nullptr;
    UIRect::Of(*this).MarkLayout();
}

}  // namespace engine
