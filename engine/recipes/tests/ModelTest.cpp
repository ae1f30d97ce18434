/*
 * Builds meshes from short recipes and compares them with values worked out by hand. Most checks
 * go through Measure, which reduces a mesh to its triangle count, bounds and signed volume; the
 * others read colours, normals and surface values straight from the MeshData. Invalid recipes must
 * throw an Error whose text contains the expected words.
 */
#include <gmock/gmock.h>

#include "engine/base/Object.h"
#include "engine/graphics/Mesh.h"
#include "engine/recipes/ModelRecipe.h"

namespace engine {
namespace {

struct MeshMetrics {
    std::size_t triangles = 0;
    Bounds bounds;
    float volume = 0;  // positive when all faces look outwards
};
// Sums the signed volumes of the tetrahedra between the origin and each triangle, a sixth of the
// triple product of the corners. On a closed mesh the parts outside the shape cancel out, so its
// position does not matter; a face turned inwards or a gap shifts the sum. Open meshes have no
// meaningful volume here.
MeshMetrics Measure(const MeshData& data) {
    MeshMetrics metrics;
    const auto mesh = data.MakeMesh();
    metrics.bounds = mesh->GetBounds();
    for (int subMesh = 0; subMesh < mesh->SubMeshCount(); ++subMesh) {
        const auto corners = mesh->Triangles(subMesh);
        metrics.triangles += corners.size() / 3;
        for (std::size_t i = 0; i < corners.size(); i += 3)
            metrics.volume += Dot(mesh->Vertices()[corners[i]],
                                  Cross(mesh->Vertices()[corners[i + 1]], mesh->Vertices()[corners[i + 2]])) /
                              6;
    }
    return metrics;
}
MeshMetrics Measure(std::string_view text) {
    return Measure(BuildModel(text));
}

TEST(Models, ShapesAreClosedAndFaceOutwards) {
    // The volumes follow from geometry. The box that tapers to half its width has the areas 4 and
    // 1, hence (4 + 1 + 2) / 3 = 2.333; the L outline has the area 3 and a depth of 2, hence 6.
    // Three unit boxes 2 apart span 5.
    const struct {
        const char* text;
        float volume, tolerance;
        Vector3 size;
    } kCases[] = {
        {"box 1 2 3", 6, 0.01f, {1, 2, 3}},
        {"box 1 2 3 bevel 0.1", 6, 0.2f, {1, 2, 3}},
        {"box 2 1 2 top 0.5", 2.333f, 0.01f, {2, 1, 2}},
        {"cylinder 1 2 sides 32", 6.28f, 0.1f, {1.99f, 2, 1.99f}},
        {"cylinder 1 3 top 0 sides 32 along x", 3.14f, 0.1f, {3, 1.99f, 1.99f}},
        {"hull 0,0,0 1,0,0 0,1,0 0,0,1", 1 / 6.0f, 0.01f, {1, 1, 1}},
        // A side that is slightly bent is two faces.
        {"hull -1,0,0 1,0,0 -1,0,1 1,0,1 -1,1,0 1,1,0 -1,1,0.9 1,1,0.901", 1.9f, 0.02f, {2, 1, 1}},
        {"sphere 1 cells 3", 4.19f, 0.1f, {2, 2, 2}},
        {"rock 1 bumps 0.1", 4.19f, 1.5f, {2, 2, 2}},
        {"extrude 2 0,0 2,0 2,1 1,1 1,2 0,2", 6, 0.01f, {2, 2, 2}},
        {"extrude 2 0,0 2,0 2,1 1,1 1,2 0,2 along x bevel 0.05", 6, 0.3f, {2, 2, 2}},
        {"extrude 3 0,0 2,0 0,1 along x", 3, 0.01f, {3, 1, 2}},
        {"extrude 3 0,0 2,0 0,1 along z", 3, 0.01f, {2, 1, 3}},
        {"lathe 0,0 1,0 1,2 0,2 sides 32", 6.28f, 0.1f, {2, 2, 2}},
        {"tube 0.5 0,0,0 0,0,2 sides 16", 1.57f, 0.1f, {1, 1, 2}},
        {"tube 0.1 -2,0,0 -2,0,4 2,0,4 2,0,0 sides 16", 0.47f, 0.03f, {4.2f, 0.2f, 4.1f}},
        {"belt 1 0.1 0,1,1 3,1,1", 1.24f, 0.1f, {1, 2.2f, 5.2f}},
        {"mirror x\n    box 1 1 1 at 2 0 0", 2, 0.01f, {5, 1, 1}},
        {"repeat 3 step 2 0 0\n    box 1 1 1", 3, 0.01f, {5, 1, 1}},
    };
    for (const auto& expected : kCases) {
        const MeshMetrics metrics = Measure(expected.text);
        EXPECT_NEAR(metrics.volume, expected.volume, expected.tolerance) << expected.text;
        // The limit applies to the length of the difference of the two size vectors, not to each
        // axis. It leaves room for rocks and for round shapes made of flat sides.
        EXPECT_NEAR(Distance(metrics.bounds.Size(), expected.size), 0, 0.25f) << expected.text;
    }
}

TEST(Models, StylesPartsVariablesAndIncludesAreReused) {
    const MeshData data = BuildModel(R"(
let high 2*(1+0.5)
include colours          # a comment
part post
    box 1 high 1 as wood
use post at 5 0 0
box 1 1 1 #FF0000 rough 0.5 metal 1 material 1
)",
                                     [](std::string_view name) {
                                         EXPECT_EQ(name, "colours");
                                         return std::string("style wood #336699 rough 0.25");
                                     });
    // The post's wood goes to the first submesh, while "material 1" puts the red box into the
    // second.
    ASSERT_EQ(data.subMeshes.size(), 2u);
    EXPECT_EQ(data.colors[data.subMeshes[0][0]], (Color32{0x33, 0x66, 0x99, 255}));
    // Green holds the roughness: 0.25 * 255 = 63.75, rounded to 64. Red holds the metalness,
    // checked below.
    EXPECT_EQ(data.surfaces[data.subMeshes[0][0]].g, 64);
    EXPECT_EQ(data.colors[data.subMeshes[1][0]], (Color32{255, 0, 0, 255}));
    EXPECT_EQ(data.surfaces[data.subMeshes[1][0]].r, 255);
    // The variable gives 2 * (1 + 0.5) = 3, the height of the post; the red box is lower and lies
    // within that range.
    EXPECT_NEAR(Measure(data).bounds.Size().y, 3, 1e-4f);
}

TEST(Models, AmbientOcclusionDarkensCorners) {
    const MeshData data =
        BuildModel("box 4 0.1 4 at 0 -0.05 0\nbox 1 1 1 at 0 0.5 0\nsubdivide 0.3\nocclusion 1");
    float lowest = 1, highest = 0;
    for (std::size_t i = 0; i < data.positions.size(); ++i) {
        // Keeps the top of the slab, which is at y = 0. The normal excludes sides and undersides,
        // the height excludes the top of the box at y = 1.
        if (data.normals[i].y < 0.9f || data.positions[i].y > 0.01f) continue;
        // The larger of the two distances forms square rings that match the box, whose sides are
        // at 0.5. The slab ends at 2, so the rings checked are one beside the box and one near the
        // rim.
        const float away = std::max(std::abs(data.positions[i].x), std::abs(data.positions[i].z));
        const float open = data.surfaces[i].a / 255.0f;
        if (away > 0.5f && away < 0.7f) lowest = std::min(lowest, open);
        if (away > 1.8f) highest = std::max(highest, open);
    }
    EXPECT_LT(lowest, 0.75f);
    EXPECT_GT(highest, 0.95f);
}

TEST(Models, ShapesStandOnTheTerrain) {
    const MeshData data = BuildModel(R"(
ground 40 40 cells 2
    noise 10 1
    hill 10 10 4 6
    flat -10 -10 4 2 soft 1
box 1 1 1 at -10 0.5 -10 on ground #FF0000
)");
    float lowest = 1e9f;
    for (std::size_t i = 0; i < data.positions.size(); ++i) {
        if (data.colors[i] == Color32{255, 0, 0, 255}) lowest = std::min(lowest, data.positions[i].y);
    }
    // The flat area lies at height 2, and the box is 1 high with its centre 0.5 above the ground,
    // so its underside must be at 2 despite the noise.
    EXPECT_NEAR(lowest, 2, 1e-3f);
    EXPECT_GT(Measure(data).bounds.Max().y, 5);
}

TEST(Models, SmoothGroundSharesVerticesAndFadesPathsIntoItself) {
    const std::string hills = "ground 40 40 cells 2 color #00FF00 smooth\n    noise 20 1\n";
    // 40 m in cells of 2 m make 20 cells a side, hence 21 vertices a side when neighbours share
    // them.
    EXPECT_EQ(BuildModel(hills).positions.size(), 21u * 21);
    // The hole takes 10 by 10 of the 20 by 20 cells, each of two triangles, which leaves 600.
    EXPECT_EQ(Measure("ground 40 40 cells 2 hole 10").triangles, 2u * (20 * 20 - 10 * 10));

    const MeshData data = BuildModel(hills + "    path 0,-30 0,30 width 2 soft 4 fray 0 color #FF0000\n");
    int onVerge = 0;
    // The ground's own vertices come first, so the path's begin at 21 * 21.
    for (std::size_t i = 21 * 21; i < data.positions.size(); ++i) {
        // The path runs along x = 0 and is 1 m wide on each side. Past that edge its red turns
        // into the green of the ground over 4 m: 2 m beyond it, green is about 127.
        const float beyond = std::max(std::abs(data.positions[i].x) - 1, 0.0f);
        EXPECT_NEAR(data.colors[i].g, 255 * beyond / 4, 2) << "at " << beyond << " m";
        onVerge += beyond > 0.5f && beyond < 3.5f;
    }
    // Without vertices inside the fading strip the loop above would prove little.
    EXPECT_GT(onVerge, 0);
}

TEST(Models, OneSidedShapesFaceTheWayTheyAreLit) {
    for (const char* text : {"panel 1 2", "foliage 1 0.3 leaves 40", "lathe 1,0 0,2 sides 8 jagged 0.3"}) {
        const MeshData data = BuildModel(text);
        const auto& indices = data.subMeshes.front();
        for (std::size_t i = 0; i < indices.size(); i += 3) {
            const auto corner = [&](std::size_t k) { return data.positions[indices[i + k]]; };
            // Open shapes have no volume to check, so the winding of each triangle is compared
            // with the normal stored at its first corner.
            EXPECT_GT(Dot(Cross(corner(1) - corner(0), corner(2) - corner(0)), data.normals[indices[i]]), 0)
                << text;
        }
    }
}

TEST(Models, ErrorsNameTheirLine) {
    for (const auto& [text, wanted] : std::initializer_list<std::pair<const char*, const char*>>{
             {"box 1 1 1\nbax 1", "line 2: unknown command \"bax\""},
             {"box 1 1", "line 1: \"box\" needs 3 numbers"},
             {"box 1 1 1 as gold", "line 1: there is no style \"gold\""},
             {"box 1 1 wide", "line 1"},
             {"mirror x\n    box 1 2*", "line 2: \"2*\" is not a number"},
             {"hull 0,0,0 1,0,0 0,1,0 1,1,0", "line 1: the points are coplanar"},
             {"box 1 1 1 #12345G", "line 1: \"#12345G\" is not a colour"},
             {"part wall\n    use wall\nuse wall", "line 2: the recursion is too deep"},
             {"", "no parts"}}) {
        try {
            BuildModel(text);
            // Reached only if the recipe was accepted; this keeps a missing exception from passing
            // unnoticed.
            ADD_FAILURE() << text;
        } catch (const Error& error) {
            EXPECT_THAT(error.what(), testing::HasSubstr(wanted));
        }
    }
}

}  // namespace
}  // namespace engine
