/*
 * Picks the game server for the current title and sends requests to it. ServersOf builds the
 * servers from the settings, and SetRegion stores the chosen one, which has to happen before
 * CreateRequest can form a usable address. The named calls such as Login hand their fields to
 * Post, which creates the request, fills its form and starts it; the outcome comes back through
 * callbacks. ReportStats fills its own form in order to mask values, and OpenURL asks for a token
 * before it opens the browser.
 */
#include "game/server/Manager.h"

#include <limits>

#include "engine/base/Log.h"
#include "engine/scene/World.h"
#include "engine/services/Container.h"
#include "engine/system/Hash.h"
#include "engine/system/Secrets.h"
#include "engine/system/Settings.h"
#include "game/app/HelpTools.h"
#include "game/app/ILogger.h"
#include "game/model/GameData.h"
#include "game/server/Request.h"
#include "game/server/ShowError.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/MessageBox.h"

using namespace engine;

ENGINE_MEMBERS(Http::Manager, engine::Component) {
    members.Service(&Http::Manager::container);
    members.Construct(&Http::Manager::Construct);
}

namespace Http {
namespace {

constexpr std::string_view kThisMachine = "http://127.0.0.1:5080";

// The protocol here applies when the setting names none; a scheme in the setting wins.
struct RegionFacts {
    WorldRegion region;
    std::string_view protocol, realtimePostfix, setting;
};
constexpr RegionFacts kRegions[] = {{WorldRegion::Debug, "http", "d", "game_server_debug"},
                                    {WorldRegion::Europe, "https", "e", "game_server"},
                                    {WorldRegion::Asia, "https", "a", "game_server_asia"}};

// For the other titles ServersOf leaves Asia out, so GetServer returns nullopt for that region.
bool HasAsia(Interface title) {
    switch (title) {
        case Interface::Pelmora:
        case Interface::Skellan:
        case Interface::Velloa:
        case Interface::Durnik:
        case Interface::Fenlow:
        case Interface::Merrowin:
            return true;
        default:
            return false;
    }
}

std::vector<Server> ServersOf(Interface title) {
    std::vector<Server> servers;
    for (const RegionFacts& facts : kRegions) {
        if (facts.region == WorldRegion::Asia && !HasAsia(title)) continue;
        std::string address = Setting(facts.setting, kThisMachine);
        // Paths begin with "/", so a slash left at the end would be doubled in the request's
        // address.
        while (address.ends_with('/'))
            address.pop_back();
        // Splits at "://", whose three characters belong to neither part. A bare host name becomes
        // the domain as it stands. The fallback address has its own "http", which therefore also
        // replaces the "https" of Europe and Asia.
        const std::size_t mark = address.find("://");
        const bool hasScheme = mark != address.npos;
        servers.push_back({facts.region, hasScheme ? address.substr(0, mark) : std::string(facts.protocol),
                           hasScheme ? address.substr(mark + 3) : address,
                           std::string(facts.realtimePostfix)});
    }
    return servers;
}

}  // namespace

void Manager::Construct(Named<"http", VQ::ILogger> channel) {
    log = &channel.service;
}

std::vector<Server> Manager::GetAvailableServers() {
    auto servers = ServersOf(GameData::CurInterface());
    // Debug is hidden from the player's choice here, but GetServer and SetRegion still accept it.
    std::erase_if(servers, [](const Server& server) { return server.region == WorldRegion::Debug; });
    return servers;
}
std::optional<Server> Manager::GetServer(Interface title, WorldRegion region) {
    for (Server& server : ServersOf(title)) {
        // The list is a temporary made for this loop, so its element can be moved out instead of
        // copied.
        if (server.region == region) return std::move(server);
    }
    return std::nullopt;
}
void Manager::SetRegion(WorldRegion chosen) {
    region = chosen;
    const auto known = GetServer(GameData::CurInterface(), region);
    if (!known) {
        LogError("GetServer(). Cant get server with region {0}", region);
        LogError("GetRealtimePostfix(). Cant get server with region {0}", region);
    }
    // For an unknown region the domain is empty, while Region() still returns the chosen value.
    server = known.value_or(Server{});
}

std::string Manager::computeHash(std::string_view data) {
    return Sha512(data);
}
std::string Manager::AuthenticationKey() {
    return Setting("authentication_key");
}

std::shared_ptr<IRequest> Manager::CreateRequest(std::string_view path) {
    // The full address is fixed here, so a later SetRegion affects new requests and not this one.
    return container->Make<Request>(CurrentServer() + std::string(path));
}
void Manager::StartAsyncRequest(std::shared_ptr<IRequest> request, Callback success, Callback fail) {
    // The cast is unchecked: the request has to come from CreateRequest, which makes a Request.
    StartRoutine(Request::Call(std::static_pointer_cast<Request>(std::move(request)), std::move(success),
                               std::move(fail)));
}

// The field list and the texts it views belong to the caller, so they must not be kept beyond this
// call.
void Manager::Post(std::string_view path, Fields fields, Callback success, Callback fail) {
    const auto request = CreateRequest(path);
    for (const auto& [name, value] : fields)
        request->Form().Add(name, value);
    StartAsyncRequest(request, std::move(success), std::move(fail));
}
void Manager::Post(std::string_view path, Fields fields, const Result& result) {
    // Calling an empty std::function throws, so an empty result must not be wrapped in the lambdas
    // below.
    if (!result) return Post(path, fields, Callback(), Callback());
    // Each lambda holds its own copy of result, because the response may arrive after this call
    // has returned. Exactly one of them runs.
    Post(
        path, fields, [result](IResponse& response) { result(true, response); },
        [result](IResponse& response) { result(false, response); });
}

void Manager::Register(std::string_view email, Result result) {
    Post("/player/registration/register", {{"email", email}}, result);
}
void Manager::Login(std::string_view email, std::string_view password, Result result) {
    Post("/player/login", {{"email", email}, {"password", password}}, result);
}
void Manager::Logout(Result result) {
    Post("/player/logout", {}, result);
}
void Manager::RateThisGame(Callback success, Callback fail) {
    Post("/player/rateGame", {}, std::move(success), std::move(fail));
}
void Manager::RateThisGameCancel(Callback success, Callback fail) {
    Post("/player/rateGameCancel", {}, std::move(success), std::move(fail));
}
void Manager::ChangeNickName(std::string_view newNickName, Callback success, Callback fail) {
    Post("/player/changeNickName", {{"nick", newNickName}}, std::move(success), std::move(fail));
}
void Manager::RejectNickName(Result result) {
    Post("/player/rejectNickName", {}, result);
}
void Manager::FuelForInvite(Result result) {
    Post("/shop/fuelForInvite", {}, result);
}

void Manager::ReportStats(std::string_view location, std::string_view action,
                          const OrderedMap<std::string, std::string>& query) {
    const auto request = CreateRequest("/player/log");
    WebForm& form = request->Form();
    form.Add("location", location);
    form.Add("action", action);
    form.Add("timestamp", std::to_string(Value(GameData::CurrentTimeStamp()).ToLong()));
    // Masking covers the query values; location, action and the field names go out as given, so
    // keep tokens out of those.
    for (const auto& [name, value] : query)
        form.Add(name, MaskSecrets(value));
    StartAsyncRequest(request);
}
void Manager::ReportException(std::string_view action, const std::exception& failure) {
    // The message passes through the masking of ReportStats. Because std::exception is
    // polymorphic, typeid gives the thrown object's real type, in the compiler's own spelling.
    ReportStats("Exception", action, {{"Message", failure.what()}, {"Source", typeid(failure).name()}});
}

std::string Manager::LocalizeServerErrCode(Error code) const {
    const std::string number = std::to_string(static_cast<int>(code));
    // Falls back in steps. Code 3000 gives "Error 3000" before any texts are loaded, then the text
    // "serverErrCode_3000" if there is one, and otherwise the general "ApplicationError" text with
    // the number.
    if (!Localizer::HasTexts()) return "Error " + number;
    const std::string key = "serverErrCode_" + number;
    return Localizer::HasText(key) ? Localizer::GetText(key) : Localizer::GetText("ApplicationError", number);
}

/// Others on this machine can see the browser's arguments, so the address has a token that works only once.
void Manager::OpenURL(std::string_view path) {
    constexpr double kDoubleClickSeconds = 1;
    if (World::Current().RealTime() < nextPageTime) return;
    // Blocks further presses while the token is on its way, however long that takes. Both outcomes
    // below must set a finite time again, or no page could be opened any more.
    nextPageTime = std::numeric_limits<double>::infinity();
    const Handle<Manager> self = this;
    // The page's address is taken now, so it stays with the server that was asked for the token
    // even if the region changes meanwhile.
    Post("/player/pageToken", {},
         [self, page = CurrentServer() + std::string(path)](bool isSuccess, IResponse& response) {
             if (!self) return;
             if (!isSuccess) {
                 // After a failure the player may try again at once.
                 self->nextPageTime = 0;
                 if (MessageBox::Instance) ShowError(response, *self, *MessageBox::Instance);
                 return;
             }
             // The pause counts from the response: if it arrives at 10.4, presses before 11.4 are
             // ignored.
             self->nextPageTime = World::Current().RealTime() + kDoubleClickSeconds;
             // Encoding keeps characters such as "&" in the token from breaking the query. The
             // path must not have a query of its own, since "?" is added here.
             const std::string url = page + "?token=" + UrlEncode(response.Data()["token"].ToText());
             self->log->Log("Opening URL: " + MaskSecrets(url));
             HelpTools::OpenURL(url);
         });
}

}  // namespace Http
