/*
 * Throws the recorded fragments apart, then sinks and hides them. A fragment goes from Loose to
 * Sinking to Hidden, and Reset takes it back to Loose. Disappear starts a coroutine that calls
 * Advance on the fragments once a frame until all are Hidden. A disposal requested meanwhile waits
 * for that coroutine, which then calls Dispose itself.
 */
#include "game/render/destruction/CrashedBodiesHandler.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/World.h"

using namespace engine;

namespace VQ::Physics {

std::shared_ptr<CrashedBodiesHandler> CrashedBodiesHandler::Create(std::span<RigidBody* const> bodies) {
    auto handler = std::make_shared<CrashedBodiesHandler>();
    for (RigidBody* body : bodies) {
        const SceneObject& object = body->GetObject();
        if (body->Detection() != CollisionDetection::Discrete) {
            LogWarning("{0} CollisionDetectionMode != Discrete. Possible big impact on physics performance.",
                       object.Name());
        }
        // Reset returns to this pose, so the handler has to be created before the fragments move.
        handler->crashedBodies.push_back({body, object.LocalPosition(), object.LocalRotation()});
    }
    return handler;
}

void CrashedBodiesHandler::Explode(Vector3 position, float force, float radius) {
    if (!IsAvailable()) return;
    for (CrashedBody& body : crashedBodies) {
        if (!body.rigidbody) continue;
        body.Reset();
        body.Explode(position, force, radius);
    }
}

void CrashedBodiesHandler::Disappear() {
    // Without fragments the flag stays down and MarkForDispose can dispose at once. Otherwise it
    // goes up before the delay, so a disposal requested during the delay waits too.
    if (crashedBodies.empty() || !IsAvailable()) return;
    animationInProgress = true;
    AnimateDisappearance();
}

Task<> CrashedBodiesHandler::AnimateDisappearance() {
    const auto keepAlive = shared_from_this();
    const int animation = ++latestAnimation;
    co_await Seconds(DELAY_BEFORE_DISAPPEARING);
    // Counted from the end of the delay: a fragment still moving 1.5 + 5 = 6.5 seconds after
    // Disappear has to sink anyway.
    const double deadline = World::Current().Time() + FORCE_DISAPPEAR_AFTER;
    while (animation == latestAnimation) {
        // Fragments go with their scene; the handler then has nothing left to wait for.
        std::erase_if(crashedBodies, [](const CrashedBody& body) { return !body.rigidbody; });
        for (CrashedBody& body : crashedBodies)
            body.Advance(World::Current().Time() > deadline);
        animationInProgress = std::ranges::any_of(
            crashedBodies, [](const CrashedBody& body) { return body.phase != CrashedBody::Phase::Hidden; });
        if (!animationInProgress) {
            if (disposing) Dispose();
            co_return;
        }
        co_await NextFrame();
    }
}

void CrashedBodiesHandler::MarkForDispose(std::function<void()> callback) {
    disposing = true;
    disposingCallback = std::move(callback);
    if (!animationInProgress) Dispose();
}

void CrashedBodiesHandler::Dispose() {
    // The callback is moved out before the call, so entering Dispose again from inside it does not
    // run it twice.
    if (disposingCallback) std::exchange(disposingCallback, {})();
    for (const CrashedBody& body : crashedBodies) {
        if (body.rigidbody) body.rigidbody->GetObject().Destroy();
    }
    crashedBodies.clear();
    animationInProgress = false;
    // A coroutine that is still waiting sees the new number when it resumes and ends.
    ++latestAnimation;
}

void CrashedBodiesHandler::CrashedBody::Reset() {
    SceneObject& object = rigidbody->GetObject();
    rigidbody->SetVelocity({});
    rigidbody->SetAngularVelocity({});
    object.SetLocalPosition(initialLocalPosition);
    object.SetLocalRotation(initialLocalRotation);
    phase = Phase::Loose;
    depth = 0;
}

void CrashedBodiesHandler::CrashedBody::Explode(Vector3 position, float force, float radius) {
    constexpr float kUpwardModifier = 1;
    // Undoes what Advance did to sink and hide the fragment. This comes before the force, which a
    // kinematic body would ignore.
    rigidbody->SetCollisionsOn(true);
    rigidbody->SetKinematic(false);
    rigidbody->GetObject().SetActive(true);
    rigidbody->AddExplosionForce(force, position, radius, kUpwardModifier);
    rigidbody->SetAngularVelocity(Random::Shared().InSphere());
}

void CrashedBodiesHandler::CrashedBody::Advance(bool isOverdue) {
    SceneObject& object = rigidbody->GetObject();
    if (phase == Phase::Loose && (isOverdue || rigidbody->IsSleeping())) {
        // Without collisions the ground no longer holds the fragment, and as a kinematic body it
        // moves only by the steps below. The first step follows in this same call.
        rigidbody->SetCollisionsOn(false);
        rigidbody->SetKinematic(true);
        phase = Phase::Sinking;
    }
    if (phase != Phase::Sinking) return;
    const float step = DISAPPEAR_SPEED * World::Current().DeltaTime();
    object.SetPosition(object.Position() - Vector3::Up() * step);
    depth += step;
    // Compares squares: at 1 unit per second the depth reaches 3 after about 3 seconds, and 3 * 3
    // is no longer below 9.
    if (depth * depth < SQR_DISAPPEAR_DISTANCE) return;
    object.SetActive(false);
    phase = Phase::Hidden;
}

}  // namespace VQ::Physics
