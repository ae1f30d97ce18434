/*
 * Plays particle effects from pools, one pool for each template, held by a single dispatcher in
 * the scene. GetFromPool finds or creates the pool, which hands out the first free copy, adds one
 * if all are busy, or plays a throwaway copy once it is full. The static calls reach the pools
 * through the singleton, so nothing plays before OnStart has set it or after OnDestroy has cleared
 * it.
 */
#include "game/render/effects/EffectPoolDispatcher.h"

#include "engine/base/Log.h"
#include "engine/content/Template.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/scene/ParentConstraint.h"

using namespace engine;

ENGINE_MEMBERS(EffectPoolDispatcher, engine::Component) {
    members.Field("dustColor", &EffectPoolDispatcher::dustColor);
}

void EffectPoolDispatcher::OnStart() {
    if (singleton) {
        LogError("There are more than one EffectPoolDispatcher on the scene");
        // The dispatcher that started first stays in charge; this one never becomes the singleton,
        // so OnDestroy returns early for it.
        SetEnabled(false);
        return;
    }
    singleton = this;
}

void EffectPoolDispatcher::OnDestroy() {
    if (singleton != this) return;
    singleton = nullptr;
    for (auto& [effect, pool] : effectPoolsDict)
        pool.Dispose();
}

SceneObject* EffectPoolDispatcher::GetFromPool(const std::shared_ptr<Template>& effect, Vector3 position,
                                               Quaternion rotation, bool useConstraint, SceneObject* parent) {
    if (!effect) return nullptr;
    if (!singleton) {
        LogError("Effect {0} was not showing, EffectPool don't ready yet", effect->Name());
        return nullptr;
    }
    // The key is a bare address. The pool in the entry shares ownership of the template, so the
    // address cannot pass to another template while the entry exists.
    const auto [entry, isNew] = singleton->effectPoolsDict.try_emplace(effect.get(), effect);
    EffectPool& pool = entry->second;
    if (isNew) pool.Init();
    return &pool.GetEffect(position, rotation, useConstraint ? parent : nullptr);
}

SceneObject* EffectPoolDispatcher::GetEffectsParent() {
    return singleton ? &singleton->GetObject() : nullptr;
}

NewTree EffectPoolDispatcher::Copy(const Template& effect) {
    NewTree copy = effect.Copy();
    const Color dust = singleton->dustColor;
    // Zero alpha means no tint. Otherwise only red, green and blue are replaced, and each system
    // keeps its own alpha.
    if (dust.a == 0) return copy;
    for (ParticleSystem* const particles : copy.Root().GetAllInChildren<ParticleSystem>(true)) {
        if (particles->GetObject().Name() == "Dust")
            particles->startColor = {dust.r, dust.g, dust.b, particles->startColor.a};
    }
    return copy;
}

// --- The copies of one template

void EffectPoolDispatcher::EffectPool::Init() {
    Dispose();
    // Room for the full 50 copies is set aside at once, so adding copies later does not move the
    // existing ones.
    effects.reserve(maxPoolSize);
    while (effects.size() < startPoolSize)
        effects.emplace_back(*effectObject);
}

SceneObject& EffectPoolDispatcher::EffectPool::GetEffect(Vector3 position, Quaternion rotation,
                                                         SceneObject* followed) {
    for (Effect& effect : effects) {
        if (effect.IsFree()) return effect.GetPlayedEffect(position, rotation, followed);
    }
    // With 50 copies all busy, the 51st play gets an object of its own that is destroyed after its
    // duration.
    if (effects.size() == maxPoolSize) return PlayUnpooled(position, rotation);
    return effects.emplace_back(*effectObject).GetPlayedEffect(position, rotation, followed);
}

SceneObject& EffectPoolDispatcher::EffectPool::PlayUnpooled(Vector3 position, Quaternion rotation) const {
    LogError("Overflow effects stack");
    NewTree copy = EffectPoolDispatcher::Copy(*effectObject);
    copy.Root().SetPose(position, rotation);
    SceneObject& instantiated = copy.Place();
    // The pool is full, so its copies play: the template has a particle system.
    ParticleSystem& particles = *instantiated.GetInChildren<ParticleSystem>(true);
    if (!particles.IsPlaying()) particles.Play();
    instantiated.DestroyAfter(particles.duration);
    return instantiated;
}

void EffectPoolDispatcher::EffectPool::Dispose() {
    for (Effect& effect : effects)
        effect.Dispose();
    effects.clear();
}

// --- One copy

EffectPoolDispatcher::Effect::Effect(const Template& effectObject) {
    constexpr Vector3 kOutOfSight = {0, -10000, 0};
    NewTree copy = EffectPoolDispatcher::Copy(effectObject);
    // A new copy waits far below the scene, so nothing shows at the origin before its first play.
    copy.Root().SetPose(kOutOfSight, {});
    object = copy.Place(GetEffectsParent());
    particleSystem = object->GetInChildren<ParticleSystem>(true);
    if (particleSystem)
        particleSystem->Stop(true, true);
    else
        LogError("There is no ParticleSystem component on effect {0}", effectObject.Name());
}

bool EffectPoolDispatcher::Effect::IsFree() const {
    // A copy is free as soon as its particles end, even if its deactivation timer is still
    // running. One whose object has been destroyed is never free.
    return object && !(particleSystem && particleSystem->IsPlaying());
}

SceneObject& EffectPoolDispatcher::Effect::GetPlayedEffect(Vector3 position, Quaternion rotation,
                                                           SceneObject* followed) {
    if (followed) {
        if (!constraint) constraint = object->Add<ParentConstraint>();
        constraint->sources.resize(1);
        constraint->sources[0].object = followed;
        // The offset is kept in the followed object's space, so the effect stays at the same spot
        // on it as it moves and turns.
        constraint->sources[0].offset = followed->PointToLocal(position);
        constraint->Apply();  // the first burst starts at the right position
    } else {
        object->SetPose(position, rotation);
    }
    // A copy that followed something earlier keeps its constraint. It has to be off for a fixed
    // play, or it would pull the copy back to the former object.
    if (constraint) constraint->SetEnabled(followed != nullptr);
    object->SetActive(true);
    if (!particleSystem) return *object;

    particleSystem->Stop(true, true);  // whatever the activation has started
    particleSystem->Play();
    deactivation.Cancel();  // the timer of the last play would cut this one short
    // The timer captures a handle to the object and not the Effect, and checks it because the
    // object may be gone by then.
    deactivation = Timer::Start(particleSystem->duration, [object = object] {
        if (object) object->SetActive(false);
    });
    return *object;
}
