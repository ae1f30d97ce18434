/*
 * Checks helpers for geometry, the object tree, components, rotations, plain values and graphics,
 * mostly by small cases whose result can be worked out by hand. The tests that create objects
 * first build a World, which must outlive them. TreeTest supplies one with a root, and its tests
 * hang named children below that root and compare what the searches return, order included.
 */
#include <gmock/gmock.h>

#include "game/util/ValueExtensions.h"
#include "game/util/math/GeometryExtensions.h"
#include "game/util/math/Math3d.h"
#include "game/util/scene/GraphicsExtensions.h"
#include "game/util/scene/SceneExtensions.h"

using namespace engine;
using namespace TransformExtensions;
using testing::ElementsAre;

namespace {

// Carries one number, so that a copied component can be told from a newly added one.
class Flag : public Component {
    ENGINE_CLASS(Flag)
public:
    int number = 0;
};

// Allows a distance below 0.001, because turning a point by sines and cosines seldom gives exact
// coordinates. Both sides are converted to Vector3 first.
MATCHER_P(IsNear, place, "") {
    return Distance(Vector3(arg), Vector3(place)) < 0.001f;
}

// Keeps the order of the objects, so a test can check the path of a walk through the tree.
std::vector<std::string> Names(const std::vector<SceneObject*>& objects) {
    std::vector<std::string> names;
    for (const SceneObject* object : objects)
        names.push_back(object->Name());
    return names;
}

struct TreeTest : testing::Test {
    // Has to be declared before root: members are initialised in this order, and root is created
    // in the world.
    World world;
    SceneObject& root = SceneObject::Create("root");
    SceneObject& Add(const char* name, SceneObject& parent) { return SceneObject::Create(name, &parent); }
};

}  // namespace

ENGINE_MEMBERS(Flag, engine::Component) {
    members.Field("number", &Flag::number);
}

TEST(Geometry, BoundsHaveCornersAndRelativePositions) {
    const Bounds box = Bounds::FromMinMax({0, 0, 0}, {1, 2, 3});
    using V = Vector3;
    // The four corners at the lowest y come first, going round, then the four above them in the
    // same order.
    EXPECT_THAT(BoundsExtensions::GetCorners(box),
                ElementsAre(V(0, 0, 0), V(0, 0, 3), V(1, 0, 3), V(1, 0, 0), V(0, 2, 0), V(0, 2, 3),
                            V(1, 2, 3), V(1, 2, 0)));
    // The position is measured from the lowest corner in units of the size, and is not clamped: -3
    // / 3 gives -1.
    EXPECT_EQ(BoundsExtensions::RelativePosition(box, {0.5f, 2, -3}), V(0.5f, 1, -1));

    World world;
    SceneObject& turned = SceneObject::Create("turned");
    // A quarter turn about y swaps the x and z extents, so the size (1, 2, 3) becomes (3, 2, 1).
    // The sides stay parallel to the axes, which is why the way back can restore the box exactly.
    turned.SetPose({10, 0, 0}, Quaternion::Euler(0, 90, 0));
    const Bounds moved = BoundsExtensions::Transform(box, turned);
    EXPECT_THAT(moved.Size(), IsNear(V(3, 2, 1)));
    EXPECT_THAT(BoundsExtensions::Transform(moved, turned, true).center, IsNear(box.center));
    EXPECT_THAT(BoundsExtensions::Transform(box, turned.LocalToWorld()).center, IsNear(moved.center));
    EXPECT_THAT(BoundsExtensions::Transform(moved, turned.LocalToWorld(), true).Size(), IsNear(box.Size()));
    // The offset from the pivot, (1, 0, 0), turns to (0, 0, -1); adding the pivot gives (1, 0,
    // -1).
    EXPECT_THAT(Vector3Extensions::RotatePointAroundPivot({2, 0, 0}, {1, 0, 0}, {0, 90, 0}),
                IsNear(V(1, 0, -1)));
    // The flags choose the components that count: x and w give (1 + 8) / 2 = 4.5.
    EXPECT_EQ(VectorsExtensions::AverageComponent(Vector4(1, 2, 4, 8), true, false, false, true), 4.5f);
    EXPECT_EQ(VectorsExtensions::MaxComponent(Vector2(1, 2)), 2);
}

