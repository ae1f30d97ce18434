// The game server for play at home: it knows the rules, stores the players and decides what they own.
// Requests.h shows how to add a feature.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "servers/game/Fault.h"

class Call;

class GameServer {
public:
    struct Settings {
        std::string address = "127.0.0.1";
        int port = 0;                        // 0 takes a free one
        std::string file;                    // the database
        std::string catalogue;               // a folder like content/server
        std::string key;                     // shared with the clients: signs requests and responses
        std::function<double()> clock = {};  // seconds since 1970; the system clock without one
    };

    /// Serves from now on, on threads of its own. An engine::Error says what is missing.
    explicit GameServer(Settings settings);
    ~GameServer();
    int Port() const;
    std::string Url() const;

    /// Runs this between two requests, on the caller's thread. Tests set up players with it:
    ///
    ///     server.Run([&](Call& call) { call.PlayerById(id).Set("Gold", 500); });
    void Run(const std::function<void(Call&)>& work);
    /// For tests; it lasts until the next one, which may be None, or until the server ends.
    void Inject(Fault fault);

private:
    struct Core;
    std::unique_ptr<Core> core;
};
