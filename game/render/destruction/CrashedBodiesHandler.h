#pragma once

#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Task.h"

namespace engine {
class RigidBody;
}  // namespace engine

namespace VQ::Physics {

/// The loose fragments of a wreck or of broken scenery: throws them apart, lets them settle, then sinks them into
/// the ground. It keeps itself alive while they sink, so its owner may go first.
class CrashedBodiesHandler : public std::enable_shared_from_this<CrashedBodiesHandler> {
public:
    static std::shared_ptr<CrashedBodiesHandler> Create(std::span<engine::RigidBody* const> bodies);

    /// False while it is marked for disposal and the fragments are still disappearing.
    bool IsAvailable() const { return !(disposing && animationInProgress); }
    /// Puts the fragments back together, shows them and throws them away from `position`.
    void Explode(engine::Vector3 position, float force, float radius);
    /// Each fragment sinks and is hidden once it has come to rest, or after a few seconds.
    void Disappear();
    /// Disposes of the fragments as soon as they have disappeared; `callback` runs just before.
    void MarkForDispose(std::function<void()> callback);
    /// Destroys the fragments now.
    void Dispose();

private:
    static constexpr float DELAY_BEFORE_DISAPPEARING = 1.5f, FORCE_DISAPPEAR_AFTER = 5;  // seconds
    static constexpr float DISAPPEAR_SPEED = 1, SQR_DISAPPEAR_DISTANCE = 9;

    struct CrashedBody {
        enum class Phase { Loose, Sinking, Hidden };

        void Reset();
        void Explode(engine::Vector3 position, float force, float radius);
        /// One frame of disappearing.
        void Advance(bool isOverdue);

        engine::Handle<engine::RigidBody> rigidbody;
        engine::Vector3 initialLocalPosition;
        engine::Quaternion initialLocalRotation;
        Phase phase = Phase::Loose;
        float depth = 0;  // how far it has sunk
    };
    /// A task, because the fragments outlive their vehicle and its components.
    engine::Task<> AnimateDisappearance();

    std::vector<CrashedBody> crashedBodies;
    int latestAnimation = 0;  // earlier ones end when they see another number
    std::function<void()> disposingCallback;
    bool disposing = false, animationInProgress = false;
};

}  // namespace VQ::Physics
