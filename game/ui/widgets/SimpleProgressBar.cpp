/*
 * Clamps a value to 0..1 and passes it to the virtual UpdateScale, which here stretches the target
 * along x and keeps the other axes.
 */
#include "game/ui/widgets/SimpleProgressBar.h"

#include "engine/scene/SceneObject.h"

ENGINE_MEMBERS(SimpleProgressBar, engine::Component) {
    members.Field("target", &SimpleProgressBar::target);
    members.Property("Progress", &SimpleProgressBar::Progress, &SimpleProgressBar::SetProgress);
}

void SimpleProgressBar::SetProgress(float value) {
    progress = engine::Clamp01(value);
    UpdateScale();
}

void SimpleProgressBar::UpdateScale() {
    if (!target) return;
    const engine::Vector3 scale = target->LocalScale();
    target->SetLocalScale({progress, scale.y, scale.z});
}
