// The server's program is killed in the middle of its work, again and again.
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

#include "engine/base/Format.h"
#include "engine/system/Files.h"
#include "servers/game/tests/SignedClient.h"

using engine::Value;

namespace {

/// The program beside this one, listening at a port that was free a moment ago.
class Program {
public:
    Program(const std::string& players, int port) {
        const std::string folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
        const std::string number = std::to_string(port);
        process = fork();
        if (process == 0) {
            setenv("VELLOA_AUTHENTICATION_KEY", "key", 1);
            execl((folder + "/home_server").c_str(), "home_server", "--port", number.c_str(), "--players",
                  players.c_str(), "--catalogue", CATALOGUE, nullptr);
            _exit(127);
        }
    }
    ~Program() {
        kill(process, SIGKILL);
        waitpid(process, nullptr, 0);
    }

private:
    pid_t process = 0;
};

}  // namespace

TEST(Crashes, LoseNoRewardAndPayNoneTwice) {
    const engine::TemporaryFolder folder;
    const int port = 20000 + getpid() % 20000;
    SignedClient client("http://127.0.0.1:" + std::to_string(port));
    auto program = std::make_unique<Program>(folder.Path() + "/players.db", port);
    const auto askUntilAnswered = [&](const SignedClient::Prepared& question) {
        for (;;) {
            const Value answer = client.Send(question);
            if (!answer.IsNone()) return answer;
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
    };
    while (!client.Start())
        std::this_thread::sleep_for(std::chrono::milliseconds(5));

    std::int64_t silver = client.Profile()["Silver"].ToLong();
    constexpr int kCrashes = 25;
    for (int i = 0; i < kCrashes; ++i) {
        // It dies somewhere between the first question and the last answer of a battle.
        std::thread killer([&, i] {
            std::this_thread::sleep_for(std::chrono::microseconds(i * 700));
            program = nullptr;
            program = std::make_unique<Program>(folder.Path() + "/players.db", port);
        });
        const Value battle = askUntilAnswered(client.Prepare(
            "/battle/start",
            {{"json",
              engine::Format(R"({{"tank":{{"tankId":1}},"room":{{"name":"{0}"}},"mapId":1401}})", i)}}));
        const Value result = askUntilAnswered(client.Prepare(
            "/battle/events",
            {{"battleId", std::to_string(battle["battleId"].ToLong())},
             {"events[]",
              R"({"path":"/battle/takeItem","eventId":0,"item":"Fuel","amount":1})"},  // for the next
             {"events[]",
              R"({"path":"/battle/end","eventId":1,"place":1,"isProperBattleEnd":1,"isEnoughPlayers":true,"stats":{"givenDamage":400}})"}}));
        killer.join();
        silver += result["stats"]["silverBase"].ToLong() + result["result"]["award"]["value"].ToLong();
        ASSERT_GE(result["stats"]["silverBase"].ToLong(), 100);
    }
    Value profile;
    while ((profile = client.Profile()).IsNone())
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_EQ(profile["Silver"].ToLong(), silver);
    EXPECT_EQ(profile["Tanks"]["1"]["battlesCount"].ToInt(), kCrashes);
}
