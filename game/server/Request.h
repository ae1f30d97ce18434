#pragma once

#include <memory>
#include <string>

#include "engine/base/Services.h"
#include "engine/scene/Routine.h"
#include "game/server/IManager.h"
#include "game/server/Response.h"

class GameData;
class IGPGSWrapper;
class IProfile;
class ISocialSettings;
namespace engine {
class Container;
}
namespace VQ {
class ILogger;
}

namespace Http {

class Manager;

/// One request to the game server: signed when it is sent, and used once.
class Request : public IRequest {
public:
    Request(std::string url, Manager& manager, IProfile& profile, GameData* gameData,
            IGPGSWrapper* platformGames, ISocialSettings* socialSettings,
            engine::Named<"http", VQ::ILogger> log, engine::Container& container);

    const std::string& Url() const override { return url; }
    engine::WebForm& Form() override { return form; }

    /// Adds the identity fields, numbers and signs the request, and sends it.
    void Send();
    bool IsDone() const { return web.IsDone(); }
    const engine::WebRequest& Result() const { return web; }
    const std::string& Signature() const { return signature; }
    /// Seconds since it was sent.
    double Age() const;
    /// Valid once the request is done. The first call verifies and applies the response.
    Response& GetResponse();

    /// Sends the request, waits, and calls the matching callback; either may be empty.
    static engine::Routine Call(std::shared_ptr<Request> request, IManager::Callback success,
                                IManager::Callback fail);

private:
    void AddCommonFields();

    const std::string url;
    engine::WebForm form;
    std::string signature;
    double sentAt = 0;  // real time
    engine::WebRequest web;
    std::unique_ptr<Response> response;

    Manager& manager;
    IProfile& profile;
    GameData* const gameData;
    IGPGSWrapper* const platformGames;
    ISocialSettings* const socialSettings;
    VQ::ILogger& log;
    engine::Container& container;
};

}  // namespace Http
