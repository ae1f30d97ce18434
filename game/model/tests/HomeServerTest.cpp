/*
 * Plays the model against a real game server that runs inside the test, with its database in a
 * temporary folder. The model still talks to the fake server; the test carries each of its
 * requests to the real one through the signed client and hands the answer back. The options have
 * to come first, as their answer brings the token, the device and the time.
 */
#include "engine/system/Files.h"
#include "game/model/catalogue/BodykitData.h"
#include "game/model/profile/UserVehicle.h"
#include "game/model/tests/shared/ModelTest.h"
#include "servers/game/GameServer.h"
#include "servers/game/tests/SignedClient.h"

using namespace engine;

class HomeServerTest : public ModelTest {
protected:
    // Declared before the server, which opens its file in here, so the folder is also the last of
    // the three to go.
    TemporaryFolder folder;
    GameServer home{{.file = folder.Path() + "/players.db", .catalogue = CATALOGUE, .key = "key"}};
    SignedClient client{home.Url()};
};

TEST_F(HomeServerTest, CatalogueAndNewProfilesLoadWithoutErrors) {
    const Value start = client.Ask("/options/load", {{"SystemInfo", "{}"}});
    client.token = start["token"].ToText();
    client.device = start["device"].ToText();
    gameData->SetServerTime(start["time"].ToDouble());
    ASSERT_TRUE(LoadOptions(start["options"]));
    gameData->InitTime();

    profile->LoadDefaults();
    profile->SaveToServer();
    const auto save = [this] {
        // Only reads the waiting request; server.Answer takes it off the list afterwards, so each
        // save has to be followed by one answer.
        const auto& asked = server.requests.front()->form.Fields();
        return client.Ask("/player/save", {asked.begin(), asked.end()});
    };
    server.Answer(WriteJson(save()));
    EXPECT_EQ(errors, "");
    ASSERT_NE(profile->InstalledUserVehicle(), nullptr);
    EXPECT_GT(profile->InstalledUserVehicle()->Armor(), 0);
    EXPECT_THAT(GameData::moduleInventionTimes, testing::Each(testing::Gt(0)));
    EXPECT_GT(profile->LastProfileSaveTimestamp(), 0);
    EXPECT_TRUE(GameData::GetTutorialMapId().has_value());
    EXPECT_TRUE(GameData::vehicleInfos.Has(GameData::CurrentTutorialVehicleId()));
    EXPECT_TRUE(GameData::vehicleInfos.Has(GameData::CurGameFreeVehicleId()));

    // The second save builds on the first, so the player's own settings are kept.
    profile->Settings().invert = !profile->IsInvert();
    const bool chosen = profile->IsInvert();
    profile->SaveToServer();
    const Value answer = save();
    // No profile in the answer means that the server sends nothing to replace the player's own.
    EXPECT_FALSE(answer.Has("profile"));
    server.Answer(WriteJson(answer));
    EXPECT_EQ(client.Profile()["Invert"].ToBool(), chosen);
    EXPECT_EQ(errors, "");
}
