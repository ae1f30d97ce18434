// Pooled particle effects: shots, hits and explosions reuse copies of their template instead of creating objects.
//
//     EffectPoolDispatcher::GetFromPool(hitTemplate, hit.point, Quaternion::LookRotation(hit.normal));
//     EffectPoolDispatcher::GetFromPool(hitTemplate, hit.point, {}, true, &victim);  // moves with the victim
#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Timer.h"

namespace engine {
class ParentConstraint;
class ParticleSystem;
class Template;
}  // namespace engine

/// One per scene. A copy is deactivated after the duration of its first particle system, so that duration has to
/// cover the whole effect.
class EffectPoolDispatcher : public engine::Component {
    ENGINE_CLASS(EffectPoolDispatcher)
public:
    /// Plays `effect` at a world position and returns the object that shows it, which the pool keeps owning; null
    /// without a template or a dispatcher. With `useConstraint` it follows `parent` and takes its rotation.
    static engine::SceneObject* GetFromPool(const std::shared_ptr<engine::Template>& effect,
                                            engine::Vector3 position, engine::Quaternion rotation,
                                            bool useConstraint = false,
                                            engine::SceneObject* parent = nullptr);
    /// A parent for effects that outlive their owner; null without a dispatcher.
    static engine::SceneObject* GetEffectsParent();

protected:
    void OnStart() override;
    void OnDestroy() override;

private:
    /// One copy of a template.
    class Effect {
    public:
        explicit Effect(const engine::Template& effectObject);
        bool IsFree() const;
        engine::SceneObject& GetPlayedEffect(engine::Vector3 position, engine::Quaternion rotation,
                                             engine::SceneObject* followed);
        void Dispose() { deactivation.Cancel(); }

    private:
        engine::Handle<engine::SceneObject> object;
        engine::Handle<engine::ParticleSystem> particleSystem;
        engine::Handle<engine::ParentConstraint> constraint;  // added on the first use in follow mode
        engine::Timer deactivation;
    };

    /// All copies of one template. It grows on demand and never shrinks.
    class EffectPool {
    public:
        explicit EffectPool(std::shared_ptr<engine::Template> effectObject)
            : effectObject(std::move(effectObject)) {}
        /// Starts afresh with `startPoolSize` copies.
        void Init();
        engine::SceneObject& GetEffect(engine::Vector3 position, engine::Quaternion rotation,
                                       engine::SceneObject* followed);
        void Dispose();

    private:
        static constexpr std::size_t startPoolSize = 1, maxPoolSize = 50;
        engine::SceneObject& PlayUnpooled(engine::Vector3 position, engine::Quaternion rotation) const;

        std::shared_ptr<engine::Template> effectObject;
        std::vector<Effect> effects;  // oldest first
    };

    /// A copy whose dust has the colour of the map's ground.
    static engine::NewTree Copy(const engine::Template& effect);

    static inline engine::Handle<EffectPoolDispatcher> singleton;
    /// Of all particle systems called "Dust"; a clear one leaves them their own.
    engine::Color dustColor = engine::Color::Clear();
    std::unordered_map<const engine::Template*, EffectPool> effectPoolsDict;
};
