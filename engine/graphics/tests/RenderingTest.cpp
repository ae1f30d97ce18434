/*
 * Draws small scenes and checks the colour of single points in the result, covering projection,
 * lighting, materials, shaders, fog, render passes and cameras. Show places a mesh with a coloured
 * material. RenderAndSample then draws a new frame and reads one point, while At reads a further
 * point of the frame already drawn, so after a change to the scene the first look has to be a
 * RenderAndSample. Points are fractions of the picture, with y growing upwards. Global keywords,
 * shader globals, callbacks and passes are not part of the scene, so the tests that set them also
 * take them away again.
 */
#include "engine/graphics/BakedLighting.h"
#include "engine/graphics/LodGroup.h"
#include "engine/graphics/Quality.h"
#include "engine/graphics/tests/GraphicsTest.h"

namespace engine {
namespace {

TEST_F(GraphicsTest, ObjectsAppearWhereTheCameraProjectsThem) {
    Show(Mesh::Cube(), {1, 0, 0}, {-0.6f, 0, 0});
    Show(Mesh::Sphere(), {0, 0, 1}, {0.6f, 0.2f, 0});
    EXPECT_THAT(RenderAndSample(0.3f, 0.5f), IsRed());
    EXPECT_THAT(At(0.7f, 0.6f), IsBlue());
    EXPECT_THAT(At(0.95f, 0.05f), IsDark());
    // WorldToScreen keeps the depth in z, and without it ScreenToWorld could not find the way back
    // to the same point.
    for (const Vector3 place : {Vector3{-0.6f, 0, -0.5f}, Vector3{0.6f, 0.2f, 0}}) {
        const Vector3 pixel = camera.WorldToScreen(place);
        EXPECT_NEAR(Distance(camera.ScreenToWorld(pixel), place), 0, 1e-3f);
        // The cross product of two unit vectors is as long as the sine of the angle between them,
        // so zero means that the ray through the pixel runs along the line from the camera to the
        // place.
        EXPECT_NEAR(Length(Cross(camera.ScreenToRay({pixel.x, pixel.y}).direction,
                                 Normalized(place - camera.GetObject().Position()))),
                    0, 1e-3f);
    }
}

TEST_F(GraphicsTest, BackFacesAreCulledAndDepthIsTested) {
    Show(Mesh::Quad(), {0, 1, 0}, {0, 0, 1});
    MeshRenderer& front = Show(Mesh::Quad(), {1, 0, 0});
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsRed());
    // Half a turn about y shows the camera the back of the red quad. It is culled, and the green
    // one behind it appears.
    front.GetObject().SetRotation(Quaternion::Euler(0, 180, 0));
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsGreen());
}

TEST_F(GraphicsTest, TheSunLightsAndCastsShadows) {
    Environment::Get().ambient = 0.2f;
    camera.GetObject().SetPosition({0, 6, 0});
    camera.GetObject().SetRotation(Quaternion::Euler(90, 0, 0));
    Show(Mesh::Plane(), {0.8f, 0.8f, 0.8f}, {}, "Lit");
    Show(Mesh::Cube(), {0.8f, 0.8f, 0.8f}, {0, 1, 0}, "Lit");
    auto& sun = SceneObject::Create("sun").Add<Light>();
    sun.kind = LightKind::Sun;
    sun.strength = 3;
    // The light falls at 45 degrees, so a point at height h throws its shadow h further along x.
    // The cube reaches from 0.5 to 1.5 in height and darkens the floor from x = 0 to x = 2, which
    // is where the right sample lies.
    sun.GetObject().SetRotation(Quaternion::Euler(45, 90, 0));  // towards x
    const Color32 light = RenderAndSample(0.3f, 0.5f);
    const Color32 shade = At(0.62f, 0.5f);
    EXPECT_GT(light.g, shade.g + 60);
    sun.shadows = false;
    // Without shadows the same spot is about as bright as the open floor, so the difference above
    // came from the shadow and not from the angle of view.
    EXPECT_NEAR(RenderAndSample(0.62f, 0.5f).g, light.g, 12);
}

