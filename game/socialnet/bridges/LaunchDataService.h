#pragma once

#include "game/socialnet/bridges/PageService.h"

/// The base of a network whose page delivers the launch parameters, the profile and the friends on request.
/// LoginSucceed follows once all three have arrived.
class LaunchDataService : public PageService {
    ENGINE_CLASS(LaunchDataService)
public:
    UserIds GetFriendsAppUsersIds() override;

protected:
    void OnCreate() override;

    /// Takes the page's JSON object. Returns the parameters' names for the log: their values include secrets.
    std::string SetAppParameters(std::string_view json);
    /// Empty when it is missing.
    std::string AppParameter(std::string_view name) const;

    engine::Value app_params, profile_info;
    bool profile_loaded = false;

private:
    engine::Routine Init();
    void GetAppParameters();
    void GetProfileInfo();
    void GetFriendsAppUsers();
    void OnFriends(const engine::Value& result, Callback& callback);

    engine::Value friends;
    bool app_parameters_loaded = false, friends_loaded = false;
};
