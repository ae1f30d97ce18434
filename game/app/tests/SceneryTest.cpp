/*
 * Builds small scenes, adds scenery components and steps the world so that they act, then checks
 * what became of materials, renderers, objects and meshes. Show creates a cube below root, the
 * object that many of the components work on. Add fills in a component's stored fields while it is
 * being added, as loaded content would have them, instead of changing them afterwards. Many checks
 * follow a step of the world, because the components do their work there. The last test needs no
 * world and examines normals alone.
 */
#include <gmock/gmock.h>

#include "engine/base/Random.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/LodGroup.h"
#include "engine/physics/Collider.h"
#include "engine/physics/CollisionMesh.h"
#include "engine/scene/World.h"
#include "game/app/scenery/ChunksConstructor.h"
#include "game/app/scenery/ConditionalActivator.h"
#include "game/app/scenery/QualityCutter.h"
#include "game/app/scenery/SharedMaterialsHandler.h"
#include "game/app/scenery/VisibilityActivator.h"
#include "game/util/scene/GraphicsExtensions.h"
#include "game/util/scene/MeshTools.h"

using namespace engine;
using testing::ElementsAre;

namespace {

// Has no behaviour; it only gives the visibility test a script to switch on and off.
class Script : public Component {
    ENGINE_CLASS(Script)
};

struct SceneryTest : testing::Test {
    World world;
    SceneObject& root = SceneObject::Create("root");

    MeshRenderer& Show(const char* name, std::shared_ptr<Material> material = nullptr) {
        auto& renderer = SceneObject::Create(name, &root).Add<MeshRenderer>();
        renderer.SetSharedMesh(Mesh::Cube());
        renderer.SetSharedMaterial(std::move(material));
        return renderer;
    }
    /// Adds a component with these stored fields: Add<T>(object, "name", value, ...).
    template <class T, class... Fields>
    T& Add(SceneObject& object, const Fields&... fields) {
        // The callback sets the fields during the adding. The cast holds because the object is
        // made from T's own class.
        return static_cast<T&>(
            object.Add(T::Class(), [&](Component& component) { Fill(component, fields...); }));
    }

private:
    static void Fill(Component&) {}
    template <class F, class... More>
    static void Fill(Component& component, const char* name, const F& value, const More&... more) {
        const FieldMember& field = *component.GetClass().Field(name);
        // The types must match exactly, since the copy below works on untyped memory. A mismatch
        // fails the test and returns from this call, leaving the remaining fields unset.
        ASSERT_EQ(field.type, &FieldTypeOf<F>());
        field.type->copy(&value, field.In(&component));
        // Takes one name and value from the front each time, until the overload without fields
        // ends the recursion.
        Fill(component, more...);
    }
};
using Objects = std::vector<Handle<SceneObject>>;

}  // namespace

ENGINE_MEMBERS(Script, engine::Component) {}

