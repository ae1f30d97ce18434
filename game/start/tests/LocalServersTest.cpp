/*
 * Starts the real server processes of a game at home and checks their life: they announce their
 * addresses through settings, come back after being killed, give a reason when they fail and end
 * with the object that started them. A game server that is already known keeps LocalServers from
 * starting any, so each test first clears the variables and takes a fresh profile folder. Both
 * count for the whole process and outlive the servers, which is why the tests also tidy up at the
 * end.
 */
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <poll.h>
#include <unistd.h>

#include "engine/system/Files.h"
#include "engine/system/Settings.h"
#include "engine/system/WebRequest.h"
#include "game/start/Application.h"
#include "game/start/LocalServers.h"

using namespace engine;

namespace {

// A server that can't be reached leaves no such text in the body, so the result is false and not
// an error. The text also shows that the game server knows the local region.
bool Answers(const std::string& server) {
    auto request = WebRequest::Get(server + "/options/realtime");
    request.Send();
    while (!request.IsDone())
        WaitForWeb(1);
    return request.Body().find(R"("region":"local")") != std::string::npos;
}

}  // namespace

TEST(LocalServers, AreRestartedAndExitWithTheGame) {
    const TemporaryFolder folder;
    UseProfileFolder(folder.Path());
    for (const char* variable : {"VELLOA_GAME_SERVER", "VELLOA_AUTHENTICATION_KEY", "VELLOA_ROOM_SERVERS"})
        unsetenv(variable);
    std::string address;
    {
        LocalServers servers;
        servers.WaitUntilReady();
        address = Setting("game_server");
        EXPECT_TRUE(Answers(address));
        EXPECT_TRUE(servers.ArePrivate());
        EXPECT_EQ(Setting("authentication_key").size(), 64u);
        EXPECT_TRUE(Setting("room_servers").starts_with("local=127.0.0.1:"));

        const auto before = servers.Processes();
        ASSERT_EQ(before.size(), 2u);
        kill(before.front(), SIGKILL);
        // Both conditions are needed: the killed process may still be listed for a moment, and
        // then only one is there until the new one runs.
        while (servers.Processes().size() < 2 || servers.Processes().front() == before.front())
            std::this_thread::yield();
        EXPECT_TRUE(Answers(address)) << "at the same address";

        // While its data can't be read, it ends again.
        const std::string players = JoinPath(DataFolder(), "server/players.db");
        std::filesystem::rename(players, players + ".away");
        // A folder in place of the database can't be opened as a file, whatever rights the user
        // has. The real file is kept aside so that the same players return.
        std::filesystem::create_directory(players);
        kill(servers.Processes().front(), SIGKILL);
        while (servers.Processes().size() == 2)
            std::this_thread::yield();
        std::filesystem::remove(players);
        std::filesystem::rename(players + ".away", players);
        // Tries 600 times 100 ms, a minute at most, since the next attempt may come late. If none
        // succeeds, the check below fails instead of the test hanging.
        for (int waited = 0; waited < 600 && servers.Processes().size() < 2; ++waited)
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        EXPECT_TRUE(Answers(address)) << "it is tried again";

        // The first object has announced its address in the settings, so this one finds a server
        // and starts none.
        const LocalServers others;
        EXPECT_TRUE(others.Processes().empty()) << "a game server is known already";
        EXPECT_FALSE(others.ArePrivate()) << "friends may play there";
    }
    // The address was copied out of the block so that it can be asked once the servers have ended.
    EXPECT_FALSE(Answers(address));
    unsetenv("VELLOA_GAME_SERVER");
    UseProfileFolder("");
}

// The window library waits for a helper of its own, which has answered when its pipe ends.
TEST(LocalServers, KeepNoPipeOfTheGameOpen) {
    const TemporaryFolder folder;
    UseProfileFolder(folder.Path());
    for (const char* variable : {"VELLOA_GAME_SERVER", "VELLOA_AUTHENTICATION_KEY", "VELLOA_ROOM_SERVERS"})
        unsetenv(variable);
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    {
        LocalServers servers;
        servers.WaitUntilReady();
        // The pipe was made before the servers started, so they could have inherited its writing
        // end. With the game's own end closed, one held by a server would be the last.
        close(ends[1]);
        pollfd reader{ends[0], POLLIN, 0};
        // Without a timeout, poll reports the present state: 1 and a mere hang-up mean that nobody
        // can write any more. A writer left over would give 0.
        EXPECT_EQ(poll(&reader, 1, 0), 1);
        EXPECT_EQ(reader.revents, POLLHUP);
    }
    close(ends[0]);
    unsetenv("VELLOA_GAME_SERVER");
    unsetenv("VELLOA_ROOM_SERVERS");
    UseProfileFolder("");
}

TEST(LocalServers, AFailureHasAReasonAndCanBeMended) {
    const TemporaryFolder folder;
    UseProfileFolder(folder.Path());
    for (const char* variable : {"VELLOA_GAME_SERVER", "VELLOA_AUTHENTICATION_KEY", "VELLOA_ROOM_SERVERS"})
        unsetenv(variable);
    const std::string players = JoinPath(DataFolder(), "server/players.db");
    WriteFile(players, "no database at all");
    {
        LocalServers servers;
        // Returns after a failure too, or the reason could not be read here.
        servers.WaitUntilReady();
        EXPECT_EQ(servers.Failure(), "serverDataDamaged");
        DeleteFile(players);
        servers.Restart();
        // Restart doesn't wait for the new processes, so the test does.
        while (!servers.IsReady())
            std::this_thread::yield();
        EXPECT_EQ(servers.Failure(), "");
        EXPECT_TRUE(Answers(Setting("game_server")));
    }
    unsetenv("VELLOA_GAME_SERVER");
    unsetenv("VELLOA_ROOM_SERVERS");
    UseProfileFolder("");
}

TEST(LocalServers, TheApplicationUsesThemAlthoughItWasCreatedBeforeTheyListened) {
    const TemporaryFolder folder;
    UseProfileFolder(folder.Path());
    for (const char* variable : {"VELLOA_GAME_SERVER", "VELLOA_AUTHENTICATION_KEY", "VELLOA_ROOM_SERVERS"})
        unsetenv(variable);
    {
        // The game is created while the servers are still starting, so it has to read their port
        // in Start and not before. It is also destroyed before them.
        LocalServers servers;  // in the order of the main program
        Application game;
        servers.WaitUntilReady();
        game.Start();
        const auto region = RoomClient::Current().Regions().Find("local");
        ASSERT_TRUE(region);
        EXPECT_EQ("local=127.0.0.1:" + std::to_string(region->port), Setting("room_servers"));
    }
    unsetenv("VELLOA_GAME_SERVER");
    unsetenv("VELLOA_ROOM_SERVERS");
    UseProfileFolder("");
}