TEST_F(GraphicsTest, LodsLayersAndDisablingHideRenderers) {
    // Both cubes stand in the same place, so the colour tells which level the group has chosen.
    MeshRenderer& near = Show(Mesh::Cube(), {1, 0, 0});
    MeshRenderer& far = Show(Mesh::Cube(), {0, 1, 0});
    SceneObject& group = SceneObject::Create("group");
    auto& levels = group.Add<LodGroup>();
    // Each level has a limit for how large the group appears: the red cube is for a large view,
    // the green one for a smaller view down to 0.01.
    levels.SetLevels({{0.3f, {&near}}, {0.01f, {&far}}});
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsGreen()) << "a low quality level switches sooner";
    Graphics::Current().SetQualityLevel(3);
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsRed());
    levels.ForceLevel(1);
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsGreen());
    // One past the last level means that the group shows nothing at all.
    levels.ForceLevel(2);
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsDark());
    // A level of -1 returns the choice to the group, which now looks small from far away.
    levels.ForceLevel(-1);
    camera.GetObject().SetPosition({0, 0, -9});
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsGreen());
    // Setting new levels replaces the old ones. The red cube is no longer listed, so the group
    // must release it and let it be drawn at any distance; it is moved forward to be seen before
    // the green one.
    levels.SetLevels({{0, {&far}}});
    near.GetObject().SetPosition({0, 0, -1});
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsRed()) << "it has left the group";
    near.SetEnabled(false);

    far.GetObject().SetLayer(5);
    // The mask has one bit for each layer, and this clears the bit of layer 5, where the green
    // cube now is.
    camera.layerMask = ~(1u << 5);
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsDark());
    // The layer is let in again, so that the darkness below can only come from disabling the
    // renderer.
    camera.layerMask = ~0u;
    far.SetEnabled(false);
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsDark());
}

// Counts the calls of both visibility hooks. They report a change and not a state: after two steps
// in view the first counter is still 1.
struct VisibilityCounter : Component {
    ENGINE_CLASS(VisibilityCounter)
public:
    int visible = 0, invisible = 0;
    void OnVisible() override { ++visible; }
    void OnInvisible() override { ++invisible; }
};

TEST_F(GraphicsTest, VisibilityHooksAreCalled) {
    MeshRenderer& renderer = Show(Mesh::Cube(), {1, 0, 0});
    auto& counter = renderer.GetObject().Add<VisibilityCounter>();
    world.Step(0.02);
    world.Step(0.02);
    EXPECT_TRUE(renderer.IsVisible());
    EXPECT_EQ(counter.visible, 1);
    // This takes the cube out of the camera's view; the renderer itself stays enabled.
    renderer.GetObject().SetPosition({0, 0, -10});
    world.Step(0.02);
    EXPECT_FALSE(renderer.IsVisible());
    EXPECT_EQ(counter.invisible, 1);
}

TEST_F(GraphicsTest, MaterialsAreSharedOwnedAndOverridden) {
    static const PropertyName kColor("_BaseColor");
    MeshRenderer& left = Show(Mesh::Cube(), {1, 0, 0}, {-0.7f, 0, 0});
    MeshRenderer& right = Show(Mesh::Cube(), {1, 0, 0}, {0.7f, 0, 0});
    // Both renderers now hold the same material object, so a colour set through the left one
    // changes the right one too.
    right.SetSharedMaterial(left.SharedMaterial());
    left.SharedMaterial()->SetColor({0, 1, 0});
    EXPECT_THAT(RenderAndSample(0.25f, 0.5f), IsGreen());
    EXPECT_THAT(At(0.75f, 0.5f), IsGreen());

    // OwnMaterial gives the right renderer a material of its own, and the shared one keeps its
    // green for the left.
    right.OwnMaterial()->SetColor({0, 0, 1});
    EXPECT_THAT(RenderAndSample(0.25f, 0.5f), IsGreen());
    EXPECT_THAT(At(0.75f, 0.5f), IsBlue());

    // An override lies on top of the material for this renderer only. Clearing it brings the green
    // back, as the material was never touched.
    left.Overrides().SetColor(kColor, {1, 0, 0});
    EXPECT_THAT(RenderAndSample(0.25f, 0.5f), IsRed());
    left.Overrides().Clear();
    EXPECT_THAT(RenderAndSample(0.25f, 0.5f), IsGreen());
}

