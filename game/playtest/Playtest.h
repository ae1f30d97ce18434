// Plays the real game against its real servers, without a display and as fast as the machine allows.
//
//     playtest::Playtest test;
//     test.Run(R"(
//         player Silver 5000
//         start
//         tap Player
//         wait window = StatisticsWindow
//     )");
//     EXPECT_EQ(test.Host().Get<IProfile>().Silver(), 5000);
//
// playtests/README.md lists the commands.
#pragma once

#include <map>
#include <memory>
#include <string>

#include "engine/system/Files.h"
#include "game/playtest/Client.h"
#include "game/playtest/Commands.h"
#include "game/playtest/Servers.h"

class Call;
class Player;

namespace playtest {

class Guest;

/// Owns the clock, the servers and the players. Everything that it stores goes with it.
class Playtest {
public:
    /// The name of the player whose game runs in this process.
    static constexpr const char* kHost = "host";

    explicit Playtest(const ClientOptions& options = {}, std::uint64_t seed = 1);
    ~Playtest();

    /// Carries out a script. The first line that fails raises an engine::Error with `name` and its number.
    void Run(std::string_view script, std::string_view name = "script");
    void RunFile(const std::string& path);
    /// A probe's value, on the client of the player whom the script addresses now.
    std::string Evaluate(std::string_view word);
    /// Reads or changes that player on the game server.
    void OnServer(const std::function<void(Call&, Player&)>& work);

    /// Runs until all players in the battle give the same value for that probe, a list with ";" between its entries.
    /// Returns 0 then; else, after `seconds`, the fewest entries that they didn't share in any frame.
    int CountDisagreements(std::string_view probe, double seconds = 10);

    Client& Host() { return host; }
    Servers& GetServers() { return servers; }
    /// Seconds since the playtest began.
    double Time() const { return time; }

private:
    void NextFrame();
    void RunLine(std::string_view line);
    /// False when the command is one for a client.
    bool RunOwnCommand(const Words& words);
    void RunOnClient(std::string_view line);
    void Launch();
    /// "server:Tanks/1/Armor" is what the game server has stored of the addressed player.
    std::string StoredValue(std::string_view path);
    Guest& CurrentGuest();
    /// The probe's value for each player who is in the battle.
    std::map<std::string, std::string> AskFighters(std::string_view probe);

    engine::TemporaryFolder folder;
    Servers servers;
    Client host;
    std::map<std::string, std::unique_ptr<Guest>> guests;
    std::string current = kHost;
    bool hasStarted = false;
    double time = 0;
};

}  // namespace playtest