TEST_F(SceneryTest, MaterialsAreCopiedOnceAndChangeTogether) {
    const auto paint = std::make_shared<Material>("Lit"), glass = std::make_shared<Material>("Lit");
    paint->SetColor(ShaderParam::BaseColor, {1, 0, 0, 1});
    MeshRenderer &hull = Show("hull", paint), &turret = Show("turret", paint),
                 &window = Show("window", glass), &flag = Show("flag", paint),
                 &hidden = Show("hidden", paint), &gun = Show("gun", paint);
    // A renderer with this tag gets a material of its own, as do those in detachedList, while hull
    // and turret share one copy of paint.
    flag.GetObject().SetTag(SharedMaterialsHandler::IGNORE_TAG);
    hidden.GetObject().SetActive(false);
    // Has no material, which the handler must cope with.
    Show("empty");
    auto& handler = Add<SharedMaterialsHandler>(root, "detachedList", std::vector<Handle<Renderer>>{gun});
    world.Step(0.02);

    EXPECT_NE(hull.SharedMaterial(), paint);
    EXPECT_EQ(hull.SharedMaterial(), turret.SharedMaterial());
    // The inactive object is passed over and keeps the original.
    EXPECT_EQ(hidden.SharedMaterial(), paint);
    for (const MeshRenderer* own : {&flag, &gun, &window})
        EXPECT_THAT(own->SharedMaterial(),
                    testing::AllOf(testing::Ne(paint), testing::Ne(hull.SharedMaterial())));

    handler.SetColor(ShaderParam::BaseColor, {0, 1, 0, 1});
    // A second colour before the reset shows that the reset returns to the first red, not to the
    // previous green.
    handler.SetColor(ShaderParam::BaseColor, {0, 0, 1, 1});
    for (const MeshRenderer* each : {&hull, &flag, &gun, &window})
        EXPECT_EQ(each->SharedMaterial()->GetColor(ShaderParam::BaseColor), (Color{0, 0, 1, 1}));
    // The changes went to copies; the material that was passed in keeps its colour.
    EXPECT_EQ(paint->GetColor(ShaderParam::BaseColor), (Color{1, 0, 0, 1}));
    handler.ResetColor(ShaderParam::BaseColor);
    EXPECT_EQ(hull.SharedMaterial()->GetColor(ShaderParam::BaseColor), (Color{1, 0, 0, 1}));
    EXPECT_EQ(SharedMaterialsHandler::TryGetHandler(handler), &handler);
    // The handler sits on the parent of hull, and parents are not searched.
    EXPECT_EQ(SharedMaterialsHandler::TryGetHandler(hull), nullptr);
}

TEST_F(SceneryTest, RendererInSeveralLodsIsHandledOnce) {
    const auto paint = std::make_shared<Material>("Lit");
    paint->SetColor(ShaderParam::BaseColor, {1, 0, 0, 1});
    MeshRenderer &hull = Show("hull", paint), &turret = Show("turret", paint), &flag = Show("flag", paint);
    flag.GetObject().SetTag(SharedMaterialsHandler::IGNORE_TAG);
    // Both hull and flag are listed in two levels. Handling hull twice could part it from turret,
    // and handling flag twice could spoil the colour it is reset to.
    root.Add<LodGroup>().SetLevels({{0.5f, {hull, turret, flag}}, {0, {hull, flag}}});
    auto& handler = root.Add<SharedMaterialsHandler>();
    world.Step(0.02);
    EXPECT_EQ(hull.SharedMaterial(), turret.SharedMaterial());
    handler.SetColor(ShaderParam::BaseColor, {0, 1, 0, 1});
    handler.ResetColor(ShaderParam::BaseColor);
    EXPECT_EQ(flag.SharedMaterial()->GetColor(ShaderParam::BaseColor), (Color{1, 0, 0, 1}));
}

TEST_F(SceneryTest, ObjectsFollowTheQuality) {
    Graphics graphics({.offscreen = true, .width = 16, .height = 16});
    graphics.SetQualityLevel(3);
    SceneObject &grass = SceneObject::Create("grass"), &birds = SceneObject::Create("birds");
    // The object is off at quality level 2 and on at 3. The second half uses level 1, where the
    // same setting applies too, so it covers level 2 and below.
    const auto settings = [](SceneObject& object) {
        QualityCutter::QualityCutterSetting setting;
        setting.qualityLevel = 2;
        setting.objectsToDisable = {object};
        return std::vector{setting};
    };
    Add<QualityCutter>(SceneObject::Create("a"), "settings", settings(grass));
    world.Step(0.02);
    EXPECT_TRUE(grass.IsActive());
    graphics.SetQualityLevel(2);
    // The cutter reacts to this event, which the test sends itself after each change of level.
    Dispatcher::Send(EventId::QualityLevelChanged);
    EXPECT_FALSE(grass.IsActive());
    graphics.SetQualityLevel(3);
    Dispatcher::Send(EventId::QualityLevelChanged);
    EXPECT_TRUE(grass.IsActive());

    graphics.SetQualityLevel(1);
    const Handle<SceneObject> gone = birds;
    const Handle<Component> cutter =
        Add<QualityCutter>(SceneObject::Create("b"), "settings", settings(birds), "destroy", true);
    const Handle<SceneObject> useless = SceneObject::Create("c");
    // Without settings there is nothing to do, and the whole object is removed.
    useless->Add<QualityCutter>();
    world.Step(0.02);
    // A handle turns false once its target is destroyed, so all three must be gone.
    EXPECT_FALSE(gone || cutter || useless);
}

