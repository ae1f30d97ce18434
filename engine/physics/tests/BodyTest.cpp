/*
 * Checks how rigid bodies fall, rest, sleep, collide and follow their scene objects, by running a
 * number of steps and comparing poses and velocities with values worked out by hand. Most tests
 * build their scene with the helpers of PhysicsTest, and their numbers rest on a few facts: a step
 * takes 0.02 s, a crate is a cube of 1 m, and the ground's top is at 0, so that a crate at rest
 * has its centre at 0.5. Leveller is a component that interferes in each step. The last test makes
 * its own worlds, as it has to run the same scene twice.
 */
#include "engine/physics/tests/PhysicsTest.h"

namespace engine {
namespace {

class Bodies : public PhysicsTest {};

TEST_F(Bodies, FallRestAndSleepUntilSomethingHappens) {
    BoxCollider& ground = Ground();
    RigidBody& crate = Crate({0, 3, 0});
    Step(10);
    // Ten steps are 0.2 s of free fall, and the crate still has most of its 2.5 m to go.
    EXPECT_NEAR(crate.Velocity().y, -9.81f * 0.2f, 0.01f);
    Step(150);
    EXPECT_NEAR(crate.Position().y, 0.5f, 0.01f);
    EXPECT_TRUE(crate.IsSleeping());

    RigidBody& other = Crate({0, 4, 0});
    // The second crate falls 2.5 m, which takes about 0.71 s or 36 steps. After 40 it has just
    // landed and must have woken the first.
    Step(40);
    EXPECT_FALSE(crate.IsSleeping());
    Step(200);
    EXPECT_NEAR(other.Position().y, 1.5f, 0.02f);
    EXPECT_TRUE(crate.IsSleeping());

    // Without ground, 0.4 s of falling is nearly 0.8 m. A crate that slept on would stay at 0.5.
    ground.GetObject().SetActive(false);
    Step(20);
    EXPECT_LT(crate.Position().y, 0.3f);
}

TEST_F(Bodies, FallWhenWhatCarriedTheirSleepMovesAway) {
    BoxCollider& ground = Ground();
    RigidBody& crate = Crate({0, 0.5f, 0});
    RigidBody& lift = Crate({200, 0, 0}, "Lift");
    lift.SetKinematic(true);
    RigidBody& load = Crate({200, 1, 0}, "Load");
    Step(100);
    ASSERT_TRUE(crate.IsSleeping() && load.IsSleeping());
    // Both supports move while what lies on them sleeps: one far away, the other by only 5 cm,
    // which must wake its load as well.
    ground.GetObject().SetPosition({0, -30, 0});
    lift.GetObject().SetPosition({200, -0.05f, 0});
    Step(30);
    // 30 steps are 0.6 s, enough to fall about 1.8 m from 0.5.
    EXPECT_LT(crate.Position().y, -1);
    EXPECT_NEAR(load.Position().y, 0.95f, 0.01f);
}

TEST_F(Bodies, TakeForcesInFourModes) {
    SetGravity({});
    // A force of 100 acts for one step on 4 kg: 100 * 0.02 / 4 = 0.5. An impulse is divided by the
    // mass alone, an acceleration is multiplied by the time alone, and a velocity change is taken
    // as it is.
    const struct {
        ForceMode mode;
        float speed;  // of 4 kg after one step
    } cases[] = {{ForceMode::Force, 100 * 0.02f / 4},
                 {ForceMode::Impulse, 25},
                 {ForceMode::VelocityChange, 100},
                 {ForceMode::Acceleration, 2}};
    for (const auto& [mode, speed] : cases) {
        RigidBody& crate = Crate({0, 0, 100.0f * static_cast<int>(mode)});
        crate.SetMass(4);
        crate.AddForce({100, 0, 0}, mode);
        // The second step shows that a force lasts for one step only; otherwise the first case
        // would reach 1 instead of 0.5.
        Step(2);
        EXPECT_NEAR(crate.Velocity().x, speed, speed * 0.001f) << NameOf(mode);
        EXPECT_NEAR3(crate.AngularVelocity(), Vector3(), 1e-4f);
    }
}

TEST_F(Bodies, TurnWhenPushedBesideTheCentreOfMass) {
    SetGravity({});
    RigidBody& crate = Crate({});
    // To the right in front of the centre: it turns to the right, around up.
    crate.AddForceAt({1, 0, 0}, {0, 0, 0.5f}, ForceMode::Impulse);
    // No step has run: an impulse changes the velocities at once.
    EXPECT_GT(crate.AngularVelocity().y, 0.5f);
    EXPECT_NEAR(crate.Velocity().x, 1, 1e-4f);

    RigidBody& heavyBelow = Crate({5, 0, 0});
    heavyBelow.SetCenterOfMass({0, -0.5f, 0});
    EXPECT_NEAR3(heavyBelow.WorldCenterOfMass(), (Vector3{5, -0.5f, 0}), 1e-5f);
    // Pushed exactly at the shifted centre of mass, the body moves without turning. Measured from
    // the middle of the box this force would have a lever of 0.5.
    heavyBelow.AddForceAt({1, 0, 0}, {5, -0.5f, 0}, ForceMode::Impulse);
    EXPECT_NEAR3(heavyBelow.AngularVelocity(), Vector3(), 1e-4f);
}

TEST_F(Bodies, AreThrownByExplosionsLessFartherAway) {
    SetGravity({});
    RigidBody &near = Crate({2, 0, 0}), &far = Crate({6, 0, 0}), &beyond = Crate({20, 0, 0});
    // The strength falls off linearly to 0 at the radius of 10, measured to the nearest point of
    // the box. For the crate at 2 that is its face at 1.5, which leaves 1 - 0.15 of the impulse;
    // the one at 20 is out of reach.
    for (RigidBody* body : {&near, &far, &beyond})
        body->AddExplosionForce(10, {}, 10, 0, ForceMode::Impulse);
    EXPECT_NEAR(near.Velocity().x, 10 * (1 - 0.15f), 0.01f);
    EXPECT_NEAR(far.Velocity().x, 10 * (1 - 0.55f), 0.01f);
    EXPECT_EQ(beyond.Velocity(), Vector3());

    RigidBody& thrown = Crate({0, 0, 2});
    // A radius of 0 means no falloff, hence the full speed of 10. The blast counts as coming from
    // 1.5 below, and the crate's nearest point is 1.5 ahead, so it flies off at 45 degrees.
    thrown.AddExplosionForce(10, {}, 0, 1.5f, ForceMode::Impulse);
    EXPECT_NEAR(thrown.Velocity().y, thrown.Velocity().z, 0.01f);
    EXPECT_NEAR(Length(thrown.Velocity()), 10, 0.01f);
}

TEST_F(Bodies, ThatAreKinematicKeepTheirVelocityAndStay) {
    Ground();
    RigidBody& crate = Crate({0, 5, 0});
    crate.SetVelocity({9, 9, 9});
    crate.SetKinematic(true);
    // Becoming kinematic clears the velocity. One that is set afterwards is kept and reported, but
    // moves nothing, and impulses are ignored.
    EXPECT_EQ(crate.Velocity(), Vector3());
    crate.SetVelocity({1, 2, 3});
    crate.AddForce({0, 100, 0}, ForceMode::Impulse);
    Step(10);
    EXPECT_EQ(crate.Velocity(), (Vector3{1, 2, 3}));
    EXPECT_EQ(crate.Position(), (Vector3{0, 5, 0}));

    // From here on the stored velocity takes effect: 1 m/s over 0.2 s is 0.2 m.
    crate.SetKinematic(false);
    Step(10);
    EXPECT_GT(crate.Position().x, 0.1f);
}

TEST_F(Bodies, GoWhereTheirObjectIsPut) {
    SetGravity({});
    RigidBody& crate = Crate({});
    crate.SetVelocity({1, 0, 0});
    Step(5);
    // Moving the object takes the body along at once, without a step, and keeps its velocity: five
    // more steps add 0.1 m.
    crate.GetObject().SetPosition({50, 0, 0});
    EXPECT_EQ(crate.Position(), (Vector3{50, 0, 0}));
    Step(5);
    EXPECT_NEAR(crate.Position().x, 50.1f, 1e-3f);

    crate.SetPosition({0, 7, 0});
    EXPECT_EQ(crate.GetObject().Position(), (Vector3{0, 7, 0}));
}

TEST_F(Bodies, AreShownBetweenTheirLastTwoPlaces) {
    SetGravity({});
    RigidBody& crate = Crate({});
    crate.SetInterpolated(true);
    crate.SetVelocity({10, 0, 0});
    float last = 0;
    for (int i = 1; i <= 40; ++i) {
        // Frames of 5 ms, four to a physics step. At 10 m/s each should show the crate 0.05 m
        // further, though the body itself moves 0.2 m every fourth frame.
        Step(1, 0.005);
        const float shown = crate.GetObject().Position().x;
        // The first two steps take eight frames; from then on there are two places to blend. What
        // is shown lags one step behind, which is 10 * 0.02 = 0.2 m.
        if (i > 8) {
            EXPECT_NEAR(shown - last, 0.05f, 1e-3f);
            EXPECT_NEAR(shown, 0.05f * i - 0.2f, 1e-3f);
        }
        last = shown;
    }
    EXPECT_NEAR(crate.Position().x, 2, 1e-3f);

    // A turn written in a frame leaves the body where it is, not where it was shown.
    Step(1, 0.005);
    const Vector3 before = crate.Position();
    crate.GetObject().SetRotation(Quaternion::Euler(0, 90, 0));
    EXPECT_EQ(crate.Position(), before);
}

/// Turns its object a tenth back towards upright in every step.
class Leveller : public Component {
    ENGINE_CLASS(Leveller)
public:
    void OnPhysicsStep() override {
        // Reads back the rotation that it wrote in the step before, so the angle shrinks to nine
        // tenths each time.
        GetObject().SetRotation(Slerp(GetObject().Rotation(), Quaternion::Identity(), 0.1f));
        GetObject().Get<RigidBody>()->SetVelocity({5, 0, 0});
    }
};

TEST_F(Bodies, CanBeTurnedInEachStepWhileTheyMove) {
    SetGravity({});
    RigidBody& crate = Crate({});
    crate.SetInterpolated(true);
    crate.GetObject().SetRotation(Quaternion::Euler(0, 0, 60));
    crate.GetObject().Add<Leveller>();
    // 80 frames of 13 ms are 1.04 s or 52 steps, so the steps fall unevenly into the frames. The
    // tilt of 60 degrees shrinks to 60 * 0.9^52, about 0.25, and the crate moves 0.1 m in each
    // step.
    Step(80, 0.013);
    EXPECT_NEAR(crate.Position().x, 0.1f * 52, 0.01f);
    EXPECT_LT(Angle(crate.Rotation(), Quaternion::Identity()), 1);
}

TEST_F(Bodies, ArePushedOutNoFasterThanTheyMay) {
    Ground();
    // Both start 0.8 m too deep. At 1 m/s the slow one rises 0.1 m in five steps and needs about
    // 40 to come out, while the other has the default limit.
    RigidBody &slow = Crate({0, -0.3f, 0}), &fast = Crate({10, -0.3f, 0});
    slow.SetMaxDepenetrationSpeed(1);
    Step(5);
    EXPECT_NEAR(slow.Position().y, -0.3f + 0.1f, 0.03f);
    EXPECT_GT(fast.Position().y, 0.1f);
    EXPECT_LT(fast.Velocity().y, 0.1f);  // and gain no speed by it
    Step(100);
    EXPECT_NEAR(slow.Position().y, 0.5f, 0.02f);
}

TEST_F(Bodies, AreNotPressedThroughTheGroundByKinematicOnes) {
    Make<MeshCollider>("Ground", {}).SetMesh(FlatMesh(20));
    RigidBody &crate = Crate({0, 0.5f, 0}), &press = Crate({0, 2, 0}, "Press");
    crate.SetMaxDepenetrationSpeed(5);
    press.SetKinematic(true);
    // The press comes down 0.1 m per step until the gap below it is 0.3 m or less, far too low for
    // the crate. The crate may overlap the press or slip aside, but not sink through the mesh.
    for (float height = 2; height > 0.7f; height -= 0.1f) {
        press.GetObject().SetPosition({0, height, 0});
        Step();
    }
    Step(100);
    EXPECT_GT(crate.Position().y, 0.4f);
}

TEST_F(Bodies, SlideAndBounceByTheirMaterials) {
    Ground().SetMaterial({0.5f, 0, CombineMode::Average, CombineMode::Average});
    const struct {
        PhysicsMaterial material;
        float friction;  // of the two together
    } cases[] = {{{0.1f, 0, CombineMode::Average, CombineMode::Average}, 0.3f},
                 {{0, 0, CombineMode::Minimum, CombineMode::Average}, 0},
                 {{0.4f, 0, CombineMode::Multiply, CombineMode::Average}, 0.2f},
                 {{0.1f, 0, CombineMode::Maximum, CombineMode::Average}, 0.5f}};
    float z = 0;
    for (const auto& [material, friction] : cases) {
        // Starts 5 mm deep, so that friction acts from the first step on. Each case gets its own
        // lane, 4 m further along z.
        RigidBody& crate = Crate({0, 0.495f, z += 4});
        crate.GetObject().Get<Collider>()->SetMaterial(material);
        crate.SetVelocity({5, 0, 0});
        Step(20);
        // Friction slows the crate by friction * 9.81 for 0.4 s: 0.3 takes about 1.18 off the 5
        // m/s.
        EXPECT_NEAR(crate.Velocity().x, 5 - friction * 9.81f * 0.4f, 0.15f) << z;
    }
    RigidBody& ball = Make<SphereCollider>("Ball", {0, 2.5f, -10}).GetObject().Add<RigidBody>();
    ball.GetObject().Get<Collider>()->SetMaterial({0, 0.8f, CombineMode::Average, CombineMode::Maximum});
    float top = 0;
    for (int i = 0; i < 80; ++i) {
        Step();
        // Counts only while the ball rises, or else its starting height would be the top.
        if (ball.Velocity().y > 0) top = std::max(top, ball.Position().y);
    }
    // The ball's lower side falls 2 m. It keeps 0.8 of its speed, so it regains 0.8 * 0.8 = 0.64
    // of that height.
    EXPECT_NEAR(top - 0.5f, 2 * 0.64f, 0.15f);
}

TEST_F(Bodies, OwnTheCollidersBelowThem) {
    Ground();
    RigidBody& table = Crate({0, 3, 0}, "Table");
    SceneObject& leg = SceneObject::Create("Leg", &table.GetObject());
    // The leg's box reaches 1 + 0.5 below the table's centre, so the table stands at 1.5. With a
    // box 2 m high it stands at 2, and without the box it lies on its own collider at 0.5.
    leg.SetLocalPosition({0, -1, 0});
    BoxCollider& box = leg.Add<BoxCollider>();
    EXPECT_EQ(box.Body(), &table);
    Step(100);
    EXPECT_NEAR(table.Position().y, 1.5f, 0.02f);

    box.SetSize({1, 2, 1});  // longer legs
    Step(100);
    EXPECT_NEAR(table.Position().y, 2, 0.02f);
    box.SetEnabled(false);
    Step(100);
    EXPECT_NEAR(table.Position().y, 0.5f, 0.02f);

    // With a body of its own it no longer holds the table, nor after it was taken off.
    box.SetEnabled(true);
    table.SetPosition({0, 4, 0});
    RigidBody& own = leg.Add<RigidBody>();
    EXPECT_EQ(box.Body(), &own);
    // Once the nearer body is gone, the collider goes back to the next one up the hierarchy.
    own.DestroyNow();
    EXPECT_EQ(box.Body(), &table);
    leg.SetParent(nullptr);
    Step();
    EXPECT_EQ(box.Body(), nullptr);
    // A collider without a body is static, so it hangs in the air where it was left.
    const float height = leg.Position().y;
    Step(20);
    EXPECT_EQ(leg.Position().y, height);

    // Nor when the table goes in the frame in which it is taken off.
    leg.SetParent(&table.GetObject());
    Step();
    // No step runs between taking the leg off and destroying the table, so the collider must not
    // hold on to a body that no longer exists.
    leg.SetParent(nullptr);
    table.GetObject().DestroyNow();
    EXPECT_EQ(box.Body(), nullptr);
    leg.SetPosition({20, 5, 0});
    Step();
    // The box is 2 m high, so its top is at 6 and the ray hits after 4 m. The collider is still
    // part of the world, at its new place.
    EXPECT_TRUE(CastRay({20, 10, 0}, {0, -1, 0}, 5));
}

TEST_F(Bodies, CarryCollidersThatMoveWithinThem) {
    SetGravity({});
    for (const float scale : {1.0f, 2.0f}) {
        RigidBody& hull = Crate({0, 0, 0});
        hull.GetObject().SetLocalScale(Vector3::One() * scale);
        hull.SetVelocity({5, 0, 0});
        SceneObject& turret = SceneObject::Create("Turret", &hull.GetObject());
        BoxCollider& muzzle = Make<BoxCollider>("Muzzle", {}, &turret);
        muzzle.GetObject().SetLocalPosition({0, 1, 4});
        for (int degrees = 0; degrees < 360; degrees += 45) {
            // An eighth of a turn per step swings the muzzle about 3 m sideways at its distance of
            // 4, so a collider left at its former place would be missed by the ray.
            turret.SetLocalRotation(Quaternion::AngleAxis(degrees, Vector3::Up()));
            Step();
            const Vector3 center = muzzle.GetObject().Position();
            const auto hit = CastRay(center + Vector3::Up() * 5, -Vector3::Up(), 10);
            ASSERT_TRUE(hit && hit->collider == &muzzle) << "scale " << scale << " at " << degrees;
            // The ray starts 5 m over the muzzle's centre and meets its top half a box earlier,
            // after 4.5 m at scale 1 and 4 m at scale 2.
            EXPECT_NEAR(hit->distance, 5 - scale / 2, 0.01f);
            EXPECT_NEAR3(muzzle.WorldBounds().center, center, 0.01f);
        }
        // Makes room at the origin for the hull of the next scale.
        hull.GetObject().DestroyNow();
    }
}

TEST_F(Bodies, RestOnManyMeshesAndFollowThemWhenTheyShrink) {
    RigidBody& plank = Crate({0, 1.5f, 0}, "Plank");
    plank.GetObject().Get<BoxCollider>()->SetSize({20, 1, 1});
    std::vector<MeshCollider*> posts;
    // Seven posts under one collider are more than the four regions that a TriangleCache holds.
    // Their tops are at 1, so the plank rests at 1.5.
    for (int x = -9; x <= 9; x += 3) {
        posts.push_back(&Make<MeshCollider>("Post", {static_cast<float>(x), 0, 0}));
        posts.back()->SetMesh(CubeMesh(1));
    }
    Step(50);
    EXPECT_NEAR(plank.Position().y, 1.5f, 0.02f);
    // Only the scale changes, not the mesh. The tops sink to 0.5, and the plank has to follow them
    // down.
    for (MeshCollider* post : posts)
        post->GetObject().SetLocalScale({1, 0.5f, 1});
    Step(100);
    EXPECT_NEAR(plank.Position().y, 1, 0.02f);
}

TEST_F(Bodies, ThatAreContinuousDontFlyThroughThinWalls) {
    SetGravity({});
    Make<BoxCollider>("Wall", {5, 0, 0}).SetSize({0.1f, 10, 100});
    for (const bool continuous : {false, true}) {
        RigidBody& shot =
            Make<SphereCollider>("Shot", {0, 0, continuous ? 5.0f : 0}).GetObject().Add<RigidBody>();
        shot.GetObject().Get<SphereCollider>()->SetRadius(0.1f);
        shot.SetDetection(continuous ? CollisionDetection::Continuous : CollisionDetection::Discrete);
        // That is 3.06 m per step: the shot is at 3.06, then at 6.12, and is never found inside
        // the wall at 5. The discrete one is expected to pass, which proves that the case needs
        // continuous detection.
        shot.SetVelocity({153, 0, 0});
        Step(20);
        EXPECT_EQ(shot.Position().x < 5, continuous);
    }
}

TEST_F(Bodies, SlideOverTheSeamsOfAMeshAsIfThereWereNone) {
    Make<MeshCollider>("Floor", {}).SetMesh(FlatMesh(30));
    // Starts 5 mm deep and without friction, so any change of height, speed or spin comes from
    // catching on an edge between triangles. The slanted path crosses seams that run along either
    // axis.
    RigidBody& crate = Crate({-25, 0.495f, 0.3f});
    crate.GetObject().Get<Collider>()->SetMaterial({0, 0, CombineMode::Minimum, CombineMode::Average});
    crate.SetVelocity({12, 0, 3});
    for (int i = 0; i < 150; ++i) {
        Step();
        ASSERT_NEAR(crate.Position().y, 0.495f, 0.004f) << "at " << crate.Position().x;
        ASSERT_LT(Distance(crate.Velocity(), {12, 0, 3}), 0.05f);
        ASSERT_LT(Length(crate.AngularVelocity()), 0.05f);
    }
}

TEST_F(Bodies, RestOnMeshesWhateverTheirShape) {
    // On the edges and corners of a cube, and on a floor.
    Make<MeshCollider>("Cube", {0, 0, 0}).SetMesh(CubeMesh(1));
    Make<MeshCollider>("Floor", {0, -3, 0}).SetMesh(FlatMesh(10));
    RigidBody& plank = Crate({0, 1.6f, 0}, "Plank");
    // The plank overhangs the cube by 2 m at both ends and is narrower than it, so it is held at
    // the cube's edges rather than by its own corners.
    plank.GetObject().Get<BoxCollider>()->SetSize({6, 1, 0.5f});
    RigidBody& hull = Make<MeshCollider>("Hull", {6, -2, 0}).GetObject().Add<RigidBody>();
    hull.GetObject().Get<MeshCollider>()->SetConvex(true);
    hull.GetObject().Get<MeshCollider>()->SetMesh(CubeMesh(0.5f));
    RigidBody& ball = Make<SphereCollider>("Ball", {-6, -2, 0}).GetObject().Add<RigidBody>();
    CapsuleCollider& pipe = Make<CapsuleCollider>("Pipe", {0, -2, 6});
    // Laid on its side, the capsule rests with its centre one radius above the floor.
    pipe.SetAxis(CapsuleAxis::X);
    pipe.GetObject().Add<RigidBody>();
    Step(150);
    EXPECT_NEAR(plank.Position().y, 1.5f, 0.02f);
    EXPECT_NEAR(hull.Position().y, -2.5f, 0.02f);
    EXPECT_NEAR(ball.Position().y, -2.5f, 0.02f);
    EXPECT_NEAR(pipe.GetObject().Position().y, -2.5f, 0.02f);
}

TEST_F(Bodies, RefuseWhatIsNoNumberWithOneLine) {
    Ground();
    RigidBody& crate = Crate({0, 2, 0});
    Step();
    const float nothing = NAN;
    ErrorLog log;
    // Six bad values in three rounds, but only the first may be logged.
    for (int i = 0; i < 3; ++i) {
        crate.SetVelocity({nothing, 0, 0});
        crate.AddForce({0, INFINITY, 0});
        Step();
    }
    EXPECT_EQ(log.lines.size(), 1u);
    crate.GetObject().SetPosition({0, nothing, 0});
    Step();
    EXPECT_EQ(log.lines.size(), 2u);
    // The bad position is dropped, and the object is back where its body is. It has fallen only
    // about 6 cm in five steps.
    EXPECT_NEAR(crate.GetObject().Position().y, 2, 0.1f);
    Step(100);
    // Landing as usual shows that no NaN got into the body's state.
    EXPECT_NEAR(crate.GetObject().Position().y, 0.5f, 0.02f);

    crate.GetObject().Get<BoxCollider>()->SetSize({nothing, 1, 1});
    Step(5);
    EXPECT_EQ(log.lines.size(), 3u);
    crate.GetObject().Get<BoxCollider>()->SetSize({1, 1, 1});
    crate.SetPosition({0, 2, 0});
    // Flat, empty and NaN scales in turn, each kept for two steps. After the last one, which is
    // valid, the crate must have a working shape again.
    for (const Vector3 scale : {Vector3{0, 1, 1}, Vector3{}, Vector3{1, nothing, 1}, Vector3{1, 1, 1}}) {
        crate.GetObject().SetLocalScale(scale);
        Step(2);
    }
    Step(100);
    EXPECT_NEAR(crate.GetObject().Position().y, 0.5f, 0.02f);
}

TEST(PhysicsRuns, GiveTheSameResultsEachTime) {
    const auto run = [] {
        World world;
        SceneObject::Create("Floor").Add<MeshCollider>().SetMesh(FlatMesh(10));
        std::vector<RigidBody*> bodies;
        // A pile of 10 balls and 20 crates, turned and overlapping sideways, gives many contacts
        // whose order could affect the outcome.
        for (int i = 0; i < 30; ++i) {
            SceneObject& object = SceneObject::Create("Crate");
            object.SetPose({0.3f * (i % 5), 1 + 1.1f * i, 0.2f * (i % 3)},
                           Quaternion::Euler(i * 10.0f, i * 33.0f, 0));
            if (i % 3 == 0)
                object.Add<SphereCollider>();
            else
                object.Add<BoxCollider>();
            bodies.push_back(&object.Add<RigidBody>());
        }
        std::vector<Vector3> places;
        for (int i = 0; i < 300; ++i)
            world.Step(0.02);
        for (const RigidBody* body : bodies)
            places.push_back(body->Position());
        return places;
    };
    const auto first = run();
    // Takes up memory between the runs, so that objects of the second are likely to get other
    // addresses. Results that depend on the order of pointers would then differ.
    const std::vector<std::string> otherMemory(1000, std::string(100, 'x'));
    // Compared exactly, without a tolerance: the positions must agree to the last bit that == can
    // tell apart.
    EXPECT_EQ(first, run());
}

}  // namespace
}  // namespace engine

ENGINE_MEMBERS(engine::Leveller, engine::Component) {}
