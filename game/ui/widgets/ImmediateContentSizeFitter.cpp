/*
 * Rebuilds the layout on enabling, after the base class has done its part.
 */
#include "game/ui/widgets/ImmediateContentSizeFitter.h"

ENGINE_MEMBERS(ImmediateContentSizeFitter, engine::ContentFitter) {}

void ImmediateContentSizeFitter::OnEnable() {
    ContentFitter::OnEnable();
    engine::UIRect::Of(*this).RebuildLayout();
}
