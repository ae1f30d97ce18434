// Whether users are who they say: the game server knows.
#pragma once

#include <chrono>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/system/WebRequest.h"

/// Posts "playerId" and "token" to the game server's /rooms/session, which responds 200 for a session of that
/// player and 403 for any other.
class GameServerSessions {
public:
    /// The game server's URL may end with slashes.
    explicit GameServerSessions(std::string_view gameServer);

    void Check(const std::string& user, const std::string& token,
               std::function<void(bool isSession)> callback);
    /// Runs the callbacks of the checks that are done.
    void Poll();

private:
    struct PendingCheck {
        engine::WebRequest request;
        std::function<void(bool)> callback;
    };
    std::string gameServer;
    std::vector<PendingCheck> pending;
    std::chrono::steady_clock::time_point nextFailureLine;
};
