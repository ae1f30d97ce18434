/*
 * Checks wind, terrain layers, foliage, water, blob shadows, billboards, fog, sky dome and
 * outlines by the values they hand on: shader properties, meshes, positions and global settings.
 * No images are compared. Where a component reacts to a camera, the tests move the fixture's
 * camera and either raise the camera event by hand or let a frame pass.
 */
#include "engine/base/Random.h"
#include "engine/graphics/Environment.h"
#include "engine/physics/Collider.h"
#include "game/render/billboards/Impostor.h"
#include "game/render/environment/Fog.h"
#include "game/render/environment/LayeredMaterial.h"
#include "game/render/environment/SkyDome.h"
#include "game/render/environment/Wind.h"
#include "game/render/lighting/BlobShadow.h"
#include "game/render/outline/QuickOutline.h"
#include "game/render/tests/RenderTest.h"
#include "game/render/vegetation/Foliage.h"
#include "game/render/water/WaterPlane.h"

using namespace engine;

namespace {

struct EnvironmentTest : RenderTest {
    Camera& camera = Create<Camera>();
};

}  // namespace

TEST_F(EnvironmentTest, WindArrivesByRowsAndLeavesTheSharedGeneratorAlone) {
    using namespace Vequor::Wind;
    Wind wind;
    wind.globalStrength.Set(2);
    wind.gustStrengthNoise.Set(std::make_shared<NoiseAsset>());
    Random::Shared().Seed(1);
    Properties globals;
    WindController::Publish(wind, 7, globals);
    // After seeding with 1, the shared generator must still give the first number of that seed,
    // which shows that publishing drew nothing from it.
    EXPECT_EQ(Random::Shared().Next(), Random(1).Next());

    // Matrices are stored by columns, so a row consists of every fourth value, starting at its own
    // index.
    const auto row = [&](const char* name, int i) {
        const Matrix4 matrix = globals.GetMatrix(PropertyName(name));
        return Vector4{matrix.m[i], matrix.m[4 + i], matrix.m[8 + i], matrix.m[12 + i]};
    };
    // The last value is the time of 7 that was passed to Publish.
    EXPECT_EQ(row("_BaseWindParams", 0), (Vector4{0, 0, 1, 7}));
    EXPECT_EQ(row("_GustWindParams", 0), (Vector4{0.5f, 0.2f, 0.01f, 6}));
    EXPECT_EQ(row("_GustWindParams", 3), (Vector4{0.2f, 1, 0.1f, 0.1f}));
    // The gust's strength of 6, the last value of row 0, scales the noise sampled at time 7.
    EXPECT_FLOAT_EQ(row("_GustWindParams", 1).x, 6 * Noise::FBM({7, 0}, 1, 2, 4));
}

TEST_F(EnvironmentTest, DisabledLayersTakeNoSlice) {
    using namespace Vequor::LayeredMaterial;
    auto& layered = Create<LayeredMaterial>();
    layered.material = std::make_shared<Material>();
    layered.layersGenerator = std::make_shared<LayersGeneratorAsset>();
    for (const float size : {1.0f, 2.0f, 3.0f}) {
        const auto layer = std::make_shared<TerrainLayer>();
        layer->diffuseTexture = std::make_shared<Texture>(Image(4, 4));
        layer->tileSize = {size, size};
        // The layer of size 2 is disabled. The second slice must therefore hold the layer of size
        // 3, with no gap left between them.
        layered.layersGenerator->layers.push_back({size != 2, layer});
    }
    layered.CreateArrays();
    EXPECT_NEAR(layered.material->Values().GetFloat(PropertyName("_LayersCount")), 0.999f, 1e-5f);
    EXPECT_EQ(layered.layersGenerator->GetTilingOffsets()[1], (Vector4{3, 3, 0, 0}));
    // An entry without a terrain layer makes CreateArrays throw.
    layered.layersGenerator->layers.push_back({});
    EXPECT_THROW(layered.CreateArrays(), Error);
}

