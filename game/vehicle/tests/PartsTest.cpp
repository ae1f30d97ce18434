// The moving parts and physics helpers, outside of a battle.
#include <gtest/gtest.h>

#include "engine/graphics/Material.h"
#include "engine/graphics/Renderer.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/WheelCollider.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/World.h"
#include "game/util/tests/Prepared.h"
#include "game/vehicle/physics/AreaEjector.h"
#include "game/vehicle/physics/Caterpillars.h"
#include "game/vehicle/physics/CustomTrigger.h"
#include "game/vehicle/physics/JointHandler.h"
#include "game/vehicle/physics/SimpleSpring.h"
#include "game/vehicle/physics/VehicleAccelerationHandler.h"
#include "game/vehicle/physics/wheels/PhysicalWheel.h"
#include "game/vehicle/physics/wheels/SimpleWheel.h"

namespace {

using namespace engine;
using namespace VQ::Physics;

struct VehicleParts : testing::Test {
    // Each call passes slightly more than one physics step, so that rounding can't leave it just
    // short of one. Over 150 steps the surplus comes to only 0.00015 seconds.
    void Step(int steps) {
        for (int i = 0; i < steps; ++i)
            world.Step(World::kPhysicsStep + 1e-6);
    }
    // Switches gravity off as well, so that what moves the ball is the part under test and not its
    // weight.
    RigidBody& AddBall(Vector3 position) {
        SetGravity({});
        SceneObject& ball = SceneObject::Create("Ball");
        ball.SetPosition(position);
        RigidBody& body = ball.Add<RigidBody>();
        ball.Add<SphereCollider>().SetRadius(0.1f);
        return body;
    }
    // The sphere is a trigger: it notices the bodies inside it but doesn't hold them back.
    SceneObject& AddZone(float radius) {
        SceneObject& zone = SceneObject::Create("Zone");
        auto& sphere = zone.Add<SphereCollider>();
        sphere.SetRadius(radius);
        sphere.SetTrigger(true);
        return zone;
    }
    void Count() { ++count; }

