/*
 * Takes the game from the choice of a server to loaded server data. The event starts Run, which
 * waits for the texts and the profile, asks for the options until the server answers or the player
 * gives up, sorts out failures and copies the answer into GameData, the profile and the session.
 * It sends the request itself instead of using Request::Call, because it needs its own time limit
 * and a question to the player between attempts. The flag in GameData that says the data has
 * arrived stops a second load.
 */
#include "game/server/StartupRequest.h"

#include "engine/base/Culture.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/rooms/RoomClient.h"
#include "engine/scene/World.h"
#include "engine/system/Device.h"
#include "engine/system/Files.h"
#include "engine/system/Secrets.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/ILocalServers.h"
#include "game/server/Manager.h"
#include "game/server/Request.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/IMessageBox.h"

using namespace engine;

ENGINE_MEMBERS(Http::StartupRequest, engine::Component) {
    members.Service(&Http::StartupRequest::gameData);
    members.Service(&Http::StartupRequest::profile);
    members.Service(&Http::StartupRequest::messageBox);
    members.Service(&Http::StartupRequest::http);
    // May stay null, so RequestOptions tests it; RestartServers is reached only after that test
    // has found a failure.
    members.OptionalService(&Http::StartupRequest::localServers);
    members.Service(&Http::StartupRequest::localizer);
}

