/*
 * Checks which folder a run of the game uses and which player it therefore is. A server recognises
 * a player by the device id, kept as GUID_Europe in the preferences of the open folder, so the
 * tests compare that id or the player's number on the server. ProfileFolder::Open takes the
 * player's own folder or, for another host, a guest's folder below it; DataFolder and
 * Preferences::Current follow that choice. An empty result means success, anything else is the
 * reason for refusing.
 */
#include <cstdlib>
#include <filesystem>
#include <gmock/gmock.h>
#include <thread>
#include <unistd.h>

#include "engine/system/Preferences.h"
#include "engine/system/Settings.h"
#include "game/model/IProfile.h"
#include "game/start/Application.h"
#include "game/start/LocalServers.h"
#include "game/start/ProfileFolder.h"
#include "servers/game/GameServer.h"
#include "servers/game/Requests.h"
#include "servers/game/tests/SignedClient.h"

using namespace engine;

namespace {

class ProfileFolderTest : public testing::Test {
protected:
    ProfileFolderTest() {
        setenv("VELLOA_PROFILE", folder.Path().c_str(), 1);
        // Drops a folder chosen earlier, so that the variable set above counts. The destructor
        // does the same once the variable is gone.
        UseProfileFolder("");
    }
    ~ProfileFolderTest() override {
        ForgetServers();
        unsetenv("VELLOA_PROFILE");
        UseProfileFolder("");
    }
    // The servers of a run announce themselves in these variables. Left set, they would make the
    // next run join that server instead of starting its own.
    static void ForgetServers() {
        for (const char* variable :
             {"VELLOA_GAME_SERVER", "VELLOA_ROOM_SERVERS", "VELLOA_AUTHENTICATION_KEY"})
            unsetenv(variable);
    }

    /// Another machine: any such address is this one, and other processes use the port at others.
    const std::string network = Format("127.{0}.{1}.", getpid() / 250 % 250 + 1, getpid() % 250);
    // The file decides which host this is, the address only where it is found. For process 12345
    // the middle numbers of the address are 12345 / 250 % 250 + 1 = 50 and 12345 % 250 = 95, so
    // tests running side by side rarely meet on the port.
    GameServer Host(const char* players, const char* address) const {
        return GameServer({.address = network + address,
                           .port = 5080,
                           .file = JoinPath(folder.Path(), players),
                           .catalogue = CATALOGUE,
                           .key = "secret"});
    }

    TemporaryFolder folder;
};

}  // namespace

TEST_F(ProfileFolderTest, OneRunUsesItAtATime) {
    // Optional, so that the first run can end in the middle of the test.
    std::optional<ProfileFolder> first(std::in_place);
    EXPECT_EQ(first->Open(), "");
    Preferences::Current().SetText("GUID_Europe", "device");
    ProfileFolder second;
    EXPECT_EQ(second.Open(), "gameRunsAlready");
    EXPECT_TRUE(FilesBelow(DataFolder()).empty()) << "the second has stored nothing";
    first.reset();
    // The object that was refused can be used again. The id was only in memory while the first run
    // lasted, as the empty folder shows, and has to be in the file now.
    EXPECT_EQ(second.Open(), "");
    EXPECT_EQ(Preferences(JoinPath(DataFolder(), "preferences.json")).GetText("GUID_Europe"), "device");
}

TEST_F(ProfileFolderTest, UnreadablePreferencesMakeNoNewPlayer) {
    const std::string file = JoinPath(DataFolder(), "preferences.json");
    Preferences(file).SetText("GUID_Europe", "device");
    const std::string good = ReadFile(file);
    DeleteFile(file);
    MakeFolder(file);  // reading it fails, for root too
    ProfileFolder profile;
    EXPECT_EQ(profile.Open(), "serverDataUnreadable");
    // The failed opening must leave the good copy alone. Going on with empty preferences would
    // lose the device id, and with it the player.
    EXPECT_EQ(ReadFile(file + ".backup"), good);
    std::filesystem::remove(file);
    WriteFile(file, good);
    EXPECT_EQ(profile.Open(), "");
    EXPECT_EQ(Preferences::Current().GetText("GUID_Europe"), "device");
}

