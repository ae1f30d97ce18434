// The order of one frame, its clocks, and scene changes.
#include <gmock/gmock.h>

#include "engine/scene/tests/Probe.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// Notes the stages of a frame by their names.
class Stages : public Object {
public:
    void Input() { Probe::Note("Input"); }
    void Messages() { Probe::Note("Messages"); }
    void StepBegins() { Probe::Note("StepBegins"); }
    void Simulate() { Probe::Note("Simulate"); }
    void StepsDone() { Probe::Note("StepsDone"); }
    void Changes() { Probe::Note("Changes"); }
    void Layout() { Probe::Note("Layout"); }
    void Draw() { Probe::Note("Draw"); }
};

// Starts each test with an empty note list, as Probe::Take hands out the notes so far and clears
// them.
struct Frame : testing::Test {
    World world;
    Frame() { Probe::Take(); }
};

Routine WaitFor(Wait wait, const char* text) {
    co_await wait;
    Probe::Note(text);
}

TEST_F(Frame, RunsItsStagesInTheirOrder) {
    Stages stages;
    // Added in another order than they run in.
    world.Add(FrameStage::Draw, {&stages, &Stages::Draw});
    world.Add(FrameStage::Layout, {&stages, &Stages::Layout});
    world.Add(FrameStage::Changes, {&stages, &Stages::Changes});
    world.Add(FrameStage::StepsDone, {&stages, &Stages::StepsDone});
    world.Add(FrameStage::Simulate, {&stages, &Stages::Simulate});
    world.Add(FrameStage::StepBegins, {&stages, &Stages::StepBegins});
    world.Add(FrameStage::Messages, {&stages, &Stages::Messages});
    world.Add(FrameStage::Input, {&stages, &Stages::Input});
    // The probe destroys itself in its frame hook, but the late hook and the end-of-frame routine
    // still come before its disable and destroy hooks.
    Probe& probe = Probe::Make("a", nullptr, {{"frame", [](Probe& self) { self.GetObject().Destroy(); }}});
    probe.StartRoutine(WaitFor(EndOfFrame(), "end of frame"));
    probe.StartRoutine(WaitFor(NextFrame(), "next frame"));
    probe.StartRoutine(WaitFor(NextPhysicsStep(), "physics step"));
    Probe::Take();
    // 0.04 s makes two steps of 0.02 s due. The routine waits for one step only, so its note
    // follows the first Simulate and doesn't recur after the second.
    world.Step(0.04);
    EXPECT_THAT(Probe::Take(), ElementsAre("Input", "Messages", "a.start", "StepBegins", "a.physics",
                                           "Simulate", "physics step", "StepBegins", "a.physics", "Simulate",
                                           "StepsDone", "a.frame", "next frame", "a.late", "Changes",
                                           "Layout", "Draw", "end of frame", "a.disable", "a.destroy"));
    world.Remove(FrameStage::Input, {&stages, &Stages::Input});
    // With no time elapsed no physics step is due, so StepBegins and Simulate are missing, while
    // StepsDone and the later stages still run.
    world.Step(0);
    EXPECT_THAT(Probe::Take(), ElementsAre("Messages", "StepsDone", "Changes", "Layout", "Draw"));
}

TEST_F(Frame, PhysicsStepsKeepPaceWithTheGameTime) {
    std::vector<float> deltas;
    Probe::Make("a", nullptr, {{"physics", [&](Probe&) { deltas.push_back(world.DeltaTime()); }}});
    for (int i = 0; i < 60; ++i)
        world.Step(1 / 60.0);
    // 60 frames of 1/60 s are one second, or 50 steps; within each step DeltaTime reads 0.02, and
    // afterwards the frame's own length again.
    EXPECT_EQ(deltas, std::vector<float>(50, 0.02f));
    EXPECT_FLOAT_EQ(world.DeltaTime(), 1 / 60.0f);
    // Game time is now 1.015 s: 50 steps cover 1 s, and the remaining 0.015 s are 0.75 of a step.
    world.Step(0.015);
    EXPECT_NEAR(world.StepFraction(), 0.75, 1e-3);
}

