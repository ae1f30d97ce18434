// Whether users are who they say: the game server knows.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/system/WebRequest.h"

/// Posts "playerId" and "token" to the game server's /rooms/session, which answers 200 for a session of that
/// player and 403 for any other.
class GameServerSessions {
public:
    explicit GameServerSessions(std::string gameServer) : gameServer(std::move(gameServer)) {}

    void Ask(const std::string& user, const std::string& token, std::function<void(bool isSession)> answer);
    /// Passes on the answers that have come.
    void TakeAnswers();

private:
    struct Question {
        engine::WebRequest request;
        std::function<void(bool)> answer;
    };
    std::string gameServer;
    std::vector<Question> questions;
};