TEST_F(TreeTest, ObjectsAreFoundByName) {
    SceneObject& hull = Add("hull", root);
    SceneObject& deep = Add("gun", hull);
    SceneObject& direct = Add("gun", root);
    EXPECT_EQ(FindInHierarchy(root, "gun"), &direct) << "a direct child first";
    EXPECT_EQ(FindInHierarchy(root, "hull/gun"), &deep);
    // Goes depth first, so the gun below hull is met before the direct child that FindInHierarchy
    // prefers.
    EXPECT_EQ(FindRecursive(root, "gun"), &deep);
    hull.SetActive(false);
    // With hull inactive, the gun below it no longer wins.
    EXPECT_EQ(FindRecursive(root, "gun"), &direct);
    EXPECT_EQ(FindInParents(deep, "root"), &root);
    // The search begins at the parent, so an object does not find itself.
    EXPECT_EQ(FindInParents(deep, "gun"), nullptr);
    // The start object is part of the result, and the inactive hull and its gun are listed too.
    EXPECT_THAT(Names(GetAllChildrenRecursively(root)), ElementsAre("root", "hull", "gun", "gun"));
    EXPECT_THAT(Names(GetAllParentsRecursively(deep)), ElementsAre("hull", "root"));
    EXPECT_THAT(FindChildsInHierarchy(root, "gun"), ElementsAre(&deep, &direct));
    EXPECT_THAT(Names(FindChildsInHierarchyContains(root, "u")), ElementsAre("hull", "gun", "gun"));
}

TEST_F(TreeTest, ComponentsAreFoundAddedCopiedAndRemoved) {
    SceneObject& hidden = Add("Hidden", root);
    Flag& below = SceneObjectExtensions::GetOrAddComponent<Flag>(Add("shown", root));
    SceneObjectExtensions::GetOrAddComponent<Flag>(Add("child", hidden));
    EXPECT_EQ(&SceneObjectExtensions::GetOrAddComponent<Flag>(below), &below);
    // The subtree of "Hidden" is left out although the given name is in lower case.
    EXPECT_THAT(GetRecursiveElementsExceptChildrenOf<Flag>(root, {"hidden"}), ElementsAre(&below));

    below.number = 7;
    // The copy also puts a Flag on root, which the removal checks further down rely on.
    EXPECT_EQ(static_cast<Flag&>(ScriptExtensions::CopyComponent(root, below)).number, 7);
    below.GetObject().SetLayer(5);
    EXPECT_THAT(LayerMaskExtensions::GetComponents<Flag>(1u << 5), ElementsAre(&below));
    EXPECT_THAT(LayerMaskExtensions::GetComponents<Flag>(1u << 5, {&below}), ElementsAre());
    // Layer 33 wraps around the 32 bits of the mask to bit 1, which is the value 2.
    EXPECT_TRUE(LayerMaskExtensions::Contains(2u, 33));

    // The listed class is spared. The step gives a delayed removal time to happen before the Flag
    // is looked for.
    SceneObjectExtensions::RemoveComponents(root, {&Flag::Class()});
    world.Step(0.01);
    EXPECT_TRUE(root.Get<Flag>());
    EXPECT_TRUE(RemoveComponent<Flag>(root));
    // No step lies between the two calls, so the removed component must be out of reach at once.
    EXPECT_FALSE(RemoveComponent<Flag>(root));

    const auto model = SceneObject::CreateDetached("model");
    // Several components of one class, so that a removal stopping at the first would be noticed.
    for (int i = 0; i < 3; ++i)
        model->Add<Flag>();
    SceneObjectExtensions::RemoveComponents(*model);
    EXPECT_TRUE(model->Components().empty());
}

