#pragma once

#include "engine/base/Services.h"
#include "game/server/IManager.h"
#include "game/util/JsonPrefs.h"

class IProfile;
class ISceneLauncher;
namespace VQ {
class ILogger;
}

namespace Http {

class Request;

/// The response to a request, which must outlive it.
class Response : public IResponse {
public:
    Response(const Request& request, IProfile& profile, ISceneLauncher& sceneLauncher,
             engine::Named<"http", VQ::ILogger> log);

    /// Verifies the response, brings the profile up to date and obeys the server's global commands: back to the licence
    /// agreement, or quit. Not in the constructor: objects that listeners create get their place in the scene only after the
    /// container has finished this one.
    void Read();

    bool HaveErrors() const override { return haveErrors; }
    bool IsNetworkError() const override { return web.IsNetworkError(); }
    Error ServerError() const override { return serverError; }
    const std::string& ErrorText() const override { return error; }  // without secrets
    int HttpStatusCode() const override { return httpStatusCode; }
    const std::string& HttpStatusMessage() const { return httpStatusMessage; }
    std::int64_t Status() const override { return status; }
    const std::string& Text() const override { return web.Body(); }
    const engine::Value& Data() const override { return data; }
    JsonPrefs& Prefs() override { return prefs; }

private:
    void ReadStatusLine();
    void ReadTransportError();
    bool IsSignedByServer();
    bool Parse();
    void Analyze();
    bool UpdateProfile();
    void Succeed();
    void ObeyFailure();
    void Fail(std::string_view reason);

    const Request& request;
    const engine::WebRequest& web;
    bool haveErrors = true;
    std::string error;
    std::int64_t status = -1;
    int httpStatusCode = 0;
    std::string httpStatusMessage;
    Error serverError = Error::NoError;
    engine::Value data;
    JsonPrefs prefs;

    IProfile& profile;
    ISceneLauncher& sceneLauncher;
    VQ::ILogger& log;
};

}  // namespace Http
