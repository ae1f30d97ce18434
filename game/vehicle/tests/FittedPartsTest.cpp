// Parts that need a tank around them, fitted to the player's own.
#include "game/settings/Settings.h"
#include "game/util/tests/Prepared.h"
#include "game/vehicle/physics/FrictionRegulator.h"
#include "game/vehicle/physics/wheels/Wheel.h"
#include "game/vehicle/tests/shared/ProvingGround.h"

namespace {

using namespace engine;

// Fits wheels and friction regulators to a tank or puts them near it, and checks them one at a
// time. AddWheel hangs a wheel on the own tank, off to its side, sets its mode, and after two
// frames calculates it once by hand, so a test can read its state straight away. The later tests
// work on the material of a collider and on the sideways speed of a whole tank.
struct FittedParts : ProvingGround {
    /// Beside the hull, with its centre that high above the platform. It reaches 0.545 down, and its ray 1.195.
    Wheel& AddWheel(float height, Wheel::Mode mode = Wheel::Mode::Driven) {
        SceneObject& object = SceneObject::Create("Wheel", &Mine().GetObject());
        object.SetPosition(At(5, height, 0));
        auto& wheel = AddPrepared<Wheel>(object, [&](Component& added) { SetField(added, "mode", mode); });
        RunFrames(2);
        wheel.Calculate();
        return wheel;
    }
};

TEST_F(FittedParts, ADrivenWheelSpinsAndMarksOnlyWhereItReachesTheGround) {
    EnterBattle();
    // At 0.5 the wheel's reach of 0.545 gets to the ground. At 1.0 only the ray of 1.195 does, so
    // ground is found but not touched. At 1.5 neither does, and a wheel in Driving mode spins all
    // the same.
    const struct {
        float height;
        Wheel::Mode mode;
        bool findsGround, touches, spins;
    } cases[] = {{0.5f, Wheel::Mode::Driven, true, true, true},
                 {1.0f, Wheel::Mode::Driven, true, false, false},
                 {1.5f, Wheel::Mode::Driven, false, false, false},
                 {1.5f, Wheel::Mode::Driving, false, false, true}};
    for (const auto& [height, mode, findsGround, touches, spins] : cases) {
        SCOPED_TRACE(height);
        Wheel& wheel = AddWheel(height, mode);
        EXPECT_EQ(wheel.IsOnTheGround(), findsGround);
        Vector3 point, normal;
        EXPECT_EQ(wheel.TryGetGroundTouchHit(point, normal), touches);
        if (touches) EXPECT_LT(Distance(point, At(5, 0, 0)), 0.05f);
        // Torque divided by radius is 1 here, so a wheel that spins turns by exactly kDegrees.
        wheel.SetTorque(wheel.Radius());
        EXPECT_NEAR(wheel.GetObject().LocalEulerAngles().x, spins ? kDegrees : 0, 0.1f);
    }
}

TEST_F(FittedParts, AtTheBestQualityAWheelRidesOverAStepWithItsTrackJoint) {
    EnterBattle();
    test.Host().Get<VQ::Settings>().SetGraphicsLevel(GraphicsLevel::UltraQuality);
    SceneObject& joints = SceneObject::Create("Joints", Mine().Suspension());
    SceneObject &nearest = SceneObject::Create("Joint1", &joints),
                &other = SceneObject::Create("Joint2", &joints);
    nearest.SetPosition(At(5, 0, 0));
    other.SetPosition(At(5, 0, 2));
    // The block is 0.4 high and centred at platform level, so it makes a step of 0.2.
    AddBlock(At(5, 0, 0), {1, 0.4f, 1});

    Wheel& wheel = AddWheel(0.395f);  // at rest it would stand on the platform
    // The wheel approaches its height over several calculations, so one call wouldn't show where
    // it ends.
    for (int step = 0; step < 60; ++step)
        wheel.Calculate();
    // 0.395 at rest plus the step of 0.2 makes 0.595. The joint at the wheel rises by the same
    // 0.2, while the one 2 m away stays down.
    EXPECT_NEAR(wheel.GetObject().Position().y, kFloor + 0.595f, 0.02f);
    EXPECT_NEAR(nearest.Position().y, kFloor + 0.2f, 0.02f);
    EXPECT_NEAR(other.Position().y, kFloor, 0.02f);
}

TEST_F(FittedParts, OnlyATurningWheelSteers) {
    EnterBattle();
    Wheel &steered = AddWheel(0.5f, Wheel::Mode::Turning), &fixed = AddWheel(0.5f);
    const auto yawOf = [](const Wheel& wheel) { return DeltaAngle(0, wheel.GetObject().EulerAngles().y); };
    // The steering isn't linear: half the input gives a third of the angle. Input beyond 1 is held
    // at the full 35 degrees.
    for (const auto& [value, degrees] :
         {std::pair{1.0f, 35.0f}, std::pair{-0.5f, -11.7f}, std::pair{9.0f, 35.0f}}) {
        steered.Turn(value);
        fixed.Turn(value);
        EXPECT_NEAR(yawOf(steered), degrees, 0.5f) << value;
        EXPECT_NEAR(yawOf(fixed), 0, 0.5f);
    }
}

TEST_F(FittedParts, FrictionGrowsWithTheTiltWhileSomethingIsInTheTrigger) {
    EnterBattle();
    Collider& track = SceneObject::Create("Track").Add<BoxCollider>();
    auto& regulator = AddPrepared<FrictionRegulator>(SceneObject::Create("Regulator"), [&](Component& added) {
        SetField(added, "vehicleController", Handle<VehicleController>(Mine()));
        SetField(added, "regulatedColliders", std::vector<Handle<Collider>>{track});
    });
    // Without its controller and with a kinematic body the tank keeps the tilt that is set below,
    // instead of falling or righting itself.
    Mine().SetEnabled(false);
    Mine().Rb().SetKinematic(true);
    const auto materialAt = [&](float tilt) {
        Mine().GetObject().SetPose(At(0, 5, 0), Quaternion::Euler(tilt, 0, 0));
        RunFrames(4);
        return track.Material();
    };
    EXPECT_EQ(materialAt(20).friction, 0);

    // The trigger calls are made by hand, so no real contact is needed. Without one the friction
    // stays 0 at any of these tilts.
    regulator.OnTriggerEnter(track);
    EXPECT_EQ(materialAt(5).friction, 0);
    EXPECT_NEAR(materialAt(12).friction, 0.56f, 0.01f);
    // Minimum takes the lower friction of two touching surfaces, Maximum the higher. At 12 degrees
    // a smooth ground can still let the track slip, at 20 the track's own 0.7 is the least that
    // counts.
    EXPECT_EQ(materialAt(12).frictionCombine, CombineMode::Minimum);
    EXPECT_NEAR(materialAt(20).friction, 0.7f, 0.01f);
    EXPECT_EQ(materialAt(20).frictionCombine, CombineMode::Maximum);

    regulator.OnTriggerLeave(track);
    EXPECT_EQ(materialAt(20).friction, 0);
}

TEST_F(FittedParts, ATankSlidesOnIceUntilItLeavesIt) {
    EnterBattle();
    SceneObject& ice = SceneObject::Create("Ice");
    ice.SetLayer(LayerByName("Border"));
    ice.SetPosition(At(0, 0, 0));
    auto& zone = ice.Add<SphereCollider>();
    zone.SetRadius(15);
    zone.SetTrigger(true);
    ice.Add<FrictionRegulator>();

    // 60 m is outside the trigger's radius of 15. The third case repeats the first to show that
    // the grip comes back after the ice.
    for (const auto& [x, slides] :
         {std::pair{60.0f, false}, std::pair{0.0f, true}, std::pair{60.0f, false}}) {
        Put(Mine(), At(x, 0, -6));
        devices.Press(Key::W);
        devices.Press(Key::D);
        Run(1);
        devices.Release(Key::W);
        devices.Release(Key::D);
        Run(1);
        // Local x is the sideways speed. On firm ground it must have died away a second after the
        // keys are released.
        EXPECT_EQ(std::abs(Mine().LocalVelocity().x) > 0.2f, slides) << x;
    }
}

}  // namespace
