// The authoring components as steps of the content build: sources in, a loaded asset or scene out.
#include "engine/content/tests/SmallContent.h"
#include "engine/graphics/LodGroup.h"
#include "game/render/billboards/Impostor.h"
#include "game/render/tests/RenderTest.h"

using namespace engine;
using namespace Vequor::BillboardSystem;

namespace {

/// A tower that is red towards +x and blue towards -x, with a green mast on its +z side.
struct ViewAtlasTest : RenderTest {
    /// The atlas's colour at a point of a flat mesh, which is 0..1 from its lower left as the camera sees it.
    Color32 SeenAt(const SceneObject& object, const Texture& atlas, Vector2 point) const {
        // Vertices 0 and 2 count as the quad's lower left and upper right corners, and the point
        // is blended between their texture coordinates. Reading the texel directly keeps filtering
        // and lighting out, so colours compare exactly.
        const Mesh& quad = *object.Get<MeshRenderer>()->SharedMesh();
        const auto viewX = [&](int i) {
            return camera.GetObject().PointToLocal(object.PointToWorld(quad.Vertices()[i])).x;
        };
        // The lookup below goes by texture coordinates alone and would not notice a quad seen from
        // behind, so vertex 0 has to lie further left in the camera's space than vertex 2.
        EXPECT_LT(viewX(0), viewX(2)) << "the view is mirrored";
        const Vector2 from = quad.Uv2(0)[0], to = quad.Uv2(0)[2];
        // Only u wraps, which lets a frame run past the atlas's right edge: between 0.875 and
        // 1.125 a point.x of 0.75 gives 1.0625, wrapped 0.0625, column 8 of 128.
        return atlas.Pixels().At(TruncateToInt(Repeat(Lerp(from.x, to.x, point.x), 1) * atlas.Width()),
                                 TruncateToInt(Lerp(from.y, to.y, point.y) * atlas.Height()));
    }

    void ExpectViewsOfTheTower(const SceneObject& object, const ViewAtlasAsset& asset) {
        // Seen from +x, the mast on +z is on the right, at 0.85 of the width; seen from -x it is
        // on the left, at 0.15.
        const struct {
            Vector3 from;
            Color32 wall;
            float mastX;
        } views[] = {{{50, 0, 0}, {255, 0, 0, 255}, 0.85f}, {{-50, 0, 0}, {0, 0, 255, 255}, 0.15f}};
        for (const auto& [from, wall, mastX] : views) {
            camera.GetObject().SetPosition(from);
            camera.GetObject().LookAt({});
            // SeenAt reads the quad as it stands, so the camera's pose and then BeforeCull have to
            // come before the checks of each view.
            Camera::BeforeCull(camera);
            EXPECT_EQ(SeenAt(object, *asset.diffuseAtlas, {0.5f, 0.5f}), wall) << from.x;
            EXPECT_EQ(SeenAt(object, *asset.diffuseAtlas, {mastX, 0.5f}), (Color32{0, 255, 0, 255}))
                << from.x;
            // The walls end at z -1 and the mast stands only on +z, so the point opposite the mast
            // is empty. The frame of the other side would show green here.
            EXPECT_EQ(SeenAt(object, *asset.diffuseAtlas, {1 - mastX, 0.5f}).a, 0) << from.x;
            EXPECT_LT(SeenAt(object, *asset.normalAtlas, {0.5f, 0.5f}).b, 5) << "the wall faces the viewer";
        }
        EXPECT_EQ(asset.material->GetTexture(PropertyName("_NormalMap")), asset.normalAtlas);
    }

    SmallContent files{
        {"resources/tower.model",
         "box 1 8 2 at 0.5 4 0 color #FF0000\nbox 1 8 2 at -0.5 4 0 color #0000FF\n"
         "box 1 8 1.4 at 0 4 3 color #00FF00\n"},
        {"resources/Tower.template.json", R"({"components": {"MeshRenderer": {"mesh": "tower"}}})"},
        {"resources/Flat.material.json", "{}"},
        {"resources/Towers.billboards.json",
         R"({"sources": ["Tower", "Tower"], "atlasWidth": "x128", "atlasHeight": "x64",
                                                "frameWidth": "x32", "skipFrames": 1, "material": "Flat"})"},
        {"resources/Tower.impostor.json",
         R"({"source": "Tower", "imageWidth": 32, "imageHeight": 32, "atlasSize": "x128", "material": "Flat"})"}};
    Content content;
    Camera& camera = Create<Camera>();
};

}  // namespace