TEST_F(Frame, ALongPauseGivesOneShortFrame) {
    int steps = 0;
    Probe::Make("a", nullptr, {{"physics", [&](Probe&) { ++steps; }}});
    // The 60 s are cut to a third of a second of game time: 0.333 / 0.02 = 16.7, so 16 full steps.
    // Real time and the unscaled delta keep the 60.
    world.Step(60);
    EXPECT_EQ(steps, 16);
    EXPECT_NEAR(world.Time(), 1 / 3.0, 1e-6);
    EXPECT_EQ(world.RealTime(), 60);
    EXPECT_FLOAT_EQ(world.UnscaledDeltaTime(), 60);
}

TEST_F(Frame, TheGameTimeFollowsItsScale) {
    world.SetTimeScale(0.5f);
    world.Step(0.1);
    EXPECT_NEAR(world.Time(), 0.05, 1e-6);
    // At scale 0 the game time stands still and no physics step falls due, but start, frame and
    // late hooks go on, and the unscaled delta still reads 0.1.
    world.SetTimeScale(0);
    Probe::Make("a");
    Probe::Take();
    world.Step(0.1);
    EXPECT_NEAR(world.Time(), 0.05, 1e-6);
    EXPECT_EQ(world.DeltaTime(), 0);
    EXPECT_FLOAT_EQ(world.UnscaledDeltaTime(), 0.1f);
    EXPECT_THAT(Probe::Take(), ElementsAre("a.start", "a.frame", "a.late"));
}

// --- Scenes

/// Notes what the world tells about its scenes.
struct SceneChange : Frame, Object {
    SceneChange() {
        world.ActiveSceneChanged.Add(this, &SceneChange::OnActive);
        world.SceneLoaded.Add(this, &SceneChange::OnLoaded);
        world.SceneUnloaded.Add(this, &SceneChange::OnUnloaded);
    }
    void OnActive(Scene& scene) {
        EXPECT_EQ(&world.ActiveScene(), &scene);
        Probe::Note("active " + scene.Name());
    }
    void OnLoaded(Scene& scene) { Probe::Note("loaded " + scene.Name()); }
    void OnUnloaded(Scene& scene) { Probe::Note("unloaded " + scene.Name()); }

    static void Build(Scene& scene, const std::string& name) {
        for (const char* number : {"1", "2"}) {
            // The object is complete before AddRoot, and hooks are held back while the scene is
            // built, so "built" comes ahead of the create notes.
            auto object = SceneObject::CreateDetached(name + number);
            Probe::AddTo(*object);
            scene.AddRoot(std::move(object));
        }
        Probe::Note("built " + name);
    }
};

TEST_F(SceneChange, EndsTheOldSceneBeforeTheNewOneWakes) {
    world.ChangeScene("A", [](Scene& scene) { Build(scene, "a"); });
    // The first scene, which has no name, is unloaded before A is built. The create hooks of both
    // roots precede the enable hooks.
    EXPECT_THAT(Probe::Take(), ElementsAre("unloaded ", "built a", "a1.create", "a2.create", "a1.enable",
                                           "a2.enable", "active A", "loaded A"));
    world.Step(0.001);
    // Made after the last step, so its start hook is still pending and runs along with those of B.
    // It moves to the first scene, and so comes before b1 and b2 in each round of hooks.
    Probe::Make("kept").GetObject().KeepAcrossScenes();
    Handle<SceneObject> a1 = world.FindObject("a1");
    Probe::Take();

    Scene& b = world.ChangeScene("B", [](Scene& scene) { Build(scene, "b"); });
    EXPECT_THAT(Probe::Take(),
                ElementsAre("a1.disable", "a1.destroy", "a2.disable", "a2.destroy", "unloaded A", "built b",
                            "b1.create", "b2.create", "b1.enable", "b2.enable", "active B", "loaded B"));
    EXPECT_FALSE(a1);
    EXPECT_EQ(&SceneObject::Create("new").GetScene(), &b);
    world.Step(0.001);
    EXPECT_THAT(Probe::Take(), ElementsAre("kept.start", "b1.start", "b2.start", "kept.frame", "b1.frame",
                                           "b2.frame", "kept.late", "b1.late", "b2.late"));
}

TEST_F(SceneChange, AnAddedSceneLeavesTheOthersAlone) {
    world.ChangeScene("A", [](Scene& scene) { Build(scene, "a"); });
    Probe::Take();
    // The last argument makes the change additive: nothing is unloaded and A stays active, so no
    // "active" note appears.
    world.ChangeScene(
        "B", [](Scene& scene) { Build(scene, "b"); }, true);
    EXPECT_THAT(Probe::Take(),
                ElementsAre("built b", "b1.create", "b2.create", "b1.enable", "b2.enable", "loaded B"));
    EXPECT_EQ(world.ActiveScene().Name(), "A");
    EXPECT_TRUE(world.FindObject("a1"));
    world.ChangeScene("C", [](Scene&) {});
    EXPECT_FALSE(world.FindObject("a1") || world.FindObject("b1"));
}