TEST_F(TreeTest, ChildrenAreSorted) {
    for (const char* name : {"b", "Zeta", "a"})
        Add(name, root);
    SceneObject& zeta = *root.Find("Zeta");
    Add("2", zeta);
    Add("1", zeta);
    // The first flag gives the direction on each level, children of children included. Zeta leads
    // in both results, so the second list is not simply the first one reversed.
    SortRecursively(root, true, true);
    EXPECT_THAT(Names(GetAllChildrenRecursively(root)), ElementsAre("root", "Zeta", "1", "2", "a", "b"));
    SortRecursively(root, false, false);
    EXPECT_THAT(Names(GetAllChildrenRecursively(root)), ElementsAre("root", "Zeta", "2", "1", "b", "a"));
}

TEST_F(TreeTest, ObjectsRotateAroundOneAxisAndReset) {
    SceneObject& gun = Add("gun", root);
    root.SetPosition({1, 0, 0});
    gun.SetPose({0, 0, 0}, Quaternion::Euler(20, 0, 0));
    // Only the angle about axis 1, y, comes from the target: it lies towards +x, which is 90
    // degrees. The gun keeps its own 20 about x instead of tilting up to the target's height. An
    // axis of 3 does not exist and throws.
    EXPECT_THAT(EulerAngles(GetLookRotation(gun, {5, 5, 0}, 1)), IsNear(Vector3(20, 90, 0)));
    EXPECT_THROW(GetLookRotation(gun, {5, 5, 0}, 3), Error);
    // With true the local pose is cleared, so the gun lands on root at (1, 0, 0); with false it
    // goes to the world's origin.
    Reset(gun, true);
    EXPECT_EQ(gun.Position(), Vector3(1, 0, 0));
    Reset(gun, false);
    EXPECT_EQ(gun.Position(), Vector3());
}

TEST(Math3d, ComputesAnglesAndFollowsParents) {
    // One axis at a time, because several sets of angles can describe the same rotation. The 90
    // about x is the pole, where y and z turn about the same line.
    for (const Vector3 angles :
         {Vector3(40, 0, 0), Vector3(0, 200, 0), Vector3(0, 0, 300), Vector3(90, 0, 0)})
        EXPECT_THAT(Math3d::EulerAngles(Quaternion::Euler(angles)), IsNear(angles));
    EXPECT_EQ(Math3d::EulerAngles({}), Vector3());

    Quaternion rotation;
    Vector3 position;
    // The offset (0, 0, 2) turns with the parent to (2, 0, 0) and is added to its position: 5 + 2
    // = 7.
    Math3dScene::TransformWithParent(rotation, position, Quaternion::Euler(0, 90, 0), {5, 0, 0}, {}, {}, {},
                                     {0, 0, 2});
    EXPECT_THAT(position, IsNear(Vector3(7, 0, 0)));
    EXPECT_THAT(EulerAngles(rotation), IsNear(Vector3(0, 90, 0)));
}

TEST(Math3d, MeasuresAccelerationFromThreeSamplesOn) {
    World world;
    // Each object remembers the samples of one movement, so three movements need three objects.
    Math3dScene steady, faster, turning;
    for (int i = 0; i < 6; ++i) {
        const float t = static_cast<float>(i) * 0.1f;
        const auto none = steady.LinearAcceleration({t, 0, 0}, 3);
        // Positions 0, 0.01 and 0.04 give speeds of 0.1 and 0.3. Their change, 0.2, is divided by
        // the 0.2 seconds of all samples, giving 1 and not the 2 of the second derivative. The
        // spin works alike: 1 and 3 degrees per second give 10.
        const auto some = faster.LinearAcceleration({t * t, 0, 0}, 3);
        const auto spin = turning.AngularAcceleration(Quaternion::Euler(0, 10 * t * t, 0), 3);
        // Two speeds are needed, hence three samples, and the first value comes at i = 2.
        ASSERT_EQ(some.has_value(), i >= 2);
        if (some) {
            EXPECT_THAT(*none, IsNear(Vector3()));
            EXPECT_NEAR(some->x, 1, 0.01f) << "the change of speed over the time of all samples";
            EXPECT_NEAR(spin->y, 10, 0.5f);
        }
        world.Step(0.1);
    }
    // The step now adds no time, so two samples share one moment. Enough were taken before, so the
    // missing value is due to the time and not to their number.
    world.SetTimeScale(0);
    steady.LinearAcceleration({}, 3);
    world.Step(0.1);
    EXPECT_FALSE(steady.LinearAcceleration({}, 3)) << "no time passed";
}

