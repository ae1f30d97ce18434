// Requests to the game server.
//
//     auto request = http.CreateRequest("/player/changeNickName");
//     request->Form().Add("nick", name);
//     http.StartAsyncRequest(request, [](Http::IResponse&) {...}, [](Http::IResponse& response) {...});
//
// A callback may run after its screen was destroyed, so it must capture handles.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/base/OrderedMap.h"
#include "engine/base/Value.h"
#include "engine/system/WebRequest.h"
#include "game/server/Error.h"
#include "game/server/WorldRegion.h"

class JsonPrefs;

namespace Http {

/// A verified and parsed response. Its profile changes have already been applied.
class IResponse {
public:
    virtual ~IResponse() = default;
    virtual bool HaveErrors() const = 0;
    /// No response came at all.
    virtual bool IsNetworkError() const = 0;
    virtual Error ServerError() const = 0;
    virtual const std::string& ErrorText() const = 0;  // for logs
    virtual int HttpStatusCode() const = 0;
    virtual std::int64_t Status() const = 0;
    /// The server has received the request, and done nothing of it.
    bool IsRefused() const { return Status() == 0; }
    virtual const std::string& Text() const = 0;
    virtual const engine::Value& Data() const = 0;  // a table, or null
    virtual JsonPrefs& Prefs() = 0;                 // a reader for Data
};

class IRequest {
public:
    virtual ~IRequest() = default;
    virtual const std::string& Url() const = 0;
    /// Add fields before starting the request.
    virtual engine::WebForm& Form() = 0;
};

class IManager {
public:
    using Callback = std::function<void(IResponse&)>;

    virtual ~IManager() = default;
    /// Of the chosen server.
    virtual WorldRegion Region() const = 0;
    /// `path` is relative to the chosen server and begins with "/".
    virtual std::shared_ptr<IRequest> CreateRequest(std::string_view path) = 0;
    /// Exactly one callback is called, on the main thread, even after a scene change.
    virtual void StartAsyncRequest(std::shared_ptr<IRequest> request, Callback success = {},
                                   Callback fail = {}) = 0;
    /// Sends a diagnostic report to the server, fire and forget. Session tokens in the fields are masked.
    virtual void ReportStats(std::string_view location, std::string_view action,
                             const engine::OrderedMap<std::string, std::string>& query = {}) = 0;
    /// The localized message for an error code.
    virtual std::string LocalizeServerErrCode(Error code) const = 0;
    /// Opens a page of the server in the browser, with the player logged in.
    virtual void OpenURL(std::string_view path) = 0;
};

}  // namespace Http