namespace Http {
namespace {

// Half of the 20 seconds of silence a request allows itself, so a server that accepts the
// connection but says nothing is given up here first.
constexpr float kAttemptSeconds = 10;

}  // namespace

void StartupRequest::OnCreate() {
    subscriptions.Add(EventId::ProfileServerChoosed, {this, &StartupRequest::StartInit},
                      Dispatcher::HIGH_PRIORITY);
}

void StartupRequest::ReceiveServerData() {
    if (GameData::ServerDataReceived())
        return LogWarning("Server data already received! Break double loading!");
    StartRoutine(Run());
}

Routine StartupRequest::Run() {
    // Failures are shown in localized texts, and the request carries the profile's device id and
    // revision, so both must be loaded before anything is sent.
    co_await Until(&Localizer::HasTexts);
    co_await profile->Load();

    std::shared_ptr<Request> request;
    if (!co_await RequestOptions(request)) co_return;
    // The first call also reads the response, so changes of the profile are applied before the
    // failure is examined.
    Response& response = request->GetResponse();
    if (IsFailure(response) || !Read(response)) co_return;

    co_await localizer->LoadServerLocalization();
    gameData->InitTime();
    // The flag is set before the event goes out, and the texts and the clock before both, so
    // listeners find everything in place.
    GameData::SetServerDataReceived(true);
    Dispatcher::Send(EventId::ServerDataReceived);
}

// Each attempt makes a new request, since one can be sent only once; the caller receives the one
// that was answered.
Task<bool> StartupRequest::RequestOptions(std::shared_ptr<Request>& request) {
    http->SetSessionToken("");  // an earlier attempt may have left a token, possibly for another server
    for (;;) {
        if (const std::string_view failure = localServers ? localServers->Failure() : ""; !failure.empty()) {
            if (!co_await WantsRetry(failure)) {
                GameData::QuitGame();
                co_return false;
            }
            co_await RestartServers();
            // Checks the local servers again before sending anything, so a restart that fails
            // leads to another question.
            continue;
        }
        LogInfo("[GameData] /options/load");
        try {
            request = std::static_pointer_cast<Request>(http->CreateRequest("/options/load"));
            request->Form().Add("SystemInfo", WriteJson(CollectSystemInfo()));
            // The device's, in which the game server's web pages talk to a player who hasn't chosen one.
            request->Form().Add("language", std::to_string(static_cast<int>(Localizer::LanguageOfTexts())));
            request->Send();
        } catch (...) {
            // A request that can't be built or sent ends the startup without offering another
            // attempt.
            LogCurrentException("asking for the server's data");
            GameData::CriticalError(Localizer::GetText("NTPConnectionError"));
            co_return false;
        }
        // Counts frame times that ignore the time scale, so slowed or paused game time doesn't
        // stretch the wait. With frames of 0.25 s it gives up after 40 of them.
        for (float waited = 0; !request->IsDone() && waited < kAttemptSeconds;) {
            co_await NextFrame();
            waited += World::Current().UnscaledDeltaTime();
        }
        // Only a network error or silence is worth another attempt. Other failures count as an
        // answer here and are left to IsFailure.
        if (request->IsDone() && !request->Result().IsNetworkError()) co_return true;

        LogError("The game server does not answer: {0}",
                 request->IsDone() ? request->Result().Error() : "it takes too long");
        if (!co_await WantsRetry("RetryConnectQuestion")) {
            GameData::QuitGame();
            co_return false;
        }
    }
}

Task<> StartupRequest::RestartServers() {
    localServers->Restart();
    co_await Until([this] { return localServers->IsReady(); });
    http->SetRegion(http->Region());  // their addresses are settings
    RoomClient::Current().Regions().enabled = RegionList().enabled;
}

Task<bool> StartupRequest::WantsRetry(std::string_view question) {
    // Shared with the message box, whose callback may outlive this coroutine. Uncertain stands for
    // "not answered yet", so the wait ends only with another value.
    const auto response = std::make_shared<IMessageBox::Answer>(IMessageBox::Answer::Uncertain);
    const std::string players = JoinPath(DataFolder(), "server");  // one question names their folder
    messageBox->Show(IMessageBox::Type::Question, Localizer::GetText(question, players),
                     [response](IMessageBox::Answer given) { *response = given; });
    co_await Until([response] { return *response != IMessageBox::Answer::Uncertain; });
    co_return *response == IMessageBox::Answer::Yes;
}

// The order of the tests matters: a ban is recognized before status 403, so a banned player who
// gets that status reads about the ban and not about a wrong secret.
bool StartupRequest::IsFailure(IResponse& response) {
    if (response.HttpStatusCode() == 502) {
        GameData::CriticalError(Localizer::GetText("ServerUnavailable"));
    } else if (response.HttpStatusCode() == 503) {
        // Parsed from the raw text, because a response that failed in transport leaves its data
        // empty.
        const JsonPrefs notice(response.Text());
        const std::string message = notice.ValueString("message");
        const bool isMeant = notice.ValueInt("status", -1) == 0 && notice.ValueInt("error", -1) > 0;
        GameData::CriticalError(isMeant && !message.empty() ? message
                                                            : Localizer::GetText("ServerUnavailable"));
    } else if (response.ServerError() == Error::PlayerBanned) {
        GameData::CriticalError(Localizer::GetText("lblBannedMsg"));
    } else if (response.HttpStatusCode() == 403) {
        GameData::CriticalError(Localizer::GetText("WrongSecret"));  // it knows the game by its signature
    } else if (response.HaveErrors()) {
        GameData::CriticalError(Localizer::GetText("NTPConnectionError"));
    } else {
        return false;
    }
    return true;
}

bool StartupRequest::Read(IResponse& response) {
    // Returns false so that a caller can report the problem and stop the startup in one statement.
    const auto fail = [&response](std::string_view reason) {
        LogError("{0}, options: {1}", reason, MaskSecrets(response.Text()));
        GameData::CriticalError(Localizer::GetText("ServerDataError"));
        return false;
    };
    const auto missing = [&](std::string_view key) {
        return fail(Format("'{0}' key in loaded options not found", key));
    };
    try {
        JsonPrefs data(response.Data());
        if (!data.Contains("version")) return missing("Version");
        const std::string version = data.ValueString("version/version");
        // The version comes first, so that a client that must be updated learns it even if the
        // rest of the answer is incomplete. A version of "0" is stored as an empty one.
        gameData->SetVersion(version == "0" ? "" : version);
        gameData->SetImportantUpdate(data.ValueInt("version/important") == 1);
        gameData->SetMarketURL(data.ValueString("version/market"));
        if (gameData->ImportantUpdate()) {
            GameData::SetServerDataReceived(true);  // the loading flow shows the update window
            // Returning false ends Run here: the clock isn't started and ServerDataReceived isn't
            // sent.
            return false;
        }
        if (!data.Contains("time")) return missing("time");
        gameData->SetServerTime(static_cast<double>(data.ValueLong("time")));
        if (!data.Contains("location")) return missing("location");
        gameData->SetCountryCode(Culture::Invariant().Lower(data.ValueString("location/country_code")));
        if (!data.Contains("playerId")) return missing("playerId");
        profile->SetID(data.ValueInt("playerId"));
        profile->SetPlayerPrivilege(data.ValueInt("playerPrivilege"));
        // From now on the requests carry this token; RequestOptions had emptied it.
        http->SetSessionToken(data.ValueString("token"));
        if (!data.Contains("options")) return missing("options");
        // The keys of the top level are read before this, as the options are looked up inside the
        // group.
        data.BeginGroup("options");
        if (!gameData->LoadServerOptions(data)) return fail("'options' load error");
    } catch (const std::exception& failure) {
        // The rest of the response may still be usable.
        LogCurrentException("reading the server's data");
        http->ReportException("GameData.ReceiveServerData", failure);
    }
    // Also reached after an exception: the values read before it are kept, and those that would
    // have followed stay as they were.
    return true;
}

// Goes out as JSON in the "SystemInfo" field, with memory in megabytes and the processor's
// frequency in megahertz.
Value StartupRequest::CollectSystemInfo() {
    const DeviceSpecs& device = Device();
    return Value::Table({{"deviceType", NameOf(device.kind)},
                         {"deviceModel", device.model},
                         {"systemMemorySize", device.memoryMegabytes},
                         {"processorType", device.processor},
                         {"processorCount", device.processorCount},
                         {"processorFrequency", device.processorMegahertz},
                         {"graphicsDeviceType", device.graphicsInterface},
                         {"graphicsDeviceName", device.graphicsName},
                         {"graphicsMemorySize", device.graphicsMegabytes},
                         {"graphicsShaderLevel", device.shaderLevel},
                         {"operatingSystem", device.operatingSystem}});
}

}  // namespace Http
