/*
 * Looks up sprites first by atlas id and then by name, and checks the list of atlases when it is
 * read from stored content.
 */
#include "game/ui/binding/adapters/AtlasesContainer.h"

#include <algorithm>

#include "engine/base/Format.h"

ENGINE_MEMBERS(SceneAtlas) {
    members.Field("atlasId", &SceneAtlas::atlasId);
    members.Field("spriteAtlas", &SceneAtlas::spriteAtlas);
}

std::shared_ptr<engine::Sprite> AtlasesContainer::Find(const SpriteEntity& entity) const {
    const auto found = std::ranges::find(sceneAtlases, entity.AtlasId, &SceneAtlas::atlasId);
    // The end check must come before the dereference; a listed atlas without an asset also gives
    // null.
    if (!entity || found == sceneAtlases.end() || !found->spriteAtlas) return nullptr;
    return found->spriteAtlas->Find(entity.SpriteName);
}

void ReadField(const engine::Value& stored, AtlasesContainer& field, engine::FieldReader& reader) {
    engine::ReadField(stored, field.sceneAtlases, reader);
    for (const SceneAtlas& atlas : field.sceneAtlases) {
        // Each id counts itself once, so 2 means a repeat, whose later entry Find could never
        // reach.
        if (std::ranges::count(field.sceneAtlases, atlas.atlasId, &SceneAtlas::atlasId) > 1)
            throw engine::Error(engine::Format("the atlas {0} is listed twice", atlas.atlasId));
    }
}

engine::Value WriteField(const AtlasesContainer& field) {
    return engine::WriteField(field.sceneAtlases);
}