TEST_F(GraphicsTest, CustomShadersUsePropertiesAndKeywords) {
    // The first lines declare keywords and properties with their defaults; the sections after them
    // hold shader code. Left of the centre the quad takes _Left, right of it blue. With _TURNED
    // the red and blue channels trade places, so the left half turns from red to blue.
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
    EXPECT_THAT(RenderAndSample(0.45f, 0.5f), IsRed());
    EXPECT_THAT(At(0.55f, 0.5f), IsBlue());
    material->SetKeyword(Keyword("_TURNED"), true);
    EXPECT_THAT(RenderAndSample(0.45f, 0.5f), IsBlue());
    // The keyword is now set globally and no longer by the material; either of the two is enough.
    graphics.SetKeyword(Keyword("_TURNED"), true);
    material->SetKeyword(Keyword("_TURNED"), false);
    EXPECT_THAT(RenderAndSample(0.45f, 0.5f), IsBlue()) << "keywords may hold for the whole game";
    graphics.SetKeyword(Keyword("_TURNED"), false);
    // The vertex section moves the quad 5 units along x, out of the picture. That shows that a
    // property reaches this stage as well.
    material->SetFloat(PropertyName("_Shift"), 5);
    EXPECT_THAT(RenderAndSample(0.45f, 0.5f), IsDark());

    EXPECT_THROW(Shader::FromText("wrong", "queue nowhere"), Error);
    std::string tooMany;
    // Seventeen textures are one more than the 16 units that OpenGL ES 3 guarantees to a fragment
    // shader. Such a shader is refused when its text is read, before anything is drawn.
    for (int i = 0; i < 17; ++i)
        tooMany += "texture _T" + std::to_string(i) + "\n";
    EXPECT_THROW(Shader::FromText("greedy", tooMany), Error);
    // Bad code inside a section does not make FromText throw, unlike a bad declaration. It is
    // noticed later, and the object is still drawn.
    renderer.SetSharedMaterial(
        std::make_shared<Material>(Shader::FromText("broken", "--- surface\nnonsense")));
    EXPECT_GT(RenderAndSample(0.5f, 0.5f).r, 30) << "a refused shader leaves a visible placeholder";
}

TEST_F(GraphicsTest, APictureFillsItsViewportAtEachResolution) {
    // The camera fills the right half only. In a picture 160 pixels wide the samples at 0.505 and
    // 0.495 fall on columns 80 and 79, on either side of the edge, so a picture enlarged to a
    // slightly wrong size would be noticed.
    camera.viewport = {0.5f, 0, 0.5f, 1};
    camera.background = {0, 1, 0, 1};
    Show(Mesh::Cube(), {1, 0, 0});
    for (const int level : {0, 1}) {  // the lowest draws fewer pixels and enlarges them
        graphics.SetQualityLevel(level);
        EXPECT_THAT(RenderAndSample(0.75f, 0.5f), IsRed()) << level;
        EXPECT_THAT(At(0.505f, 0.01f), IsGreen()) << level;
        EXPECT_THAT(At(0.995f, 0.99f), IsGreen()) << level;
        EXPECT_THAT(At(0.495f, 0.5f), IsDark()) << level;
    }
}

TEST_F(GraphicsTest, TheShadowMapFitsTheDriversLargestTexture) {
    // Pretends that the driver allows no more than 4096. The value is static and outlives the
    // test, so it is put back at the end; the checks in between are EXPECTs, which do not leave
    // the function when they fail.
    const int real = std::exchange(Gl::maxTextureSize, 4096);
    EXPECT_GT(real, 2048) << "the driver was asked";
    for (int level = 1; level <= 4; ++level) {
        const Quality quality = Quality::Of(level);
        // The cascades share one texture side by side, so their widths add up: four of 1024 just
        // fit into 4096.
        EXPECT_LE(quality.shadowSize * quality.cascades, 4096) << level;
        EXPECT_GE(quality.shadowSize, 1024) << level;
    }
    Gl::maxTextureSize = real;
}