TEST_F(ViewAtlasTest, ABillboardShowsTheSideThatFacesTheCamera) {
    // Both entries of "Towers" are the same template, so the expected colours hold for either of
    // them.
    auto& billboard = Create<BillboardRender>(R"({"billboardNumber": 1})");
    // The container is assigned while the component is disabled, so that enabling it starts with
    // the container in place.
    billboard.SetEnabled(false);
    billboard.billboardsContainer = content.Resource<BillboardsSO>("Towers");
    billboard.SetEnabled(true);
    ExpectViewsOfTheTower(billboard.GetObject(), *billboard.billboardsContainer);
}

TEST_F(ViewAtlasTest, AnImpostorShowsTheSideThatFacesTheCamera) {
    auto& impostor = Create<ImpostorRenderer>();
    impostor.SetEnabled(false);
    impostor.impostor = content.Resource<ImpostorAsset>("Tower");
    impostor.SetEnabled(true);
    ExpectViewsOfTheTower(impostor.GetObject(), *impostor.impostor);

    // This recipe leaves out the image size, and the default frames do not fit an atlas of "x256".
    // It is written last because the checks above need the working recipe. Exactly one error is
    // expected.
    files.Write("resources/Tower.impostor.json",
                R"({"source": "Tower", "atlasSize": "x256", "material": "Flat"})");
    EXPECT_THAT(files.Pack().errors,
                testing::ElementsAre(testing::HasSubstr("frames that fit into its atlas")));
}

// Both mats stand at y 1, but the ground is at 0 under "Low" and raised to 1.5 under "High". The
// expected heights are the ground plus 0.01, so they show that each copy was fitted to its own
// place.
TEST(ProjectionsTest, EachCopyIsDrapedWhereItStandsAndItsLevelsShareTheLightmap) {
    const SmallContent files{
        {"resources/terrain.model", "ground 60 60 cells 2\n    flat 15 0 6 1.5 soft 2\n"},
        {"resources/mat.model", "box 2 0.1 2\n"},
        {"resources/Mat.template.json", R"({
            "components": {"MeshProjectorLODGroup": {}, "LodGroup": {"levels": [{"renderers": ["Near"]}, {"renderers": ["Far"]}]}},
            "children": [
                {"name": "Near", "components": {"MeshRenderer": {"mesh": "mat", "lightmap": 0, "usesLightProbes": false}}},
                {"name": "Far", "components": {"MeshRenderer": {"mesh": "mat"}, "MeshProjector": {}, "LightmappedLOD": {}}}]})"},
        {"resources/yard.projections.json", R"({"ground": "terrain.model"})"},
        {"resources/yard.scene.json",
         R"({"objects": [{"name": "Mats", "components": {"BakedProjections": {"meshes": "yard"}},
            "children": [{"template": "Mat", "name": "Low", "position": [-15, 1, 0]},
                         {"template": "Mat", "name": "High", "position": [15, 1, 0]}]}]})"}};
    World world;  // only now: the packing step makes one of its own
    Content content;
    NewTree tree = WaitFor(content.LoadScene("yard"));
    world.ChangeScene("yard", [&](Scene& scene) { tree.Place(scene); });

    for (const auto& [path, height] : {std::pair{"/Mats/Low/Far", 0.01f}, {"/Mats/High/Far", 1.51f}}) {
        const MeshRenderer& far = *world.FindObject(path)->Get<MeshRenderer>();
        EXPECT_NEAR(far.GetObject().PointToWorld(far.ExtraVertices()->Vertices()[0]).y, height, 1e-3f)
            << path;
        EXPECT_NEAR(far.WorldBounds().center.y, height, 1e-3f) << "it is culled where it lies";
        // The template gives the lightmap and the switched-off light probes to "Near" only, so
        // "Far" must have taken both from the other level.
        EXPECT_EQ(far.Lightmap(), 0);
        EXPECT_FALSE(far.UsesLightProbes());
    }
}
