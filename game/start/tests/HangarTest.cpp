/*
 * Plays the hangar in a whole game client and checks what the player would find there: the vehicle
 * on show, the header's texts, the turning camera and the windows. A script run by the fixture's
 * Playtest brings the game to the hangar. After that a test sends events, changes the profile or
 * touches the screen, lets game time pass and reads the result, so the order of these steps is
 * part of what is tested.
 */
#include <gmock/gmock.h>

#include "game/app/Dispatcher.h"
#include "game/app/Events.h"
#include "game/hangar/camera/HangarCameraController.h"
#include "game/hangar/stage/HangarVehicle.h"
#include "game/model/IProfile.h"
#include "game/playtest/Playtest.h"
#include "game/start/Application.h"

using engine::SceneObject;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class HangarTest : public testing::Test {
protected:
    engine::World& World() { return client.Game().World(); }
    void Select(int vehicle) { Dispatcher::Send(EventId::VehicleSelected, ItemEvent{vehicle}); }

    playtest::Playtest test;
    playtest::Client& client = test.Host();
};

TEST_F(HangarTest, OnlyTheSelectedVehicleIsShown) {
    test.Run("start");
    const HangarVehicle* installed = client.Get<IProfile>().InstalledHangarVehicle();
    ASSERT_TRUE(installed);
    EXPECT_EQ(installed->GetObject().ChildCount(), 1u);

    // Changed again while the second one still loads.
    Select(6);
    Select(15);
    // The old model goes at once. The installed pointer isn't used after this, since the frames
    // below may destroy its object.
    EXPECT_EQ(installed->GetObject().ChildCount(), 0u);
    ASSERT_TRUE(client.RunUntil([&] { return World().FindAll<HangarVehicleCamParams>().size() == 1; }));
    // One more second gives vehicle 6 time to arrive late, which would show as a second vehicle or
    // a wrong id.
    client.Run(1);
    const auto shown = World().FindAll<HangarVehicle>();
    ASSERT_EQ(shown.size(), 1u);
    EXPECT_EQ(shown[0]->VehicleId(), 15);
    EXPECT_EQ(shown[0]->GetObject().ChildCount(), 1u);

    Select(99);  // not in the catalogue
    EXPECT_THAT(World().FindAll<HangarVehicle>(), IsEmpty());
    EXPECT_THAT(client.TakeErrors(), IsEmpty());
}

TEST_F(HangarTest, HeaderFollowsTheProfile) {
    test.Run(R"(
        player Silver 700
        level 4
        data options HangarController/refuellingTime 60
        start
        grant NickName "Red Fox"
        restart
    )");
    const auto text = [&](const std::string& selector) { return test.Evaluate("text:MainMenu/" + selector); };
    auto& profile = client.Get<IProfile>();
    EXPECT_EQ(text("Player/Name"), "Red\u00A0Fox");
    EXPECT_THAT(text("Player/Level"), HasSubstr("4"));
    EXPECT_EQ(text("Silver/Amount"), "700");
    ASSERT_TRUE(profile.WriteoffBalance(VQ::Price::Silver(100)));
    EXPECT_EQ(text("Silver/Amount"), "600");

    profile.SetFuel(3);
    EXPECT_EQ(text("Fuel/Amount"), "3/10");
    client.Run(45);
    // A unit of fuel takes 60 seconds: after 45 about 15 remain, and 0:1 matches 0:10 to 0:19. The
    // 16 seconds below make 61, just enough for the fourth unit.
    EXPECT_THAT(text("Fuel/Time"), HasSubstr("0:1"));
    client.Run(16);
    EXPECT_EQ(text("Fuel/Amount"), "4/10");
    profile.SetFuel(10);
    EXPECT_EQ(text("Fuel/Time"), "");
}

TEST_F(HangarTest, DraggingOrbitsTheCamera) {
    test.Run("start");
    const SceneObject& rig = World().Find<HangarCameraController>()->GetObject();
    const auto turnedIn = [&](double seconds) {
        const float before = rig.EulerAngles().y;
        client.Run(seconds);
        // The difference is taken the short way round, so passing from 359 to 1 counts as 2. That
        // holds for less than half a circle per call.
        return engine::DeltaAngle(before, rig.EulerAngles().y);
    };
    turnedIn(10);
    const float idle = turnedIn(1);
    EXPECT_GT(idle, 0);

    auto& devices = engine::Devices::Get();
    devices.TouchDown(1, {600, 300});
    client.Run(playtest::Client::kFrameSeconds);
    float turned = 0;
    for (int i = 1; i <= 10; ++i) {
        devices.TouchMove(1, {600.0f - 20 * i, 300});
        turned += turnedIn(playtest::Client::kFrameSeconds);
    }
    // Ten steps of 20 took the finger from 600 to 400. The idle turn is positive, so only the drag
    // can make the sum negative.
    EXPECT_LT(turned, -10);
    devices.TouchUp(1, {400, 300});
    turnedIn(10);
    const float after = turnedIn(1);  // it goes on slowly to where it was turned
    EXPECT_LT(after, 0);
    EXPECT_GE(after, -idle);
}

// The statistics lie on the server before the start, so the window shows what the client has
// fetched. They have no mileage, which therefore reads as the text for missing data.
TEST_F(HangarTest, PlayerBadgeOpensStatistics) {
    test.GetServers().SetData(
        "player", "OverallBattleStatisticsJson",
        R"({"BattlesCount": 12, "TotalGivenDamage": 4821, "TotalShoots": 310, "TotalHits": 203,
                                  "OverralAccuracy": 65, "TotalFrags": 31, "TotalDeaths": 17})");
    test.Run(R"(
        start
        tap MainMenu/Player
        wait window = StatisticsWindow
        expect text:Battles/Value = 12
        expect text:Damage/Value = "4,821"
        expect text:Accuracy/Value = 65
        expect text:Mileage/Value = @NoData
        tap Back
        wait window = MainMenu
    )");
}

// The first Escape only leaves the text field. In the main menu it opens the question whether to
// quit, where Escape means no and Return means yes.
TEST_F(HangarTest, BackKeyClosesOneWindowAtATime) {
    test.Run(R"(
        start
        tap MainMenu/Player
        expect text:Battles/Value = 0
        tap Account
        tap AccountWindow/Email
        press Escape  # out of the field
        expect window = AccountWindow
        press Escape
        expect window = StatisticsWindow
        tap Achievements
        expect window = AchievementsWindow
        press Escape
        expect window = StatisticsWindow
        press Escape
        expect window = MainMenu
        press Escape
        expect window = QuitWindow
        press Escape
        expect window = MainMenu
        press Escape
        press Return
        expect running = no
    )");
}

}  // namespace
