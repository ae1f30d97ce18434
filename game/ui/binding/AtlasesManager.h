#pragma once

#include "engine/scene/Component.h"
#include "game/ports/IEntity.h"
#include "game/ui/binding/SpriteEntity.h"

ENGINE_ENUM(GameLocation, Hangar = 0, Battle = 1, Loading = 2, Common = 3)

/// Knows which atlases belong to which scenes and rewards. There is one, and it survives scene changes.
class AtlasesManager : public engine::Component {
    ENGINE_CLASS(AtlasesManager)
public:
    inline static engine::Handle<AtlasesManager> Instance;

    /// By the scene's name; Loading, with a logged error, for a name that follows no rule.
    static GameLocation GetSceneLocation(std::string_view sceneName);
    /// The atlas with the icons of that kind of reward.
    static AtlasId GetAtlasIdForEntity(Entities::EntityTypes entity);

protected:
    void OnCreate() override;
};
