/*
 * Checks which contact events reach which listeners, and how joints and wheels behave over time.
 * Most tests move a tank into a trigger zone and compare the texts that three listeners wrote
 * since they were last read. Ends are expected at once when something is switched off, while
 * beginnings need a step. Several tests change colliders from inside a handler, when contacts are
 * still being told.
 */
#include "engine/physics/Joint.h"
#include "engine/physics/WheelCollider.h"
#include "engine/physics/tests/PhysicsTest.h"

namespace engine {
namespace {

/// A tank (a body with a hull and a feeler below) over a trigger zone on the ground.
class Overlaps : public PhysicsTest {
protected:
    Overlaps() {
        // Without gravity the tank stays where a test puts it, and there is no ground to touch.
        SetGravity({});
        SceneObject& object = zone.GetObject();
        zone.SetTrigger(true);
        zone.SetSize({4, 4, 4});
        atZone = &object.Add<Listener>();
        atTank = &tank.GetObject().Add<Listener>();
        feeler.SetTrigger(true);
        feeler.GetObject().SetLocalPosition({0, -1, 0});
        atFeeler = &feeler.GetObject().Add<Listener>();
    }
    // Reading empties the texts, so each call covers only what came since the one before.
    void Expect(const char* zoneHears, const char* tankHears, const char* feelerHears) {
        EXPECT_EQ(atZone->Take(), zoneHears);
        EXPECT_EQ(atTank->Take(), tankHears);
        EXPECT_EQ(atFeeler->Take(), feelerHears);
    }

