// What the network services have in common.
#pragma once

#include <cmath>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Value.h"
#include "engine/scene/Routine.h"
#include "engine/scene/World.h"
#include "game/model/records/SocialAction.h"

class IProfile;
namespace engine {
struct Image;
}

namespace Networks {

/// The game's name in posts and page titles.
constexpr std::string_view kProductName = "Velloa";
/// The longest that a network may keep the waiting indicator up, which blocks the screen.
constexpr float kMaxBlockingSeconds = 60;

// --- Base URLs: settings without a default and without a final "/"
std::string VkApiUrl();                // "vk_api"
std::string VkWebUrl();                // "vk_web"
std::string FacebookWebUrl();          // "facebook_web"
std::string FacebookGamingGraphUrl();  // "facebook_gaming_graph"
std::string OkWebUrl();                // "ok_web"
std::string MoimirAppsUrl();           // "moimir_apps"

// --- Rewards
/// The game's group from the server's options, for "vk", "ok" or "fb"; empty when there is none.
std::string GameGroupId(std::string_view network);
/// Whether the action was rewarded already.
bool HasDone(IProfile& profile, SocialAction action);

// --- Formats
/// Every item of a list, as text.
std::vector<std::string> Texts(const engine::Value& list);
std::string JoinWithCommas(const std::vector<std::string>& texts);
/// None when the text is not a JSON object.
engine::Value ParseObject(std::string_view json);
std::string JpegAsBase64(const engine::Image& image);

/// Lets a routine wait for a callback. Only the first call counts, and a call after the routine has ended is harmless.
///
///     Reply<bool> granted;
///     client.Authorize(granted.Callback());
///     co_await granted.Arrival();
template <class T>
class Reply {
public:
    auto Callback() const {
        return [value = value](T result) {
            if (!*value) *value = std::move(result);
        };
    }
    /// After a timeout, in real seconds, the result is a default T.
    engine::Until Arrival(float timeout = INFINITY) const {
        return engine::Until([this, deadline = engine::World::Current().RealTime() + timeout] {
            if (!*value && engine::World::Current().RealTime() > deadline) *value = T();
            return value->has_value();
        });
    }
    const T& operator*() const { return **value; }

private:
    std::shared_ptr<std::optional<T>> value = std::make_shared<std::optional<T>>();
};

}  // namespace Networks