TEST_F(GraphicsTest, ALightmapIsProjectedFromAbove) {
    // The scene and the local variable share one object, so what is filled in below reaches the
    // scene without another assignment.
    const auto baked = SceneObject::Create("terrain").Add<SceneLighting>().baked =
        std::make_shared<BakedLighting>();
    Image halves(8, 1, {0, 0, 255, 255});
    std::fill_n(halves.pixels.begin(), 4, Color32{0, 255, 0, 255});
    baked->lightmaps = {std::make_shared<Texture>(halves)};
    // The area starts at -1 and is 2 wide. A point at x = -0.2 lies at 0.4 of the width, in texel
    // 3 of 8, which is green; x = 0.2 lies at 0.6, in texel 4, which is blue.
    baked->area = {-1, -1, 2, 2};
    MeshRenderer& quad = Show(Mesh::Quad(), {1, 1, 1}, {}, "Lit");
    const Color32 unbaked = RenderAndSample(0.5f, 0.5f);
    EXPECT_GT(unbaked.r, 60);

    quad.SetLightmap(0, {1, 1, 0, 0});
    EXPECT_THAT(RenderAndSample(0.42f, 0.5f), IsGreen());
    EXPECT_THAT(At(0.58f, 0.5f), IsBlue());
    graphics.SetQualityLevel(0);
    EXPECT_LT(RenderAndSample(0.58f, 0.5f).r, 10) << "the lowest level samples it too, blurred";
    graphics.SetQualityLevel(1);
    // There is only a lightmap 0. An index without a picture has to give the same light as before
    // any was set.
    quad.SetLightmap(7, {1, 1, 0, 0});
    EXPECT_NEAR(RenderAndSample(0.5f, 0.5f).r, unbaked.r, 2) << "a missing lightmap changes nothing";
}

TEST_F(GraphicsTest, InstancesBelowDifferentAnchorsTakeTheLightProbesWhereTheyMove) {
    const auto baked = SceneObject::Create("terrain").Add<SceneLighting>().baked =
        std::make_shared<BakedLighting>();
    const Vector4 off, on = {0, 0, 0, 1};
    // A probe has one vector for each colour channel, so the first one gives red light at x = -1
    // and the second one blue light at x = 1.
    baked->probes = LightProbeGroup({{{on, off, off}, {-1, 0, 0}}, {{off, off, on}, {1, 0, 0}}}, 1.5f);
    // Mesh and material are the same for both hulls, which lets them be drawn as instances; each
    // must still get the light of its own anchor.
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
    EXPECT_THAT(RenderAndSample(0.26f, 0.5f), IsRed());
    EXPECT_THAT(At(0.74f, 0.5f), IsBlue());

    // With the right vehicle gone, the blue seen there can only be the left one, lit by the probe
    // at its new place.
    right.SetActive(false);
    left.SetPosition({1, 0, 0});
    EXPECT_THAT(RenderAndSample(0.74f, 0.5f), IsBlue());
    // Red above 60 cannot come from the blue probe, so the hull is back to the general light.
    left.GetInChildren<Renderer>()->SetUsesLightProbes(false);
    EXPECT_GT(RenderAndSample(0.74f, 0.5f).r, 60);
}

TEST_F(GraphicsTest, FogHidesWhatIsFar) {
    Environment& environment = Environment::Get();
    environment.fog = true;
    environment.fogMode = FogMode::Linear;
    environment.fogStart = 3;
    environment.fogEnd = 6;
    environment.fogColor = {0, 0, 1};
    Show(Mesh::Quad(), {1, 0, 0}, {-0.6f, 0, 0});
    // The fog thickens over 3 units and this quad stands 5 behind the first, so it is lost in the
    // fog while the first keeps its colour. The scale makes it large enough to be hit.
    Show(Mesh::Quad(), {1, 0, 0}, {2, 0, 5}).GetObject().SetLocalScale({3, 3, 1});
    EXPECT_THAT(RenderAndSample(0.3f, 0.5f), IsRed());
    EXPECT_THAT(At(0.7f, 0.5f), IsBlue());

    // Its colour may come from a picture of the sky instead.
    environment.fogColor = Color::White();
    // A sky that is green in every direction gives green wherever the fog looks it up, and the
    // white fog colour would show if the picture were not used.
    environment.horizon = environment.zenith = environment.ground = {0, 1, 0};
    graphics.Globals().SetTexture(PropertyName("_CustomFogCubemap"), environment.Reflection());
    graphics.Globals().SetFloat(PropertyName("_CustomFogMipsCount"), 5);
    graphics.SetKeyword(Keyword("_FOG_CUBEMAP"), true);
    EXPECT_THAT(RenderAndSample(0.7f, 0.5f), IsGreen());
    graphics.SetKeyword(Keyword("_FOG_CUBEMAP"), false);
    graphics.Globals().Clear();
}

