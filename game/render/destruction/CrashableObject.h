// Scenery that breaks when its CrashTriggerBase fires.
#pragma once

#include <memory>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "game/audio/RandomItemsGetterLimiterAudioClips.h"

class AudioDispatcher;
namespace engine {
class Template;
}
namespace VQ {
class Settings;
}
namespace VQ::Physics {
class CrashedBodiesHandler;
}

/// What every kind does: plays a sound and effects, and lets the rigid bodies below its object sink away.
class CrashableObjectBase : public engine::Component {
    ENGINE_CLASS(CrashableObjectBase)
public:
    /// `velocity` is that of what hit it, in m/s.
    void Crash(engine::Vector3 velocity = {}) { CrashItself(velocity); }

protected:
    virtual void CrashItself(engine::Vector3 velocity);

    std::shared_ptr<VQ::Physics::CrashedBodiesHandler> crashedBodiesHandler;  // made on the first crash

private:
    void PlaySound() const;
    void SwitchLayer();

    std::vector<std::shared_ptr<engine::SoundClip>> sounds;
    int repeatLimit = 1;  // how many later crashes avoid a sound that was played
    float soundVolume = 1;
    engine::Handle<engine::SceneObject> effectPoint;  // without it, effects play at the object
    std::vector<std::shared_ptr<engine::Template>> particleTemplates;
    std::vector<engine::Handle<engine::SceneObject>> objectsToSwitchLayer;
    int switchToLayer = 1;
    float switchLayerAfter = 1;  // seconds

    engine::Handle<AudioDispatcher> audioDispatcher;
    engine::Handle<VQ::Settings> settings;
    RandomItemsGetterLimiterAudioClips* audioClipsLimiter = nullptr;
};

/// Vanishes behind its effects.
class CrashableObjectDisappear : public CrashableObjectBase {
    ENGINE_CLASS(CrashableObjectDisappear)
protected:
    void CrashItself(engine::Vector3 velocity) override;
};

/// Gives way to its broken version.
class CrashableObjectReplace : public CrashableObjectBase {
    ENGINE_CLASS(CrashableObjectReplace)
protected:
    void CrashItself(engine::Vector3 velocity) override;

private:
    engine::Handle<engine::SceneObject> crashObject;  // an inactive child
};

/// Becomes a rigid body and falls, once.
class CrashableObjectTree : public CrashableObjectBase {
    ENGINE_CLASS(CrashableObjectTree)
protected:
    void OnStart() override;
    void CrashItself(engine::Vector3 velocity) override;

private:
    void ShowStump();

    engine::Handle<engine::SceneObject> stump;  // an inactive child; optional
    std::vector<engine::Handle<engine::SceneObject>> objectsToHide;
    std::vector<engine::Handle<engine::Component>> componentsToActivate;
    float bodyMass = 1;  // kg
    bool isCrashing = false;
};
