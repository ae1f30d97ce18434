/*
 * Covers meshes from plain data to pixels. The first tests use a unit square to check derived
 * data, texture coordinates, range checks and combining, and one sends mesh data through bytes.
 * The GraphicsTest cases draw a mesh, change it or its joints, and sample the next frame, which
 * shows whether the change reached the GPU.
 */
#include "engine/graphics/Mesh.h"
#include "engine/graphics/MeshData.h"
#include "engine/graphics/tests/GraphicsTest.h"

namespace engine {
namespace {

// The corners run clockwise as seen from negative z, which makes the face point that way. One quad
// is stored, not two triangles.
std::shared_ptr<Mesh> Square() {
    auto mesh = std::make_shared<Mesh>();
    mesh->SetVertices(std::vector<Vector3>{{0, 0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 0, 0}});
    mesh->SetIndices(std::vector<std::uint32_t>{0, 1, 2, 3}, 0, Topology::Quads);
    return mesh;
}

TEST(Meshes, DeriveBoundsNormalsAndTangents) {
    const auto mesh = Square();
    mesh->RecalculateNormals();
    mesh->SetUv(0, std::vector<Vector2>{{0, 0}, {0, 1}, {1, 1}, {1, 0}});
    mesh->RecalculateTangents();
    EXPECT_EQ(mesh->GetBounds().Max(), (Vector3{1, 1, 0}));
    EXPECT_EQ(mesh->Normals()[2], (Vector3{0, 0, -1}));
    // U grows along x in these coordinates, so the tangent must point along x too.
    EXPECT_EQ(mesh->Tangents()[0].x, 1);
    // The quad 0, 1, 2, 3 is split along the diagonal from corner 0 to corner 2.
    EXPECT_THAT(mesh->Triangles(), testing::ElementsAre(0, 1, 2, 0, 2, 3));
}

TEST(Meshes, KeepUpToEightSetsOfTextureCoordinates) {
    const auto mesh = Square();
    mesh->SetUv(7, std::vector<Vector4>(4, {1, 2, 3, 4}));
    mesh->SetUv(3, std::vector<Vector3>(4, {5, 6, 7}));
    EXPECT_EQ(mesh->UvSize(7), 4);
    // Reading with fewer components drops the rest, and reading with more fills them with 0.
    EXPECT_EQ(mesh->Uv2(7)[3], (Vector2{1, 2}));
    EXPECT_EQ(mesh->Uv4(3)[1], (Vector4{5, 6, 7, 0}));
    mesh->ClearUv(3);
    EXPECT_TRUE(mesh->Uv2(3).empty());
}

TEST(Meshes, RejectOutOfRangeData) {
    const auto mesh = Square();
    // Each call just misses the four vertices: three colours, an index of 4 where 3 is the last,
    // and two vertices written from 3 on.
    EXPECT_THROW(mesh->SetColors(std::vector<Color32>(3)), Error);
    EXPECT_THROW(mesh->SetIndices(std::vector<std::uint32_t>{0, 1, 4}), Error);
    EXPECT_THROW(mesh->UpdateVertices(3, std::vector<Vector3>(2)), Error);
    EXPECT_EQ(mesh->VertexCount(), 4u);
    mesh->SetVertices(std::vector<Vector3>(2));
    EXPECT_TRUE(mesh->Indices().empty()) << "another number of vertices starts over";
}

TEST(Meshes, CombineWithTheirTransforms) {
    const auto mesh = Square();
    mesh->RecalculateNormals();
    // The second piece maps x to 5 - x, so its corners lie between 4 and 5.
    const Mesh::Piece pieces[] = {{mesh.get(), 0, Matrix4()},
                                  {mesh.get(), 0, Matrix4::Compose({5, 0, 0}, {}, {-1, 1, 1})}};
    Mesh merged;
    merged.Combine(pieces);
    EXPECT_EQ(merged.SubMeshCount(), 1);
    EXPECT_EQ(merged.VertexCount(), 8u);
    EXPECT_EQ(merged.GetBounds().Max().x, 5);
    // Normals are derived again from the order of the corners. Mirroring reverses that order, so
    // vertex 7 would face positive z if Combine had not turned the triangles round.
    merged.RecalculateNormals();
    EXPECT_EQ(merged.Normals()[7], (Vector3{0, 0, -1})) << "a mirrored piece still faces the same way";
    merged.Combine(pieces, false);
    EXPECT_EQ(merged.SubMeshCount(), 2);
}

TEST(Meshes, RoundTripThroughBytesAndRejectDamagedOnes) {
    MeshData data;
    data.positions = {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}};
    data.subMeshes = {{0, 1, 2}};
    ByteWriter bytes;
    data.Write(bytes);
    ByteReader reader(bytes.bytes);
    const auto mesh = MeshData::Read(reader).MakeMesh();
    EXPECT_EQ(mesh->VertexCount(), 3u);
    EXPECT_THAT(mesh->Triangles(), testing::ElementsAre(0, 1, 2));
    // Tries lengths from 0 up in steps of 5, all shorter than the whole, so the cut falls in
    // different parts of the data.
    for (std::size_t size = 0; size < bytes.bytes.size(); size += 5) {
        ByteReader cut(std::span(bytes.bytes).first(size));
        EXPECT_THROW(MeshData::Read(cut), Error);
    }
    // With three positions the last valid index is 2. Here MakeMesh must refuse the data, as no
    // reading comes before it.
    data.subMeshes = {{0, 1, 9}};
    EXPECT_THROW(data.MakeMesh(), Error);
}

TEST_F(GraphicsTest, MeshUpdatesReachTheGpu) {
    auto mesh = Mesh::Quad()->Copy();
    mesh->SetColors(std::vector<Color32>(4, {255, 0, 0, 255}));
    // The material is white, so the colour seen is that of the vertices.
    MeshRenderer& renderer = Show(mesh, {1, 1, 1});
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsRed());
    mesh->UpdateColors(0, std::vector<Color32>(4, {0, 0, 255, 255}));
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsBlue());

    // Colours of another mesh stand in for this one's.
    auto extra = std::make_shared<Mesh>();
    extra->SetVertices(mesh->Vertices());
    extra->SetColors(std::vector<Color32>(4, {0, 255, 0, 255}));
    renderer.SetExtraVertices(extra);
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsGreen());
    extra->SetNormals(std::vector<Vector3>(4, Vector3::Up()));
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsGreen()) << "its colours have moved in GPU memory";
    renderer.SetExtraVertices(nullptr);

    mesh->SetReadable(false);
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsBlue());
    // Checked after a frame has been drawn. The next frame then has to do without the vertices in
    // main memory, which Copy would need, while the bounds are still known.
    EXPECT_TRUE(mesh->Vertices().empty());
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsBlue()) << "the GPU copy remains";
    EXPECT_THROW(mesh->Copy(), Error);
    EXPECT_EQ(mesh->GetBounds().extents.x, 0.5f);
}

