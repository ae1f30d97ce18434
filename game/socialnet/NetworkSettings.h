// The game's ids on the networks: data assets in the built-in resources. A missing asset leaves the defaults.
#pragma once

#include <memory>
#include <string>

#include "engine/base/Members.h"
#include "engine/content/Asset.h"

class VkSettings : public engine::Asset {
    ENGINE_CLASS(VkSettings)
public:
    /// The resource "VkSettings".
    static std::shared_ptr<VkSettings> Load();

    std::string mobileAppId = "0";
    std::string gameGroupId = "0";
    std::string vkGamingGroupId = "1";  // a general gaming group, shown beside the game's
    std::string winPhoneProductId;      // not read on this platform
};

namespace SocialNetworks {

class OdnoklassnikiSettings : public engine::Asset {
    ENGINE_CLASS(OdnoklassnikiSettings)
public:
    /// The resource "OkSettings".
    static std::shared_ptr<OdnoklassnikiSettings> Load();

    std::string gameGroupId = "0";
    std::string baseUrlForPostImages = "0";  // a picture's URL is this, its id and ".png"
};

}  // namespace SocialNetworks
