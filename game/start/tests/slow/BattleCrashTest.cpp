// Battles of the whole game against the server's program: both are killed around the end, again and again.
#include <csignal>
#include <cstdlib>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

#include "engine/rooms/Room.h"
#include "engine/system/Files.h"
#include "engine/system/Settings.h"
#include "game/hud/score/StatTable.h"
#include "game/loading/EULAController.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/profile/UserVehicle.h"
#include "game/playtest/Client.h"
#include "game/playtest/Servers.h"
#include "game/ports/IBattleStatistics.h"
#include "game/server/BattleServer.h"
#include "game/start/Application.h"
#include "game/start/LocalServers.h"

using namespace engine;

namespace {

// Rounds run from 0 to 5; the odd ones kill the server as well as the game.
constexpr int kCrashes = 6;
constexpr int kPrize = 400, kForOneKill = 70;  // as content/server/rewards.json has them

// The file is the signal between two processes: the fighter writes it after ending its battle, and
// the test waits for it.
std::string EndMark(const std::string& profile) {
    return profile + "/ended";
}

/// This program once more, for the one test below.
class Fighter {
public:
    explicit Fighter(const std::string& profile) {
        process = fork();
        if (process == 0) {
            // Set after the fork, so it changes the child's environment and not that of the test.
            setenv("VELLOA_PROFILE", profile.c_str(), 1);
            execl("/proc/self/exe", "fighter", "--gtest_also_run_disabled_tests",
                  "--gtest_filter=BattleCrashTest.DISABLED_FightsUntilItIsKilled", nullptr);
            // Reached only if execl fails. Unlike exit, _exit runs none of the exit handlers that
            // the child copied from the test.
            _exit(127);
        }
    }
    ~Fighter() {
        // SIGKILL can't be caught, so the game gets no chance to save or say goodbye. The wait
        // then clears away the dead process.
        kill(process, SIGKILL);
        waitpid(process, nullptr, 0);
    }
    // With WNOHANG, 0 means that the child hasn't ended; its id or an error means that it's gone.
    bool IsRunning() const { return waitpid(process, nullptr, WNOHANG) == 0; }

private:
    pid_t process = 0;
};

/// The game on the servers that the settings name.
class BattleCrashTest : public testing::Test {
protected:
    void EnterHangar(const std::string& profileFolder) {
        const std::string gameServer = Setting("game_server");
        // The old client is destroyed before the next is built, so two never share the profile
        // folder.
        client.reset();
        client.emplace(profileFolder, playtest::ClientOptions{},
                       [this] { client->Step(time += playtest::Client::kFrameSeconds); });
        client->SetServers(gameServer, 0);
        client->Launch();
        // The search is repeated while the game runs, and the tutorial is marked as done as soon
        // as the server's data is there.
        ASSERT_TRUE(client->RunUntil([&] {
            if (GameData::ServerDataReceived())
                client->Get<IProfile>().AccomplishedTutorials().Set("battleTutorial", true);
            return client->Game().World().Find<EULAController>() ||
                   client->SceneName() == "scnh_vl2_standart";
        }));
        client->WaitUntilLoaded();
    }

    TemporaryFolder folder;
    std::optional<playtest::Client> client;
    double time = 0;
};

TEST_F(BattleCrashTest, DISABLED_FightsUntilItIsKilled) {
    EnterHangar(std::getenv("VELLOA_PROFILE"));
    StatTable::MyVehicleRank = 1;
    StatTable::IsEnoughPlayers = true;
    client->Get<IBattleStatistics>().BattleStats().Set("ProperEndBattle", 1);
    IProfile& profile = client->Get<IProfile>();
    BattleServer& battles = client->Get<BattleServer>();
    Room room;
    // The process id gives successive fighters rooms of different names.
    room.name = std::to_string(getpid());
    room.properties = Value::Table({{"mp", 1401}, {"lv", 1}, {"gm", 1}});
    bool isStarted = false;
    battles.PrepareToBattle();
    battles.StartBattle(room, *profile.InstalledVehicleUpgrades(),
                        profile.InstalledUserVehicle()->GetRealParameters(), {}, true, true,
                        [&](bool success) { isStarted = success; });
    ASSERT_TRUE(client->RunUntil([&] { return isStarted; }));
    battles.Kill(101, 5);
    battles.EndBattle("", {});
    // Written right after EndBattle returns, so the killing falls while the result may still be on
    // its way.
    WriteFile(EndMark(std::getenv("VELLOA_PROFILE")), "");
    for (;;)
        client->Run(60);
}

TEST_F(BattleCrashTest, EveryBattleIsPaidExactlyOnceDespiteCrashes) {
    for (const char* variable : {"VELLOA_GAME_SERVER", "VELLOA_ROOM_SERVERS"})
        unsetenv(variable);
    setenv("VELLOA_AUTHENTICATION_KEY", playtest::Servers::kKey, 1);
    UseProfileFolder(folder.Path());
    LocalServers servers;
    servers.WaitUntilReady();
    const std::string mark = EndMark(folder.Path());
    for (int i = 0; i < kCrashes; ++i) {
        const Fighter fighter(folder.Path());
        // A fighter that dies early fails the test here instead of leaving it waiting for ever.
        while (!FileExists(mark)) {
            ASSERT_TRUE(fighter.IsRunning());
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        DeleteFile(mark);
        // Waits 0 to 5 ms, a little longer each round, so that the kill hits a different moment of
        // the payment.
        std::this_thread::sleep_for(std::chrono::milliseconds(i));
        // Leaving the round destroys the fighter. In odd rounds it lives on while the server is
        // killed and replaced, and dies after that.
        if (i % 2 == 0) continue;
        const pid_t server = servers.Processes().front();
        kill(server, SIGKILL);
        // The list must be whole again and begin with another process before the next round can
        // rely on the server.
        while (servers.Processes().size() < 2 || servers.Processes().front() == server)
            std::this_thread::yield();
    }
    EnterHangar(folder.Path());
    const int earned = client->Get<IProfile>().Silver() - 1000;
    // Whole division leaves out the pay for time: six battles make 2820, and up to 3289 still
    // counts as six. A lost or doubled battle changes the quotient.
    EXPECT_EQ(earned / (kPrize + kForOneKill), kCrashes) << earned << " with a little for the time";
    // Entering once more must pay nothing further for the same battles.
    EnterHangar(folder.Path());
    EXPECT_EQ(client->Get<IProfile>().Silver() - 1000, earned);
}

}  // namespace