// Both plants show one shared copy of the cube. Deactivating the first gives its renderer the
// original mesh back, but the copy has to survive, vertices included, while the second still shows
// it.
TEST_F(EnvironmentTest, FoliageKeepsItsSharedCopyForThoseThatStillShowIt) {
    const auto plant = [] {
        SceneObject& object = SceneObject::Create("Plant");
        object.Add<MeshRenderer>().SetSharedMesh(Mesh::Cube());
        object.Add<Foliage>();
        return object.Get<MeshRenderer>();
    };
    MeshRenderer *first = plant(), *second = plant();
    EXPECT_EQ(first->SharedMesh(), second->SharedMesh());
    first->GetObject().SetActive(false);
    EXPECT_EQ(first->SharedMesh(), Mesh::Cube());
    EXPECT_NE(second->SharedMesh(), Mesh::Cube());
    EXPECT_EQ(second->SharedMesh()->VertexCount(), Mesh::Cube()->VertexCount());
}

TEST_F(EnvironmentTest, WaterFollowsInStepsTowardsZero) {
    auto& water = Create<WaterSystem::WaterPlane>(R"({"quantizeValue": 5, "forwards": 10})");
    // In steps of 5, x = -9 becomes -5, where rounding down would give -10. With the offset of 10
    // forwards, z = 4 leads to 10. The camera's height of 30 has no effect.
    camera.GetObject().SetPosition({-9, 30, 4});
    Camera::BeforeCull(camera);
    EXPECT_THAT(water.GetObject().Position(), IsNear(Vector3{-5, 0, 10}));
}

TEST_F(EnvironmentTest, ABlobFadesWithTheHeightOfItsAnchor) {
    Create<BoxCollider>(R"({"center": [0, -1, 0], "size": [9, 2, 9]})");
    auto& blob = Create<BlobShadow>();
    blob.mesh = Mesh::Quad();
    blob.shader = Shader::Find("Unlit");
    // Returns -1 for a hidden blob, to tell it from one drawn with alpha 0.
    const auto alphaAt = [&](float height) {
        blob.GetObject().SetPosition({0, height, 0});
        Camera::BeforeCamera(camera);
        return blob.IsVisible() ? blob.Material()->Values().GetColor(PropertyName("_Color")).a : -1;
    };
    // The ground is at y = 0. The values fit a straight line from 1 at height 0.5 to 0 at height
    // 2, so at 2.1 the blob is hidden.
    EXPECT_NEAR(alphaAt(0.5f), 1, 1e-3f);
    EXPECT_NEAR(alphaAt(1.25f), 0.5f, 1e-3f);
    EXPECT_EQ(alphaAt(2.1f), -1);
}

TEST_F(EnvironmentTest, BillboardsAndImpostorsChooseTheirViewByBearing) {
    using namespace Vequor::BillboardSystem;
    auto& billboard = Create<BillboardRender>();
    // Disabled while its container is filled, so that enabling it starts from complete data.
    billboard.SetEnabled(false);
    billboard.billboardsContainer = std::make_shared<BillboardsSO>();
    billboard.billboardsContainer->skipFrames = 1;
    billboard.billboardsContainer->mesh = {
        {{{{0, 0, 0}, {0, 1, 0}, {1, 0, 0}}, {{0, 0}, {0, 1}, {0.125f, 0}}, {0, 1, 2}}}};
    billboard.SetEnabled(true);
    const struct {
        float bearing;
        int view, impostorFrame;
    } cases[] = {{20, 0, 2}, {25, 1, 1}, {110, 2, 0}, {115, 3, 7}, {340, 8, 2}};
    // The view is the bearing divided by 45 and rounded: 20 gives 0, 25 gives 1, and 340 gives 8,
    // which isn't wrapped to 0. Impostor frames run the other way from 2, modulo 8: view 3 matches
    // 2 - 3 = -1, which is frame 7. The height of 30 in the offset doesn't change the bearing.
    for (const auto& [bearing, view, impostorFrame] : cases) {
        const Vector3 toCamera = Quaternion::Euler(0, bearing, 0) * Vector3{0, 30, 10};
        camera.GetObject().SetPosition(toCamera);
        Camera::BeforeCull(camera);
        EXPECT_EQ(billboard.GetObject().Get<MeshRenderer>()->SharedMesh()->Uv(0)[0], view * 0.125f)
            << bearing;
        EXPECT_EQ(ImpostorRenderer::FrameFor(toCamera, 8), impostorFrame) << bearing;
    }
}

