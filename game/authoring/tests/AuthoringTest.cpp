/*
 * Checks the authoring tools on small hand-made meshes and images whose results can be worked out
 * on paper. Single triangles go through a tool and their counts, positions or bounds are compared,
 * while scene tests make their objects with Show. Two tests also expect warnings in the log.
 */
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "game/authoring/TextureCombiner.h"
#include "game/authoring/TextureDilation.h"
#include "game/authoring/billboards/SmartCombineUtilities.h"
#include "game/authoring/decals/MeshDecal.h"
#include "game/authoring/vegetation/VegetationConverter.h"
#include "game/authoring/vegetation/VegetationPart.h"
#include "game/render/meshes/BoundsCompensate.h"
#include "game/render/meshes/MeshProjector.h"
#include "game/render/tests/RenderTest.h"

using namespace engine;
using namespace Vequor::DecalSystem;
using namespace Vequor::Vegetation;
using testing::HasSubstr;

namespace {

using AuthoringTest = RenderTest;

// The winding sets the normal: corners at the origin, on +z and on +x face up. Decals need these
// normals, since the builder throws without any.
std::shared_ptr<Mesh> Triangle(Vector3 a, Vector3 b, Vector3 c) {
    const auto mesh = std::make_shared<Mesh>();
    mesh->SetVertices(std::vector{a, b, c});
    mesh->SetIndices(std::vector<std::uint32_t>{0, 1, 2});
    mesh->RecalculateNormals();
    mesh->RecalculateBounds();
    return mesh;
}

MeshRenderer& Show(std::shared_ptr<Mesh> mesh, SceneObject* parent = nullptr) {
    auto& renderer = SceneObject::Create("Shown", parent).Add<MeshRenderer>();
    renderer.GetObject().SetStatic(true);
    renderer.SetSharedMesh(std::move(mesh));
    renderer.SetSharedMaterial(std::make_shared<Material>("Lit"));
    return renderer;
}

}  // namespace

TEST_F(AuthoringTest, DecalsAreCroppedToTheirBox) {
    // Cutting "across a face" at x = 1 leaves four corners, so two triangles, whose six stored
    // corners weld to four vertices. "Over the whole box" leaves the four corners of the square
    // from -1 to 1. "Facing away" is 180 degrees from up, above the default threshold of 120.
    const struct {
        const char* what;
        std::shared_ptr<Mesh> source;
        std::size_t triangles, vertices;
    } cases[] = {{"inside", Triangle({0, 0, 0}, {0, 0, 0.5f}, {0.5f, 0, 0}), 1, 3},
                 {"across a face", Triangle({0, 0, 0}, {0, 0, 0.5f}, {2, 0, 0}), 2, 4},
                 {"over the whole box", Triangle({-9, 0, -9}, {0, 0, 9}, {9, 0, -9}), 2, 4},
                 {"facing away", Triangle({0, 0, 0}, {0.5f, 0, 0}, {0, 0, 0.5f}), 0, 0},
                 {"outside", Triangle({2, 0, 0}, {2, 0, 1}, {3, 0, 0}), 0, 0}};
    for (const auto& [what, source, triangles, vertices] : cases) {
        const std::shared_ptr<Mesh> decal = MeshDecalBuilder(*source).CreateMesh("decal", true);
        EXPECT_EQ(decal ? decal->Indices().size() / 3 : 0, triangles) << what;
        EXPECT_EQ(decal ? decal->VertexCount() : 0, vertices) << what;
    }
}

TEST_F(AuthoringTest, ASeamIsNoOpenEdge) {
    const Vector3 a = {0, 0, 0}, b = {0, 0, 1}, c = {1, 0, 1}, d = {1, 0, 0}, other = Vector3::Right();
    // The two triangles share the diagonal from a to c with different normals. Of their six edges
    // these two match by position, which leaves the four sides open.
    const std::vector<Vertex> quad = {{a}, {b}, {c}, {a, other}, {c, other}, {d, other}};
    EXPECT_EQ(MeshDecalUtility::GetOpenEdges(quad, std::vector<std::uint32_t>{0, 1, 2, 3, 4, 5}).size(), 4u);
}

