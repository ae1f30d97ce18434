/*
 * Walks a rectangle's subtree twice, once per axis, fitting and arranging each parent before its
 * active children. The second walk starts when the whole first one is done, so heights can depend
 * on final widths. Run keeps a depth count from which IsRunning answers.
 */
#include "engine/interface/LayoutPass.h"

#include <algorithm>

#include "engine/interface/Layout.h"

namespace engine {
namespace {
// A count, not a flag: when a nested Run ends, the outer one still counts as running.
int passDepth = 0;
}

bool LayoutPass::IsRunning() {
    return passDepth > 0;
}

void LayoutPass::Run(UIRect& root) {
    ++passDepth;
    try {
        Arrange(root, 0);
        Arrange(root, 1);
    } catch (...) {
        --passDepth;
        throw;
    }
    --passDepth;
}

void LayoutPass::Arrange(UIRect& rect, int axis) {
    if (rect.fitter) rect.fitter->Fit(axis);
    if (rect.layoutGroup) rect.layoutGroup->Arrange(axis);
    for (const SceneObject* child : rect.GetObject().Children()) {
        if (!child->IsActive()) continue;
        if (UIRect* childRect = UIRect::Of(*child)) Arrange(*childRect, axis);
    }
}

float LayoutPass::OwnSize(UIRect& rect, int axis) {
    if (rect.fitter) rect.fitter->Fit(axis);
    return OnAxis(rect.Size(), axis);
}

LayoutSize LayoutPass::MeasureLayout(UIRect& rect, int axis) {
    LayoutSize size;
    const auto include = [&](LayoutSize other) {
        size = {std::max(size.min, other.min), std::max(size.preferred, other.preferred),
                std::max(size.flexible, other.flexible)};
    };
    if (rect.graphic) include(rect.graphic->MeasureLayout(axis));
    if (rect.layoutGroup) include(rect.layoutGroup->MeasureLayout(axis));
    if (const LayoutElement* element = rect.layoutElement) {
        const float min = OnAxis(element->min, axis), preferred = OnAxis(element->preferred, axis),
                    flexible = OnAxis(element->flexible, axis);
        // A negative value leaves the request of the graphic or group in place; 0 replaces it.
        if (min >= 0) size.min = min;
        if (preferred >= 0) size.preferred = preferred;
        if (flexible >= 0) size.flexible = flexible;
    }
    // With min 50 and preferred 30, preferred becomes 50.
    size.preferred = std::max(size.preferred, size.min);
    return size;
}

}  // namespace engine
