/*
 * Sends one signed form to the game server and passes its response to a callback. Call drives the
 * steps: Send completes the form, encodes it once, hashes that text and posts it; once the web
 * request is done, GetResponse makes the response and has it read. The response hashes the stored
 * signature again and asks for the request's age, so the request must outlive it.
 */
#include "game/server/Request.h"

#include "engine/base/Log.h"
#include "engine/scene/World.h"
#include "engine/services/Container.h"
#include "engine/system/Secrets.h"
#include "game/app/ILogger.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/IGPGSWrapper.h"
#include "game/ports/ISocialSettings.h"
#include "game/server/Manager.h"

using namespace engine;

namespace Http {
namespace {

// An unresponsive server must not block the player for long.
constexpr double kConnectSeconds = 10, kSilenceSeconds = 20;

const char* Market() {
    if (GameData::IsGame(Game::AmazonBuild)) return "amazon";
    return GameData::IsGame(Game::XiaomiBuild) ? "xiaomi" : "google";
}

std::string Lines(const WebForm& form) {
    std::string lines;
    for (const auto& [name, value] : form.Fields())
        lines += "\n" + name + "=" + value;
    return lines;
}

}  // namespace

Request::Request(std::string url, Manager& manager, IProfile& profile, GameData* gameData,
                 IGPGSWrapper* platformGames, ISocialSettings* socialSettings, Named<"http", VQ::ILogger> log,
                 Container& container)
    : url(std::move(url)),
      manager(manager),
      profile(profile),
      gameData(gameData),
      platformGames(platformGames),
      socialSettings(socialSettings),
      log(log.service),
      container(container) {}

void Request::AddCommonFields() {
    OrderedMap<std::string, std::string> common;
    common.Set("application", GameData::GetBundleId());
    common.Set("version", gameData ? gameData->GetBundleVersion() : "");
    const std::string forced = GameData::GetForcedGUID();
    common.Set("device", forced.empty() ? profile.AppGuid() : forced);
    if (!GameData::IsGame(Game::AmazonBuild) && platformGames && platformGames->IsSignedIn())
        common.Set("googlePlus", platformGames->PlayerId());
    if (socialSettings) {
        for (const auto& [name, value] : socialSettings->GetSocialService().GetAuthParams())
            common.Set(name, value);
    }
    common.Set("platform", "android");
    common.Set("market", Market());
    if (!manager.SessionToken().empty()) common.Set("token", manager.SessionToken());
    // Each sending takes a new number and adds these fields to the form again, which is why a
    // request is sent once.
    common.Set("requestNum", std::to_string(manager.NextRequestNum()));
    common.Set("revision", std::to_string(profile.Revision()));
    for (const auto& [name, value] : common)
        form.Add(name, value);
}

void Request::Send() {
    AddCommonFields();
    if (Manager::AuthenticationKey().empty()) log.Warning("GameData.instance.AuthenticationKey == null");
    // Encoded once: the hash has to cover exactly the text that is posted, so a field added to the
    // form from here on would be missing from both.
    const std::string body = form.Encoded();
    signature = Manager::computeHash(Manager::AuthenticationKey() + body);
    if (log.IsLogEnabled()) log.Log("Request " + url + ":" + Lines(MaskSecrets(form)));
    if (log.IsVerboseEnabled()) log.Verbose(url + "\n" + MaskSecrets(form).Encoded());

    web = WebRequest::Post(url, body, "application/x-www-form-urlencoded");
    web.SetHeader(Manager::signatureHeader, signature);
    web.SetTimeouts(kConnectSeconds, kSilenceSeconds);
    sentAt = World::Current().RealTime();
    web.Send();
}
// Counts up to now rather than to the arrival of the answer, so it grows the later the response is
// read.
double Request::Age() const {
    return World::Current().RealTime() - sentAt;
}

Response& Request::GetResponse() {
    if (!response) {
        response = container.Make<Response>(*this);
        // Read runs after the pointer is set, so a listener that asks for the response meanwhile
        // gets this one and not a second.
        response->Read();
    }
    return *response;
}

// The request is taken by value: the coroutine's own copy of the pointer keeps it, and the
// response in it, alive through the wait and the callback.
Routine Request::Call(std::shared_ptr<Request> request, IManager::Callback success, IManager::Callback fail) {
    request->Send();
    co_await Until([request] { return request->IsDone(); });
    request->log.Log("{0}: {1:0.00} s", request->url, request->Age());

    Response& response = request->GetResponse();
    const IManager::Callback& callback = response.HaveErrors() ? fail : success;
    if (callback) {
        callback(response);
        co_return;
    }
    // Without a matching callback a failure is logged as an error; the warning follows in both
    // cases.
    if (response.HaveErrors())
        request->log.Error("Request for {0} failed! Error: {1}", request->url, response.ErrorText());
    request->log.Warning("No callback called for {0}", request->url);
}

}  // namespace Http