TEST_F(AuthoringTest, MeshDecalsFallOnlyOnStaticOpaqueMeshesAndOnlyWhileAuthoring) {
    MeshRenderer& ground = Show(Triangle({-9, 0.5f, -9}, {0, 0.5f, 9}, {9, 0.5f, -9}));
    auto& decal = Create<MeshDecal>();
    // Without an AuthoringScope the decal hasn't built itself; calling BuildDecalMesh directly
    // skips that check.
    EXPECT_FALSE(decal.IsValid());
    EXPECT_TRUE(decal.BuildDecalMesh());
    decal.decalType = MeshDecal::DecalType::Flat;
    // The ground lies at 0.5 and the default push adds 0.001. Vertex 0 is the corner at (-1, -1).
    EXPECT_THAT(decal.BuildDecalMesh()->Vertices()[0], IsNear(Vector3{-1, 0.501f, -1}));

    ground.SharedMaterial()->SetQueue(2450);
    EXPECT_FALSE(decal.BuildDecalMesh());
    // Lets the ground receive again, so that the next refusal comes from the static flag alone.
    ground.SharedMaterial()->SetQueue(2449);
    ground.GetObject().SetStatic(false);
    EXPECT_FALSE(decal.BuildDecalMesh());
}

TEST_F(AuthoringTest, AProjectorSnapsByWeightButAlwaysLiftsBuriedVertices) {
    // The box reaches from y = -2 to 0, so the surface is at height 0.
    Create<BoxCollider>(R"({"center": [0, -1, 0], "size": [9, 2, 9]})");
    const auto mesh = Triangle({0, 0.8f, 0}, {0, -0.5f, 1}, {1, 5, 0});
    SceneObject& prop = Show(mesh).GetObject();
    auto& projector = Add<MeshProjector>(prop, R"({"influenceMap": "Color", "offset": 0})");
    projector.DeformMesh();
    EXPECT_TRUE(projector.InfluenceMapIssue());

    mesh->SetColors(std::vector(3, ToColor32({0, 0.25f, 0, 1})));
    projector.DeformMesh();
    // At 0.25 the first vertex keeps a quarter of its height, 0.8 * 0.25 = 0.2. The buried one
    // rises all the way to 0 despite that weight, and the one at 5 stays.
    EXPECT_THAT(projector.DeformedMesh()->Vertices(),
                testing::ElementsAre(IsNear(Vector3{0, 0.2f, 0}), IsNear(Vector3{0, 0, 1}),
                                     IsNear(Vector3{1, 5, 0})));
    EXPECT_EQ(mesh->Vertices()[0].y, 0.8f);
}

TEST_F(AuthoringTest, ABakedBranchBendsWithTheTrunkAtItsPivot) {
    SceneObject& tree = SceneObject::Create("Oak");
    MeshRenderer& trunk = Show(Triangle({0, 0, 0}, {0, 10, 0}, {1, 0, 0}), &tree);
    MeshRenderer& branch = Show(Triangle({0, 0, 0}, {0, 1, 2}, {1, 0, 2}), &tree);
    branch.SetSharedMaterial(trunk.SharedMaterial());
    branch.GetObject().SetPosition({0, 5.5f, 0});
    Add<VegetationPart>(trunk.GetObject(), R"({"type": "Trunk"})");
    Add<VegetationPart>(branch.GetObject(), R"({"length": 2})");

    const auto baked = Add<VegetationConverter>(tree).BakedMeshes();
    ASSERT_EQ(baked.size(), 1u);
    // The trunk's vertices come first, as 0 to 2, and the branch's follow as 3 to 5, so 4 is the
    // branch's second corner.
    const std::vector<Vector4> pivots = baked[0]->Uv4(3), directions = baked[0]->Uv4(4);
    EXPECT_EQ(pivots[1].w, 1) << "the top of the trunk";
    EXPECT_EQ(directions[1].w, 0);
    EXPECT_NEAR(pivots[4].w, 0.5f, 1e-3f) << "the tip of the branch";
    EXPECT_EQ(directions[4].w, 1);
    EXPECT_EQ(VegetationDebugData(baked[0].get()).pivots.size(), 2u);

    // The number is read with all its digits and the text after it is ignored. A name without the
    // marker gives -1, and a marker without a number right behind it throws.
    EXPECT_EQ(GetLODIndexByName("Fir_LOD12 (copy)"), 12);
    EXPECT_EQ(GetLODIndexByName("Fir"), -1);
    EXPECT_THROW(GetLODIndexByName("Fir_LOD_2"), Error);
}

