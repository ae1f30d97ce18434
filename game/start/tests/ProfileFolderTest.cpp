#include <cstdlib>
#include <filesystem>
#include <gmock/gmock.h>
#include <unistd.h>

#include "engine/system/Preferences.h"
#include "engine/system/Settings.h"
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
        UseProfileFolder("");
    }
    ~ProfileFolderTest() override {
        for (const char* variable :
             {"VELLOA_PROFILE", "VELLOA_GAME_SERVER", "VELLOA_ROOM_SERVERS", "VELLOA_AUTHENTICATION_KEY"})
            unsetenv(variable);
        UseProfileFolder("");
    }

    TemporaryFolder folder;
};

}  // namespace

TEST_F(ProfileFolderTest, OneRunUsesItAtATime) {
    std::optional<ProfileFolder> first(std::in_place);
    EXPECT_EQ(first->Open(), "");
    Preferences::Current().SetText("GUID_Europe", "device");
    ProfileFolder second;
    EXPECT_EQ(second.Open(), "gameRunsAlready");
    EXPECT_TRUE(FilesBelow(DataFolder()).empty()) << "the second has stored nothing";
    first.reset();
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
    // Any of these addresses is this machine, and other processes use the port at others.
    const std::string network = Format("127.{0}.{1}.", getpid() / 250 % 250 + 1, getpid() % 250);
    const auto host = [&](const char* players, const char* address) {
        return GameServer({.address = network + address,
                           .port = 5080,
                           .file = JoinPath(folder.Path(), players),
                           .catalogue = CATALOGUE,
                           .key = "secret"});
    };
    const auto join = [&](const char* address) {
        ProfileFolder profile;
        EXPECT_EQ(profile.Open(network + address), "");
        EXPECT_EQ(Setting("authentication_key"), "secret");
        EXPECT_EQ(Preferences::OfDevice().GetFloat("MusicVolume"), 0.25f);
        return Preferences::Current().GetText("GUID_Europe");
    };
    const auto keepByAddress = [&](const char* address, const std::string& device) {
        Preferences(Format("{0}/guest-at-{1}{2}/data/preferences.json", DataFolder(), network, address))
            .SetText("GUID_Europe", device);
    };
    // Older versions named his folder after the address, so he began anew after each change.
    SignedClient guest("", "secret"), beginner("", "secret");
    {
        GameServer server = host("host.db", "1");
        guest.url = beginner.url = server.Url();
        ASSERT_TRUE(beginner.Start() && guest.Start());
        server.Run([&](Call& call) { call.PlayerById(guest.player).Set("Experience", 900); });
    }
    keepByAddress("5", guest.device);
    keepByAddress("1", beginner.device);
    keepByAddress("4", "of another host");
    {
        const GameServer server = host("host.db", "1");
        EXPECT_EQ(join("1"), guest.device);
    }
    const GameServer moved = host("host.db", "2"), other = host("other.db", "1");
    EXPECT_EQ(join("2"), guest.device);
    EXPECT_EQ(join("1"), "") << "another host has got the old address";
    EXPECT_EQ(ProfileFolder().Open(network + "3"), "HostNotFound");
}
