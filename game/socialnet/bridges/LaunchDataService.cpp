/*
 * Gathers what a network needs before its login can be reported. The coroutine Init asks for the
 * parameters and the profile together, and for the friends once both are there. The answers arrive
 * in separate calls that only raise flags, which Init polls. Nothing here raises profile_loaded: a
 * derived class does so when it has stored the profile.
 */
#include "game/socialnet/bridges/LaunchDataService.h"

#include "game/socialnet/Networks.h"
#include "game/socialnet/bridges/IHostingPage.h"
#include "game/util/Conversion.h"

using engine::Value;

ENGINE_MEMBERS(LaunchDataService, PageService) {}

void LaunchDataService::OnCreate() {
    PageService::OnCreate();
    if (page) StartRoutine(Init());
}

engine::Routine LaunchDataService::Init() {
    GetAppParameters();
    GetProfileInfo();
    co_await engine::Until([this] { return app_parameters_loaded && profile_loaded; });
    GetFriendsAppUsers();
    co_await engine::Until([this] { return friends_loaded; });
    LoginSucceed(*this);
}

void LaunchDataService::GetAppParameters() {
    page->RequestAppParameters();
}

std::string LaunchDataService::SetAppParameters(std::string_view json) {
    app_params = Networks::ParseObject(json);
    // Raised whatever the text contained, so the parameters alone cannot hold up the start.
    app_parameters_loaded = true;
    std::vector<std::string> names;
    for (const auto& [name, value] : app_params.Members())
        names.push_back(name);
    return Networks::JoinWithCommas(names);
}

std::string LaunchDataService::AppParameter(std::string_view name) const {
    return ToText(app_params[name]);
}

void LaunchDataService::GetProfileInfo() {
    page->RequestProfileInfo();
}

void LaunchDataService::GetFriendsAppUsers() {
    friends_loaded = false;
    const engine::Delegate<void(const Value&, Callback&)> handler(this, &LaunchDataService::OnFriends);
    page->RequestFriendsAppUsers(Register(CallbackType::DISPOSABLE, handler));
}

void LaunchDataService::OnFriends(const Value& result, Callback&) {
    // Malformed text decodes to none but still counts as an answer, so Init goes on to report the
    // login.
    friends = Decode(result);
    friends_loaded = true;
}

ISocialService::UserIds LaunchDataService::GetFriendsAppUsersIds() {
    std::vector<std::string> ids;
    for (const Value& record : friends.Items())
        ids.push_back(ToText(record["uid"]));
    return ShareIds(std::move(ids));
}
