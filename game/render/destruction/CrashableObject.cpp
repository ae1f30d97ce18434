/*
 * Runs the crash of breakable scenery. Crash calls the virtual CrashItself; the base version plays
 * the sound and effects, starts the disappearance of the bodies and schedules the layer switch.
 * The derived kinds call it and add their own swap or hiding around it. They share
 * crashedBodiesHandler: the base creates it only if a derived class has not already done so.
 */
#include "game/render/destruction/CrashableObject.h"

#include "engine/base/Log.h"
#include "engine/content/Template.h"
#include "engine/physics/RigidBody.h"
#include "game/audio/AudioDispatcher.h"
#include "game/render/destruction/CrashedBodiesHandler.h"
#include "game/render/effects/EffectPoolDispatcher.h"
#include "game/settings/Settings.h"
#include "game/util/MiscTools.h"

using namespace engine;
using VQ::Physics::CrashedBodiesHandler;

ENGINE_MEMBERS(CrashableObjectBase, engine::Component) {
    members.Field("sounds", &CrashableObjectBase::sounds);
    members.Field("repeatLimit", &CrashableObjectBase::repeatLimit);
    members.Field("soundVolume", &CrashableObjectBase::soundVolume);
    members.Field("effectPoint", &CrashableObjectBase::effectPoint);
    members.Field("particleTemplates", &CrashableObjectBase::particleTemplates);
    members.Field("objectsToSwitchLayer", &CrashableObjectBase::objectsToSwitchLayer);
    members.Field("switchToLayer", &CrashableObjectBase::switchToLayer);
    members.Field("switchLayerAfter", &CrashableObjectBase::switchLayerAfter);
    members.Operation("Crash", &CrashableObjectBase::Crash);
    members.OptionalService(&CrashableObjectBase::audioDispatcher);
    members.OptionalService(&CrashableObjectBase::settings);
    members.OptionalService(&CrashableObjectBase::audioClipsLimiter);
}

void CrashableObjectBase::CrashItself(Vector3) {
    PlaySound();
    // Without an effect point, only the object's position is used; its rotation is ignored and
    // effects get the identity.
    const Vector3 position = (effectPoint ? *effectPoint : GetObject()).Position();
    const Quaternion rotation = effectPoint ? effectPoint->Rotation() : Quaternion::Identity();
    for (const std::shared_ptr<Template>& effect : particleTemplates)
        EffectPoolDispatcher::GetFromPool(effect, position, rotation);

    if (!crashedBodiesHandler)
        crashedBodiesHandler = CrashedBodiesHandler::Create(GetObject().GetAllInChildren<RigidBody>(true));
    crashedBodiesHandler->Disappear();
    CallLater({this, &CrashableObjectBase::SwitchLayer}, switchLayerAfter);
}

void CrashableObjectBase::PlaySound() const {
    // The services are optional, so a scene that lacks one crashes silently instead of failing.
    if (sounds.empty() || !audioDispatcher || !settings || !audioClipsLimiter) return;
    audioDispatcher->PlayClipAtPosition(audioClipsLimiter->GetRandomItem(sounds, repeatLimit),
                                        AudioChannel::Crash, GetObject().Position(),
                                        settings->SoundVolume() * soundVolume);
}

void CrashableObjectBase::SwitchLayer() {
    for (const Handle<SceneObject>& object : objectsToSwitchLayer) {
        // The switch runs after a delay, by which time an object may be gone.
        if (object) object->SetLayer(switchToLayer);
    }
}

ENGINE_MEMBERS(CrashableObjectDisappear, CrashableObjectBase) {}

void CrashableObjectDisappear::CrashItself(Vector3 velocity) {
    CrashableObjectBase::CrashItself(velocity);
    GetObject().SetActive(false);
}

ENGINE_MEMBERS(CrashableObjectReplace, CrashableObjectBase) {
    members.Required("crashObject", &CrashableObjectReplace::crashObject);
}

void CrashableObjectReplace::CrashItself(Vector3 velocity) {
    CrashableObjectBase::CrashItself(velocity);
    // The replacement has to leave this object first; as a child it would stay hidden with its
    // parent.
    crashObject->SetParent(GetObject().Parent());
    GetObject().SetActive(false);
    crashObject->SetActive(true);
}

ENGINE_MEMBERS(CrashableObjectTree, CrashableObjectBase) {
    members.Field("stump", &CrashableObjectTree::stump);
    members.Field("objectsToHide", &CrashableObjectTree::objectsToHide);
    members.Field("componentsToActivate", &CrashableObjectTree::componentsToActivate);
    members.Field("bodyMass", &CrashableObjectTree::bodyMass);
}

void CrashableObjectTree::OnStart() {
    auto* const body = GetObject().Get<RigidBody>();
    // If the crash came before the start, this body is the one that CrashItself added, and it must
    // stay.
    if (!body || isCrashing) return;
    LogWarning("Redundant Rigidbody! Deleting it...");
    body->Destroy();
}

void CrashableObjectTree::CrashItself(Vector3 velocity) {
    // A second crash would add another body, so exchange sets the flag and returns its old value
    // in one step.
    if (std::exchange(isCrashing, true)) return;
    // The stump is detached before the tree gets its body, so it does not fall with it.
    ShowStump();
    // Before the push: the colliders that are enabled here give the body its centre of mass.
    for (const Handle<Component>& component : componentsToActivate)
        component->SetEnabled(true);
    RigidBody* const body = &GetObject().Add<RigidBody>();
    body->SetMass(bodyMass);
    // The velocity serves as an impulse, so mass divides it: 10 on a body of 5 kg adds a speed of
    // 2 m/s.
    body->AddForce(velocity, ForceMode::Impulse);
    // Has to precede the base call, which would otherwise gather the bodies below the object
    // itself.
    crashedBodiesHandler = CrashedBodiesHandler::Create({&body, 1});
    body->SetDetection(CollisionDetection::Continuous);  // only now: the handler would warn of every tree
    CrashableObjectBase::CrashItself(velocity);
    MiscTools::SetObjectsActivity(objectsToHide, false);
}

void CrashableObjectTree::ShowStump() {
    if (!stump) return;
    stump->SetParent(GetObject().Parent());
    stump->SetActive(true);
}