TEST_F(SceneryTest, ChunksGetCollidersAndStaticPropsAreBatched) {
    const auto material = std::make_shared<Material>("Lit");
    root.SetStatic(true);
    root.Add<MeshRenderer>().SetSharedMesh(Mesh::Plane());
    root.Add<BoxCollider>();
    MeshRenderer &left = Show("left", material), &right = Show("right", material),
                 &moving = Show("moving", material);
    // Only static objects are merged; moving keeps its own renderer.
    left.GetObject().SetStatic(true);
    right.GetObject().SetStatic(true);
    right.GetObject().SetPosition({4, 0, 0});
    Add<VQ::Utils::ChunksConstructor>(root, "chunkSize", 20);
    world.Step(0.02);

    EXPECT_GT(root.Find("root_chunk_0")->Get<MeshCollider>()->Mesh()->TriangleCount(), 0u);
    // The cubes are one unit wide and stand at x 0 and 4, so together they reach from -0.5 to 4.5,
    // which is 5.
    EXPECT_FLOAT_EQ(root.Find("root_batch")->Get<MeshRenderer>()->SharedMesh()->GetBounds().Size().x, 5);
    EXPECT_FALSE(left.IsEnabled() || right.IsEnabled());
    EXPECT_TRUE(moving.IsEnabled());
}

TEST_F(SceneryTest, LargeMeshesAreSplitIntoChunks) {
    // Ten by ten squares of 100 units, in two colours; the pieces behind the edge get nothing.
    const auto mesh = std::make_shared<Mesh>();
    std::vector<Vector3> corners;
    std::vector<Color32> colors;
    std::vector<std::uint32_t> triangles;
    for (int i = 0; i < 100; ++i) {
        // The tens give x and the units give z: triangle 37 starts at (300, 0, 700).
        const Vector3 at(static_cast<float>(i / 10) * 100, 0, static_cast<float>(i % 10) * 100);
        // The sides are 99 long, so neighbours don't touch and the whole mesh measures 999.
        for (const Vector3 corner : {Vector3(0, 0, 0), Vector3(0, 0, 99), Vector3(99, 0, 0)}) {
            triangles.push_back(static_cast<std::uint32_t>(corners.size()));
            corners.push_back(at + corner);
            // The red value carries the triangle's number, by which it can be found again in a
            // piece.
            colors.push_back({static_cast<std::uint8_t>(i), 0, 0, 255});
        }
    }
    mesh->SetVertices(corners);
    mesh->SetColors(colors);
    mesh->SetSubMeshCount(2);
    // The first 150 indices are 50 triangles, which is the half with x below 500.
    mesh->SetIndices(std::span(triangles).first(150), 0);
    mesh->SetIndices(std::span(triangles).subspan(150), 1);
    mesh->RecalculateBounds();

    root.SetPosition({7, 0, 0});
    root.SetLayer(5);
    auto& whole = root.Add<MeshRenderer>();
    whole.SetSharedMesh(mesh);
    const auto grass = std::make_shared<Material>("Lit"), sand = std::make_shared<Material>("Lit");
    whole.SetSharedMaterials({grass, sand});
    const Handle<Component> renderer = whole,
                            cutter = Add<VQ::Utils::ChunksConstructor>(root, "chunkSize", 333);
    // At six places a frame, sixteen take three frames, and the pieces appear together after the
    // last one.
    for (int frame = 0; frame < 3; ++frame) {
        EXPECT_EQ(root.ChildCount(), 0u) << "six of sixteen places are tried in each frame";
        world.Step(0.02);
    }
    // Once the pieces exist, the original renderer and the component itself are gone.
    EXPECT_FALSE(renderer || cutter);
    // The size of 999 is three times 333, so three by three places hold triangles. The fourth row
    // and column lie beyond the edge and give no piece.
    ASSERT_EQ(root.ChildCount(), 9u);
    int total = 0;
    for (const SceneObject* piece : root.Children()) {
        const auto& part = *piece->Get<MeshRenderer>();
        total += MeshExtensions::GetTriangleCount(*part.SharedMesh());
        EXPECT_THAT(part.SharedMaterials(), ElementsAre(grass, sand));
        EXPECT_EQ(piece->Position(), Vector3(7, 0, 0)) << "where the whole stood";
        EXPECT_EQ(piece->Layer(), 5);
    }
    // Each triangle belongs to exactly one piece, even where it reaches across a border.
    EXPECT_EQ(total, 100);
    const Mesh& first = *root.Find("root_chunk_0")->Get<MeshRenderer>()->SharedMesh();
    // Triangles start at 0, 100, 200 and 300 on each axis before the border at 333, so four by
    // four fall into this piece.
    EXPECT_EQ(MeshExtensions::GetTriangleCount(first), 16) << "those with a corner inside";
    // Vertex 3 is the first corner of the second triangle, number 1, so the order and the colours
    // survive the split.
    EXPECT_EQ(first.Colors()[3].r, 1);
}

