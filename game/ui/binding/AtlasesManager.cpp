/*
 * Sorts scene names into locations and reward kinds into atlases with static functions that read
 * no shared state, beside a component that keeps a single instance of itself across scenes.
 */
#include "game/ui/binding/AtlasesManager.h"

#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"

ENGINE_MEMBERS(AtlasesManager, engine::Component) {}

void AtlasesManager::OnCreate() {
    // A later copy, such as one from a scene loaded again, destroys its own object and leaves
    // Instance untouched.
    if (Instance) return GetObject().Destroy();
    Instance = this;
    GetObject().KeepAcrossScenes();
}

GameLocation AtlasesManager::GetSceneLocation(std::string_view sceneName) {
    // Checked first and anywhere in the name, so "Hangar_LoadingScene" is Loading, not Hangar.
    if (sceneName.find("LoadingScene") != sceneName.npos) return GameLocation::Loading;
    if (sceneName.starts_with("Hangar_") || sceneName.starts_with("scnh_")) return GameLocation::Hangar;
    if (sceneName.starts_with("scnb_") || sceneName.starts_with("Battle_")) return GameLocation::Battle;
    engine::LogError("Unknown structure of scene name {0}", sceneName);
    return GameLocation::Loading;
}

AtlasId AtlasesManager::GetAtlasIdForEntity(Entities::EntityTypes entity) {
    using enum Entities::EntityTypes;
    switch (entity) {
        case money:
            return AtlasId::Bank;
        case consumable:
            return AtlasId::Consumables;
        case cam:
            return AtlasId::PatternIcons;
        case decal:
            return AtlasId::DecalIcons;
        default:
            return AtlasId::HangarGui;
    }
}
