/*
 * Loads the game's ids for two networks from named resources. The member tables connect the field
 * names in the asset data to the class members, and both Load methods share one fallback, so their
 * callers get an object even when the asset is missing.
 */
#include "game/socialnet/NetworkSettings.h"

#include "engine/content/Content.h"

using SocialNetworks::OdnoklassnikiSettings;

namespace {

template <class Settings>
std::shared_ptr<Settings> LoadOrDefaults(std::string_view resource) {
    const auto loaded = engine::Content::Current().Resource<Settings>(resource);
    // A fresh object carries the defaults from the class, so callers need no null check.
    return loaded ? loaded : std::make_shared<Settings>();
}

}  // namespace

ENGINE_MEMBERS(VkSettings, engine::Asset) {
    members.Field("mobileAppId", &VkSettings::mobileAppId);
    members.Field("gameGroupId", &VkSettings::gameGroupId);
    members.Field("vkGamingGroupId", &VkSettings::vkGamingGroupId);
    members.Field("winPhoneProductId", &VkSettings::winPhoneProductId);
}

ENGINE_MEMBERS(SocialNetworks::OdnoklassnikiSettings, engine::Asset) {
    members.Field("gameGroupId", &OdnoklassnikiSettings::gameGroupId);
    members.Field("baseUrlForPostImages", &OdnoklassnikiSettings::baseUrlForPostImages);
}

std::shared_ptr<VkSettings> VkSettings::Load() {
    return LoadOrDefaults<VkSettings>("VkSettings");
}

std::shared_ptr<OdnoklassnikiSettings> OdnoklassnikiSettings::Load() {
    return LoadOrDefaults<OdnoklassnikiSettings>("OkSettings");
}
