// How tanks drive, and how the camera follows them.
#include "engine/base/Random.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Renderer.h"
#include "engine/navigation/NavigationMap.h"
#include "engine/physics/Queries.h"
#include "game/app/tests/EventLog.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleEvents.h"
#include "game/battle/map/SpawnPoints.h"
#include "game/hud/BattleSettings.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/vehicle/VehicleCheatSystem.h"
#include "game/vehicle/camera/BattleCamera.h"
#include "game/vehicle/tests/shared/ProvingGround.h"

namespace {

using namespace engine;
using Drive = ProvingGround;

// Drives tanks over flat ground, ramps, cliffs, walls and the open map with simulated input, then
// measures position, speed and tilt, and checks how the camera follows. A test enters a battle
// first, then places tanks with Put or AddEnemy, presses keys through devices or script lines,
// lets time pass with Run (seconds) or RunFrames, and only then compares. Tilt is the angle in
// degrees between a vehicle's own up axis and the world's, so heading doesn't affect it: 0 is
// upright, 180 is on the roof. The camera tests in CameraModes run once for each control mode, and
// the last test builds a playtest of its own.
float Tilt(const VehicleController& vehicle) {
    return Angle(vehicle.GetObject().Up(), Vector3::Up());
}

TEST_F(Drive, RespondsWithinTwoFramesReachesItsSpeedAndComesToRest) {
    EnterBattle();
    // The log opens after the battle is entered and before the key goes down, so the start of the
    // acceleration is the first state in it.
    EventLog<EngineEvent> engineStates(EventId::EngineStateChanged);
    const float odometer = Mine().Odometer();
    devices.Press(Key::W);
    RunFrames(2);
    // The threshold is only 5 mm: it proves that the key took effect within these two frames, not
    // that the tank is fast.
    EXPECT_GT(Position(Mine()).z, 0.005f);
    Run(2);
    EXPECT_NEAR(Mine().CurrentSpeed(), Mine().MaxSpeed(), 0.3f);
    EXPECT_NEAR(Position(Mine()).x, 0, 0.2f);

    devices.Release(Key::W);
    // The tank gets 1.5 seconds to brake. The position taken then is the reference for the next
    // two seconds and for the odometer below.
    Run(1.5);
    const Vector3 stopped = Position(Mine());
    Run(2);
    EXPECT_LT(Distance(Position(Mine()), stopped), 0.002f) << "it neither creeps nor jitters";
    EXPECT_NEAR(stopped.y, kFloor, 0.02f);
    // The tank drove straight along z from about zero, so stopped.z is the distance covered, and
    // the odometer must have grown by that distance times the ratio.
    EXPECT_NEAR(Mine().Odometer() - odometer, stopped.z * GameData::odometerRatio, 0.5f);

    std::vector<EngineState> states;
    for (const EngineEvent& event : engineStates.events)
        states.push_back(event.state);
    // Comparing the whole list also catches a repeated state or a flicker between two states,
    // which a search for single states would miss.
    EXPECT_EQ(states, (std::vector{EngineState::ForwardAcceleration, EngineState::Movement,
                                   EngineState::ForwardBrake, EngineState::Idle}));

    test.Run("press D 1");
    // A second of D must bring the heading from about 0 to between 45 and 85 degrees.
    EXPECT_NEAR(Mine().GetObject().EulerAngles().y, 65, 20);
    EXPECT_LT(Distance(Position(Mine()), stopped), 0.5f) << "it turns on the spot";
}

TEST_F(Drive, InReverseTheSteeringIsInvertedIfThePlayerWantsIt) {
    EnterBattle();
    for (const bool isInverted : {true, false}) {
        // The setting changes in the middle of a battle, so the controller has to follow it
        // without a new start.
        test.Host().Get<IProfile>().Settings().invert = isInverted;
        // Both passes start from the same place with heading 0, so the angle read below is the
        // whole turn.
        Put(Mine(), At(0, 0, 0));
        test.Run("hold D\npress S 1\nrelease D");
        // Euler angles run from 0 to 360. DeltaAngle makes them signed, so a heading of 300 counts
        // as -60.
        const float turned = DeltaAngle(0, Mine().GetObject().EulerAngles().y);
        EXPECT_NEAR(turned, isInverted ? -60 : 60, 30);
    }
}

TEST_F(Drive, AHeavyTankTakesItsTime) {
    EnterBattle();
    // The key presses below drive both of these tanks as well, so they are compared over the same
    // stretch of time.
    const TankControllerVL &weasel = AddEnemy(At(-40, 0, 0), 0, 2, false),
                           &mammoth = AddEnemy(At(40, 0, 0), 0, 10, false);
    // The share of top speed is signed: 1 is full speed ahead, and a negative value means that the
    // tank rolls backwards.
    const auto share = [](const VehicleController& tank) { return tank.CurrentSpeed() / tank.MaxSpeed(); };
    devices.Press(Key::W);
    Run(0.7);
    EXPECT_GT(share(weasel), 0.95f);
    EXPECT_LT(share(mammoth), 0.6f);
    EXPECT_GT(share(mammoth), 0.3f) << "it isn't sluggish";
    Run(1);
    EXPECT_GT(share(mammoth), 0.95f);
    devices.Release(Key::W);
    devices.Press(Key::S);
    Run(0.25);
    // After a quarter of a second in reverse the light tank already rolls back, while the heavy
    // one still carries more than a tenth of its top speed forward.
    EXPECT_LT(share(weasel), 0);
    EXPECT_GT(share(mammoth), 0.1f);
}

TEST_F(Drive, ClimbsAndHoldsOnSlopesButNotOnCliffs) {
    EnterBattle();
    struct Case {
        float degrees;
        bool climbs;
    };
    // The limit lies somewhere between 37 and 43 degrees. Cases close to it on both sides keep a
    // change of grip or engine force from shifting it unnoticed.
    for (const auto [degrees, climbs] : {Case{15, true}, Case{28, true}, Case{37, true}, Case{43, false},
                                         Case{46, false}, Case{50, false}, Case{70, false}}) {
        SCOPED_TRACE(degrees);
        // A negative angle about x raises the far end, so the ramp climbs in the direction in
        // which the tank drives.
        SceneObject& ramp = AddBlock({}, {30, 2, 120}, {-degrees, 0, 0});
        // The block is 2 thick. Moving its centre one unit against its own up axis puts the upper
        // face through the point at z = 10, so the slope rises from the platform there at any
        // angle.
        ramp.SetPosition(At(0, 0, 10) - ramp.Up());
        Put(Mine(), At(0, 0, 0));
        devices.Press(Key::W);
        Run(4);
        // This is measured with the key still down. A climbing tank leans as much as its ramp,
        // with 3 degrees to spare, while one at a cliff has to stay below 20.
        EXPECT_LT(Tilt(Mine()), climbs ? degrees + 3 : 20) << "it doesn't stand up against a cliff";
        devices.Release(Key::W);
        Run(2);
        const Vector3 reached = Position(Mine());
        // Four metres up is well beyond the foot: on the 15 degree ramp the tank must have come
        // about 15 m past it.
        EXPECT_EQ(reached.y > kFloor + 4, climbs) << reached.y - kFloor;
        Run(2);
        // Holding still without throttle is asked only of tanks that stand on the slope.
        if (climbs) {
            EXPECT_LT(Distance(Position(Mine()), reached), 0.1f);
        }
        test.Run("press S 4");
        EXPECT_LT(Position(Mine()).z, reached.z - 8) << "it can back away";
        // The next ramp goes to the same place, so this one has to be gone before it is added.
        ramp.DestroyNow();
    }
}

TEST_F(Drive, PushesAgainstACliffWithItsBowSlightlyRaised) {
    EnterBattle();
    TankControllerVL &light = AddEnemy(At(-40, 0, 0), 0, 2, false),
                     &heavy = AddEnemy(At(40, 0, 0), 0, 10, false);
    // At its foot lies a slope that they could climb.
    for (const float footDegrees : {25.0f, 35.0f}) {
        for (const float footLength : {2.0f, 5.0f}) {
            SCOPED_TRACE(Format("{0} m of {1} degrees", footLength, footDegrees));
            // The foot and the cliff are 120 wide, so they reach all three tanks, which stand at x
            // = -40, 0 and 40.
            SceneObject& foot = AddBlock({}, {120, 2, 60}, {-footDegrees, 0, 0});
            foot.SetPosition(At(0, 0, 10) - foot.Up());
            SceneObject& cliff = AddBlock({}, {120, 2, 60}, {-65, 0, 0});
            // The cliff's face crosses platform level footLength behind the start of the slope,
            // but it leans away, so the slope runs on a little further. With 25 degrees and 2 m
            // the two faces meet about 1.2 m up and 2.6 m behind the foot.
            cliff.SetPosition(At(0, 0, 10 + footLength) - cliff.Up());
            // The yaw grows before each use, so the own tank, the light and the heavy one meet the
            // cliff at 10, 20 and 30 degrees.
            float yaw = 0;
            for (TankControllerVL* tank : {&Mine(), &light, &heavy})
                Put(*tank, At(Position(*tank).x, 0, 0), yaw += 10);
            devices.Press(Key::W);
            Run(3);
            // Three seconds of driving bring them to the cliff. From then on each frame is
            // checked, because a tank that rears up and drops back would pass a single check at
            // the end.
            for (int frame = 0; frame < 60; ++frame) {
                RunFrames(1);
                for (const TankControllerVL* tank : {&Mine(), &light, &heavy})
                    ASSERT_LT(Tilt(*tank), 20) << "vehicle " << tank->VehicleId();
            }
            devices.Release(Key::W);
            foot.DestroyNow(), cliff.DestroyNow();
        }
    }
}

TEST_F(Drive, SlidesAlongWallsAndOtherTanks) {
    EnterBattle();
    // The wall is 2 wide around x = 6, so its near face is at x = 5. Staying below that shows that
    // the tank went along it and not through.
    AddBlock(At(6, 3, 0), {2, 8, 280});
    Put(Mine(), At(0, 0, 0), 40);
    test.Run("press W 3");
    EXPECT_GT(Position(Mine()).z, 15);
    EXPECT_LT(Position(Mine()).x, 5);
    EXPECT_LT(Tilt(Mine()), 5);

    const TankControllerVL& enemy = AddEnemy(At(-40, 0, 0), 0, 10);
    // The tank starts 6 m to the left of the enemy and 6 m behind it, and heads at it at an angle.
    // It must scrape past, and the height check below shows that it didn't climb on top.
    Put(Mine(), At(-46, 0, -6), 35);
    test.Run("press W 3");
    EXPECT_GT(Position(Mine()).z, Position(enemy).z + 5);
    EXPECT_NEAR(Position(Mine()).y, kFloor, 0.1f);
}

TEST_F(Drive, RightsItselfAndDrivesOn) {
    EnterBattle();
    // On its roof, on its side and with its bow to the sky, each time dropped from 2.5 m.
    for (const Vector3 angles : {Vector3{0, 0, 180}, Vector3{0, 0, 90}, Vector3{-90, 0, 0}}) {
        Mine().MakeRespawn(At(0, 2.5f, 0), Quaternion::Euler(angles), true);
        Run(2);
        EXPECT_LT(Tilt(Mine()), 2);
        const Vector3 start = Position(Mine());
        test.Run("press W 1");
        EXPECT_GT(Distance(Position(Mine()), start), 4);
    }
}

TEST_F(Drive, CrawlsOnWhenItsHullIsBeached) {
    EnterBattle();
    // Two ledges carry the sides of the hull, and nothing is under the tracks.
    for (const float side : {-1.0f, 1.0f})
        AddBlock(At(side * 3.1f, 1, 0), {4, 2, 6});
    // The ledges are 2 high and leave a gap of 2.2 between them, from x = -1.1 to 1.1. The tank is
    // set down just above their tops.
    Put(Mine(), At(0, 2.2f, 0));
    Run(2);
    // Had it slipped off the ledges, the drive below would prove nothing, so the test stops here.
    ASSERT_GT(Position(Mine()).y, kFloor + 1);
    test.Run("press W 4");
    // The ledges end at z = 3, so at 8 the tank has left them behind.
    EXPECT_GT(Position(Mine()).z, 8);
}

TEST_F(Drive, EveryVehicleSurvivesRecklessDrivingOnTheMap) {
    EnterBattle();
    std::vector<TankControllerVL*> tanks = {&Mine()};
    Mine().MakeRespawn(true, false);
    for (const auto& [id, info] : GameData::vehicleInfos) {
        tanks.push_back(&AddEnemy(At(10.0f * id - 80, 0, 30), 0, id, false));
        tanks.back()->MakeRespawn(true, false);
    }
    // Opened after the respawns above, so that it holds only those that happen during the drive.
    EventLog<PlayerEvent> rescues(EventId::VehicleRespawned);
    std::vector<int> framesOffGround(tanks.size());
    // The fixed seed repeats the same turns in each run, so a failure can be reproduced.
    Random random(7);
    for (int turn = 0; turn < 40; ++turn) {
        devices.ReleaseAll();
        RunFrames(1);
        // Each fifth turn goes backwards, which gives 8 of 40.
        devices.Press(turn % 5 == 4 ? Key::S : Key::W);
        // 0 steers right and 1 left. Any other number drives straight on.
        if (const int side = random.Int(0, 4); side < 2) devices.Press(side ? Key::A : Key::D);
        for (int frame = 0; frame < 60; ++frame) {
            RunFrames(1);
            for (std::size_t i = 0; i < tanks.size(); ++i) {
                // This counts frames in a row: one frame on the ground with less than 60 degrees
                // of tilt sets it back to 0. The counters live outside the turns, so a tank that
                // hangs across two turns is caught too.
                framesOffGround[i] =
                    tanks[i]->IsOnGround() && Tilt(*tanks[i]) < 60 ? 0 : framesOffGround[i] + 1;
                const Vector3 position = Position(*tanks[i]);
                ASSERT_LT(framesOffGround[i], 75) << "vehicle " << tanks[i]->VehicleId() << " hangs at "
                                                  << position.x << " " << position.y << " " << position.z;
            }
            const Vector3 eye = Camera::Main()->GetObject().Position();
            ASSERT_TRUE(CastRay(eye, -Vector3::Up(), 200, {"Terrain"})) << "the camera is below the ground";
        }
    }
    EXPECT_TRUE(rescues.events.empty()) << "a vehicle fell through the ground";
}

TEST_F(Drive, DeveloperKeysMoveTurnAndSlowTheGun) {
    EnterBattle();
    VehicleController::VehiclePlayerCheatSystem cheats(Mine());
    const auto press = [&](std::initializer_list<Key> keys) {
        for (const Key key : keys)
            devices.Press(key);
        RunFrames(1);
        // The cheats are ticked by hand while the keys are still down. The two frames after the
        // release let the new pose settle before it is read.
        cheats.Tick();
        devices.ReleaseAll();
        RunFrames(2);
    };
    const float rof = Mine().ROF();
    // Keypad8 moves the tank 50 m forward. Keypad1 would turn it, but here it only changes the
    // rate of fire, since the move wins.
    press({Key::Keypad8, Key::Keypad1});
    EXPECT_NEAR(Position(Mine()).z, 50, 0.1f);
    EXPECT_NEAR(Mine().GetObject().Forward().x, 0, 0.01f) << "a move takes precedence over a turn";
    EXPECT_FLOAT_EQ(Mine().ROF(), rof / 5);
    press({Key::Keypad1});
    // Alone, Keypad1 turns by -45 degrees, which reads as 315, and its second press gives the gun
    // its full rate back.
    EXPECT_NEAR(Mine().GetObject().EulerAngles().y, 315, 0.5f);
    EXPECT_FLOAT_EQ(Mine().ROF(), rof);
}

// --- Camera

TEST_F(Drive, MouseAndStickTurnTheViewAlikeAtAnyFrameRate) {
    EnterBattle();
    devices.AddPad(1, "Pad");
    const SceneObject& camera = Camera::Main()->GetObject();
    /// How far it turns in half a second, while the mouse moves by so many pixels or the stick is held.
    const auto turn = [&](double framesPerSecond, float pixels, float stick) {
        // What is left of an earlier movement has to die down first, or it would count towards
        // this turn.
        Run(1);
        const float before = camera.EulerAngles().y;
        devices.MoveAxis(1, PadAxis::RightX, stick);
        // Half a second is framesPerSecond / 2 steps. At 60 that makes 30 steps of 3.33 pixels for
        // 100 pixels, at 150 it makes 75 steps of 1.33, so the mouse covers the same way at any
        // rate.
        for (double left = framesPerSecond / 2; left > 0; --left) {
            devices.MoveMouse(devices.GetMouse().position,
                              {pixels * 2 / static_cast<float>(framesPerSecond), 0});
            World::Current().Step(1 / framesPerSecond);
        }
        devices.MoveAxis(1, PadAxis::RightX, 0);
        // The view may still glide after the input ends, and that part belongs to the result.
        Run(1);
        return DeltaAngle(before, camera.EulerAngles().y);
    };
    for (const bool isZoomed : {false, true}) {
        // The zoom stays on for the rest of the pass, so the unzoomed pass has to come first.
        if (isZoomed) test.Run("press LeftShift\nwait 0.5");
        // Both values at 60 frames per second are the yardstick for the other rates, which may
        // differ by a tenth.
        const float byMouse = turn(60, 100, 0), byStick = turn(60, 0, 1);
        EXPECT_NEAR(byMouse, isZoomed ? 3.8f : 12.5f, 0.5f);
        EXPECT_GT(byStick, isZoomed ? 8 : 40);
        for (const double framesPerSecond : {30, 150}) {
            EXPECT_NEAR(turn(framesPerSecond, 100, 0), byMouse, 0.1f * byMouse);
            EXPECT_NEAR(turn(framesPerSecond, 0, 1), byStick, 0.1f * byStick);
        }
        BattleSettings::Instance->SetTurretRotationSensitivity(0);
        EXPECT_GT(turn(60, 100, 0), 0.15f * byMouse) << "the lowest aiming speed still turns it";
        // The zoomed pass measures its own yardstick next and must not do so at the lowest speed.
        BattleSettings::Instance->SetTurretRotationSensitivity(0.5f);
    }
}

// Runs each camera test once per control mode. SetUp already enters the battle with the mode as
// its argument, so the tests don't enter it themselves.
class CameraModes : public ProvingGround, public testing::WithParamInterface<const char*> {
protected:
    void SetUp() override { EnterBattle(GetParam()); }
    BattleCamera& Rig() { return test.Host().Get<BattleCamera>(); }
    static Vector3 Eye() { return Camera::Main()->GetObject().Position(); }
};
INSTANTIATE_TEST_SUITE_P(, CameraModes, testing::Values("", "touch"),
                         [](const auto& info) { return *info.param ? "Touch" : "Mouse"; });

TEST_P(CameraModes, KeepsItsDistanceWhenTheTankIsBackedAgainstAWall) {
    // The wall's near face is at z = -5.5, closer than the camera's usual place. It is 20 high and
    // 60 wide, so the camera can't get its distance by looking over or around it.
    AddBlock(At(0, 10, -6), {60, 20, 1});
    test.Run("press S 2\nwait 1");
    EXPECT_GT(Distance(Eye(), Mine().Turret()->Position()), 6);
    EXPECT_TRUE(Mine().IsVisible());
    // In viewport coordinates a positive z lies in front of the camera, and y runs from 0 at the
    // bottom to 1 at the top.
    const Vector3 muzzle = Camera::Main()->WorldToViewport(Mine().ShotPoint()->Position());
    EXPECT_GT(muzzle.z, 0);
    EXPECT_GT(muzzle.y, 0.25f) << "the gun is in view";
    EXPECT_LT(muzzle.y, 0.5f) << "below the targets";
}

TEST_P(CameraModes, GlidesPastSceneryInsteadOfJumping) {
    const auto distance = [&] { return Distance(Eye(), Mine().Turret()->Position()); };
    // Besides measuring, this lets 45 frames pass, so the distance read after it is the one at
    // which the camera has settled.
    const auto largestStep = [&] {
        float largest = 0;
        for (int frame = 0; frame < 45; ++frame) {
            const float before = distance();
            RunFrames(1);
            largest = std::max(largest, std::abs(distance() - before));
        }
        return largest;
    };
    Run(1);
    const float usual = distance();
    SceneObject& wall = AddBlock(At(0, 10, -6), {60, 20, 1});
    EXPECT_LT(largestStep(), 0.8f);
    EXPECT_LT(distance(), usual - 2);

    const float atWall = distance();
    test.Run("press LeftShift\nwait 0.5\npress LeftShift");
    // There is no wait after the zoom ends: the camera must be at the near distance at once and
    // not glide there through the wall.
    EXPECT_NEAR(distance(), atWall, 0.1f) << "the zoom ends before the wall, not behind it";

    wall.DestroyNow();
    EXPECT_LT(largestStep(), 0.8f);
    EXPECT_NEAR(distance(), usual, 0.5f);

    // The same block counts as ground once it has a NavigationMap. The camera must then come close
    // within two frames, without the slow glide.
    AddBlock(At(0, 10, -6), {60, 20, 1}).Add<NavigationMap>();
    RunFrames(2);
    EXPECT_LT(distance(), usual - 2) << "the ground doesn't dissolve";
}

TEST_P(CameraModes, SeesThroughATankThatHidesTheOwnOne) {
    TankControllerVL& behind = AddEnemy(At(0.5f, 0, -6), 90);
    TankControllerVL& beside = AddEnemy(At(7, 0, 2));
    const auto& renderer = *behind.BodyMeshTransform()->GetInChildren<MeshRenderer>();
    // A renderer with its own value for this property can't be drawn together with others, so a
    // missing override stands for shared draw calls.
    const auto sharesDrawCalls = [&] { return !renderer.Overrides().Has(PropertyName("_Transparency")); };
    Run(0.5);
    EXPECT_GT(behind.Transparency(), 0.5f);
    EXPECT_FALSE(sharesDrawCalls());
    EXPECT_EQ(beside.Transparency(), 0);
    EXPECT_EQ(Mine().Transparency(), 0);
    test.Run("press LeftShift");
    EXPECT_EQ(behind.Transparency(), 0) << "the zoomed view hides nothing";
    test.Run("press LeftShift\nwait 0.5");
    EXPECT_GT(behind.Transparency(), 0.5f);
    // In front of the own tank it no longer stands between that tank and the camera.
    Put(behind, At(0, 0, 20));
    Run(0.5);
    EXPECT_EQ(behind.Transparency(), 0);
    // A value of 0 isn't enough: the override itself must be gone, or the tank would go on costing
    // extra draw calls.
    EXPECT_TRUE(sharesDrawCalls()) << "as before";
}

TEST_P(CameraModes, ZoomHidesTheTankAndDeathShowsTheKiller) {
    const float fieldOfView = Camera::Main()->fieldOfView;
    test.Run("press LeftShift\nwait 0.5");
    EXPECT_LT(Camera::Main()->fieldOfView, fieldOfView / 2);
    EXPECT_FALSE(Mine().IsVisible());

    TankControllerVL& killer = AddEnemy(At(30, 0, 30));
    // The death is only announced, with the victim first and the killer second, so no shot has to
    // be fired and hit.
    Dispatcher::Send(EventId::VehicleKilled, KillEvent{Mine().PlayerId(), killer.PlayerId()});
    ASSERT_TRUE(test.Host().RunUntil([&] { return Rig().State() == CameraState::OtherFollower; }));
    Run(0.5);
    EXPECT_LT(Distance(Eye(), Position(killer)), 15);
    // The exact comparison shows that death ends the zoom completely, although the player never
    // left it.
    EXPECT_EQ(Camera::Main()->fieldOfView, fieldOfView);
    EXPECT_FALSE(Mine().IsVisible()) << "it is dead";

    ASSERT_TRUE(test.Host().RunUntil([&] { return Mine().IsAvailable(); }));
    EXPECT_EQ(Rig().State(), CameraState::MainFollower);
    EXPECT_TRUE(Mine().IsVisible());
    EXPECT_EQ(Mine().Armor(), Mine().MaxArmor());
}

TEST(CameraTest, SceneryThatDissolvedInABattleIsWholeAfterIt) {
    playtest::Playtest test({.draws = true});
    test.Run("start\ninclude parts/enter-battle");
    // Both values are shader globals, which don't belong to any object of the battle. They are
    // read anew at each call, so the same helpers serve before and after it.
    const auto dissolvedDistance = [] {
        return Graphics::Current().Globals().GetFloat(PropertyName("_DissolvedDistance"));
    };
    // The sphere that scenery must not hide: its centre and radius.
    const auto shownSphere = [] {
        return Graphics::Current().Globals().GetVector(PropertyName("_ViewTarget"));
    };
    // The turret belongs to the battle, so this reference may be used only until the exit below.
    const SceneObject& turret = *BattleController::MyVehicle()->Turret();
    SceneObject& wall = SceneObject::Create("Wall");
    wall.SetLayer(LayerByName("Terrain"));
    // Four metres behind the turret, the wall stands between it and the camera.
    wall.SetPose(turret.Position() - turret.Forward() * 4, turret.Rotation());
    wall.Add<BoxCollider>().SetSize({20, 20, 1});
    test.Run("wait 0.5");
    EXPECT_GT(dissolvedDistance(), 0);
    EXPECT_LT(Distance({shownSphere().x, shownSphere().y, shownSphere().z}, turret.Position()), 0.5f);
    EXPECT_GT(shownSphere().w, 1);
    test.Run("press Tab\ntap Exit\nwait window = AfterBattleStatistic");
    // Nothing of the battle resets these by being destroyed. Left above 0, they would go on
    // dissolving scenery outside it.
    EXPECT_EQ(dissolvedDistance(), 0);
    EXPECT_EQ(shownSphere().w, 0);
}

}  // namespace