    World world;
    int count = 0;
};

// The hull is a child of the body, and the handler gets both. Only the hull may tilt: the body's
// position is compared exactly, so the slightest push passed on to it would fail the test.
TEST_F(VehicleParts, HullRocksWithAPushAndSettlesWithoutMovingTheBody) {
    RigidBody& body = AddBall({});
    SceneObject& hull = SceneObject::Create("Hull", &body.GetObject());
    auto& sway = AddPrepared<VehicleAccelerationHandler>(body.GetObject(), [&](Component& handler) {
        SetField(handler, "body", Handle(body));
        SetField(handler, "bodyTransform", Handle(hull));
    });
    sway.AddForce({0, 0, -35});
    Step(12);
    // A forward y of 0.02 is a tilt of a little over one degree.
    EXPECT_GT(hull.Forward().y, 0.02f) << "recoil lifts the nose";
    Step(150);
    EXPECT_LT(Angle(hull.Up(), Vector3::Up()), 0.1f);
    EXPECT_EQ(body.Position(), Vector3());
}

// Both parts get the same tuning and the same motion, and differ only in how they give way: the
// spring by shifting, the antenna by tilting.
TEST_F(VehicleParts, SpringStaysInItsBoxAndAntennaOnlyBends) {
    SceneObject& parent = SceneObject::Create("Tank");
    const auto tune = [](Component& spring) {
        SetField(spring, "tension", 2.0f);
        SetField(spring, "damping", 5.0f);
        SetField(spring, "maxLength", 0.1f);
    };
    SceneObject &box = SceneObject::Create("Box", &parent), &mast = SceneObject::Create("Mast", &parent);
    IPhysicObject* const parts[] = {&AddPrepared<SimpleSpring>(box, tune),
                                    &AddPrepared<SimpleAntenna>(mast, tune)};
    for (int i = 0; i < 10; ++i) {
        // The parent moves a whole unit each round, ten times the spring's maxLength. The box
        // therefore trails at its limit of 0.1 behind the parent, and can be compared exactly.
        parent.SetPosition(parent.Position() + Vector3::Forward());
        PhysicObjectExtensions::CalcAll(parts);
        PhysicObjectExtensions::UpdateAll(parts, 0.02f);
    }
    EXPECT_EQ(box.LocalPosition(), (Vector3{0, 0, -0.1f}));
    EXPECT_EQ(mast.LocalPosition(), Vector3());
    EXPECT_GT(Angle(mast.Up(), Vector3::Up()), 5);

    PhysicObjectExtensions::ResetAll(parts);
    EXPECT_EQ(box.LocalPosition(), Vector3());
    EXPECT_EQ(mast.LocalRotation(), Quaternion::Identity());
}

TEST_F(VehicleParts, WheelsRollByTheDistanceAndFollowTheGround) {
    auto& simple = SceneObject::Create("Simple").Add<SimpleWheel>();
    // This distance is a quarter of the circumference, 2 * pi * r / 4, so the wheel turns by 90
    // degrees and its up axis ends along z. If the second Calculate counted the distance again, it
    // would be 180 degrees and z would be near 0.
    simple.SetTorque(kPi * simple.Radius() / 2);
    simple.Calculate();
    simple.Calculate();  // the distance counts once
    EXPECT_NEAR(simple.GetObject().Up().z, 1, 1e-4f);

    SceneObject& ground = SceneObject::Create("Ground");
    ground.SetPosition({0, -1.2f, 0});
    ground.Add<BoxCollider>();  // its top is at -0.7
    SceneObject &axle = SceneObject::Create("Axle"), &tyre = SceneObject::Create("Tyre");
    axle.Add<WheelCollider>();
    auto& wheel = AddPrepared<PhysicalWheel>(
        axle, [&](Component& component) { SetField(component, "visualTransform", Handle(tyre)); });
    for (int i = 0; i < 20; ++i)
        wheel.Calculate();
    EXPECT_TRUE(wheel.IsOnTheGround());
    // The tyre's centre belongs one radius above the ground: a radius of 0.5 would put it at -0.2.
    EXPECT_NEAR(tyre.Position().y, -0.7f + wheel.Radius(), 0.01f);
}

// The ball starts 5 from the centre, where the inverse square is 1/25, so a velocity of 4 fits a
// strength of 100. The ejector is disabled while its zone is empty, both before the ball comes and
// after it has been pushed out.
TEST_F(VehicleParts, EjectorPushesByTheInverseSquareAndRestsWhenEmpty) {
    auto& ejector = AddZone(10).Add<AreaEjector>();
    EXPECT_FALSE(ejector.IsEnabled());
    RigidBody& ball = AddBall({5, 0, 0});
    Step(2);
    EXPECT_NEAR(ball.Velocity().x, 4, 0.01f);
    Step(50);
    EXPECT_FALSE(ejector.IsEnabled());
}

// Both balls start within the radius of 3, so the second one enters before a trigger that goes
// away after its first report could be gone.
TEST_F(VehicleParts, OneShotTriggerFiresOnceForBodiesThatEnterTogether) {
    auto& trigger = AddPrepared<CustomTrigger>(
        AddZone(3), [](Component& component) { SetField(component, "destroy", true); });
    // Inside a test `this` has the type of the generated subclass; the cast makes it match the
    // class of the member function.
    trigger.onTriggerEnter.Add(static_cast<VehicleParts*>(this), &VehicleParts::Count);
    AddBall({1, 0, 0});
    AddBall({-1, 0, 0});
    Step(3);
    EXPECT_EQ(count, 1);
}

TEST_F(VehicleParts, JointHandlerReportsOnlyAJointThatBreaks) {
    RigidBody& ball = AddBall({});
    ball.GetObject().Add<Joint>().SetBreakForce(100);
    ball.GetObject().Add<JointHandler>().onJointBreak.Add(static_cast<VehicleParts*>(this),
                                                          &VehicleParts::Count);
    // The count isn't reset between the rounds. A force of 10 stays below the break force of 100
    // and must leave it at 0; 1000 exceeds it and must raise it to 1, however many steps the push
    // goes on.
    for (const auto& [force, breaks] : {std::pair{10.0f, 0}, std::pair{1000.0f, 1}}) {
        for (int step = 0; step < 5; ++step) {
            ball.AddForce({force, 0, 0});
            Step(1);
        }
        EXPECT_EQ(count, breaks) << force;
    }
}

TEST_F(VehicleParts, BothTracksRollWithTheSpeedAndAgainstEachOtherOnTheSpot) {
    struct Side {
        // Each side needs its own material: with a shared one, both tracks would write to the same
        // texture offset.
        Side() { track.SetSharedMaterial(std::make_shared<Material>()); }
        float Offset() const { return track.SharedMaterial()->TextureOffset(PropertyName("_BaseTex")).y; }
        SceneObject &wheels = SceneObject::Create("Wheels"), &wheel = SceneObject::Create("Wheel", &wheels);
        Renderer& track = SceneObject::Create("Track").Add<MeshRenderer>();
    } left, right;
    auto& motion = AddPrepared<CaterpillarMotion>(SceneObject::Create("Tank"), [&](Component& component) {
        SetField(component, "caterpillarLeft", Handle(left.track));
        SetField(component, "caterpillarRight", Handle(right.track));
        SetField(component, "wheelsLeft", Handle(left.wheels));
        SetField(component, "wheelsRight", Handle(right.wheels));
    });
    // Gives the world a frame time of 0.02 seconds, from which a speed of 10 makes the 0.2 units
    // below.
    Step(1);

    motion.SetCaterpillar(10, 3);  // 0.2 units; at speed the turning doesn't show
    for (const Side* side : {&left, &right}) {
        EXPECT_NEAR(side->Offset(), 0.08f, 1e-4f);
        EXPECT_NEAR(side->wheel.LocalEulerAngles().x, 16, 0.01f);
        // Only the wheels inside the group turn, not the group itself.
        EXPECT_EQ(side->wheels.LocalRotation(), Quaternion::Identity());
    }
    // Now the vehicle hardly drives, so the turning shows. The offsets add to the 0.08 from
    // before: the left track goes on to 0.16, the right one runs back to 0.
    motion.SetCaterpillar(0.1f, 2.5f);
    EXPECT_NEAR(left.Offset(), 0.16f, 1e-4f);
    EXPECT_NEAR(right.Offset(), 0, 1e-4f);
}

}  // namespace