TEST(Values, AreRepeatedAndRemapped) {
    EXPECT_EQ(IntExtensions::Repeat(5, 3), 2);
    EXPECT_EQ(IntExtensions::Repeat(-1, 3), 2);
    // A negative multiple of the length gives the length itself: the remainder 0 has 3 added to
    // it.
    EXPECT_EQ(IntExtensions::Repeat(-3, 3), 3);
    // Both ends belong to the range, so it has four values: 6 becomes 2 and 7 becomes 3.
    EXPECT_EQ(IntExtensions::Repeat(7, 2, 5), 3);
    EXPECT_EQ(FloatExtensions::Remap01(15, 0, 10), 1.5f);
    EXPECT_EQ(FloatExtensions::Remap(5, 0, 10, 100, 200), 150);
    // Alpha is not inverted but set to 1.
    EXPECT_EQ(ColorExtensions::Negative({0.25f, 1, 0, 0.5f}), (Color{0.75f, 0, 1, 1}));
    EXPECT_EQ(DecimalExtensions::FormatCurrency(1.5, "usd"), DecimalExtensions::FormatCurrency(1.5, "USD"));
}

TEST(GraphicsExtensions, ScaleAndMeasure) {
    Texture texture(Image(100, 50, {255, 0, 0, 255}));
    TextureExtensions::ScaleDownTexture(texture, 200, 100);
    EXPECT_EQ(texture.Size(), Vector2(100, 50));
    EXPECT_EQ(TextureExtensions::GetAspectRatio(texture), 2);
    // The width of 100 is over the limit, so the texture takes the given size whole. Its height
    // grows from 50 to 80 and the ratio is lost.
    TextureExtensions::ScaleDownTexture(texture, 80, 80);
    EXPECT_EQ(texture.Size(), Vector2(80, 80));
    const auto copy = TextureExtensions::GetCopy(texture);
    EXPECT_EQ(copy->Pixels().At(40, 40), Color32(255, 0, 0, 255));

    const Sprite sprite(copy, {40, 20, 20, 10}, {0.5f, 0});
    EXPECT_EQ(SpriteExtensions::GetRatio(&sprite), 2);
    EXPECT_EQ(SpriteExtensions::GetRatio(nullptr), 1);
    // The pivot is measured from the sprite's own corner but divided by the texture's size: 0.5 *
    // 20 / 80 = 0.125. The centre below does include the sprite's offset: (40 + 10) / 80 = 0.625.
    EXPECT_EQ(SpriteExtensions::GetPivotUV(sprite), Vector2(0.125f, 0));
    EXPECT_EQ(SpriteExtensions::GetCenterUV(sprite), Vector2(0.625f, 0.3125f));

    Material material("Lit");
    const PropertyName unknown("_Nothing");
    EXPECT_EQ(MaterialExtensions::GetFloat(material, unknown, 3), 3);
    EXPECT_TRUE(MaterialExtensions::GetBool(material, unknown, true));
    EXPECT_EQ(MaterialExtensions::GetTexture(material, unknown, copy), copy);
    material.SetTexture(ShaderParam::BaseMap, copy);
    EXPECT_TRUE(MaterialExtensions::HasTexture(material, ShaderParam::BaseMap));
    // A cube has six faces of two triangles each.
    EXPECT_EQ(MeshExtensions::GetTriangleCount(*Mesh::Cube(), 5), 12);
}
