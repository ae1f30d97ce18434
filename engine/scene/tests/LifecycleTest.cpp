// When the hooks of components run, and how long objects last.
#include <gmock/gmock.h>

#include "engine/base/tests/LogRecorder.h"
#include "engine/scene/tests/Probe.h"

namespace engine {

// The override is private, so Inheriting can't name it; the hook must still be found and run for
// objects of the derived class.
class HiddenHook : public Component {
    ENGINE_CLASS(HiddenHook)
public:
    int frames = 0;

private:
    void OnFrame() override { ++frames; }
};
class Inheriting : public HiddenHook {
    ENGINE_CLASS(Inheriting)
};

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Probe::Make puts its objects into the active scene of the current world, so the world is a
// member and exists before a test body begins.
struct Lifecycle : testing::Test {
    World world;

    // The notes live in one list that outlasts each world, so whatever an earlier test left there
    // is dropped first.
    Lifecycle() { Probe::Take(); }
    /// A frame without a physics step.
    std::vector<std::string> Frame() {
        world.Step(0.001);
        // Returns everything noted since the last Take, not just the notes of this frame; a test
        // that made objects before has to empty the list first if their creation is not to show.
        return Probe::Take();
    }
};

TEST_F(Lifecycle, CreationOfATreeRunsParentsFirstAndAllOfItBeforeTheFirstEnabling) {
    auto tree = SceneObject::CreateDetached("a");
    Probe::AddTo(SceneObject::Create("b", tree.get()));
    Probe::AddTo(*tree);
    // Two ways of being off: "off" is an inactive object, "c" a disabled component on an active
    // object.
    Probe::AddTo(SceneObject::Create("off", tree.get())).GetObject().SetActive(false);
    Probe::AddTo(SceneObject::Create("c", tree.get())).SetEnabled(false);
    EXPECT_THAT(Probe::Take(), IsEmpty());

    SceneObject& placed = world.ActiveScene().AddRoot(std::move(tree));
    // The inactive "off" is passed over even for creation. The disabled "c" is created with the
    // others but not enabled.
    EXPECT_THAT(Probe::Take(), ElementsAre("a.create", "b.create", "c.create", "a.enable", "b.enable"));
    // Each phase goes through all probes before the next phase begins, and "c" has no part in any
    // of them.
    EXPECT_THAT(Frame(), ElementsAre("a.start", "b.start", "a.frame", "b.frame", "a.late", "b.late"));

    placed.Find("off")->SetActive(true);
    placed.Find("c")->Get<Probe>()->SetEnabled(true);
    // Creation that was held back runs at the first activation; "c" has had its own already and is
    // just enabled.
    EXPECT_THAT(Probe::Take(), ElementsAre("off.create", "off.enable", "c.enable"));
}

TEST_F(Lifecycle, SwitchingATreeRunsItsHooksInsideTheCallAndCreationOnlyOnce) {
    Probe& top = Probe::Make("top");
    Probe::Make("leaf", &top.GetObject());
    // Uses up the start hooks, so the last frame of this test can show that switching off and on
    // doesn't bring them back.
    Frame();
    top.GetObject().SetActive(false);
    EXPECT_THAT(Probe::Take(), ElementsAre("top.disable", "leaf.disable"));
    EXPECT_THAT(Frame(), IsEmpty());
    top.GetObject().SetActive(true);
    EXPECT_THAT(Probe::Take(), ElementsAre("top.enable", "leaf.enable"));
    EXPECT_THAT(Frame(), ElementsAre("top.frame", "leaf.frame", "top.late", "leaf.late"));
}

TEST_F(Lifecycle, AHookMaySwitchItsOwnObjectOff) {
    Probe& shy = Probe::Make("shy", nullptr,
                             {{"create", [](Probe& self) { self.GetObject().SetActive(false); }},
                              {"start", [](Probe& self) { self.SetEnabled(false); }}});
    Probe::Make("below", &shy.GetObject());
    // The create hook switches the object off before its turn to be enabled, so no enabling
    // follows. "below" then joins an inactive parent and gets no hook at all.
    EXPECT_THAT(Probe::Take(), ElementsAre("shy.create"));
    shy.GetObject().SetActive(true);
    // "below" is created before "shy" is enabled: creation again covers the whole tree first.
    EXPECT_THAT(Probe::Take(), ElementsAre("below.create", "shy.enable", "below.enable"));
    // The start hook disables the component and not the object, so "shy" misses the frame while
    // "below" goes on.
    EXPECT_THAT(Frame(), ElementsAre("shy.start", "shy.disable", "below.start", "below.frame", "below.late"));
}

TEST_F(Lifecycle, AHookMaySwitchOthersWhileTheirTurnHasNotCome) {
    SceneObject& parent = SceneObject::Create("parent");
    // With the parent off, the three are put together without any hook; SetActive(true) below then
    // runs them all in one call.
    parent.SetActive(false);
    Probe::Make("first", &parent, {{"enable", [](Probe& self) {
                                        self.GetObject().Parent()->Find("second")->SetActive(false);
                                        self.GetObject().Parent()->Find("third")->SetActive(true);
                                    }}});
    Probe::Make("second", &parent);
    Probe::Make("third", &parent).GetObject().SetActive(false);
    parent.SetActive(true);
    // "second" was created with the tree but is off when its turn to be enabled comes. "third" was
    // off during creation, so both of its hooks come after "first" has switched it on.
    EXPECT_THAT(Probe::Take(),
                ElementsAre("first.create", "second.create", "first.enable", "third.create", "third.enable"));
}

TEST_F(Lifecycle, StartHooksMakeObjectsThatStartAfterThem) {
    Probe::Make("a", nullptr, {{"start", [](Probe&) {
                                    Probe::Make("made");
                                    Probe::Note("a has started");
                                }}});
    Probe::Make("b");
    Probe::Take();
    // Creation and enabling of "made" run inside Probe::Make, before the start hook of "a" goes
    // on. Its start waits until "b" has started, yet it still takes part in the frame and late
    // hooks of this same frame.
    EXPECT_THAT(Frame(),
                ElementsAre("a.start", "made.create", "made.enable", "a has started", "b.start", "made.start",
                            "a.frame", "b.frame", "made.frame", "a.late", "b.late", "made.late"));
}

TEST_F(Lifecycle, ComponentsAreAddedAndRemovedWhileHooksRun) {
    Probe& busy = Probe::Make("busy", nullptr, {{"frame", [](Probe& self) {
                                                     // The new probe gets no actions; with the same ones
                                                     // it would replace itself in each frame.
                                                     Probe::AddTo(self.GetObject());
                                                     self.DestroyNow();
                                                 }}});
    Probe::Make("next");
    Handle<Probe> old = busy;
    Frame();
    EXPECT_FALSE(old);
    // The replacement was added during the frame phase, so it starts one frame later, and it now
    // runs after "next" because it was added after it.
    EXPECT_THAT(Frame(), ElementsAre("busy.start", "next.frame", "busy.frame", "next.late", "busy.late"));
}

TEST_F(Lifecycle, DestroyedObjectsStayValidUntilTheEndOfTheFrame) {
    Probe& parent = Probe::Make(
        "parent", nullptr, {{"destroy", [](Probe& self) { EXPECT_TRUE(self.GetObject().Find("child")); }}});
    Handle<SceneObject> object = parent.GetObject();
    Handle<Probe> child = Probe::Make("child", object.Get());
    Frame();

    object->Destroy();
    // A second request changes nothing: the hooks below are listed once.
    object->Destroy();
    EXPECT_TRUE(object->IsDestroyed());
    EXPECT_EQ(world.FindObject("/parent/child"), &child->GetObject());
    // Both objects get one more complete frame. Then the parent is disabled and destroyed before
    // the child's hooks run, which is why the destroy action above can still find the child.
    EXPECT_THAT(Frame(), ElementsAre("parent.frame", "child.frame", "parent.late", "child.late",
                                     "parent.disable", "parent.destroy", "child.disable", "child.destroy"));
    // A handle to a destroyed object equals nullptr but is not unset, so it can be told from one
    // that was never given a target; using it throws.
    EXPECT_TRUE(object == nullptr && child == nullptr);
    EXPECT_FALSE(object.IsUnset());
    EXPECT_THROW(object->SetActive(true), DanglingHandleError);
    EXPECT_EQ(world.FindObject("parent"), nullptr);
}

TEST_F(Lifecycle, DestructionHooksMayTakeChildrenOutOfTheTree) {
    SceneObject& pool = SceneObject::Create("pool");
    Probe& vehicle =
        Probe::Make("vehicle", nullptr,
                    {{"destroy", [&](Probe& self) { self.GetObject().Find("effect")->SetParent(&pool); }}});
    Probe::Make("effect", &vehicle.GetObject());
    Frame();
    vehicle.GetObject().DestroyNow();
    // "effect" was moved to the pool by the destroy hook of its parent, before its own turn came.
    // It gets neither disable nor destroy, and later runs on without a second start.
    EXPECT_THAT(Probe::Take(), ElementsAre("vehicle.disable", "vehicle.destroy"));
    EXPECT_THAT(Frame(), ElementsAre("effect.frame", "effect.late"));
}

TEST_F(Lifecycle, AHookMayDestroyItsOwnObjectAtOnce) {
    Probe& brief = Probe::Make("brief", nullptr, {{"enable", [](Probe& self) {
                                                       // Destroys the object while its hook is on the
                                                       // stack. The component and the name must stay
                                                       // readable until the hook returns, as the next line
                                                       // reads both.
                                                       self.GetObject().DestroyNow();
                                                       Probe::Note(self.GetObject().Name() + " still runs");
                                                   }}});
    // Make returns a reference to a component that has already been destroyed; a handle made from
    // it tests false.
    EXPECT_FALSE(Handle<Probe>(brief));
    EXPECT_THAT(Probe::Take(), ElementsAre("brief.create", "brief.enable", "brief.disable", "brief.destroy",
                                           "brief still runs"));
    EXPECT_THAT(Frame(), IsEmpty());
}

TEST_F(Lifecycle, WhatNeverRanEndsWithoutHooks) {
    Probe& hidden = Probe::Make("hidden");
    auto object = SceneObject::CreateDetached("never");
    object->SetActive(false);
    Probe::AddTo(*object);
    Probe::Take();
    // AddChild returns the added child, so it is "never" that is destroyed and not "hidden". Its
    // probe was not created, so there is nothing to disable or destroy.
    hidden.GetObject().AddChild(std::move(object)).DestroyNow();
    EXPECT_THAT(Probe::Take(), IsEmpty());
}

TEST_F(Lifecycle, CreateNowRunsTheCreationOfWhatWasNeverShown) {
    SceneObject& page = SceneObject::Create("page");
    page.SetActive(false);
    Probe& row = Probe::Make("row", &page);
    Probe::Make("menu", &row.GetObject()).GetObject().SetActive(false);
    // Creates "row" although its parent is inactive, but passes over "menu", which is itself
    // switched off. The second call finds nothing left to create.
    row.GetObject().CreateNow();
    row.GetObject().CreateNow();
    EXPECT_THAT(Probe::Take(), ElementsAre("row.create"));
    page.SetActive(true);
    EXPECT_THAT(Probe::Take(), ElementsAre("row.enable"));
    page.DestroyNow();
    // "menu" was never created and therefore ends in silence.
    EXPECT_THAT(Probe::Take(), ElementsAre("row.disable", "row.destroy"));
}

TEST_F(Lifecycle, AParentCanBeEmptiedAndFilledInOneCall) {
    SceneObject& list = SceneObject::Create("list");
    Probe& old = Probe::Make(
        "old", &list, {{"disable", [&](Probe& self) { EXPECT_EQ(self.GetObject().Parent(), &list); }}});
    Handle<SceneObject> oldObject = old.GetObject();
    Probe::Make("older", &list);
    // Destroys itself while DestroyChildren is going through the list, so that loop must bear a
    // child vanishing under it.
    Probe::Make("hasty", &list, {{"disable", [](Probe& self) { self.GetObject().DestroyNow(); }}});
    list.DestroyChildren();
    Probe::Make("new", &list);
    // The old children leave the list at once, though their objects last until the end of the
    // frame. A new child can therefore take their place without being counted among them.
    EXPECT_EQ(list.ChildCount(), 1u);
    EXPECT_EQ(list.Children().front()->Name(), "new");
    EXPECT_TRUE(oldObject);
    Probe::Take();
    // The disable hooks ran inside DestroyChildren and were dropped by the Take above. "hasty" was
    // destroyed there too, so just the other two are left for the end of the frame.
    EXPECT_THAT(Frame(), ElementsAre("new.start", "new.frame", "new.late", "old.destroy", "older.destroy"));
}

TEST_F(Lifecycle, AFailingHookIsLoggedAndTheOthersRun) {
    // Made before the probes, because the create hook already fails inside Make.
    LogRecorder log;
    SceneObject& gate = SceneObject::Create("gate");
    const auto fail = [](Probe&) { throw Error("no key"); };
    Probe::Make("a", &gate, {{"create", fail}, {"frame", fail}});
    Probe::Make("b", &gate);
    Frame();
    EXPECT_THAT(log.Lines(), ElementsAre("Probe of /gate/a, OnCreate failed: no key",
                                         "Probe of /gate/a, OnFrame failed: no key"));
    // A failure doesn't switch the component off. Probe notes a hook before running its action, so
    // "a.frame" appears although the action throws again.
    EXPECT_THAT(Frame(), ElementsAre("a.frame", "b.frame", "a.late", "b.late"));
}

TEST_F(Lifecycle, PrivateHooksOfABaseClassRunToo) {
    auto& component = SceneObject::Create("object").Add<Inheriting>();
    Frame();
    EXPECT_EQ(component.frames, 1);
    // Neither class overrides OnLateFrame, so the class doesn't list that hook, while the
    // inherited OnFrame was found.
    EXPECT_FALSE(Inheriting::Class().hooks.lateFrame);
}

TEST_F(Lifecycle, ApplicationEventsReachActiveObjects) {
    Probe::Make("on");
    Probe::Make("off").GetObject().SetActive(false);
    Probe::Take();
    world.Pause(true);
    world.Pause(false);
    // Probe tells the two calls of OnPause apart by their argument; the inactive object hears
    // neither.
    EXPECT_THAT(Probe::Take(), ElementsAre("on.pause", "on.resume"));
}

}  // namespace
}  // namespace engine

ENGINE_MEMBERS(engine::HiddenHook, engine::Component) {}
ENGINE_MEMBERS(engine::Inheriting, engine::HiddenHook) {}
