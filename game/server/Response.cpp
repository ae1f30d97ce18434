/*
 * Turns a finished web request into data and a verdict, and applies what the server says to the
 * profile, the clock and the scene. Read takes the status line first, then either describes the
 * transport failure or checks the signature, parses the text and analyses it. An error is assumed
 * from the start and only Succeed clears it, so a return at any earlier step leaves the response
 * failed.
 */
#include "game/server/Response.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/system/Secrets.h"
#include "game/app/ILogger.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/ISceneLauncher.h"
#include "game/server/Manager.h"
#include "game/server/Request.h"
#include "game/util/Conversion.h"

using namespace engine;

namespace Http {

Response::Response(const Request& request, IProfile& profile, ISceneLauncher& sceneLauncher,
                   Named<"http", VQ::ILogger> log)
    : request(request),
      web(request.Result()),
      profile(profile),
      sceneLauncher(sceneLauncher),
      log(log.service) {}

void Response::Read() {
    ReadStatusLine();
    if (web.HasFailed())
        ReadTransportError();
    else if (IsSignedByServer() && Parse())
        Analyze();
    if (haveErrors && !IsRefused()) profile.SaveSoon();
}

// The reason is logged and also handed out by ErrorText, so callers mask the response text they
// put into it.
void Response::Fail(std::string_view reason) {
    serverError = Error::InternalServerError;
    error = reason;
    log.Warning(error);
}

void Response::ReadStatusLine() {
    httpStatusCode = web.Status();
    // Some gateways report the status in a separate header.
    const std::string_view statusLine =
        web.Header("STATUS").empty() ? web.StatusLine() : web.Header("STATUS");
    // "HTTP/1.1 404 Not Found" has its spaces at 8 and 12, which gives the code 404 and the
    // message "Not Found". A line without a second space keeps the code of the web request and an
    // empty message.
    const auto first = statusLine.find(' '), second = statusLine.find(' ', first + 1);
    if (first == statusLine.npos || second == statusLine.npos) return;
    const auto code = ParseInteger(statusLine.substr(first + 1, second - first - 1));
    if (!code) return log.Warning("Can't parse HTTP status code: {0}", statusLine);
    httpStatusCode = static_cast<int>(*code);
    httpStatusMessage = statusLine.substr(second + 1);
}

void Response::ReadTransportError() {
    serverError = Error::InternalServerError;
    error = web.Error();
    log.Warning("Request '{0}' error: {1}", request.Url(), error);
    if (httpStatusCode != 503) return;
    const JsonPrefs notice(Text());
    const int code = notice.ValueInt("error", -1);
    const std::string message = notice.ValueString("message");
    // The defaults of -1 make a notice without "status" or "error" fail this test. One with status
    // 0, error 7 and a message sets the server error to 7, while the error text stays that of the
    // transport.
    if (code <= 0 || notice.ValueInt("status", -1) != 0 || message.empty()) return;
    serverError = static_cast<Error>(code);
    log.Error(message);
}

bool Response::IsSignedByServer() {
    const std::string_view received = web.Header(Manager::signatureHeader);
    if (received.empty()) {
        Fail("Response doesn't contain header 'X-SIGNATURE'");
        return false;
    }
    // The request's signature is part of the hash, so a correctly signed answer to another request
    // doesn't pass for the answer to this one.
    const std::string computed =
        Manager::computeHash(Manager::AuthenticationKey() + request.Signature() + Text());
    if (received == computed) return true;
    Fail("Wrong check answer signature. May be HACK!");
    if (log.IsLogEnabled()) log.Log("Response body: " + MaskSecrets(Text()));
    return false;
}

bool Response::Parse() {
    try {
        const Value response = ParseJson(Text(), request.Url());
        // JSON that is no table, such as a bare number, still counts as parsed but leaves the data
        // unset; Analyze reports it.
        if (response.IsTable()) {
            data = response;
            prefs = JsonPrefs(response);
        }
        return true;
    } catch (const engine::Error& failure) {
        Fail(Format("JSON parse error: {0}, text: {1}", failure.what(), MaskSecrets(Text())));
        return false;
    }
}

void Response::Analyze() {
    if (data.IsNone()) return Fail("JSON parse result is NULL, text: " + MaskSecrets(Text()));
    if (!data.Has("status")) return Fail("JSON result doesn't contain key 'status'");
    const auto statusLine = ConvertTo<std::int64_t>(data["status"]);
    if (!statusLine) {
        serverError = Error::InternalServerError;
        error = Format("Can't convert 'status' value to int64 value, error: {0}", ToText(data["status"]));
        return log.Error(error);
    }
    status = *statusLine;
    if (data.Has("time") && GameData::Instance)
        GameData::Instance->FollowServerTime(data["time"].ToDouble(), request.Age());
    // Comes before the status is looked at, because a refusal can bring profile changes too.
    if (!UpdateProfile()) return Fail("The player's profile can't be read");
    // Zero alone means refusal; any other number, even a negative one, is a success.
    if (status != 0)
        Succeed();
    else
        ObeyFailure();
}

bool Response::UpdateProfile() {
    if (data.Has("profileChanges") && !data["profileChanges"].IsTable())
        log.Warning("Can't read profile changes from server answer");
    try {
        return profile.Update(data);
    } catch (...) {
        LogCurrentException("applying the server's changes of the profile");
        // Changes that can't be applied are only logged and the response goes on, but a whole
        // profile that can't be applied fails it.
        return !data.Has("profile");
    }
}

void Response::Succeed() {
    if (log.IsLogEnabled()) log.Log("Response body: " + MaskSecrets(Text()));
    haveErrors = false;
    if (const std::string device = prefs.ValueString("device"); !device.empty()) profile.SetAppGuid(device);
}

// The response stays failed even when the server names no error; the server error is then still
// NoError.
void Response::ObeyFailure() {
    error = "JSON result 'status' equals to 0";
    if (data.Has("error")) {
        const int code =
            ConvertTo<std::int32_t>(data["error"]).value_or(static_cast<int>(Error::InternalServerError));
        serverError = static_cast<Error>(code);
        error += Format(", error: {0} ({1})", code, serverError);
        if (serverError == Error::PlayerEulaNotAccepted) sceneLauncher.GotoLoadingScene();
        // Leaves at once, so the warning and the check for a ban below are skipped.
        if (serverError == Error::PlayerUnknownToken) {
            LogError("Exiting application because of Error: {0}", error);
            return GameData::QuitGame();
        }
    }
    log.Warning(error);
    if (data.Has("banned")) GameData::QuitGame();
}

}  // namespace Http
