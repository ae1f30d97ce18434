// Tanks that run into walls and into each other.
#include "game/vehicle/tests/shared/ProvingGround.h"

namespace {

using namespace engine;

struct Collisions : ProvingGround {
    /// Holds full throttle, and fails when one of the tanks leaves the ground or rears up.
    void ExpectLevelAtFullThrottle(std::initializer_list<const VehicleController*> tanks, int frames) {
        // The worst values over all frames and tanks are kept, so a short hop fails as well, even
        // if the tank has settled by the end.
        float height = 0, tilt = 0;
        devices.Press(Key::W);
        for (int frame = 0; frame < frames; ++frame) {
            RunFrames(1);
            for (const VehicleController* tank : tanks) {
                // The absolute value makes sinking into the ground count like rising from it.
                height = std::max(height, std::abs(Position(*tank).y - kFloor));
                tilt = std::max(tilt, Angle(tank->GetObject().Up(), Vector3::Up()));
            }
        }
        // The key goes up before the checks and before the caller places its tanks for the next
        // case.
        devices.Release(Key::W);
        EXPECT_LT(height, 0.3f);
        EXPECT_LT(tilt, 10);
    }
};

// For each vehicle the other tank first stands still and then drives, at four angles and two
// sideways offsets, which makes 16 rams each.
TEST_F(Collisions, RammingTanksStayOnTheGround) {
    EnterBattle();
    // The lowest and the tallest hull. Both have a bot's mass, 100 times their own.
    for (const int vehicleId : {2, 10}) {
        TankControllerVL& other = AddEnemy(At(0, 0, 40), 0, vehicleId);
        for (const bool drives : {false, true}) {
            other.SetEnabled(drives);
            for (const float yaw : {180.0f, 150.0f, 90.0f, 45.0f}) {
                for (const float offset : {0.0f, 1.8f}) {
                    SCOPED_TRACE(Format("vehicle {0}, drives {1}, yaw {2}, offset {3}", vehicleId, drives,
                                        yaw, offset));
                    // Both reach the origin at the same time.
                    const float runUp = drives ? 8 * other.MaxSpeed() / Mine().MaxSpeed() : 0;
                    // The other tank leaves first, so that mine is not set down inside it where
                    // the previous ram ended.
                    Put(other, At(0, 0, 100));
                    Put(Mine(), At(offset, 0, -8));
                    // The start lies behind the origin along the tank's own heading. At yaw 180
                    // that is on the positive z side, which gives a head-on ram.
                    Put(other, At(0, 0, 0) - Quaternion::Euler(0, yaw, 0) * Vector3::Forward() * runUp, yaw);
                    ExpectLevelAtFullThrottle({&Mine(), &other}, 80);
                }
            }
        }
        // The tank is parked far aside and switched off, so that the next vehicle finds the lane
        // empty. The id in z keeps the parked ones apart.
        Put(other, At(-100, 0, 10.0f * vehicleId));
        other.SetEnabled(false);
    }
}

TEST_F(Collisions, ATankPushesOneOfEqualMassAndDoesNotClimbAWall) {
    EnterBattle();
    TankControllerVL& other = AddEnemy(At(0, 0, 8), 90);
    // A bot's mass is far above that of its hull, so without this line mine could not push it.
    other.Rb().SetMass(Mine().Rb().Mass());
    ExpectLevelAtFullThrottle({&Mine(), &other}, 120);
    // Moving from 8 past 9 shows that it was pushed. The gap of 3 below shows that mine stayed
    // behind it and neither climbed over nor passed through.
    EXPECT_GT(Position(other).z, 9);
    EXPECT_LT(Position(Mine()).z, Position(other).z - 3);

    // The wall's face is at z 9 and the tank starts at z 0, so the 90 frames cover the run-up as
    // well as the pushing against it.
    AddBlock(At(50, 3, 10), {20, 8, 2});
    Put(Mine(), At(50, 0, 0));
    ExpectLevelAtFullThrottle({&Mine()}, 90);
}

TEST_F(Collisions, ARamThrowsNoTankAside) {
    EnterBattle();
    TankControllerVL& bot = AddEnemy(At(0, 0, 0), 0, 5, false);  // fast, and with a bot's mass
    for (const float yaw : {90.0f, 45.0f, 20.0f}) {
        for (const float offset : {-2.0f, 0.0f, 2.0f}) {
            SCOPED_TRACE(Format("yaw {0}, offset {1}", yaw, offset));
            // Both reach the origin at the same time.
            const float runUp = 8 * bot.MaxSpeed() / Mine().MaxSpeed();
            Put(bot, At(0, 0, -runUp));
            // The offset shifts the aim along z, the bot's direction of travel, so the ram meets
            // it towards the back, in the middle or towards the front.
            Put(Mine(), At(0, 0, offset) - Quaternion::Euler(0, yaw, 0) * Vector3::Forward() * 8, yaw);
            float furthest = 0;  // that it is moved aside within 0.2 s
            devices.Press(Key::W);
            for (int time = 0; time < 10; ++time) {
                // The sideways axis is taken anew for every window of 6 frames, because the ram
                // may turn the tank. Driving forward hardly counts, and a shove to either side
                // does.
                const Vector3 start = Position(Mine()), aside = Mine().GetObject().Right();
                RunFrames(6);
                furthest = std::max(furthest, std::abs(Dot(Position(Mine()) - start, aside)));
            }
            devices.Release(Key::W);
            EXPECT_LT(furthest, 1.5f);
        }
    }
}

TEST_F(Collisions, ATankBetweenAWallAndAnotherTankStaysOnTheGround) {
    EnterBattle();
    // The faces of the two walls are at z 3 and x 3, so the tank stands in a corner while the bot
    // comes from behind and presses it in.
    AddBlock(At(0, 3, 4), {40, 8, 2});
    AddBlock(At(4, 3, -4), {2, 8, 18});
    for (const int vehicleId : {1, 2, 5}) {
        TankControllerVL& bot = AddEnemy(At(0, 0, 0), 0, vehicleId, false);
        for (const float yaw : {0.0f, 30.0f, 90.0f}) {
            SCOPED_TRACE(Format("vehicle {0}, yaw {1}", vehicleId, yaw));
            // The bot has to be out of the way before mine is put back. It only returns to its
            // starting place, 9 behind the origin, after that.
            Put(bot, At(0, 0, -60));
            Put(Mine(), At(0, 0, -0.8f), yaw);
            Put(bot, At(0, 0, -9));
            ExpectLevelAtFullThrottle({&Mine(), &bot}, 75);
        }
        Put(bot, At(-100, 0, 10.0f * static_cast<float>(vehicleId)));
        bot.SetEnabled(false);
    }
}

TEST_F(Collisions, LightTanksStayDownAtTheBorderAndAtCorners) {
    EnterBattle();
    TankControllerVL& light = AddEnemy(At(0, 0, 0), 0, 2, false);
    TankControllerVL& fast = AddEnemy(At(60, 0, 0), 0, 5, false);
    // Two equal lanes, 60 apart, let the light and the fast tank take the same test in the same
    // frames.
    for (const float x : {0.0f, 60.0f}) {
        AddBlock(At(x, 20, 20), {50, 60, 4}).SetLayer(LayerByName("Border"));
        // Turned by 45 degrees, the block points an edge at the tanks. Half its diagonal is about
        // 4.2, so the edge stands near z -15.8.
        AddBlock(At(x, 3, -20), {6, 8, 6}, {0, 45, 0});
    }
    for (const float yaw : {0.0f, 20.0f, 50.0f}) {
        for (const float offset : {0.0f, 0.8f, 1.6f}) {
            SCOPED_TRACE(Format("yaw {0}, offset {1}", yaw, offset));
            Put(light, At(offset, 0, 2), yaw);
            Put(fast, At(60 + offset, 0, 2), yaw);
            ExpectLevelAtFullThrottle({&light, &fast}, 75);
            // On the way back the yaw is divided by 10, so 50 becomes 5 degrees. At the full angle
            // the tank would drive past the rock instead of into its edge.
            Put(light, At(offset, 0, 0), 180 + yaw / 10);
            Put(fast, At(60 + offset, 0, 0), 180 + yaw / 10);
            ExpectLevelAtFullThrottle({&light, &fast}, 75);
        }
    }
}

TEST_F(Collisions, ATankInACornerIsNeitherSqueezedUpNorThrownBack) {
    EnterBattle();
    TankControllerVL& light = AddEnemy(At(0, 0, 0), 0, 2, false);
    AddBlock(At(0, 20, 14), {60, 60, 4}).SetLayer(LayerByName("Border"));
    // A gap that narrows between two leaning rocks, and a rock before the border.
    for (const float side : {-1.0f, 1.0f})
        AddBlock(At(side * 5, 3, 4), {4, 12, 12}, {0, side * -15, side * -30});
    AddBlock(At(20, 3, 10), {4, 8, 8}, {0, 45, 0});
    // At x 0 the tank drives into the narrowing gap, at x 24 into the corner between the single
    // rock and the border, whose face is at z 12.
    for (const float x : {0.0f, 24.0f}) {
        for (const float yaw : {0.0f, -15.0f, -30.0f}) {
            SCOPED_TRACE(Format("x {0}, yaw {1}", x, yaw));
            Put(Mine(), At(0, 0, -40));
            Put(light, At(x, 0, -6), yaw);
            devices.Press(Key::W);
            // The tank gets time to arrive and wedge itself in. What is measured afterwards is how
            // it behaves while it keeps pushing.
            Run(1.5);
            float highest = 0, furthestBack = 0;
            for (int frame = 0; frame < 90; ++frame) {
                const Vector3 before = Position(light);
                RunFrames(1);
                highest = std::max(highest, Position(light).y - kFloor);
                // This is the way moved backwards within one frame, along the tank's own heading,
                // so sliding sideways along a rock is allowed.
                furthestBack =
                    std::max(furthestBack, Dot(before - Position(light), light.GetObject().Forward()));
            }
            devices.Release(Key::W);
            EXPECT_LT(highest, 0.5f);
            EXPECT_LT(furthestBack, 0.1f);
        }
    }
}

TEST_F(Collisions, AHeavyTankGetsThroughATightGapAtAnAngle) {
    EnterBattle();
    TankControllerVL& heavy = AddEnemy(At(0, 0, -40), 0, 10, false);
    for (const float side : {-1.0f, 1.0f})
        AddBlock(At(side * 7.5f, 3, 0), {10, 8, 6});
    for (const float yaw : {-30.0f, 10.0f, 30.0f}) {
        SCOPED_TRACE(Format("yaw {0}", yaw));
        // The held key drives my tank too, so it gets a lane of its own.
        Put(Mine(), At(40, 0, -40));
        // The tank starts 7 before the middle of the gap's mouth and heads for it, so only its
        // angle to the gap changes between the cases.
        Put(heavy, At(0, 0, -3) - Quaternion::Euler(0, yaw, 0) * Vector3::Forward() * 7, yaw);
        ExpectLevelAtFullThrottle({&heavy}, 120);
        // The gap ends at z 3, so beyond 6 the tank has come out and is not stuck at the exit.
        EXPECT_GT(Position(heavy).z, 6);
    }
}

TEST_F(Collisions, AStoneUnderOneTrackDoesNotSpinTheTank) {
    EnterBattle();
    // The stone covers x from 0.7 to 1.9 and sticks out 0.35, so it meets the right track and
    // leaves the left one on the ground.
    AddBlock(At(1.3f, 0, 12), {1.2f, 0.7f, 1});
    test.Run("press W 2.5");
    EXPECT_GT(Position(Mine()).z, 20);
    // DeltaAngle is needed because a slight turn to the left may read as 359 degrees, not as -1.
    EXPECT_NEAR(DeltaAngle(0, Mine().GetObject().EulerAngles().y), 0, 15);
}

}  // namespace
