#include "Stage.h"
#include "engine/graphics/BakedLighting.h"

namespace engine {
namespace {

TEST_F(Stage, ThingsStandWhereTheCameraSaysSo) {
    Show(Mesh::Cube(), {1, 0, 0}, {-0.6f, 0, 0});
    Show(Mesh::Sphere(), {0, 0, 1}, {0.6f, 0.2f, 0});
    EXPECT_THAT(LookAt(0.3f, 0.5f), IsRed());
    EXPECT_THAT(At(0.7f, 0.6f), IsBlue());
    EXPECT_THAT(At(0.95f, 0.05f), IsDark());
    for (const Vector3 place : {Vector3{-0.6f, 0, -0.5f}, Vector3{0.6f, 0.2f, 0}}) {
        const Vector3 pixel = camera.WorldToScreen(place);
        EXPECT_NEAR(Distance(camera.ScreenToWorld(pixel), place), 0, 1e-3f);
        EXPECT_NEAR(Length(Cross(camera.ScreenToRay({pixel.x, pixel.y}).direction,
                                 Normalized(place - camera.GetObject().Position()))),
                    0, 1e-3f);
    }
}

TEST_F(Stage, TrianglesAreSeenFromTheirFrontAndNearOnesHideFarOnes) {
    Show(Mesh::Quad(), {0, 1, 0}, {0, 0, 1});
    MeshRenderer& front = Show(Mesh::Quad(), {1, 0, 0});
    EXPECT_THAT(LookAt(0.5f, 0.5f), IsRed());
    front.GetObject().SetRotation(Quaternion::Euler(0, 180, 0));
    EXPECT_THAT(LookAt(0.5f, 0.5f), IsGreen());
}

TEST_F(Stage, TheSunLightsOneSideAndThrowsAShadow) {
    Environment::Get().ambient = 0.2f;
    camera.GetObject().SetPosition({0, 6, 0});
    camera.GetObject().SetRotation(Quaternion::Euler(90, 0, 0));
    Show(Mesh::Plane(), {0.8f, 0.8f, 0.8f}, {}, "Lit");
    Show(Mesh::Cube(), {0.8f, 0.8f, 0.8f}, {0, 1, 0}, "Lit");
    auto& sun = SceneObject::Create("sun").Add<Light>();
    sun.kind = LightKind::Sun;
    sun.strength = 3;
    sun.GetObject().SetRotation(Quaternion::Euler(45, 90, 0));  // towards x
    const Color32 light = LookAt(0.3f, 0.5f);
    const Color32 shade = At(0.62f, 0.5f);
    EXPECT_GT(light.g, shade.g + 60);
    sun.shadows = false;
    EXPECT_NEAR(LookAt(0.62f, 0.5f).g, light.g, 12);
}

TEST_F(Stage, LayersLevelsAndSwitchesHideThings) {
    MeshRenderer& near = Show(Mesh::Cube(), {1, 0, 0});
    MeshRenderer& far = Show(Mesh::Cube(), {0, 1, 0});
    SceneObject& group = SceneObject::Create("group");
    auto& levels = group.Add<LodGroup>();
    levels.SetLevels({{0.3f, {&near}}, {0.01f, {&far}}});
    EXPECT_THAT(LookAt(0.5f, 0.5f), IsGreen()) << "a low quality level switches sooner";
    Graphics::Current().SetQualityLevel(3);
    EXPECT_THAT(LookAt(0.5f, 0.5f), IsRed());
    levels.ForceLevel(1);
    EXPECT_THAT(LookAt(0.5f, 0.5f), IsGreen());
    levels.ForceLevel(2);
    EXPECT_THAT(LookAt(0.5f, 0.5f), IsDark());
    levels.ForceLevel(-1);
    camera.GetObject().SetPosition({0, 0, -9});
    EXPECT_THAT(LookAt(0.5f, 0.5f), IsGreen());
    levels.SetLevels({{0, {&far}}});
    near.GetObject().SetPosition({0, 0, -1});
    EXPECT_THAT(LookAt(0.5f, 0.5f), IsRed()) << "it has left the group";
    near.SetEnabled(false);

    far.GetObject().SetLayer(5);
    camera.layerMask = ~(1u << 5);
    EXPECT_THAT(LookAt(0.5f, 0.5f), IsDark());
    camera.layerMask = ~0u;
    far.SetEnabled(false);
    EXPECT_THAT(LookAt(0.5f, 0.5f), IsDark());
}

struct Witness : Component {
    ENGINE_CLASS(Witness)
public:
    int visible = 0, invisible = 0;
    void OnVisible() override { ++visible; }
    void OnInvisible() override { ++invisible; }
};

TEST_F(Stage, ObjectsHearWhenTheyComeIntoSight) {
    MeshRenderer& renderer = Show(Mesh::Cube(), {1, 0, 0});
    auto& witness = renderer.GetObject().Add<Witness>();
    world.Step(0.02);
    world.Step(0.02);
    EXPECT_TRUE(renderer.IsVisible());
    EXPECT_EQ(witness.visible, 1);
    renderer.GetObject().SetPosition({0, 0, -10});
    world.Step(0.02);
    EXPECT_FALSE(renderer.IsVisible());
    EXPECT_EQ(witness.invisible, 1);
}

TEST_F(Stage, MaterialsAreSharedOwnedAndOverridden) {
    static const PropertyName kColor("_BaseColor");
    MeshRenderer& left = Show(Mesh::Cube(), {1, 0, 0}, {-0.7f, 0, 0});
    MeshRenderer& right = Show(Mesh::Cube(), {1, 0, 0}, {0.7f, 0, 0});
    right.SetSharedMaterial(left.SharedMaterial());
    left.SharedMaterial()->SetColor({0, 1, 0});
    EXPECT_THAT(LookAt(0.25f, 0.5f), IsGreen());
    EXPECT_THAT(At(0.75f, 0.5f), IsGreen());

    right.OwnMaterial()->SetColor({0, 0, 1});
    EXPECT_THAT(LookAt(0.25f, 0.5f), IsGreen());
    EXPECT_THAT(At(0.75f, 0.5f), IsBlue());

    left.Overrides().SetColor(kColor, {1, 0, 0});
    EXPECT_THAT(LookAt(0.25f, 0.5f), IsRed());
    left.Overrides().Clear();
    EXPECT_THAT(LookAt(0.25f, 0.5f), IsGreen());
}

TEST_F(Stage, ShadersAreWrittenInAFewLines) {
    const auto shader = Shader::FromText("stripes", R"(
lighting off
keywords _TURNED
color _Left 1 0 0 1
float _Shift 0
--- vertex
    v.position.x += _Shift;
--- surface
    s.color = s.localPosition.x < 0.0 ? _Left.rgb : vec3(0.0, 0.0, 1.0);
#ifdef _TURNED
    s.color = s.color.bgr;
#endif
)");
    MeshRenderer& renderer = Show(Mesh::Quad(), {});
    auto material = std::make_shared<Material>(shader);
    renderer.SetSharedMaterial(material);
    EXPECT_THAT(LookAt(0.45f, 0.5f), IsRed());
    EXPECT_THAT(At(0.55f, 0.5f), IsBlue());
    material->SetKeyword("_TURNED", true);
    EXPECT_THAT(LookAt(0.45f, 0.5f), IsBlue());
    graphics.SetKeyword("_TURNED", true);
    material->SetKeyword("_TURNED", false);
    EXPECT_THAT(LookAt(0.45f, 0.5f), IsBlue()) << "keywords may hold for the whole game";
    graphics.SetKeyword("_TURNED", false);
    material->SetFloat(PropertyName("_Shift"), 5);
    EXPECT_THAT(LookAt(0.45f, 0.5f), IsDark());

    EXPECT_THROW(Shader::FromText("wrong", "queue nowhere"), Error);
    std::string tooMany;
    for (int i = 0; i < 17; ++i)
        tooMany += "texture _T" + std::to_string(i) + "\n";
    EXPECT_THROW(Shader::FromText("greedy", tooMany), Error);
    renderer.SetSharedMaterial(
        std::make_shared<Material>(Shader::FromText("broken", "--- surface\nnonsense")));
    EXPECT_GT(LookAt(0.5f, 0.5f).r, 30) << "a refused shader leaves a visible placeholder";
}

TEST_F(Stage, ALightmapIsProjectedFromAbove) {
    const auto baked = SceneObject::Create("terrain").Add<SceneLighting>().baked =
        std::make_shared<BakedLighting>();
    Image halves(8, 1, {0, 0, 255, 255});
    std::fill_n(halves.pixels.begin(), 4, Color32{0, 255, 0, 255});
    baked->lightmaps = {std::make_shared<Texture>(halves)};
    baked->area = {-1, -1, 2, 2};
    MeshRenderer& quad = Show(Mesh::Quad(), {1, 1, 1}, {}, "Lit");
    const Color32 unbaked = LookAt(0.5f, 0.5f);
    EXPECT_GT(unbaked.r, 60);

    quad.SetLightmap(0, {1, 1, 0, 0});
    EXPECT_THAT(LookAt(0.42f, 0.5f), IsGreen());
    EXPECT_THAT(At(0.58f, 0.5f), IsBlue());
    graphics.SetQualityLevel(0);
    EXPECT_LT(LookAt(0.58f, 0.5f).r, 10) << "the lowest level samples it too, blurred";
    graphics.SetQualityLevel(1);
    quad.SetLightmap(7, {1, 1, 0, 0});
    EXPECT_NEAR(LookAt(0.5f, 0.5f).r, unbaked.r, 2) << "a missing lightmap changes nothing";
}

TEST_F(Stage, InstancesBelowDifferentAnchorsTakeTheLightProbesWhereTheyMove) {
    const auto baked = SceneObject::Create("terrain").Add<SceneLighting>().baked =
        std::make_shared<BakedLighting>();
    const Vector4 off, on = {0, 0, 0, 1};
    baked->probes = LightProbeGroup({{{on, off, off}, {-1, 0, 0}}, {{off, off, on}, {1, 0, 0}}}, 1.5f);
    const auto material = std::make_shared<Material>("Lit");
    const auto addVehicle = [&](float x) -> SceneObject& {
        SceneObject& vehicle = SceneObject::Create("vehicle");
        vehicle.SetPosition({x, 0, 0});
        vehicle.Add<LightProbeAnchor>();
        auto& hull = SceneObject::Create("hull", &vehicle).Add<MeshRenderer>();
        hull.SetSharedMesh(Mesh::Quad());
        hull.SetSharedMaterial(material);
        return vehicle;
    };
    SceneObject &left = addVehicle(-1), &right = addVehicle(1);
    EXPECT_THAT(LookAt(0.26f, 0.5f), IsRed());
    EXPECT_THAT(At(0.74f, 0.5f), IsBlue());

    right.SetActive(false);
    left.SetPosition({1, 0, 0});
    EXPECT_THAT(LookAt(0.74f, 0.5f), IsBlue());
    left.GetInChildren<Renderer>()->SetUsesLightProbes(false);
    EXPECT_GT(LookAt(0.74f, 0.5f).r, 60);
}

TEST_F(Stage, FogHidesWhatIsFar) {
    Environment& air = Environment::Get();
    air.fog = true;
    air.fogMode = FogMode::Linear;
    air.fogStart = 3;
    air.fogEnd = 6;
    air.fogColor = {0, 0, 1};
    Show(Mesh::Quad(), {1, 0, 0}, {-0.6f, 0, 0});
    Show(Mesh::Quad(), {1, 0, 0}, {2, 0, 5}).GetObject().SetLocalScale({3, 3, 1});
    EXPECT_THAT(LookAt(0.3f, 0.5f), IsRed());
    EXPECT_THAT(At(0.7f, 0.5f), IsBlue());

    // Its colour may come from a picture of the sky instead.
    air.fogColor = Color::White();
    air.horizon = air.zenith = air.ground = {0, 1, 0};
    graphics.Globals().SetTexture(PropertyName("_CustomFogCubemap"), air.Reflection());
    graphics.Globals().SetFloat(PropertyName("_CustomFogMipsCount"), 5);
    graphics.SetKeyword("_FOG_CUBEMAP", true);
    EXPECT_THAT(LookAt(0.7f, 0.5f), IsGreen());
    graphics.SetKeyword("_FOG_CUBEMAP", false);
    graphics.Globals().Clear();
}

TEST_F(Stage, OthersJoinTheDrawing) {
    struct Joiner {
        int frames = 0, cameras = 0;
        std::shared_ptr<Material> material = std::make_shared<Material>("Unlit");
        void Begin() { ++frames; }
        void Draw(Camera& camera) {
            ++cameras;
            camera.Draw(Mesh::Cube(), Matrix4(), material);
        }
    } joiner;
    struct Pass : RenderPass {
        Material material{"Unlit"};
        PassPoint Point() const override { return PassPoint::AfterTransparent; }
        void Execute(PassContext& context) override {
            context.DrawMesh(*Mesh::Cube(), Matrix4::Compose({0, 0, 0.5f}, {}, {0.2f, 0.2f, 0.2f}), material);
            context.DrawRenderers(1u << 3, material);
        }
    } pass;
    joiner.material->SetColor({1, 0, 0});
    pass.material.SetColor({0, 0, 1});
    Camera::BeginFrame.Add(&joiner, &Joiner::Begin);
    Camera::BeforeCamera.Add(&joiner, &Joiner::Draw);
    EXPECT_THAT(LookAt(0.5f, 0.5f), IsRed());
    Camera::BeginFrame.Remove(&joiner, &Joiner::Begin);
    Camera::BeforeCamera.Remove(&joiner, &Joiner::Draw);
    EXPECT_THAT(LookAt(0.5f, 0.5f), IsDark());
    EXPECT_EQ(joiner.frames, 1);
    EXPECT_EQ(joiner.cameras, 1);

    graphics.Add(&pass);
    EXPECT_THAT(LookAt(0.5f, 0.5f), IsBlue());
    MeshRenderer& marked = Show(Mesh::Cube(), {0, 1, 0}, {-1, 0, 0});
    EXPECT_THAT(LookAt(0.2f, 0.5f), IsGreen());
    marked.GetObject().SetLayer(3);
    EXPECT_THAT(LookAt(0.2f, 0.5f), IsBlue()) << "drawn again with another material";
    graphics.Remove(&pass);
}

TEST_F(Stage, EffectsChangeTheFinishedPicture) {
    Show(Mesh::Cube(), {1, 0, 0});
    auto& effect = camera.GetObject().Add<ImageEffect>();
    effect.material = std::make_shared<Material>(Shader::FromText(
        "swapped", "texture _MainTex black\n--- fullscreen\ncolor = texture(_MainTex, uv).bgra;"));
    camera.postProcessing = true;
    EXPECT_THAT(LookAt(0.5f, 0.5f), IsBlue());
    effect.SetEnabled(false);
    EXPECT_THAT(LookAt(0.5f, 0.5f), IsRed());
}

TEST_F(Stage, CamerasDrawIntoTexturesAndOntoEachOther) {
    Show(Mesh::Cube(), {1, 0, 0});
    auto target = std::make_shared<RenderTarget>(32, 32);
    const Camera& other = [&]() -> Camera& {
        auto& made = SceneObject::Create("other").Add<Camera>();
        made.GetObject().SetPosition({0, 0, -2});
        made.clear = CameraClear::Color;
        made.background = {0, 0, 0, 0};
        made.target = target;
        made.postProcessing = false;
        return made;
    }();
    world.Step(0.02);
    EXPECT_THAT(target->Pixels().At(16, 16), IsRed());
    EXPECT_EQ(target->Pixels().At(16, 16).a, 255);
    EXPECT_EQ(target->Pixels().At(1, 1).a, 0) << "a clear background stays clear";
    EXPECT_EQ(other.PixelSize(), (Vector2{32, 32}));

    // A second one adds its layer on top of the first.
    Show(Mesh::Cube(), {0, 0, 1}, {0, 0, 8}).GetObject().SetLayer(4);
    camera.layerMask = 1;
    auto& top = SceneObject::Create("top").Add<Camera>();
    top.GetObject().SetPosition({0, 0, 5});
    top.clear = CameraClear::Depth;
    top.depth = 1;
    top.postProcessing = false;
    top.layerMask = 1 << 4;
    EXPECT_THAT(LookAt(0.5f, 0.5f), IsBlue());
    top.GetObject().SetPosition({0, 0, 20});
    EXPECT_THAT(LookAt(0.5f, 0.5f), IsRed());
}

}  // namespace
}  // namespace engine

ENGINE_MEMBERS(engine::Witness, engine::Component) {}