    BoxCollider& zone = Make<BoxCollider>("Zone", {});
    // Must stay above the feeler, which takes the tank as its parent while the members are being
    // made.
    RigidBody& tank = Crate({20, 0, 0}, "Tank");
    BoxCollider& feeler = Make<BoxCollider>("Feeler", {20, -1, 0}, &tank.GetObject());
    Listener *atZone, *atTank, *atFeeler;
};

TEST_F(Overlaps, OfTriggersAreToldToTheColliderAndToItsBody) {
    for (const bool kinematic : {false, true}) {
        tank.SetKinematic(kinematic);
        Step(2);
        Expect("", "", "");
        tank.GetObject().SetPosition({});
        Step();
        // The tank hears of the zone twice, once for its own hull and once for the feeler below
        // it. The feeler hears only of itself.
        Expect("+Tank +Feeler", "+Zone +Zone", "+Zone");
        EXPECT_EQ(zone.ContactCount(), 2);
        EXPECT_EQ(feeler.ContactCount(), 1);
        atFeeler->stays = 0;
        Step(3);
        EXPECT_EQ(atFeeler->stays, 3);
        tank.GetObject().SetPosition({20, 0, 0});
        Step();
        Expect("-Tank -Feeler", "-Zone -Zone", "-Zone");
        EXPECT_EQ(zone.ContactCount(), 0);
    }
}

TEST_F(Overlaps, EndAtOnceWithWhatTouched) {
    tank.GetObject().SetPosition({});
    Step();
    Expect("+Tank +Feeler", "+Zone +Zone", "+Zone");

    // No step follows: the ends have to be told within this call, and the step after it must not
    // tell them again.
    tank.SetCollisionsOn(false);
    Expect("-Tank -Feeler", "-Zone -Zone", "-Zone");
    Step();
    Expect("", "", "");
    tank.SetCollisionsOn(true);
    Step();
    Expect("+Tank +Feeler", "+Zone +Zone", "+Zone");

    feeler.SetEnabled(false);
    Expect("-Feeler", "-Zone", "-Zone");
    feeler.SetEnabled(true);
    Step();
    Expect("+Feeler", "+Zone", "+Zone");

    tank.GetObject().SetActive(false);
    Expect("-Tank -Feeler", "-Zone -Zone", "-Zone");
    tank.GetObject().SetActive(true);
    Step();
    Expect("+Tank +Feeler", "+Zone +Zone", "+Zone");

    tank.GetObject().Destroy();
    // The tank and the feeler are gone after this step, so only the zone's listener may still be
    // read.
    Step();
    EXPECT_EQ(atZone->Take(), "-Tank -Feeler");
}

TEST_F(Overlaps, OfStandingThingsWithEachOtherAreNone) {
    BoxCollider& tree = Make<BoxCollider>("Tree", {});
    Step(2);
    Expect("", "", "");
    // Moving a collider without a body doesn't make it begin contacts with others that have none.
    tree.GetObject().SetPosition({1, 0, 0});
    Step(2);
    Expect("", "", "");
    // But a moved zone finds a body that sleeps.
    Step(60);
    ASSERT_TRUE(tank.IsSleeping());
    zone.GetObject().SetPosition({20, 0, 0});
    Step();
    EXPECT_EQ(atZone->Take(), "+Tank +Feeler");
}

TEST_F(Overlaps, AreToldWholeWhenAHandlerEndsThem) {
    // Like a mine: it goes off once.
    struct Mine {
        static void GoOff() {
            auto* zone = World::Current().FindObject("Zone");
            zone->Get<Collider>()->SetEnabled(false);
        }
    };
    // The handler switches the zone off while "+Tank" is being told. The second listener and the
    // tank must still hear the beginning before the end. The feeler's contact never begins, so it
    // hears nothing.
    atZone->onNote = &Mine::GoOff;
    Listener& second = zone.GetObject().Add<Listener>();
    tank.GetObject().SetPosition({});
    Step();
    EXPECT_EQ(atZone->Take(), "+Tank -Tank");
    EXPECT_EQ(second.Take(), "+Tank -Tank");
    Expect("", "+Zone -Zone", "");
    Step();
    Expect("", "", "");
}

TEST_F(Overlaps, EndForAllWhenAHandlerSwitchesOneOffMeanwhile) {
    tank.GetObject().SetPosition({});
    Step();
    struct Fuse {
        static void Blow() { World::Current().FindObject("Tank")->Get<Collider>()->SetEnabled(false); }
    };
    // Runs when the zone hears of the first end, while the tank's contacts are still being ended.
    // Switching off the hull then ends contacts from within, and none may be left over.
    atZone->onNote = &Fuse::Blow;
    tank.SetCollisionsOn(false);
    EXPECT_EQ(zone.ContactCount(), 0);
    EXPECT_EQ(feeler.ContactCount(), 0);
}

TEST_F(Overlaps, CanBeginAgainByWhoHearsOfTheirEnd) {
    tank.GetObject().SetPosition({});
    Step();
    Expect("+Tank +Feeler", "+Zone +Zone", "+Zone");
    struct Restart {
        static void Feeler() {
            World::Current().FindObject("Tank/Feeler")->Get<Collider>()->SetEnabled(true);
        }
    };
    // Hearing "-Feeler" switches the feeler on again while it is being switched off. The contact
    // must begin anew in the next step.
    atZone->onNote = &Restart::Feeler;
    feeler.SetEnabled(false);
    Step();
    EXPECT_EQ(atZone->Take(), "-Feeler +Feeler");
    // The handler looks the feeler up by its path, so it has to go before the feeler is destroyed.
    atZone->onNote = {};
    feeler.GetObject().DestroyNow();
    Step(2);
    EXPECT_EQ(atZone->Take(), "-Feeler");
}

TEST_F(Overlaps, DependOnTheLayers) {
    zone.GetObject().SetLayer(LayerByName("Items"));
    tank.GetObject().SetLayer(LayerByName("Vehicles"));
    SetLayersCollide(LayerByName("Items"), LayerByName("Vehicles"), false);
    tank.GetObject().SetPosition({});
    Step();
    // The feeler keeps its own layer when its parent's is changed, so it still meets the zone.
    Expect("+Feeler", "+Zone", "+Zone");
    // The layers are given in the other order than above: the setting holds for the pair.
    SetLayersCollide(LayerByName("Vehicles"), LayerByName("Items"), true);
    Step();
    // The tank already stood in the zone, and the next step finds it. The feeler's contact went on
    // and isn't told again.
    Expect("+Tank", "+Zone", "");
    EXPECT_TRUE(DoLayersCollide(LayerByName("Items"), LayerByName("Vehicles")));
}

TEST_F(Overlaps, OfSolidThingsTellSpeedAndPlaces) {
    BoxCollider& wall = Make<BoxCollider>("Wall", {26, 0, 0});
    wall.SetSize({1, 5, 5});
    Listener& atWall = wall.GetObject().Add<Listener>();
    tank.SetVelocity({8, 0, 0});
    // At 0.16 a step the tank could go 6.4, enough to reach the wall's face at 25.5.
    Step(40);
    // One line is the solid contact of the hull, the other the feeler's trigger, and both look
    // alike.
    Expect("", "+Wall +Wall", "+Wall");
    EXPECT_EQ(atWall.Take(), "+Tank +Feeler");
    // This is the speed at which they met, not what is left after the blow.
    EXPECT_NEAR(atTank->speed, 8, 0.1f);
    EXPECT_EQ(atTank->points, 4);
    // The normal points from the other collider towards the one who hears of it, so the two sides
    // get opposite ones.
    EXPECT_NEAR3(atTank->normal, (Vector3{-1, 0, 0}), 0.01f);
    EXPECT_NEAR3(atWall.normal, (Vector3{1, 0, 0}), 0.01f);
    tank.SetVelocity({-8, 0, 0});
    Step(5);
    EXPECT_EQ(atWall.Take(), "-Tank -Feeler");
}

TEST_F(PhysicsTest, AJointHoldsUntilItBreaks) {
    RigidBody& lamp = Crate({0, 10, 0}, "Lamp");
    // With nothing connected, the joint holds the lamp to its place in the world.
    lamp.GetObject().Add<Joint>().SetBreakForce(50);
    Listener& atLamp = lamp.GetObject().Add<Listener>();
    Step(50);
    EXPECT_NEAR(lamp.Position().y, 10, 0.02f);
    EXPECT_TRUE(lamp.GetObject().Get<Joint>());

    RigidBody& weight = Crate({0, 9, 0}, "Weight");
    weight.SetMass(10);
    // The weight hangs on the lamp, so the lamp's joint has to carry both, which is more than 50.
    weight.GetObject().Add<Joint>().SetConnected(&lamp);
    Step(50);
    // A broken joint is removed from its object, after the listener was told the force.
    EXPECT_FALSE(lamp.GetObject().Get<Joint>());
    EXPECT_GT(atLamp.brokeAt, 50);
    EXPECT_LT(lamp.Position().y, 9);
    // The weight's own joint was given no limit. It keeps the two 1 apart while they fall.
    EXPECT_NEAR(Distance(lamp.Position(), weight.Position()), 1, 0.05f);
}

TEST_F(PhysicsTest, AJointHangsOnWhatIsMovedByItsPlace) {
    RigidBody& crane = Crate({0, 10, 0}, "Crane");
    crane.SetKinematic(true);
    RigidBody& load = Crate({0, 8, 0}, "Load");
    load.GetObject().Add<Joint>().SetConnected(&crane);
    Step(100);
    EXPECT_NEAR(load.Position().y, 8, 0.05f);
    EXPECT_EQ(crane.Velocity(), Vector3());
    for (int i = 1; i <= 100; ++i) {
        // Steps of 0.02 in 0.02 seconds make a speed of 1, and 2 units in all. The load has to be
        // carried along though the crane is only ever placed, never given a velocity.
        crane.GetObject().SetPosition({0.02f * i, 10, 0});
        Step();
    }
    EXPECT_NEAR3(load.Position(), (Vector3{2, 8, 0}), 0.2f);
}

TEST_F(PhysicsTest, AWheelFollowsTheGround) {
    Ground();
    RigidBody& car = Crate({0, 1, 0}, "Car");
    car.SetKinematic(true);
    auto& wheel = Make<WheelCollider>("Wheel", {1, 0.7f, 0}, &car.GetObject());
    wheel.SetRadius(0.4f);
    wheel.SetTravel(0.5f);
    wheel.SetSteerAngle(30);
    Step();
    Vector3 position;
    Quaternion rotation;
    wheel.GetPose(position, rotation);
    // The wheel is mounted at 0.7 and rests on the ground at its radius, 0.4. It has sunk by 0.3
    // of the 0.5 it may travel.
    EXPECT_NEAR3(position, (Vector3{1, 0.4f, 0}), 1e-4f);
    EXPECT_NEAR(EulerAngles(rotation).y, 30, 0.01f);
    ASSERT_TRUE(wheel.IsGrounded());
    EXPECT_NEAR3(wheel.GroundHit()->point, (Vector3{1, 0, 0}), 1e-4f);

    car.GetObject().SetPosition({0, 3, 0});
    // Read without a step. The mount is now at 2.7 and the ground out of reach, so the wheel hangs
    // at full travel: 2.7 - 0.5 = 2.2.
    wheel.GetPose(position, rotation);
    EXPECT_NEAR3(position, (Vector3{1, 2.2f, 0}), 1e-4f);
    EXPECT_FALSE(wheel.IsGrounded());
}

}  // namespace
}  // namespace engine
