#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// The script of the web page that hosts the game on a social network. Optional: a service finds it in the container,
/// and without it no call is ever answered.
///
/// The page answers on the main thread, either by calling CallbackPool::callbackHandler with the id that it was given,
/// or by calling one of the service's public `...Callback` methods.
class IHostingPage {
public:
    virtual ~IHostingPage() = default;

    /// The page's URL, with the launch variables in its query.
    virtual std::string Url() const = 0;

    /// Runs a REST method or a page function with parameters in JSON, and answers once under `callbackId`.
    virtual void Call(std::string_view function, const std::string& parameters, std::int64_t callbackId) = 0;
    /// Runs a page function, and answers under `callbackId` every time the page event `event` fires.
    virtual void CallAndListen(std::string_view function, const std::string& parameters,
                               std::string_view event, std::int64_t callbackId) = 0;

    /// Answered through the service's GetAppParametersCallback.
    virtual void RequestAppParameters() = 0;
    /// Answered through the service's GetProfileInfoCallback.
    virtual void RequestProfileInfo() = 0;
    /// Answered under `callbackId` with the friends who play the game: a list of objects with "uid".
    virtual void RequestFriendsAppUsers(std::int64_t callbackId) = 0;
};
