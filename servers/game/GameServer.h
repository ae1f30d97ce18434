// The game server for play at home: it knows the rules, keeps the players and decides what they own.
#pragma once

#include <functional>
#include <memory>
#include <string>

class GameServer {
public:
    struct Settings {
        std::string address = "127.0.0.1";
        int port = 0;                        // 0 takes a free one
        std::string file;                    // of the players
        std::string catalogue;               // a folder like content/server
        std::string key;                     // shared with the clients: signs requests and answers
        std::function<double()> clock = {};  // seconds since 1970; the machine's own without one
    };

    /// Answers from now on, on threads of its own. An engine::Error says what is missing.
    explicit GameServer(Settings settings);
    ~GameServer();
    int Port() const;
    std::string Url() const;

private:
    struct Core;
    std::unique_ptr<Core> core;
};
