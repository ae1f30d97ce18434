// Components that a developer puts on an object to see what happens to it.
#pragma once

#include <functional>
#include <vector>

#include "engine/scene/Component.h"

/// Logs an error each time its object is activated or deactivated.
class LogSceneObjectStateChange : public engine::Component {
    ENGINE_CLASS(LogSceneObjectStateChange)
protected:
    void OnEnable() override;
    void OnDisable() override;
};

/// Colours its object red while any collider touches it, and grey otherwise.
class CollisionSignalizer : public engine::Component {
    ENGINE_CLASS(CollisionSignalizer)
public:
    void OnCollisionEnter(const engine::Collision& collision) override;
    void OnCollisionLeave(const engine::Collision& collision) override;

private:
    void ShowContacts();

    std::vector<engine::Handle<engine::Collider>> colliders;
};

namespace Vequor {

/// Runs debug drawing code once, late in the frame in which it was handed in.
class VTest : public engine::Component {
    ENGINE_CLASS(VTest)
public:
    static void DrawGizmos(std::function<void()> action);

protected:
    void OnLateFrame() override;

private:
    inline static std::vector<std::function<void()>> GizmosDrawer;
};

}  // namespace Vequor

/// The link to a desktop store's client, which this build doesn't have.
class VequorSteamManager : public engine::Component {
    ENGINE_CLASS(VequorSteamManager)
public:
    static constexpr bool Initialized = false;

private:
    int steamAppId = 0;
};
