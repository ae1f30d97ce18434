#include "engine/interface/Label.h"
#include "game/hangar/camera/HangarCameraController.h"
#include "game/hangar/stage/HangarVehicle.h"
#include "game/model/IProfile.h"
#include "game/ports/IHangarController.h"
#include "game/start/tests/GameTest.h"
#include "game/ui/localization/ILocalizer.h"
#include "game/ui/windows/MessageBox.h"
#include "game/ui/windows/SplashScreen.h"

using engine::Key;
using engine::SceneObject;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class HangarTest : public ServedGameTest {
protected:
    /// The cover has gone, so the player sees it.
    void Open() {
        Start();
        ASSERT_TRUE(ComesTo("scnh_vl2_standart"));
        ASSERT_TRUE(RunUntil([&] { return !Get<SplashScreen>().IsShown(); }));
    }
    const std::string& Text(std::string_view path) {
        return Window()
            .FindDeep(path.substr(0, path.find('/')))
            ->Find(path.substr(path.find('/') + 1))
            ->Get<engine::Label>()
            ->GetText();
    }
    void Select(int vehicle) { Dispatcher::Send(EventId::VehicleSelected, EventInfo_I(vehicle)); }
};

TEST_F(HangarTest, OnlyTheSelectedVehicleIsShown) {
    Open();
    const HangarVehicle* installed = Get<IProfile>().InstalledHangarVehicle();
    ASSERT_TRUE(installed);
    EXPECT_EQ(installed->GetObject().ChildCount(), 1u);

    // Changed again while the second one still loads.
    Select(6);
    Select(15);
    EXPECT_EQ(installed->GetObject().ChildCount(), 0u);
    ASSERT_TRUE(RunUntil([&] { return game->World().FindAll<HangarVehicleCamParams>().size() == 1; }));
    Frames(20);
    const auto shown = game->World().FindAll<HangarVehicle>();
    ASSERT_EQ(shown.size(), 1u);
    EXPECT_EQ(shown[0]->VehicleId(), 15);
    EXPECT_EQ(shown[0]->GetObject().ChildCount(), 1u);

    Select(99);  // not in the catalogue
    EXPECT_THAT(game->World().FindAll<HangarVehicle>(), IsEmpty());
    EXPECT_THAT(errors, IsEmpty());
}

TEST_F(HangarTest, HeaderFollowsTheProfile) {
    Open();
    auto& profile = Get<IProfile>();
    EXPECT_EQ(Text("Player/Name"), "Red\u00A0Fox");
    EXPECT_THAT(Text("Player/Level"), HasSubstr(std::to_string(profile.Level())));
    EXPECT_EQ(Text("Silver/Amount"), "700");
    ASSERT_TRUE(profile.WriteoffBalance(VQ::Price::Silver(100)));
    EXPECT_EQ(Text("Silver/Amount"), "600");

    // A unit of fuel takes a minute.
    profile.SetFuel(3);
    EXPECT_EQ(Text("Fuel/Amount"), "3/10");
    Frames(20 * 45);
    EXPECT_THAT(Text("Fuel/Time"), HasSubstr("0:1"));
    Frames(20 * 16);
    EXPECT_EQ(Text("Fuel/Amount"), "4/10");
    profile.SetFuel(10);
    EXPECT_EQ(Text("Fuel/Time"), "");
}

TEST_F(HangarTest, DraggingOrbitsTheCamera) {
    Open();
    const SceneObject& rig = game->World().Find<HangarCameraController>()->GetObject();
    const auto turnedIn = [&](int frames) {
        const float before = rig.EulerAngles().y;
        Frames(frames);
        return engine::DeltaAngle(before, rig.EulerAngles().y);
    };
    turnedIn(200);
    const float idle = turnedIn(20);
    EXPECT_GT(idle, 0);

    auto& devices = engine::Devices::Get();
    devices.TouchDown(1, {600, 300});
    Frames(1);
    float turned = 0;
    for (int i = 1; i <= 10; ++i) {
        devices.TouchMove(1, {600.0f - 20 * i, 300});
        turned += turnedIn(1);
    }
    EXPECT_LT(turned, -10);
    devices.TouchUp(1, {400, 300});
    turnedIn(200);
    const float after = turnedIn(20);  // it goes on slowly to where it was turned
    EXPECT_LT(after, 0);
    EXPECT_GE(after, -idle);
    devices.Reset();
}

TEST_F(HangarTest, PlayerBadgeOpensStatistics) {
    PlayerData().Set("OverallBattleStatisticsJson",
                     R"({"BattlesCount": 12, "TotalGivenDamage": 4821, "TotalShoots": 310, "TotalHits": 203,
                         "OverralAccuracy": 65, "TotalFrags": 31, "TotalDeaths": 17})");
    Open();
    Tap("Player");
    ASSERT_EQ(WindowName(), "StatisticsWindow");
    const auto total = [&](std::string_view name) {
        return Window().FindDeep(name)->Find("Value")->Get<engine::Label>()->GetText();
    };
    EXPECT_EQ(total("Battles"), "12");
    EXPECT_EQ(total("Damage"), "4,821");
    EXPECT_EQ(total("Accuracy"), "65");
    EXPECT_EQ(total("Mileage"), ILocalizer::Instance->GetText("NoData"));
    Tap("Back");
    EXPECT_EQ(WindowName(), "MainMenu");
    EXPECT_THAT(errors, IsEmpty());
}

TEST_F(HangarTest, BackKeyClosesOneWindowAtATime) {
    PlayerData().Remove("OverallBattleStatisticsJson");
    Open();
    Tap("Player");
    EXPECT_EQ(Window().FindDeep("Battles")->Find("Value")->Get<engine::Label>()->GetText(), "0");
    Tap("Account");
    ASSERT_EQ(WindowName(), "AccountWindow");
    Tap("Email");
    Press(Key::Escape);  // out of the field
    EXPECT_EQ(WindowName(), "AccountWindow");
    Press(Key::Escape);
    ASSERT_EQ(WindowName(), "StatisticsWindow");
    Tap("Achievements");
    ASSERT_EQ(WindowName(), "AchievementsWindow");
    Press(Key::Escape);
    EXPECT_EQ(WindowName(), "StatisticsWindow");
    Press(Key::Escape);
    EXPECT_EQ(WindowName(), "MainMenu");
    Press(Key::Escape);
    ASSERT_EQ(WindowName(), "QuitWindow");
    Press(Key::Escape);
    EXPECT_EQ(WindowName(), "MainMenu");
    Press(Key::Escape);
    Press(Key::Return);
    EXPECT_TRUE(game->World().IsQuitting());
}

}  // namespace