TEST_F(GraphicsTest, MissingSubMeshesDrawNothing) {
    struct Hook {
        std::shared_ptr<Material> material = std::make_shared<Material>("Unlit");
        void Draw(Camera& camera) { camera.Draw(Mesh::Quad(), Matrix4(), material, 0, 5); }
    } hook;
    // The hook is a local object, so it must be removed before the test returns. The check before
    // that is an EXPECT, which carries on after a failure and still reaches the removal.
    Camera::BeforeCamera.Add(&hook, &Hook::Draw);
    auto mesh = Mesh::Quad()->Copy();
    mesh->SetSubMeshCount(0);
    Show(mesh, {1, 0, 0});
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsDark());
    Camera::BeforeCamera.Remove(&hook, &Hook::Draw);
}

TEST_F(GraphicsTest, SkinnedVerticesFollowTheirJoints) {
    auto mesh = Mesh::Quad()->Copy();
    std::vector<Mesh::Joints> joints(4);
    // All four corners follow joint 1, so using joint 0 by mistake would leave the quad in place.
    for (auto& joint : joints)
        joint.joints[0] = 1;
    mesh->SetVertexJoints(joints);
    mesh->SetInverseBindMatrices(std::vector<Matrix4>(2));
    SceneObject& object = SceneObject::Create("skin");
    auto& renderer = object.Add<SkinnedMeshRenderer>();
    renderer.SetSharedMesh(mesh);
    auto material = std::make_shared<Material>("Unlit");
    material->SetColor({1, 0, 0});
    renderer.SetSharedMaterial(material);
    SceneObject &still = SceneObject::Create("a"), &moving = SceneObject::Create("b");
    renderer.joints = {&still, &moving};
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsRed());
    // The quad is 1 wide, so it now spans 0.4 to 1.4 and leaves the centre of the picture empty.
    // The object with the renderer has not moved.
    moving.SetPosition({0.9f, 0, 0});
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsDark());
    EXPECT_THAT(At(0.75f, 0.5f), IsRed());
}

}  // namespace
}  // namespace engine
