#pragma once

#include <vector>

#include "engine/graphics/Sprite.h"
#include "game/ui/binding/SpriteEntity.h"

struct SceneAtlas {
    ENGINE_RECORD(SceneAtlas)
    AtlasId atlasId = AtlasId::Common;
    std::shared_ptr<engine::SpriteAtlas> spriteAtlas;
};

/// The atlases that a screen knows. As a stored field: [{"atlasId": "Bank", "spriteAtlas": "bank"}, ...]
struct AtlasesContainer {
    /// Null for an empty entity, an atlas that isn't listed and a name that the atlas lacks.
    std::shared_ptr<engine::Sprite> Find(const SpriteEntity& entity) const;

    std::vector<SceneAtlas> sceneAtlases;
};

/// An Error when an atlas id is listed twice.
void ReadField(const engine::Value& stored, AtlasesContainer& field, engine::FieldReader& reader);
engine::Value WriteField(const AtlasesContainer& field);