TEST_F(SceneryTest, ChunksKeepBorderTriangles) {
    // The fixed seed gives the same twenty boxes in each run.
    Random random(1);
    for (int i = 0; i < 20; ++i) {
        const auto corner = [&] {
            return Vector3(random.Float(-900, 900), random.Float(-20, 20), random.Float(-900, 900));
        };
        // These are opposite corners in no particular order; a may be the larger on any axis.
        const Vector3 a = corner(), b = corner();
        const auto mesh = std::make_shared<Mesh>();
        // A triangle on each side of the box between them.
        mesh->SetVertices(std::vector<Vector3>{{a.x, a.y, a.z},
                                               {a.x, a.y, b.z},
                                               {a.x, b.y, a.z},
                                               {b.x, a.y, a.z},
                                               {b.x, b.y, a.z},
                                               {b.x, a.y, b.z},
                                               {a.x, b.y, b.z}});
        // Each group of three has one coordinate in common and so lies flat on a side of the
        // bounds, where rounding could put it outside of every chunk. The first has x = a.x, the
        // fourth x = b.x.
        mesh->SetIndices(std::vector<std::uint32_t>{0, 1, 2, 0, 1, 3, 0, 2, 3, 3, 4, 5, 1, 5, 6, 2, 4, 6}, 0);
        mesh->RecalculateBounds();
        SceneObject& object = SceneObject::Create("object", &root);
        object.Add<MeshRenderer>().SetSharedMesh(mesh);
        object.Add<VQ::Utils::ChunksConstructor>();
        for (int frame = 0; frame < 9; ++frame)
            world.Step(0.02);
        int total = 0;
        for (const auto* piece : object.GetAllInChildren<MeshRenderer>())
            total += MeshExtensions::GetTriangleCount(*piece->SharedMesh());
        // Six means that no triangle was lost and none was taken twice.
        EXPECT_EQ(total, 6);
    }
}