TEST_F(SceneChange, IsPossibleFromAHookOfTheOldScene) {
    Probe::Make("button", nullptr, {{"frame", [&](Probe& self) {
                                         // The old scene ends in the middle of this frame hook,
                                         // but its objects stay in memory meanwhile, so `self` is
                                         // still usable. "other" is destroyed before its turn and
                                         // never gets a frame hook.
                                         world.ChangeScene("B", [](Scene&) {});
                                         Probe::Note(self.GetObject().Name() + " still runs");
                                     }}});
    Probe::Make("other");
    Probe::Take();
    world.Step(0.001);
    EXPECT_THAT(Probe::Take(), ElementsAre("button.start", "other.start", "button.frame", "button.disable",
                                           "button.destroy", "other.disable", "other.destroy", "unloaded ",
                                           "active B", "loaded B", "button still runs"));
}

TEST_F(SceneChange, IsPossibleWhileAnObjectOfTheOldSceneEnds) {
    // The change starts from inside the object's destroy hook at the end of the frame; its disable
    // and destroy hooks must still run just once.
    Probe::Make("base", nullptr, {{"destroy", [&](Probe&) { world.ChangeScene("B", [](Scene&) {}); }}})
        .GetObject()
        .Destroy();
    Probe::Take();
    world.Step(0.001);
    EXPECT_THAT(Probe::Take(), ElementsAre("base.start", "base.frame", "base.late", "base.disable",
                                           "base.destroy", "unloaded ", "active B", "loaded B"));
    world.Step(0.001);
}

TEST_F(SceneChange, WhatDestructionHooksMakeInTheOldSceneNeverRuns) {
    Probe::Make("a", nullptr, {{"destroy", [&](Probe&) {
                                    // An object made while its scene ends leaves no notes, not
                                    // even of its creation.
                                    Probe::Make("late");
                                    EXPECT_THROW(world.ChangeScene("C", [](Scene&) {}), Error);
                                }}});
    Probe::Take();
    world.ChangeScene("B", [](Scene&) {});
    EXPECT_THAT(Probe::Take(), ElementsAre("a.disable", "a.destroy", "unloaded ", "active B", "loaded B"));
}

TEST_F(SceneChange, ASceneThatCannotBeBuiltStaysEmpty) {
    EXPECT_THROW(world.ChangeScene("A",
                                   [](Scene& scene) {
                                       // Both roots are in the scene when the exception comes, yet
                                       // none of their hooks run, not even disable or destroy.
                                       Build(scene, "a");
                                       throw Error("damaged");
                                   }),
                 Error);
    EXPECT_THAT(Probe::Take(), ElementsAre("unloaded ", "built a"));
    EXPECT_THAT(world.ActiveScene().Roots(), IsEmpty());
    // The empty scene remains usable: a new object in it gets its create and enable hooks at once.
    Probe::Make("message");
    EXPECT_THAT(Probe::Take(), ElementsAre("message.create", "message.enable"));
}

TEST(WorldTest, ShutsDownInOrderAndCanBeRecreated) {
    for (int i = 0; i < 2; ++i) {
        World world;
        EXPECT_THROW(World(), Error);
        Probe::Make("first").GetObject().KeepAcrossScenes();
        Probe::Make("second").GetObject().KeepAcrossScenes();
        // Scene objects end before the kept ones, so "first" can still be found from this hook.
        Probe::Make(
            "scene", nullptr,
            {{"destroy", [&](Probe&) { EXPECT_TRUE(world.FindObject("first") && world.IsQuitting()); }}});
        // In the second round this also drops the shutdown notes of the first, so the list below
        // covers one shutdown.
        Probe::Take();
    }
    EXPECT_FALSE(World::Exists());
    EXPECT_THROW(World::Current(), Error);
    EXPECT_THAT(Probe::Take(),
                ElementsAre("first.quit", "second.quit", "scene.quit", "scene.disable", "scene.destroy",
                            "second.disable", "second.destroy", "first.disable", "first.destroy"));
}

}  // namespace
}  // namespace engine