TEST_F(EnvironmentTest, FogComesFromTheVolumeAtTheCamera) {
    const auto mist = std::make_shared<Vequor::Fog::Fog>();
    mist->density.Set(0.5f);
    auto& volume = Create<Volume>(R"({"isGlobal": false, "size": [10, 10, 10]})");
    volume.settings = {mist};
    Create<Vequor::Fog::FogController>();
    Pass(0.02f);
    // The camera starts inside the volume, whose density of 0.5 is limited to 0.1. At x = 50 it is
    // outside, and the fog falls back to 0.002.
    EXPECT_EQ(Environment::Get().fogDensity, 0.1f) << "clamped";
    camera.GetObject().SetPosition({50, 0, 0});
    Pass(0.02f);
    EXPECT_EQ(Environment::Get().fogDensity, 0.002f);
    // The environment is global, so it is reset to keep this fog out of other tests.
    Environment::Get() = {};
}

// Without a hemisphere mesh there is neither a generated mesh nor a material. The generated mesh
// is kept, so a new flowRotate shows after Clear. Half a turn then reverses the flow vector, and
// the two add up to zero.
TEST_F(EnvironmentTest, TheDomesFlowMapTurnsOnlyAfterClear) {
    auto& dome = Create<SkyDome>();
    EXPECT_FALSE(dome.MeshGenerated());
    EXPECT_FALSE(dome.Material());
    dome.hemisphereMesh = Mesh::Plane();
    const Vector2 north = dome.MeshGenerated()->Uv2(1)[0];
    EXPECT_NEAR(Length(north), 0.05f, 1e-5f);
    dome.flowRotate = 180;
    EXPECT_EQ(dome.MeshGenerated()->Uv2(1)[0], north);
    dome.Clear();
    EXPECT_NEAR(Length(dome.MeshGenerated()->Uv2(1)[0] + north), 0, 1e-5f);
}

TEST_F(EnvironmentTest, OutlinesGoOnNamedRenderersWithSmoothNormalsAndTheLookOfTheirSide) {
    using namespace Vequor::QuickOutline;
    SceneObject& model = SceneObject::Create("Model");
    for (const char* name : {"crate_body", "crate_lid"})
        SceneObject::Create(name, &model).Add<MeshRenderer>().SetSharedMesh(Mesh::Cube()->Copy());
    auto& controller = Add<OutlineController>(model, R"({"outlineMode": "Enemy", "layer": 40})");
    controller.enemyOutliner = std::make_shared<OutlinerAsset>();
    controller.AssignOutlines();

    // Two renderers but one outline: crate_lid must be left out.
    ASSERT_EQ(model.GetAllInChildren<Outline>().size(), 1u);
    const Outline& outline = *model.Find("crate_body")->Get<Outline>();
    EXPECT_EQ(outline.outliner, controller.enemyOutliner);
    // The requested layer 40 is limited to 31.
    EXPECT_EQ(outline.Layer(), 31);
    const Mesh& cube = *outline.GetObject().Get<MeshRenderer>()->SharedMesh();
    // At a corner of a centred cube the smoothed normal points away from the centre, as the vertex
    // itself does, whereas an unsmoothed one would follow a single face.
    EXPECT_THAT(cube.Uv3(3)[0], IsNear(Normalized(cube.Vertices()[0])));
    // Switching to None clears the look but keeps the Outline component, so the reference stays
    // valid.
    controller.SetOutlineMode(OutlineController::OutlineMode::None);
    EXPECT_FALSE(outline.outliner);
}
