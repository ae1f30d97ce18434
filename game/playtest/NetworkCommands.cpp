// Scripted social networks. The player is Ada Lovell on Facebook and Anna K on VK.
#include <cmath>

#include "engine/base/Bytes.h"
#include "engine/base/Json.h"
#include "engine/graphics/Image.h"
#include "engine/services/Container.h"
#include "engine/system/tests/ScopedSetting.h"
#include "game/playtest/Client.h"
#include "game/playtest/Commands.h"
#include "game/playtest/ScriptedNetworks.h"
#include "game/util/EnumExtensions.h"

using namespace engine;

namespace playtest {
namespace {

/// A light disc on blue.
std::string AvatarPng() {
    constexpr int kSide = 50, kRadius = 15;
    Image image(kSide, kSide, {60, 130, 200, 255});
    for (int y = 0; y < kSide; ++y) {
        for (int x = 0; x < kSide; ++x) {
            // The centre is at 25, 25, and pixels nearer to it than 15 belong to the disc.
            if (std::hypot(x - kSide / 2, y - kSide / 2) < kRadius) image.At(x, y) = {250, 220, 180, 255};
        }
    }
    const std::vector<std::byte> png = EncodePng(image);
    return std::string(engine::AsText(png));
}

// The order of the members matters: the settings at the end are built from vkApi.Url(), so vkApi
// has to be constructed before them, and it is destroyed after them.
struct DeviceNetworks {
    DeviceNetworks() {
        // Answers the address that `avatarUrl` names, which ends in the same "avatar".
        vkApi.Respond("avatar", AvatarPng());
        facebook.graphResponses =
            ParseJson(R"({"/me?fields=first_name,last_name": {"first_name": "Ada", "last_name": "Lovell"}})");
    }

    ScriptedFacebookClient facebook;
    ScriptedVkSdk vk;
    ScriptedVkApi vkApi;
    ScopedSetting vkApiUrl{"VELLOA_VK_API", vkApi.Url()}, vkWebUrl{"VELLOA_VK_WEB", "https://vk.example"},
        facebookWebUrl{"VELLOA_FACEBOOK_WEB", "https://facebook.example"},
        avatarUrl{"VELLOA_AVATAR_URL", vkApi.Url() + "/method/avatar"};
};

/// The first call adds them to the client's device, which owns them. A process has one client.
DeviceNetworks& NetworksOf(Client& client) {
    // A weak pointer, so that this static does not keep the networks alive once the client has
    // dropped its bindings.
    static std::weak_ptr<DeviceNetworks> installed;
    if (installed.expired()) {
        // Applies to the first use only. Any command or probe here can be that first use; once the
        // networks are installed, all of them work while the game runs.
        if (client.IsRunning()) throw Error("social networks must be added before the start");
        const auto networks = std::make_shared<DeviceNetworks>();
        // The copy captured here is the owner. Without it the networks would be gone when this
        // block ends, and the lock below would give null.
        client.extraBindings.push_back([networks](Container& container) {
            container.Bind<IFacebookClient>().Instance(networks->facebook);
            container.Bind<IVkAndroidSdk>().Instance(networks->vk);
        });
        installed = networks;
    }
    return *installed.lock();
}

const Command socialNetwork("social-network", 1, [](Client& client, const Words& words) {
    DeviceNetworks& networks = NetworksOf(client);
    // Both networks get the same ending, whichever one the player then logs in with.
    networks.facebook.ending = networks.vk.ending = EnumExtensions::ToEnum<LoginEnding>(words[0]);
});

const Command vkSession("vk-session", 0,
                        [](Client& client, const Words&) { NetworksOf(client).vk.hasSession = true; });

const Command vkApi("vk-api", 2, [](Client& client, const Words& words) {
    NetworksOf(client).vkApi.Respond(words[0], words[1]);
});

// Counts the shares that the scripted SDK has recorded so far.
const Probe vkPosts("vk-posts", [](Client& client, std::string_view) {
    return std::to_string(NetworksOf(client).vk.shares.size());
});

}  // namespace
}  // namespace playtest
