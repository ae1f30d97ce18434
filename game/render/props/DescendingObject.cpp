/*
 * Lowers a part by a share of its height while outside bodies are in the trigger, and raises it
 * once they have left. OnStart fixes both end points, the trigger callbacks keep the count, and
 * OnFrame takes one step per frame towards the end that the count and the flags call for.
 */
#include "game/render/props/DescendingObject.h"

#include "engine/content/Template.h"
#include "engine/graphics/Renderer.h"
#include "engine/physics/Collider.h"
#include "engine/scene/World.h"
#include "game/render/effects/EffectPoolDispatcher.h"

using namespace engine;

ENGINE_MEMBERS(DescendingObject, engine::Component) {
    members.Required("moveablePart", &DescendingObject::moveablePart);
    members.Field("hidingRatio", &DescendingObject::hidingRatio);
    members.Field("hidingSpeed", &DescendingObject::hidingSpeed);
    members.Field("particleEffectTemplate", &DescendingObject::particleEffectTemplate);
    members.Field("particleEffectPoint", &DescendingObject::particleEffectPoint);
}

void DescendingObject::OnStart() {
    const SceneObject& part = moveablePart->GetObject();
    position = startPosition = part.Position();
    // A part 2 high with a ratio of 0.7 sinks by 1.4.
    destination = startPosition - part.Up() * (moveablePart->WorldBounds().Size().y * hidingRatio);
}

bool DescendingObject::Counts(const Collider& collider) const {
    const SceneObject* const prop = GetObject().Parent();
    // Colliders below this object's parent are left out, so that the prop's own parts don't set it
    // off.
    return collider.Body() && !(prop && collider.GetObject().IsDescendantOf(*prop));
}

void DescendingObject::OnFrame() {
    if (IsNeedHiding()) Sink();
    // The flag stays true during the whole ascent, which keeps IsNeedShowing true until the part
    // arrives.
    if (IsNeedShowing()) isHidden = !MovePart(startPosition);
}

bool DescendingObject::MovePart(Vector3 target) {
    position = MoveTowards(position, target, hidingSpeed * World::Current().DeltaTime());
    moveablePart->GetObject().SetPosition(position);
    return position == target;
}

void DescendingObject::Sink() {
    isHidden = MovePart(destination);
    isHidingStarted = !isHidden;
    if (isHidden && !isEffectPlayed) {
        const SceneObject& point = particleEffectPoint ? *particleEffectPoint : GetObject();
        EffectPoolDispatcher::GetFromPool(particleEffectTemplate, point.Position(), {});
    }
    // Sink runs on while the part rests below, so this limits the effect to one per descent. The
    // first step of a new descent clears it.
    isEffectPlayed = isHidden;
}