TEST_F(AuthoringTest, CompensatedBoundsAreRestored) {
    const auto flat = Triangle({0, 0, 0}, {0, 0, 2}, {2, 0, 0});
    auto& compensate = Add<BoundsCompensate>(Show(flat).GetObject());
    // The shared mesh's own bounds are widened, even in y where it is flat, so disabling has to
    // put the old size back.
    EXPECT_THAT(flat->GetBounds().Size(), IsNear(Vector3{2.2f, 1.1f, 2.2f}));
    compensate.SetEnabled(false);
    EXPECT_THAT(flat->GetBounds().Size(), IsNear(Vector3{2, 0, 2}));
}

TEST_F(AuthoringTest, DilationGrowsOneRingPerPass) {
    const Color32 red = {255, 0, 0, 255};
    for (const bool tiled : {false, true}) {
        Image image(6, 1);
        image.At(0, 0) = red;
        // Two passes reach from x = 0 to 2. When tiled they also wrap round the left edge to 5 and
        // 4, while 3 is three steps away on either side.
        TextureDilation::Dilation(image, 2, tiled);
        EXPECT_EQ(image.At(2, 0), red);
        EXPECT_EQ(image.At(3, 0).a, 0);
        EXPECT_EQ(image.At(4, 0) == red, tiled);
    }
}

TEST_F(AuthoringTest, ChannelsFallBackToTheirDefaultWithoutInvertingIt) {
    TextureCombiner::TextureCombinerAsset combiner;
    combiner.width = TextureCombiner::Resolution::_32;
    combiner.channels.resize(4);
    for (auto& channel : combiner.channels)
        channel.invert = true, channel.defaultValue = 0.2f, channel.channel = TextureCombiner::Channel::G;
    combiner.channels[0].texture = std::make_shared<Texture>(Image(64, 64, {0, 55, 0, 255}));
    combiner.channels[1].texture = std::make_shared<Texture>(Image(64, 32));
    combiner.channels[2].texture = std::make_shared<Texture>(Image(16, 16));
    combiner.channels[3].useChannel = false;
    // Only the first channel is inverted: 255 - 55 = 200. The second has another ratio and the
    // third is smaller than 32, so both take 0.2 * 255 = 51 and not its inverse, 204. The unused
    // fourth gives 255.
    EXPECT_EQ(combiner.GetCombinedTexture().At(5, 5), (Color32{200, 51, 51, 255}));
    EXPECT_THAT(log.Text(),
                testing::AllOf(HasSubstr("ratio don't match"), HasSubstr("resolution less than desired")));
}

TEST_F(AuthoringTest, CombiningGivesOneSubMeshPerMaterial) {
    using namespace Vequor::BillboardSystem;
    const auto bark = std::make_shared<Material>(), leaves = std::make_shared<Material>();
    // The second cube has one material too many, so its bark is cut off with a warning. That
    // leaves two cubes of bark and one of leaves, hence twice the indices.
    const std::vector<SmartMeshData> parts = {
        {Mesh::Cube(), {bark}}, {Mesh::Cube(), {leaves, bark}}, {Mesh::Cube(), {bark}}};
    Mesh combined;
    EXPECT_THAT(SmartCombineUtilities::CombineMeshesSmart(combined, parts),
                testing::ElementsAre(bark, leaves));
    EXPECT_EQ(combined.Indices(0).size(), 2 * combined.Indices(1).size());
    EXPECT_THAT(log.Text(), testing::HasSubstr("incorrect number of materials"));
}
