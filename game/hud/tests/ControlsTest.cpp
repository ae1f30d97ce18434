#include "game/app/Events.h"
#include "game/battle/BattleEvents.h"
#include "game/hud/BattleSettings.h"
#include "game/hud/tests/HudTest.h"
#include "game/settings/Settings.h"

namespace {

using engine::Vector3;

using ControlsTest = HudTest;

TEST_F(ControlsTest, ThreeFingersDriveAimAndFireAtOnce) {
    EnterBattle("touch");
    const Vector3 start = Me().GetObject().Position(), ahead = Me().GetObject().Forward();
    test.Run(
        "finger 1 MoveJoystick 0 80\nfinger 2 TurretJoystick 150 0\nwait 1\nfinger 3 FireButton\nwait 0.1");
    EXPECT_GT(Dot(Me().GetObject().Position() - start, ahead), 1);
    EXPECT_GT(Dot(Me().Turret()->Forward(), Me().GetObject().Right()), 0.2f);
    EXPECT_LT(Me().WeaponReloadingProgress(), 1);
}

TEST_F(ControlsTest, TheBattleSettingsChangeTheKindOfTurretControl) {
    EnterBattle("touch");
    test.Run(R"(
        expect no TurretSpeedJoystick
        tap Menu/Settings
        tap BattleSettings/Speed
        tap BattleSettings/Apply
        wait TurretSpeedJoystick within 1
        expect no TurretJoystick
        wait 1
    )");
    test.Run("finger 1 TurretSpeedJoystick 150 0\nwait 1.5");
    const float yaw = Me().Turret()->LocalEulerAngles().y;
    EXPECT_GT(engine::DeltaAngle(0, yaw), 10);
    test.Run("wait 1");
    EXPECT_NEAR(Me().Turret()->LocalEulerAngles().y, yaw, 0.1f) << "the turret rests with the finger";
}

TEST_F(ControlsTest, ClosingTheBattleSettingsDropsWhatWasNotApplied) {
    EnterBattle();
    const auto state = [this] {
        return std::tuple(Me().ForCam()->LocalPosition().z, BattleSettings::TurretRotationSensitivity(),
                          test.Host().Get<VQ::Settings>().SoundVolume(),
                          Find<SettingsForm>().OfDevice().cameraDistance, Texts("Sound/Percent"));
    };
    test.Run("press O");
    const auto before = state();
    test.Run(R"(
        drag BattleSettings/Sound/Slider -60 0
        drag BattleSettings/Distance/Slider -60 0
        drag BattleSettings/Turret/Slider -60 0
    )");
    EXPECT_NE(state(), before);
    test.Run("press Escape\npress O");
    EXPECT_EQ(state(), before);
}

// The setting shrinks the area that takes the swipes, down to half; so that is over twice as large as the screen.
TEST_F(ControlsTest, AtTheHighestAimingSpeedSwipesStillWorkNearTheEdge) {
    EnterBattle("touch");
    test.Run("tap Menu/Settings\ndrag BattleSettings/Turret/Slider 400 0\ntap BattleSettings/Apply\nwait 1");
    ASSERT_EQ(playtest::FindElements("TurretJoystick").at(0)->LocalScale().x, 0.5f);
    test.Host().Stroke({1000, 300}, {1100, 300}, 0.5);
    EXPECT_GT(Dot(Me().Turret()->Forward(), Me().GetObject().Right()), 0.2f);
}

TEST_F(ControlsTest, ADoubleTapFiresAndTwoQuickSwipesDoNot) {
    EnterBattle("touch");
    test.Host().Get<IProfile>().Settings().fireOnDoubleTap = true;
    const auto touchTwice = [&](std::string_view movement) {
        for (int i = 0; i < 2; ++i)
            test.Run(engine::Format("finger 1 TurretJoystick {0}\nlift 1", movement));
        test.Run("wait 0.1");
    };
    touchTwice("150 0");
    EXPECT_GE(Me().WeaponReloadingProgress(), 1);
    test.Run("wait 1");
    touchTwice("0 0");
    EXPECT_LT(Me().WeaponReloadingProgress(), 1);
}

TEST_F(ControlsTest, OnATouchScreenAButtonHoldsTheThrottle) {
    EnterBattle("touch");
    const Vector3 start = Me().GetObject().Position();
    test.Run("tap CruiseButton\nwait 1.5\nexpect @lblCruiseControlOn");
    EXPECT_GT(Distance(Me().GetObject().Position(), start), 4);
    test.Run("finger 1 MoveJoystick 0 -80\nwait no @lblCruiseControlOn within 1");
}

TEST_F(ControlsTest, CruiseControlAndASlowConnectionAreShown) {
    EnterBattle();
    test.Run("expect no @lblCruiseControlOn\npress R\nwait @lblCruiseControlOn within 1");
    test.Run("press S 0.5\nwait no @lblCruiseControlOn within 1\nexpect no HighPing");
    test.Run("press R\nwait @lblCruiseControlOn within 1");
    Dispatcher::Send(EventId::VehicleKilled, KillEvent{Me().PlayerId(), Me().PlayerId()});
    test.Run("wait no @lblCruiseControlOn within 1");
    Dispatcher::Send(EventId::HighPingAlarm, SwitchEvent{true});
    test.Run("expect HighPing");
}

}  // namespace
