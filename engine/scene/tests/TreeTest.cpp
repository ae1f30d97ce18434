// The tree of objects: places in it and in space, look-ups.
#include <gmock/gmock.h>

#include "engine/scene/tests/Probe.h"

namespace engine {

class ChildCounter : public Component {
    ENGINE_CLASS(ChildCounter)
public:
    int changes = 0;
    std::function<void()> once;
    void OnChildrenChanged() override {
        ++changes;
        // Emptied before the call, because the call itself may change the children and enter this
        // hook again.
        if (const auto next = std::exchange(once, nullptr)) next();
    }
};

namespace {

using testing::ElementsAre;

struct Tree : testing::Test {
    World world;

    static std::vector<std::string> Names(const SceneObject& parent) {
        std::vector<std::string> names;
        for (const SceneObject* child : parent.Children())
            names.push_back(child->Name());
        return names;
    }
    // Compares by distance, since the chained rotations leave small rounding errors; a failure
    // prints the actual place.
    static void ExpectNear(Vector3 a, Vector3 b) {
        EXPECT_LT(Distance(a, b), 1e-4f) << a.x << " " << a.y << " " << a.z;
    }
};

TEST_F(Tree, TransformsFollowTheParents) {
    SceneObject& hull = SceneObject::Create("hull");
    SceneObject& turret = SceneObject::Create("turret", &hull);
    SceneObject& muzzle = SceneObject::Create("muzzle", &turret);
    hull.SetLocalPosition({10, 0, 0});
    hull.SetLocalRotation(Quaternion::Euler(0, 90, 0));
    hull.SetLocalScale({1, 1, 2});
    turret.SetLocalPosition({0, 1, 1});
    muzzle.SetLocalPosition({0, 0, 3});
    // In the space of the hull the muzzle is at (0, 1, 1 + 3). The scale doubles z to 8, the turn
    // by 90 degrees takes z to x, and the hull's place adds 10, which makes (18, 1, 0).
    ExpectNear(muzzle.Position(), {18, 1, 0});
    ExpectNear(muzzle.Forward(), {1, 0, 0});
    ExpectNear(muzzle.WorldScale(), {1, 1, 2});
    // The way back undoes place, turn and scale, so the doubled 8 is 4 again.
    ExpectNear(hull.PointToLocal(muzzle.Position()), {0, 1, 4});

    // The setters from here on take world values, although the parents are moved, turned and
    // scaled.
    muzzle.SetPosition({0, 5, 0});
    ExpectNear(muzzle.Position(), {0, 5, 0});
    muzzle.SetRotation(Quaternion::Euler(0, 0, 30));
    ExpectNear(muzzle.EulerAngles(), {0, 0, 30});
    // Takes a point and not a direction: from (0, 5, 0) to (0, 5, -7) is straight along -z.
    muzzle.LookAt({0, 5, -7});
    ExpectNear(muzzle.Forward(), {0, 0, -1});
}

TEST_F(Tree, ReparentingKeepsTheWorldOrTheLocalTransform) {
    SceneObject& big = SceneObject::Create("big");
    big.SetPose({5, 0, 0}, Quaternion::Euler(0, 90, 0));
    big.SetLocalScale({2, 2, 2});
    SceneObject& thing = SceneObject::Create("thing");
    thing.SetPose({1, 2, 3}, Quaternion::Euler(0, 45, 0));
    thing.SetLocalScale({1, 4, 1});

    thing.SetParent(&big);
    ExpectNear(thing.Position(), {1, 2, 3});
    ExpectNear(thing.EulerAngles(), {0, 45, 0});
    ExpectNear(thing.WorldScale(), {1, 4, 1});
    // The world scale is kept by dividing by the parent's 2: (1, 4, 1) becomes (0.5, 2, 0.5).
    ExpectNear(thing.LocalScale(), {0.5f, 2, 0.5f});
    // Here the local values stay and the object moves in the world. Without a parent, local and
    // world values are the same.
    thing.SetParent(nullptr, KeepTransform::Local);
    ExpectNear(thing.Position(), thing.LocalPosition());
    ExpectNear(thing.LocalScale(), {0.5f, 2, 0.5f});
}

TEST_F(Tree, AZeroScaleParentGivesFiniteTransforms) {
    SceneObject& panel = SceneObject::Create("panel");
    SceneObject& label = SceneObject::Create("label");
    label.SetPosition({1, 2, 3});
    panel.SetLocalScale({0, 0, 0});
    // Keeping the world transform means dividing by the parent's scale, which is 0 here, and so
    // does the SetPosition that follows.
    label.SetParent(&panel);
    label.SetPosition({4, 5, 6});
    // Back at a normal scale, an infinity or NaN stored in the local values would show. The test
    // asks for finite numbers only, not for certain places.
    panel.SetLocalScale({1, 1, 1});
    EXPECT_TRUE(std::isfinite(Length(label.Position()) + Length(label.WorldScale())));
}

TEST_F(Tree, TheVersionChangesWithTheWorldTransform) {
    SceneObject& body = SceneObject::Create("body");
    SceneObject& wheel = SceneObject::Create("wheel", &body);
    SceneObject& other = SceneObject::Create("other");
    const std::uint32_t wheelBefore = wheel.TransformVersion(), otherBefore = other.TransformVersion();
    // Reading the version doesn't change it, so a caller can compare it with a stored one to see
    // whether anything moved.
    EXPECT_EQ(wheel.TransformVersion(), wheelBefore);
    for (int i = 1; i < 4; ++i) {  // also when nobody has asked for the place in between
        const std::uint32_t last = wheel.TransformVersion();
        // Moves only the parent; the local values of the wheel stay as they are and its version
        // must change all the same.
        body.SetLocalPosition({float(i), 0, 0});
        EXPECT_NE(wheel.TransformVersion(), last);
    }
    EXPECT_EQ(other.TransformVersion(), otherBefore);
}

TEST_F(Tree, ChildrenAreOrderedAndTheParentIsNotifiedOfChanges) {
    SceneObject& list = SceneObject::Create("list");
    const int& changes = list.Add<ChildCounter>().changes;
    for (const char* name : {"a", "b", "c"})
        SceneObject::Create(name, &list);
    // One notice for each child that was added; the loop adds three.
    EXPECT_EQ(changes, 3);
    list.Find("c")->SetAsFirstChild();
    list.Find("a")->SetAsLastChild();
    EXPECT_THAT(Names(list), ElementsAre("c", "b", "a"));
    // The index counts in the list after the move: "a" goes from the end of c, b, a to place 1,
    // which gives c, a, b.
    list.Find("a")->SetSiblingIndex(1);
    EXPECT_THAT(Names(list), ElementsAre("c", "a", "b"));
    EXPECT_EQ(list.Find("b")->SiblingIndex(), 2);
    // Each of the three reorderings notifies once as well.
    EXPECT_EQ(changes, 6);
    list.Find("a")->SetParent(nullptr);
    list.Find("b")->DestroyNow();
    // Leaving by a new parent and leaving by destruction each count once.
    EXPECT_EQ(changes, 8);
}

TEST_F(Tree, AChildMayBeMovedOrDestroyedBecauseItMoved) {
    SceneObject &old = SceneObject::Create("old"), &next = SceneObject::Create("next");
    SceneObject &child = SceneObject::Create("child", &old), &brief = SceneObject::Create("brief", &old);
    ChildCounter& hook = old.Add<ChildCounter>();
    // Runs inside the SetParent below, when the old parent loses the child, and takes the child
    // back before that call is done. The outer call must notice this and not add the child to
    // "next" too.
    hook.once = [&] { child.SetParent(&old); };
    child.SetParent(&next);
    EXPECT_THAT(Names(next), ElementsAre());
    // The child came back as the last one, behind "brief".
    EXPECT_THAT(Names(old), ElementsAre("brief", "child"));
    // This time the child is destroyed while it is being moved, so the outer call must not go on
    // to use it.
    hook.once = [&] { brief.DestroyNow(); };
    brief.SetParent(&next);
    EXPECT_THAT(Names(next), ElementsAre());
    world.Step(0.01);
    // Moving "next" concerns its children too, so an entry left over from one of the interrupted
    // moves would be used here.
    next.SetLocalPosition({1, 2, 3});
}

TEST_F(Tree, FindsObjectsAndComponents) {
    Probe& tank = Probe::Make("tank");
    SceneObject& turret = SceneObject::Create("turret", &SceneObject::Create("body", &tank.GetObject()));
    Probe& gun = Probe::Make("gun", &turret);
    EXPECT_EQ(gun.GetObject().Path(), "/tank/body/turret/gun");
    EXPECT_EQ(world.FindObject("/tank/body/turret"), &turret);
    // Find doesn't go below the children by itself: "turret" is a grandchild, reached by its path
    // or by FindDeep.
    EXPECT_EQ(tank.GetObject().Find("turret"), nullptr);
    EXPECT_EQ(tank.GetObject().FindDeep("turret"), &turret);
    // The turret has no probe of its own, so the search goes up past "body" to the tank.
    EXPECT_EQ(turret.GetInParents<Probe>(), &tank);
    // Asking for a base class finds components of the classes derived from it.
    EXPECT_EQ(turret.GetInChildren<Component>(), &gun);
    EXPECT_THAT(world.FindAll<Probe>(), ElementsAre(&tank, &gun));

    turret.SetActive(false);
    // The gun is itself still active, but an inactive parent is enough to leave it out unless
    // inactive ones are asked for.
    EXPECT_THAT(world.FindAll<Probe>(), ElementsAre(&tank));
    EXPECT_THAT(world.FindAll<Probe>(true), ElementsAre(&tank, &gun));
    EXPECT_EQ(turret.GetInChildren<Probe>(), nullptr);
}

TEST_F(Tree, RejectsCyclesAndMisuseOfDetachedRoots) {
    SceneObject& a = SceneObject::Create("a");
    SceneObject& b = SceneObject::Create("b", &a);
    // "b" is a child of "a", so this would close a loop and cut both off from the scene.
    EXPECT_THROW(a.SetParent(&b), Error);
    // The class of an object is not a component class, which the untyped Add has to check while
    // running.
    EXPECT_THROW(a.Add(SceneObject::Class()), Error);
    auto detached = SceneObject::CreateDetached("template");
    // The unique_ptr owns a detached root. It enters a tree by handing that pointer to AddChild or
    // AddRoot, and until then it has no scene.
    EXPECT_THROW(detached->SetParent(&a), Error);
    EXPECT_THROW(detached->Destroy(), Error);
    EXPECT_THROW(detached->GetScene(), Error);
}

}  // namespace
}  // namespace engine

ENGINE_MEMBERS(engine::ChildCounter, engine::Component) {}
