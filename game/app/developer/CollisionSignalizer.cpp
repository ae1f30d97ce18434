/*
 * Keeps a list of touching colliders and recolours the object after each change to it. With two
 * colliders in contact, the first to leave keeps the object red and the second turns it grey.
 */
#include "game/app/developer/CollisionSignalizer.h"

#include "engine/graphics/Renderer.h"
#include "engine/physics/Collider.h"
#include "game/util/scene/GraphicsExtensions.h"

using namespace engine;
ENGINE_MEMBERS(CollisionSignalizer, engine::Component) {}

void CollisionSignalizer::OnCollisionEnter(const Collision& collision) {
    colliders.emplace_back(&collision.other);
    ShowContacts();
}

void CollisionSignalizer::OnCollisionLeave(const Collision& collision) {
    // Also drops handles that have become empty, which would otherwise keep the object red.
    std::erase_if(colliders, [&](const auto& collider) { return !collider || collider == &collision.other; });
    ShowContacts();
}

void CollisionSignalizer::ShowContacts() {
    auto* renderer = GetObject().Get<Renderer>();
    if (renderer && renderer->SharedMaterial())
        renderer->OwnMaterial()->SetColor(ShaderParam::BaseColor,
                                          colliders.empty() ? Color{0.5f, 0.5f, 0.5f, 1} : Color{1, 0, 0, 1});
}
