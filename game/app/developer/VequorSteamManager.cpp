/*
 * Registers the component, with steamAppId as its one named field.
 */
#include "game/app/developer/VequorSteamManager.h"

ENGINE_MEMBERS(VequorSteamManager, engine::Component) {
    members.Field("steamAppId", &VequorSteamManager::steamAppId);
}
