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
        // The texts for the arguments are made before the fork, so the child has only to set its
        // key and start the program.
        process = fork();
        if (process == 0) {
            setenv("VELLOA_AUTHENTICATION_KEY", "key", 1);
            execl((folder + "/home_server").c_str(), "home_server", "--port", number.c_str(), "--players",
                  players.c_str(), "--catalogue", CATALOGUE, "--quiet", nullptr);
            // Reached only if the program could not be started. Unlike exit, this runs none of the
            // handlers that the child has inherited from the test.
            _exit(127);
        }
    }
    ~Program() {
        // This signal can't be caught, so the server gets no chance to finish or save anything.
        // Waiting for its end matters too: the next one needs the same port and database.
        kill(process, SIGKILL);
        waitpid(process, nullptr, 0);
    }

private:
    pid_t process = 0;
};

struct Crashes : testing::Test {
    // Declared before the program, so it is destroyed after it and the server never loses its
    // folder while running.
    const engine::TemporaryFolder folder;
    // Depends on the process, so that tests running side by side seldom meet: process 45678 gets
    // 25678. It stays the same across restarts, as the clients keep their address.
    const int port = 20000 + getpid() % 20000;
    const std::string url = "http://127.0.0.1:" + std::to_string(port);
    std::unique_ptr<Program> program = std::make_unique<Program>(folder.Path() + "/players.db", port);

    /// Runs this while the server dies after that time and is started again.
    void DuringCrash(std::chrono::microseconds after, const std::function<void()>& run) {
        std::thread killer([&] {
            std::this_thread::sleep_for(after);
            // The old server must be gone before the new one starts. Assigning the new one
            // directly would start it first, while the old still held the port.
            program = nullptr;
            program = std::make_unique<Program>(folder.Path() + "/players.db", port);
        });
        run();
        // Whatever happens in between, the new server has been launched when this returns.
        killer.join();
    }
    /// Asks again until there is a response.
    static Value Retry(const std::function<Value()>& ask) {
        // There is no limit: a server that never comes back makes the test hang, not fail.
        for (;;) {
            const Value response = ask();
            if (!response.IsNone()) return response;
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
    }
    static Value Retry(SignedClient& client, std::string_view path, const SignedClient::Fields& fields) {
        // Asks anew each time, so this suits requests whose repetition does no harm.
        return Retry([&] { return client.Ask(path, fields); });
    }
    static void Start(SignedClient& client) {
        Retry([&] { return client.Start() ? Value(true) : Value(); });
    }
    static Value Profile(SignedClient& client) {
        return Retry([&] { return client.Profile(); });
    }
};

}  // namespace

TEST_F(Crashes, LoseNoRewardAndPayNoneTwice) {
    SignedClient client(url);
    Start(client);
    std::int64_t silver = Profile(client)["Silver"].ToLong();
    constexpr int kCrashes = 25;
    for (int i = 0; i < kCrashes; ++i) {
        // It dies somewhere between the first request and the last response of a battle.
        DuringCrash(std::chrono::microseconds(i * 700), [&] {
            const auto resend = [](SignedClient& client, std::string_view path,
                                   const SignedClient::Fields& fields) {
                // Prepared once and sent unchanged until it is answered, so the server can tell a
                // repetition from a second battle or report.
                const auto request = client.Prepare(path, fields);
                return Retry([&] { return client.Send(request); });
            };
            const Value battle = resend(
                client, "/battle/start",
                {{"json",
                  engine::Format(R"({{"tank":{{"tankId":1}},"room":{{"name":"{0}"}},"mapId":1401}})", i)}});
            const Value result = resend(
                client, "/battle/events",
                {{"battleId", std::to_string(battle["battleId"].ToLong())},
                 {"events[]",
                  R"({"path":"/battle/takeItem","eventId":0,"item":"Fuel","amount":1})"},  // for the next
                 {"events[]",
                  R"({"path":"/battle/end","eventId":1,"place":1,"isProperBattleEnd":1,"isEnoughPlayers":true,"stats":{"givenDamage":400}})"}});
            silver += result["stats"]["silverBase"].ToLong() + result["result"]["award"]["value"].ToLong();
            EXPECT_GE(result["stats"]["silverBase"].ToLong(), 100);
        });
    }
    const Value profile = Profile(client);
    // The sum of what the responses promised: less would be a lost reward, more one paid twice.
    EXPECT_EQ(profile["Silver"].ToLong(), silver);
    EXPECT_EQ(profile["Tanks"]["1"]["battlesCount"].ToInt(), kCrashes);
}

TEST_F(Crashes, LoseNoAccountAndTakeNoMoneyTwice) {
    constexpr int kCrashes = 7;
    for (int i = 0; i < kCrashes; ++i) {
        const std::string name = "Fox " + std::to_string(i), email = std::to_string(i) + "@example.org";
        SignedClient client(url), phone(url);
        // From 0 to 300 milliseconds here, as there are more steps for the crash to fall into.
        DuringCrash(std::chrono::milliseconds(i * 50), [&] {
            Start(client);
            Retry(client, "/player/changeNickName", {{"nick", "First " + name}});
            Retry(client, "/player/changeNickName", {{"nick", name}});  // for 10 gold
            Retry(client, "/player/save", {{"data", R"({"LastMapId":1402})"}});
            Retry(client, "/player/registration/register", {{"email", email}});
            // Page and form are repeated together, because a form loaded before the crash may not
            // be accepted after it.
            Retry([&] {
                client.OpenPage("/public/resetPassword/");
                if (client.browser.status != 200) return Value();
                client.browser.Submit({{"password", "a long password"}});
                return client.browser.status == 200 ? Value(true) : Value();
            });
            Start(phone);
            Retry(phone, "/player/login", {{"email", email}, {"password", "a long password"}});
        });
        // The phone has logged in to the same account, so both must see the same data. Had a
        // repeated renaming been charged again, 5 gold would be left.
        for (SignedClient* device : {&client, &phone}) {
            const Value data = Profile(*device);
            EXPECT_EQ(data["NickName"].ToText(), name);
            EXPECT_EQ(data["Gold"].ToInt(), 15);
            EXPECT_EQ(data["LastMapId"].ToInt(), 1402);
            EXPECT_EQ(data["Email"].ToText(), email);
        }
    }
}