TEST_F(GraphicsTest, CallbacksAndCustomPassesDraw) {
    // Counts frames and cameras and draws a cube through the camera it is handed. Such a drawing
    // lasts for one frame, so the picture is dark again once the hook is removed.
    struct Hook {
        int frames = 0, cameras = 0;
        std::shared_ptr<Material> material = std::make_shared<Material>("Unlit");
        void Begin() { ++frames; }
        void Draw(Camera& camera) {
            ++cameras;
            camera.Draw(Mesh::Cube(), Matrix4(), material);
        }
    } hook;
    // Draws a small cube by itself, then repeats everything on layer 3 with its own material. It
    // runs after the transparent objects, so its colour comes last.
    struct Pass : RenderPass {
        Material material{"Unlit"};
        PassPoint Point() const override { return PassPoint::AfterTransparent; }
        void Execute(PassContext& context) override {
            context.DrawMesh(*Mesh::Cube(), Matrix4::Compose({0, 0, 0.5f}, {}, {0.2f, 0.2f, 0.2f}), material);
            context.DrawRenderers(1u << 3, material);
        }
    } pass;
    hook.material->SetColor({1, 0, 0});
    pass.material.SetColor({0, 0, 1});
    // The events are static and are given the address of a local object, so both must be removed
    // before the test ends.
    Camera::BeginFrame.Add(&hook, &Hook::Begin);
    Camera::BeforeCamera.Add(&hook, &Hook::Draw);
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsRed());
    Camera::BeginFrame.Remove(&hook, &Hook::Begin);
    Camera::BeforeCamera.Remove(&hook, &Hook::Draw);
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsDark());
    EXPECT_EQ(hook.frames, 1);
    EXPECT_EQ(hook.cameras, 1);

    graphics.Add(&pass);
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsBlue());
    MeshRenderer& marked = Show(Mesh::Cube(), {0, 1, 0}, {-1, 0, 0});
    EXPECT_THAT(RenderAndSample(0.2f, 0.5f), IsGreen());
    // The cube is still drawn in green first. The pass then draws it at exactly the same depth,
    // and this second drawing must not lose against the first.
    marked.GetObject().SetLayer(3);
    EXPECT_THAT(RenderAndSample(0.2f, 0.5f), IsBlue()) << "drawn again with another material";
    graphics.Remove(&pass);
}

TEST_F(GraphicsTest, ImageEffectsChangeTheFinalImage) {
    Show(Mesh::Cube(), {1, 0, 0});
    auto& effect = camera.GetObject().Add<ImageEffect>();
    // The effect reads the finished picture from _MainTex and swaps red with blue, so the red cube
    // turns blue.
    effect.material = std::make_shared<Material>(Shader::FromText(
        "swapped", "texture _MainTex black\n--- fullscreen\ncolor = texture(_MainTex, uv).bgra;"));
    camera.postProcessing = true;
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsBlue());
    // Post-processing stays on here, so the return to red comes from the effect alone.
    effect.SetEnabled(false);
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsRed());
}

TEST_F(GraphicsTest, CamerasDrawIntoTexturesAndOntoEachOther) {
    Show(Mesh::Cube(), {1, 0, 0});
    auto target = std::make_shared<RenderTarget>(32, 32);
    // This camera draws into the texture and clears it to an alpha of 0, so the alpha later tells
    // drawn pixels from empty ones.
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
    // The extra parentheses keep the comma inside the braces from splitting the macro's arguments.
    EXPECT_EQ(other.PixelSize(), (Vector2{32, 32}));

    // A second one adds its layer on top of the first.
    Show(Mesh::Cube(), {0, 0, 1}, {0, 0, 8}).GetObject().SetLayer(4);
    // The main camera sees layer 0 only, so the blue cube on layer 4 is left to the second camera.
    camera.layerMask = 1;
    auto& top = SceneObject::Create("top").Add<Camera>();
    top.GetObject().SetPosition({0, 0, 5});
    // Clearing only the depth keeps the first camera's colours, and the blue cube can cover the
    // red one although it stands further back in the world.
    top.clear = CameraClear::Depth;
    top.depth = 1;
    top.postProcessing = false;
    top.layerMask = 1 << 4;
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsBlue());
    // From z = 20 the camera looks away from the cube at 8 and draws nothing, which leaves the
    // first picture as it was.
    top.GetObject().SetPosition({0, 0, 20});
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsRed());
}

}  // namespace
}  // namespace engine

ENGINE_MEMBERS(engine::VisibilityCounter, engine::Component) {}