TEST_F(SceneryTest, InvisibleObjectsAreDisabled) {
    MeshRenderer& near = Show("near");
    auto& script = near.GetObject().Add<Script>();
    SceneObject& birds = SceneObject::Create("birds");
    const auto make = [&](const char* name, bool useRoutine) -> auto& {
        return Add<VQ::Utils::VisibilityActivator>(SceneObject::Create(name), "renderersParents",
                                                   Objects{root}, "scriptsParents", Objects{root},
                                                   "sceneObjects", Objects{birds}, "useRoutine", useRoutine);
    };
    // The order is renderer, object, script, which is also the order in which the routine works
    // through them.
    const auto on = [&] { return std::tuple(near.IsEnabled(), birds.IsActive(), script.IsEnabled()); };
    const auto all = std::tuple(true, true, true), none = std::tuple(false, false, false);
    auto& atOnce = make("a", false);
    world.Step(0.02);
    // The test sends the notification itself, as nothing is drawn here.
    atOnce.GetObject().Notify(&Component::OnInvisible);
    EXPECT_EQ(on(), none);
    atOnce.GetObject().Notify(&Component::OnVisible);
    EXPECT_EQ(on(), all);
    atOnce.Destroy();
    world.Step(0.02);

    // Puts the three back on, whatever the first activator left behind, before the second takes
    // over.
    near.SetEnabled(true);
    birds.SetActive(true);
    script.SetEnabled(true);
    auto& slow = make("b", true);
    for (int i = 0; i < 4; ++i)
        world.Step(0.02);
    // With the routine the first item changes at once and one more in each frame.
    slow.Enable(false);
    EXPECT_EQ(on(), std::tuple(false, true, true));
    world.Step(0.02);
    EXPECT_EQ(on(), std::tuple(false, false, true));
    // Turning back halfway starts again from the first item: near is on at once, birds a frame
    // later, and script had not been reached.
    slow.Enable(true);
    EXPECT_EQ(on(), std::tuple(true, false, true)) << "from the first one on";
    world.Step(0.02);
    EXPECT_EQ(on(), all);
    slow.GetObject().SetActive(false);
    EXPECT_EQ(on(), none) << "no routine runs any more";
}

TEST_F(SceneryTest, ObjectsForOtherPlatformsAreRemoved) {
    const auto make = [&](auto... fields) {
        SceneObject& object = SceneObject::Create("thing");
        Add<VQ::Utils::ConditionalActivator>(object, fields...);
        return Handle<SceneObject>(object);
    };
    // The test run counts as standalone: the mobile object is deactivated, while the desktop one
    // stays and merely loses the component. With destroy the object is removed rather than
    // deactivated.
    const auto mobile = make("mobile", true), desktop = make("standalone", true),
               destroyed = make("releaseBuild", true, "destroy", true);
    world.Step(0.02);
    EXPECT_FALSE(mobile->IsActive());
    EXPECT_TRUE(desktop->IsActive());
    EXPECT_FALSE(desktop->Get<VQ::Utils::ConditionalActivator>());
    EXPECT_FALSE(destroyed);
}

TEST(MeshTools, CoincidentVerticesShareTheirNormal) {
    // Works on a copy, because the normals are written into the mesh below.
    const auto cube = Mesh::Cube()->Copy();
    const auto normals = MeshTools::SmoothNormals(*cube);
    ASSERT_EQ(normals.size(), cube->VertexCount());
    // At a corner the normals of three sides meet, and their mean points along the diagonal. For a
    // cube around the origin that is the direction of the corner itself.
    for (std::size_t i = 0; i < normals.size(); ++i)
        EXPECT_LT(Distance(normals[i], Normalized(cube->Vertices()[i])), 0.001f);
    EXPECT_TRUE(MeshTools::CreateSmoothNormals(*cube, 3));
    EXPECT_EQ(cube->Uv3(3), normals);
    // The channel is filled by now, so the second call does nothing and says so.
    EXPECT_FALSE(MeshTools::CreateSmoothNormals(*cube, 3));
    EXPECT_TRUE(MeshTools::SmoothNormals(Mesh()).empty());
}
