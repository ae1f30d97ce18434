/*
 * Registers both override flags by name as members of the settings asset.
 */
#include "game/app/EditorOverridenSettings.h"

ENGINE_MEMBERS(EditorOverridenSettings, engine::Asset) {
    members.Field("overridePlatform", &EditorOverridenSettings::overridePlatform);
    members.Field("isMobilePlatform", &EditorOverridenSettings::isMobilePlatform);
}
