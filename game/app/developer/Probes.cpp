/*
 * Implements several independent probes: two report through the error log or the object's colour,
 * one runs queued drawing code, and one only registers a field. The collision probe recolours
 * after each change to its contact list, while the drawing probe shares one static queue among its
 * instances.
 */
#include "game/app/developer/Probes.h"

#include "engine/graphics/Renderer.h"
#include "engine/physics/Collider.h"
#include "game/util/MiscTools.h"
#include "game/util/scene/GraphicsExtensions.h"

using namespace engine;

ENGINE_MEMBERS(LogSceneObjectStateChange, engine::Component) {}
ENGINE_MEMBERS(CollisionSignalizer, engine::Component) {}
ENGINE_MEMBERS(Vequor::VTest, engine::Component) {}
ENGINE_MEMBERS(VequorSteamManager, engine::Component) {
    members.Field("steamAppId", &VequorSteamManager::steamAppId);
}

void LogSceneObjectStateChange::OnEnable() {
    LogError("{0} enabled", MiscTools::GetFullTransformName(&GetObject()));
}

void LogSceneObjectStateChange::OnDisable() {
    LogError("{0} disabled", MiscTools::GetFullTransformName(&GetObject()));
}

void CollisionSignalizer::OnCollisionEnter(const Collision& collision) {
    colliders.emplace_back(&collision.other);
    ShowContacts();
}

void CollisionSignalizer::OnCollisionLeave(const Collision& collision) {
    // Removes every entry for the collider that left, and with them any handle that has become
    // empty, so neither can hold the colour at red.
    std::erase_if(colliders, [&](const auto& collider) { return !collider || collider == &collision.other; });
    ShowContacts();
}

void CollisionSignalizer::ShowContacts() {
    auto* renderer = GetObject().Get<Renderer>();
    if (renderer && renderer->SharedMaterial())
        renderer->OwnMaterial()->SetColor(ShaderParam::BaseColor,
                                          colliders.empty() ? Color{0.5f, 0.5f, 0.5f, 1} : Color{1, 0, 0, 1});
}

void Vequor::VTest::DrawGizmos(std::function<void()> action) {
    GizmosDrawer.push_back(std::move(action));
}

void Vequor::VTest::OnLateFrame() {
    // The queue is emptied before the first action runs, so an action may call DrawGizmos itself:
    // its addition waits for the next OnLateFrame and doesn't disturb this loop.
    for (const auto& action : std::exchange(GizmosDrawer, {}))
        action();
}
