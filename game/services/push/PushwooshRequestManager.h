#pragma once

#include <string>

#include "engine/base/Value.h"
#include "engine/scene/Component.h"

class IProfile;
namespace Http {
class IManager;
}

/// The push service's remote JSON API. Without a host it sends nothing; failures are only logged.
class PushwooshRequestManager : public engine::Component {
    ENGINE_CLASS(PushwooshRequestManager)
public:
    /// Tags the device with the player's id, level and region.
    void SetTagsAsync(std::string_view hwid);
    // These two need the API token of the server's options, and do nothing without it.
    engine::Routine CreateMessage(engine::Value notifications);
    engine::Routine DeleteMessageApiRequest(std::string message);

    std::string host;  // "https://example.com"; the setting "push_host" takes precedence

protected:
    void OnCreate() override;

private:
    /// `action` names it in the log; the response is stored under `preferenceKey`, if there is one.
    engine::Routine Post(std::string method, engine::Value request, std::string action,
                         std::string preferenceKey = {}) const;

    IProfile* profile = nullptr;
    Http::IManager* http = nullptr;
};
