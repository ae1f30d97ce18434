/*
 * Checks pooled effects, breakable scenery, moving props, skid marks and impact decals in small
 * worlds built by the tests. Components get their fields as JSON or directly, simulated time is
 * moved on by hand, and the resulting poses, layers, colours and lifetimes are compared. Many
 * waits are chosen to end shortly before or after a delay in the component, so changing such a
 * delay means changing the waits as well.
 */
#include "engine/graphics/tests/GraphicsTest.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "game/render/decals/ImpactDecal.h"
#include "game/render/destruction/CrashTrigger.h"
#include "game/render/destruction/CrashableObject.h"
#include "game/render/destruction/CrashedBodiesHandler.h"
#include "game/render/effects/EffectPoolDispatcher.h"
#include "game/render/effects/ParticlesLODEmissionAffector.h"
#include "game/render/meshes/ReplaceSubMeshWithTemplate.h"
#include "game/render/props/DescendingObject.h"
#include "game/render/props/GateControl.h"
#include "game/render/skidmarks/Skidmarks.h"
#include "game/render/tests/RenderTest.h"
#include "game/util/tests/Prepared.h"

using namespace engine;
using testing::HasSubstr;

namespace {

// The puff lasts one second and doesn't loop, so a copy is finished once a test has waited 1.1 s.
// StartPool creates the dispatcher and lets a frame pass, because GetFromPool returns null until
// the pool is ready.
struct EffectPoolTest : RenderTest {
    EffectPoolTest() {
        auto root = SceneObject::CreateDetached("Puff");
        Add<ParticleSystem>(*root, R"({"duration": 1, "looping": false, "rate": 0})");
        puff = std::make_shared<Template>(NewTree(std::move(root)));
    }
    void StartPool() { Create<EffectPoolDispatcher>(), Pass(0.02f); }
    SceneObject* Play(Vector3 position = {}) { return EffectPoolDispatcher::GetFromPool(puff, position, {}); }

    std::shared_ptr<Template> puff;
};
using SceneryTest = RenderTest;
using EmissionLodTest = GraphicsTest;

}  // namespace

TEST_F(EffectPoolTest, ReusesTheOldestFreeCopyAndDestroysOverflow) {
    EXPECT_EQ(Play(), nullptr);
    EXPECT_THAT(log.Text(), HasSubstr("don't ready yet"));
    StartPool();
    SceneObject* const first = Play();
    // Together with the first this puts 50 copies in use, and none of them may be the first one
    // again.
    for (int i = 1; i < 50; ++i)
        EXPECT_NE(Play(), first);
    // One request too many is logged and leaves the parent at 50 children. A handle is kept
    // instead of a pointer, because it turns false when the object is destroyed.
    const Handle<SceneObject> overflow = Play();
    EXPECT_THAT(log.Text(), HasSubstr("Overflow effects stack"));
    EXPECT_EQ(EffectPoolDispatcher::GetEffectsParent()->ChildCount(), 50u);

    // Outlasts the puff. The surplus copy is gone by then, while the first is merely inactive and
    // is handed out again, playing, at the next request.
    Pass(1.1f);
    EXPECT_FALSE(overflow);
    EXPECT_FALSE(first->IsActive());
    EXPECT_EQ(Play({1, 2, 3}), first);
    EXPECT_TRUE(first->Get<ParticleSystem>()->IsPlaying());
}