TEST_F(ProfileFolderTest, AGuestStaysTheSameWhenTheHostsAddressChanges) {
    // What belongs to him and not to the player goes along, also from an older version.
    WriteFile(JoinPath(DataFolder(), "settings.json"), R"({"authentication_key": "secret"})");
    Preferences(JoinPath(DataFolder(), "preferences.json")).SetFloat("MusicVolume", 0.25f);
    const auto join = [&](const char* address) {
        // Lasts for one call, so each join opens the folder anew, like a new run of the game.
        ProfileFolder profile;
        EXPECT_EQ(profile.Open(network + address), "");
        EXPECT_EQ(Setting("authentication_key"), "secret");
        EXPECT_EQ(Preferences::OfDevice().GetFloat("MusicVolume"), 0.25f);
        EXPECT_EQ(Preferences::OfDevice().GetFloat("SoundVolume"), 0.5f);
        return Preferences::Current().GetText("GUID_Europe");
    };
    const auto keepByAddress = [&](const char* address, const std::string& device) {
        // Writes the folder as an older version left it. Only these have a SoundVolume, and only
        // the main folder has a MusicVolume, so the checks in join show that both were taken over.
        Preferences stored(
            Format("{0}/guest-at-{1}{2}/data/preferences.json", DataFolder(), network, address));
        stored.SetText("GUID_Europe", device);
        stored.SetFloat("SoundVolume", 0.5f);
    };
    // Older versions named his folder after the address, so he began anew after each change.
    SignedClient guest("", "secret"), beginner("", "secret");
    {
        GameServer server = Host("host.db", "1");
        guest.url = beginner.url = server.Url();
        ASSERT_TRUE(beginner.Start() && guest.Start());
        // Two old folders hold ids that this host knows. The experience marks the guest as the one
        // who has played, so his id must win although the beginner's folder bears the host's
        // present address.
        server.Run([&](Call& call) { call.PlayerById(guest.player).Set("Experience", 900); });
    }
    keepByAddress("5", guest.device);
    keepByAddress("1", beginner.device);
    keepByAddress("4", "of another host");
    {
        // Opening asks the host who it is, so a server has to run during the join. It ends with
        // the block, which frees the address for the other host.
        const GameServer server = Host("host.db", "1");
        EXPECT_EQ(join("1"), guest.device);
    }
    // The moved server has the same players at a new address, so the guest keeps his id. The other
    // one has the old address but different players, so he begins there without an id.
    const GameServer moved = Host("host.db", "2"), other = Host("other.db", "1");
    EXPECT_EQ(join("2"), guest.device);
    EXPECT_EQ(join("1"), "") << "another host has got the old address";
    EXPECT_EQ(ProfileFolder().Open(network + "3"), "HostNotFound");
}

TEST_F(ProfileFolderTest, HeIsTheSameOnEachServerHoweverHeGoesBackAndForth) {
    // Runs the game until it knows its player, like the main program.
    const auto play = [](const std::string& host = "") {
        // The folder is opened first, because the servers and the game created after it keep their
        // data there.
        ProfileFolder profile;
        EXPECT_EQ(profile.Open(host), "");
        LocalServers servers;
        Application game;
        servers.WaitUntilReady();
        game.Start();
        const auto& player = game.Services().Get<IProfile>();
        // The id is 0 until the server has answered. Each frame takes 10 ms of game time and at
        // least as much real time, so a run gives up after about a minute and returns 0, which
        // fails the check.
        for (int frame = 0; frame < 6000 && player.ID() == 0; ++frame) {
            game.World().Step(0.01);
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        // Also forgets a server named by the test, so a run that should join it needs nameServer
        // again.
        ForgetServers();
        return player.ID();
    };
    const auto nameServer = [&] {
        setenv("VELLOA_GAME_SERVER", Format("http://{0}1:5080/", network).c_str(), 1);
        setenv("VELLOA_AUTHENTICATION_KEY", "secret", 1);
    };
    GameServer server = Host("host.db", "1");
    SignedClient host(server.Url(), "secret");
    ASSERT_TRUE(host.Start());

    // The host has just become player 1 on his server, so the next to come there is 2. On his own
    // server the player is the first.
    constexpr int own = 1, guest = 2;
    const std::string ownFolder = DataFolder();
    EXPECT_EQ(play(), own);
    const std::string ownDevice = Preferences::Current().GetText("GUID_Europe");
    nameServer();
    EXPECT_EQ(play(), guest);
    const std::string guestFolder = DataFolder();
    EXPECT_THAT(guestFolder, testing::StartsWith(ownFolder + "/guest-of-"));
    const std::string guestDevice = Preferences::Current().GetText("GUID_Europe");
    EXPECT_EQ(play(), own);
    EXPECT_EQ(Preferences::Current().GetText("GUID_Europe"), ownDevice);
    // The run before has cleared the key. This time the server is named by the argument and not by
    // the variable, and must still find the same guest.
    setenv("VELLOA_AUTHENTICATION_KEY", "secret", 1);
    EXPECT_EQ(play(network + "1"), guest);

    // An older version kept one device id for all servers, that of the last one, and another for who had joined the host.
    std::filesystem::remove_all(guestFolder);
    SignedClient joined(server.Url(), "secret");
    ASSERT_TRUE(joined.Start());
    Preferences(guestFolder + "/data/preferences.json").SetText("GUID_Europe", joined.device);
    // Two ids now compete: the guest's folder holds that of the newly joined player, and the own
    // folder gets that of player 2. The experience lets player 2 win.
    server.Run([](Call& call) { call.PlayerById(guest).Set("Experience", 900); });
    UseProfileFolder("");
    Preferences::Current().SetText("GUID_Europe", guestDevice);
    // The next run reads the file anew, so the id has to be written before it starts.
    Preferences::Current().Flush();
    nameServer();
    EXPECT_EQ(play(), guest);

    nameServer();
    ProfileFolder hosting, second;
    // The second argument marks this run as a host, which outweighs the server named in the
    // variables.
    EXPECT_EQ(hosting.Open("", true), "");
    EXPECT_EQ(DataFolder(), ownFolder) << "who is a host himself plays his own game";
    std::filesystem::remove_all(guestFolder);
    // The two runs can be open together because their folders differ. With the guest's folder
    // removed, an id could only come from the own folder, which is in use, so he starts without
    // one.
    EXPECT_EQ(second.Open(network + "1"), "");
    EXPECT_EQ(Preferences::Current().GetText("GUID_Europe"), "") << "his player is in the other game";
}
