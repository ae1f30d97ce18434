#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Services.h"
#include "engine/scene/Component.h"
#include "game/model/Game.h"
#include "game/server/IManager.h"

namespace engine {
class Container;
}
namespace VQ {
class ILogger;
}

namespace Http {

/// A game server of one title and region.
struct Server {
    WorldRegion region;
    std::string protocol, domain;
    std::string realtimePostfix;  // keeps the regions' players apart in the room service
    std::string Url() const { return protocol + "://" + domain; }
};

/// The client of the game server. Its addresses are settings: "game_server" for Europe, "game_server_asia"
/// and "game_server_debug", each a URL such as "https://play.example.org". Without one it is this machine.
class Manager : public engine::Component, public IManager {
    ENGINE_CLASS(Manager)
public:
    /// Receives the success flag and the response.
    using Result = std::function<void(bool isSuccess, IResponse&)>;

    static constexpr std::string_view ROUTE_PROFILE = "/public/profile/",
                                      ROUTE_RESETPASSWORD = "/public/resetPassword/",
                                      ROUTE_SUPPORT = "/public/profile/feedback";
    static constexpr std::string_view signatureHeader = "X-SIGNATURE";

    inline static engine::Handle<Manager> Instance;

    // --- Servers
    /// The servers that the player may choose from.
    static std::vector<Server> GetAvailableServers();
    static std::optional<Server> GetServer(Interface title, WorldRegion region);
    WorldRegion Region() const override { return region; }
    /// Selects this title's server in that region; an unknown region logs an error and selects none.
    void SetRegion(WorldRegion chosen);
    std::string CurrentServer() const { return server.Url(); }
    const std::string& RealtimePostfix() const { return server.realtimePostfix; }

    // --- Requests
    std::shared_ptr<IRequest> CreateRequest(std::string_view path) override;
    void StartAsyncRequest(std::shared_ptr<IRequest> request, Callback success = {},
                           Callback fail = {}) override;
    /// Authenticates the player; empty until the startup response arrives.
    const std::string& SessionToken() const { return sessionToken; }
    void SetSessionToken(std::string_view token) { sessionToken = token; }
    /// The sequence number of the next request in this run, from 1.
    int NextRequestNum() { return ++requestNum; }
    /// SHA-512, as lower-case hexadecimal digits.
    static std::string computeHash(std::string_view data);
    /// The setting "authentication_key", shared with the servers, which signs requests and responses. Never log it.
    static std::string AuthenticationKey();

    void Register(std::string_view email, Result result);
    void Login(std::string_view email, std::string_view password, Result result);
    /// Back to the player who was here before the log-in (IProfile::CanLogOut).
    void Logout(Result result);
    void RateThisGame(Callback success, Callback fail);
    void RateThisGameCancel(Callback success, Callback fail);
    void ChangeNickName(std::string_view newNickName, Callback success, Callback fail);
    void RejectNickName(Result result);
    void FuelForInvite(Result result);
    void ReportStats(std::string_view location, std::string_view action,
                     const engine::OrderedMap<std::string, std::string>& query = {}) override;
    void ReportException(std::string_view action, const std::exception& failure);

    // --- For the player
    std::string LocalizeServerErrCode(Error code) const override;
    void OpenURL(std::string_view path) override;

protected:
    void OnCreate() override { Instance = this; }

private:
    void Construct(engine::Named<"http", VQ::ILogger> channel);

    using Fields = std::initializer_list<std::pair<std::string_view, std::string_view>>;
    void Post(std::string_view path, Fields fields, Callback success, Callback fail);
    void Post(std::string_view path, Fields fields, const Result& result);

    WorldRegion region = WorldRegion::Europe;
    Server server{};
    std::string sessionToken;
    int requestNum = 0;
    double nextPageTime = 0;  // real time; until then the player has pressed the button twice

    engine::Container* container = nullptr;
    VQ::ILogger* log = nullptr;
};

}  // namespace Http