// The child named Dust takes the pool's colour but keeps its own alpha, 0x80 or 128. The child
// named Smoke keeps #B59C74, which is 181, 156, 116.
TEST_F(EffectPoolTest, DustHasTheColourOfTheGround) {
    auto root = SceneObject::CreateDetached("Hit");
    Add<ParticleSystem>(*root, R"({"startColor": "#FF0000"})");
    for (const char* name : {"Dust", "Smoke"}) {
        SceneObject& child = root->AddChild(SceneObject::CreateDetached(name));
        Add<ParticleSystem>(child, R"({"startColor": "#B59C7480"})");
    }
    puff = std::make_shared<Template>(NewTree(std::move(root)));
    Create<EffectPoolDispatcher>(R"({"dustColor": "#FFFFFF"})"), Pass(0.02f);
    // The capture plays the effect once, so both lookups read the same copy.
    const auto colour = [&, hit = Play()](const char* child) {
        return ToColor32(hit->Find(child)->Get<ParticleSystem>()->startColor);
    };
    EXPECT_EQ(colour("Dust"), (Color32{255, 255, 255, 128}));
    EXPECT_EQ(colour("Smoke"), (Color32{181, 156, 116, 128}));
}

TEST_F(EffectPoolTest, ACopyFollowsOnlyWhileItIsAskedTo) {
    StartPool();
    SceneObject& victim = SceneObject::Create("Victim");
    SceneObject* const hit = EffectPoolDispatcher::GetFromPool(puff, {0, 0, 2}, {}, true, &victim);
    // The copy starts 2 along z from the victim. The quarter turn about y swings that offset to
    // +x, and with the victim at x = 10 the copy ends at x = 12.
    victim.SetPose({10, 0, 0}, Quaternion::Euler(0, 90, 0));
    Pass(1.1f);
    EXPECT_THAT(hit->Position(), IsNear(Vector3{12, 0, 0}));
    // The check below means something only if this is the same copy: it must have dropped the
    // victim it followed before and stay where it is put.
    ASSERT_EQ(Play({5, 5, 5}), hit);
    Pass(0.1f);
    EXPECT_THAT(hit->Position(), IsNear(Vector3{5, 5, 5}));
}

// The path "." stands for the fence itself. An impact at 2.9 falls short of the minimum of 3,
// while one at exactly 3 is enough.
TEST_F(SceneryTest, ATriggerNeedsSpeedUnlessForcedAndSwitchesLayersLater) {
    SceneObject& fence = SceneObject::Create("Fence");
    Add<CrashableObjectDisappear>(fence, R"({"objectsToSwitchLayer": ["."], "switchToLayer": 9})");
    const Handle<CrashTriggerBase> trigger =
        Add<CrashTriggerBase>(fence, R"({"minImpactVelocity": 3, "crashableObjects": ["."]})");
    trigger->CallCrash({2.9f, 0, 0}, false);
    EXPECT_TRUE(fence.IsActive());
    trigger->CallCrash({3, 0, 0}, false);
    EXPECT_FALSE(fence.IsActive());
    // The fence vanishes at once but changes its layer about a second later. The two waits enclose
    // that moment: at 0.9 s the trigger is already gone and the layer is still 0, and at 1.1 s it
    // is 9.
    Pass(0.9f);
    EXPECT_FALSE(trigger);
    EXPECT_EQ(fence.Layer(), 0);
    Pass(0.2f);
    EXPECT_EQ(fence.Layer(), 9);
}

// The ground's top is at y = 0, and the lower sphere rests on it. The upper sphere sits 1.3 to the
// side, so the tree is lopsided and falls without being pushed.
TEST_F(SceneryTest, ATreeTopplesOnceThenSinksAway) {
    Create<BoxCollider>(R"({"center": [0, -1, 0], "size": [50, 2, 50]})");
    SceneObject& tree = SceneObject::Create("Tree");
    Add<SphereCollider>(tree, R"({"center": [0, 0.35, 0], "radius": 0.35})");
    Add<SphereCollider>(tree, R"({"center": [1.3, 4.5, 0], "radius": 0.8})");
    auto& crashable = Add<CrashableObjectTree>(tree, R"({"bodyMass": 250})");
    Pass(0.1f);
    crashable.Crash();
    // The repeated crash must not give the tree a second rigid body.
    crashable.Crash();
    EXPECT_EQ(tree.GetAll<RigidBody>().size(), 1u);
    Pass(2.5f);
    EXPECT_GT(Angle(tree.Up(), Vector3::Up()), 45);
    // Ten seconds after the crash the tree must be inactive. The empty log shows that nothing was
    // reported on the way.
    Pass(7.5f);
    EXPECT_FALSE(tree.IsActive());
    EXPECT_EQ(log.Text(), "");
}

// The inner block destroys this test's hold on the handler while the fragment is still sinking.
// The fragment must exist after 9 s, and by 10 s it must be gone and the callback must have run.
TEST_F(SceneryTest, FragmentsOutliveTheirOwnerUntilTheyHaveSunk) {
    RigidBody* const body = &Create<RigidBody>();
    const Handle<SceneObject> fragment = body->GetObject();
    bool isDisposed = false;
    {
        const auto handler = VQ::Physics::CrashedBodiesHandler::Create({&body, 1});
        handler->Disappear();
        handler->MarkForDispose([&] { isDisposed = true; });
        EXPECT_FALSE(handler->IsAvailable());
    }
    Pass(9);
    EXPECT_TRUE(fragment);
    Pass(1);
    EXPECT_TRUE(isDisposed);
    EXPECT_FALSE(fragment);
}

// No doors are named, so the order in which the children are created makes Left the left door and
// Right the right one. The right door moves by direction times distance, to x = 2, and the left
// one the opposite way.
TEST_F(SceneryTest, AGateDropsRequestsWhileItMoves) {
    SceneObject& gate = SceneObject::Create("Gate");
    SceneObject &left = SceneObject::Create("Left", &gate), &right = SceneObject::Create("Right", &gate);
    auto& control = Add<GateControl>(gate, R"({"direction": [1, 0, 0], "travelDistance": 2})");
    Pass(0.02f);
    control.Open();
    // A transition takes 1 s by default, so Close arrives halfway through and is dropped. The 2 s
    // that follow would be enough for a delayed closing to show.
    Pass(0.5f);
    control.Close();
    Pass(2);
    EXPECT_TRUE(control.IsOpen());
    EXPECT_THAT(left.Position(), IsNear(Vector3{-2, 0, 0}));
    EXPECT_THAT(right.Position(), IsNear(Vector3{2, 0, 0}));
}

// The trigger calls are made directly, so the prop needs no trigger collider. At speed 1 a cube of
// height 1 needs a second to sink. The vehicle leaves after 0.2 s, yet at 1 s the part must be
// below -0.95.
TEST_F(SceneryTest, ADescentIsCompletedAfterTheVehicleHasLeft) {
    SceneObject &prop = SceneObject::Create("Prop"), &part = SceneObject::Create("Part", &prop);
    part.Add<MeshRenderer>().SetSharedMesh(Mesh::Cube());
    auto& descending =
        Add<DescendingObject>(prop, R"({"moveablePart": "Part", "hidingRatio": 1, "hidingSpeed": 1})");
    auto& vehicle = Create<RigidBody>().GetObject().Add<BoxCollider>();
    Pass(0.02f);
    descending.OnTriggerEnter(vehicle);
    Pass(0.2f);
    descending.OnTriggerLeave(vehicle);
    Pass(0.8f);
    EXPECT_LT(part.Position().y, -0.95f);
    Pass(1.2f);
    // Compared exactly: the part has to return to its starting height, not just near it.
    EXPECT_EQ(part.Position().y, 0);
}

// Here physics reports the vehicle through a real trigger collider. Disabling the collider,
// deactivating its object and destroying it must each let the part rise again, although the
// vehicle never drives off.
TEST_F(SceneryTest, AVehicleThatVanishesOnASinkingPropLetsItRise) {
    SceneObject &prop = SceneObject::Create("Prop"), &part = SceneObject::Create("Part", &prop);
    part.Add<MeshRenderer>().SetSharedMesh(Mesh::Cube());
    Add<BoxCollider>(prop, R"({"trigger": true})");
    Add<DescendingObject>(prop, R"({"moveablePart": "Part"})");
    const std::function<void(Collider&)> ways[] = {[](Collider& hull) { hull.SetEnabled(false); },
                                                   [](Collider& hull) { hull.GetObject().SetActive(false); },
                                                   [](Collider& hull) { hull.GetObject().Destroy(); }};
    for (const auto& vanish : ways) {
        auto& body = Create<RigidBody>();
        // A kinematic body isn't pulled down by gravity, so the vehicle stays within the trigger.
        body.SetKinematic(true);
        auto& hull = body.GetObject().Add<BoxCollider>();
        Pass(0.5f);
        EXPECT_LT(part.Position().y, -0.6f);
        vanish(hull);
        Pass(0.5f);
        // This is also the starting point of the next round, which brings its own vehicle.
        EXPECT_EQ(part.Position().y, 0);
    }
}

TEST_F(EffectPoolTest, PlaceholdersAreReplacedInTheirPose) {
    SceneObject& flock = SceneObject::Create("Flock");
    flock.SetPose({10, 0, 0}, Quaternion::Euler(0, 90, 0));
    SceneObject::Create("Marker", &flock).SetLocalPosition({0, 0, 2});
    SceneObject::Create("Kept", &flock);
    // Covers three cases: a child with a template is replaced, a child with a null template stays,
    // and a name without a child is skipped. The flock's quarter turn carries the marker's offset
    // from z = 2 to x = 2, hence the expected x = 12.
    flock.Add<ReplaceSubMeshWithTemplate>().replacements = {
        {"Marker", puff}, {"Kept", nullptr}, {"Missing", puff}};
    Pass(0.02f);
    EXPECT_EQ(flock.ChildCount(), 2u);
    EXPECT_TRUE(flock.Find("Kept"));
    ASSERT_TRUE(flock.Find("Puff"));
    EXPECT_THAT(flock.Find("Puff")->Position(), IsNear(Vector3{12, 0, 0}));
}

// The first section takes slot 0, the step of 0.2 adds nothing, and the next two sections take
// slots 1 and 2.
TEST_F(SceneryTest, SkidMarksFadeAtBothEndsAndWrapAround) {
    auto& marks = Create<Skidmarks>(R"({"maxMarks": 4})");
    Pass(0.02f);
    const auto add = [&](float z, int last) {
        return marks.AddSkidMark({0, 0, z}, Vector3::Up(), last, 1, true);
    };
    int last = add(0, Skidmarks::kNewStrip);
    EXPECT_EQ(add(0.2f, last), last) << "too close";
    last = add(2, add(1, last));
    // The chop must not reduce the upload to colours, or the position checked below would not
    // reach the mesh.
    marks.Chop(last);  // in the frame that added its quad
    Pass(0.02f);

    const Mesh& mesh = *marks.GetObject().Get<MeshRenderer>()->SharedMesh();
    // Vertex 10 is the newer left edge of slot 2: half the width of 1 to the left, raised by 0.02.
    EXPECT_THAT(mesh.Vertices()[10], IsNear(Vector3{-0.5f, 0.02f, 2}));
    std::vector<int> alphas;
    // Colours 4 to 11 belong to slots 1 and 2, the two quads of the strip. It is transparent at
    // its start and at its chopped end and opaque where the quads meet.
    for (const Color32 color : mesh.Colors().subspan(4, 8))
        alphas.push_back(color.a);
    EXPECT_THAT(alphas, testing::ElementsAre(0, 0, 255, 255, 255, 255, 0, 0));
    // The new strip starts in slot 3, the last of four, so its second section wraps round to slot
    // 0.
    EXPECT_EQ(add(6, add(5, Skidmarks::kNewStrip)), 0);
}

TEST_F(EmissionLodTest, SmokeIsEmittedOnlyWhileItsSourceIsInView) {
    SceneObject& ruin = Show(Mesh::Cube(), Color::White()).GetObject();
    const auto& smoke = SceneObject::Create("Smoke", &ruin).Add<ParticleSystem>();
    ruin.Add<VQ::FX::ParticlesLODEmissionAffector>();
    // The camera faces the ruin, turns away and turns back, so emission has to stop and also
    // resume. Two steps after each turn leave room for visibility to take effect one step late.
    for (const float yaw : {0, 180, 0}) {
        camera.GetObject().SetRotation(Quaternion::Euler(0, yaw, 0));
        world.Step(0.02);
        world.Step(0.02);
        EXPECT_EQ(smoke.emission, yaw == 0) << yaw;
    }
}

TEST_F(SceneryTest, AnImpactLeavesOneMarkThatExpires) {
    Create<BoxCollider>(R"({"center": [0, 0, 1.2], "size": [9, 9, 2]})");
    SceneObject& impact = SceneObject::Create("Impact");
    // Kept inactive until the sampler and sprites are set, so that the decal system doesn't begin
    // without them.
    impact.SetActive(false);
    SceneObject::Create("Mark", &impact).Add<MeshRenderer>();
    Add<RigidBody>(impact).SetKinematic(true);
    Add<BoxCollider>(impact, R"({"trigger": true})");
    auto& system = Add<VQ::FX::DecalSystem>(impact, R"({"meshSampler": "Mark"})");
    SetField(system, "sprites", std::vector{std::make_shared<Sprite>(Texture::White())});
    VQ::FX::DecalSystem::SetDisappearTime(1);
    impact.SetActive(true);

    Pass(0.2f);
    const std::vector<MeshRenderer*> marks = world.FindAll<MeshRenderer>();
    ASSERT_EQ(marks.size(), 1u);
    // The box's near face is at z = 1.2 - 1 = 0.2. The mark measures 1 by 1 and lies 0.009 in
    // front of that face.
    EXPECT_THAT(marks[0]->WorldBounds().Max(), IsNear(Vector3{0.5f, 0.5f, 0.191f}));
    // Brings the time since the impact was activated to 1.2 s, past the disappear time of 1.
    Pass(1);
    EXPECT_TRUE(world.FindAll<MeshRenderer>().empty());
}
