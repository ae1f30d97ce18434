#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Value.h"

struct FacebookAccessToken {
    std::string userId;
    std::string token;  // never log it
    std::vector<std::string> permissions;
};

/// Of a graph request or a dialog.
struct FacebookResult {
    std::string error = {};   // empty on success
    engine::Value data = {};  // a table, or none
};

struct FacebookShareResult {
    bool isCancelled = false;
    std::string error = {}, postId = {};
};

/// The Facebook SDK. It is an optional service: where none is bound, Facebook is not offered. It calls back on the main
/// thread, and keeps the session across restarts of the game.
class IFacebookClient {
public:
    using ResultCallback = std::function<void(const FacebookResult&)>;

    virtual ~IFacebookClient() = default;
    virtual void Init(std::function<void()> onComplete) = 0;
    virtual bool IsInitialized() const = 0;
    virtual std::string AppId() const = 0;
    virtual std::string GraphApiVersion() const = 0;

    /// IsLoggedIn tells the outcome.
    virtual void LogInWithReadPermissions(const std::vector<std::string>& permissions,
                                          std::function<void()> onComplete) = 0;
    virtual void LogOut() = 0;
    virtual bool IsLoggedIn() const = 0;
    virtual std::optional<FacebookAccessToken> CurrentAccessToken() const = 0;

    virtual void GraphGet(std::string_view path, ResultCallback onComplete) = 0;
    /// The dialog in which the player picks friends to invite.
    virtual void AppRequest(std::string_view message, ResultCallback onComplete) = 0;
    virtual void FeedShare(std::string_view link,
                           std::function<void(const FacebookShareResult&)> onComplete) = 0;
    /// The link that the game was opened with; empty without one.
    virtual void GetAppLink(std::function<void(const std::string& url)> onComplete) = 0;
};
