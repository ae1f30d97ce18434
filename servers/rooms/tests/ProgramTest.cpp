/*
 * Runs the real room_server as a child process and connects to it as a player would. A TestServer
 * in this process plays the game server and accepts a single pair of player and token. The test
 * reads the port from the first line that the program prints, then tries the right token and a
 * wrong one and compares what its listener hears. At the end the program has to exit with 0 on
 * SIGTERM.
 */
#include <filesystem>
#include <gmock/gmock.h>
#include <sys/wait.h>

#include "engine/base/Format.h"
#include "engine/rooms/RoomClient.h"
#include "engine/scene/World.h"
#include "engine/system/tests/TestServer.h"

namespace engine {
namespace {

/// The program as ./play starts it.
class Program {
public:
    explicit Program(const std::string& gameServer) {
        int ends[2];
        if (pipe(ends) != 0) std::abort();
        // The program must be in the same folder as the test's own executable.
        const std::string program =
            std::filesystem::read_symlink("/proc/self/exe").parent_path() / "room_server";
        process = fork();
        if (process == 0) {
            dup2(ends[1], 1);
            dup2(ends[1], 2);
            execl(program.c_str(), program.c_str(), "--port", "0", "--game-server", gameServer.c_str(),
                  nullptr);
            // Reached only if execl fails. Unlike exit, _exit doesn't flush the stdio buffers
            // copied from the test or run its exit handlers.
            _exit(127);
        }
        // While this process held the writing end open, ReadLine would never see the end of the
        // output and would hang if the program died early.
        close(ends[1]);
        output = fdopen(ends[0], "r");
    }
    ~Program() {
        // After Stop the process is 0, and kill(0, SIGTERM) would hit the test's whole process
        // group.
        if (process) Stop();
        std::fclose(output);
    }
    // Blocks until a line is there. Returns it with its line break, or an empty string at the end
    // of the output.
    std::string ReadLine() {
        char line[512] = {};
        return std::fgets(line, sizeof(line), output) ? line : "";
    }
    // Returns the raw status of waitpid, which is 0 only if the program exited by itself with code
    // 0; death by a signal gives another value.
    int Stop() {
        int status = 0;
        kill(process, SIGTERM);
        waitpid(std::exchange(process, 0), &status, 0);
        return status;
    }

private:
    pid_t process = 0;
    std::FILE* output = nullptr;
};

struct Witness : RoomListener {
    void OnConnectedToLobbyServer() override { outcome = "let in"; }
    void OnDisconnected(DisconnectCause cause) override { outcome = NameOf(cause); }
    std::string outcome;
};

TEST(RoomServerProgram, AdmitsOnlySessionsOfTheGameServer) {
    TestServer gameServer([](TestServer::Client& client) {
        // The token "a&b" must arrive as a%26b, or its & would begin another form field.
        const bool isRight = client.Path() == "/rooms/session" && client.Body() == "playerId=7&token=a%26b";
        client.Answer(isRight ? 200 : 403, "");
    });
    Program program(gameServer.Url(""));
    const std::string opening = program.ReadLine();
    // The last colon, as the line has an earlier one in "Rooms:".
    const std::size_t colon = opening.rfind(':');
    ASSERT_NE(colon, opening.npos) << opening;

    World world;
    RoomClient client;
    Witness witness;
    client.AddListener(witness);
    client.settings.userId = "7";
    client.Regions().enabled = {
        std::make_shared<Region>(Region{"test", "127.0.0.1", std::atoi(opening.c_str() + colon + 1)})};
    for (const auto& [token, outcome] : {std::pair("a&b", "let in"), std::pair("guessed", "LoginRefused")}) {
        client.settings.token = token;
        // The step between Disconnect and clear lets the end of the former connection be reported
        // first, so that it isn't taken for the outcome of the next one.
        client.Disconnect();
        world.Step(0.001);
        witness.outcome.clear();
        client.Connect();
        // Gives up after 5000 tries of at least 1 ms each; the outcome is then still empty and the
        // comparison fails.
        for (int tries = 0; tries < 5000 && witness.outcome.empty(); ++tries) {
            world.Step(0.001);
            usleep(1000);
        }
        EXPECT_EQ(witness.outcome, outcome);
    }
    EXPECT_EQ(program.Stop(), 0);
}

}  // namespace
}  // namespace engine
