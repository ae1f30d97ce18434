/*
 * Checks rays, flying balls and overlap tests against one collider of each form, and the triangle
 * tree below the mesh colliders. The first tests share a row of five objects whose sizes give
 * distances that can be worked out by hand. Later ones compare the tree with a plain loop over the
 * triangles, feed it damaged bytes and give it triangles that can't be used. Random input comes
 * from fixed seeds, so a failure comes back on the next run.
 */
#include <random>

#include "engine/physics/TriangleBvh.h"
#include "engine/physics/tests/PhysicsTest.h"

namespace engine {
namespace {

class Queries : public PhysicsTest {
protected:
    /// One of each form, 10 apart along x, each reaching 1 to all sides that are looked at.
    Queries() {
        Make<BoxCollider>("Box", {0, 0, 0}).SetSize({2, 2, 2});
        Make<SphereCollider>("Sphere", {10, 0, 0}).SetRadius(1);
        auto& capsule = Make<CapsuleCollider>("Capsule", {20, 0, 0});
        capsule.SetRadius(1);
        // The height counts the round ends: the capsule reaches from -3 to 3 along y, and its end
        // balls have their middles at -2 and 2.
        capsule.SetHeight(6);
        Make<MeshCollider>("Mesh", {30, 0, 0}).SetMesh(CubeMesh(1));
        auto& hull = Make<MeshCollider>("Hull", {40, 0, 0});
        hull.SetMesh(CubeMesh(1));
        hull.SetConvex(true);
        // The tests use places in this list: 0 is the box, 1 the sphere, 2 the capsule, 3 the mesh
        // and 4 the hull. What a test makes later isn't in it.
        for (const auto& scene : world.Scenes()) {
            for (SceneObject* object : scene->Roots())
                all.push_back(object);
        }
    }
    std::string Names(const std::vector<Handle<Collider>>& found) {
        std::string names;
        for (const auto& collider : found)
            names += collider->GetObject().Name() + " ";
        return names;
    }
    std::vector<SceneObject*> all;
};

TEST_F(Queries, ARayMeetsEveryFormFromOutsideAndNoneFromInside) {
    ASSERT_EQ(all.size(), 5u);
    for (SceneObject* object : all) {
        const Vector3 at = object->Position();
        for (const Vector3 side : {Vector3{0, 0, -1}, Vector3{0, 0, 1}, Vector3{-1, 0, 0}}) {
            // The direction has length 2, yet the reach and the result are in world units: from 4
            // away to a surface at 1 is 3.
            const auto hit = CastRay(at + side * 4, -side * 2, 3.5f);
            ASSERT_TRUE(hit) << object->Name();
            EXPECT_EQ(&hit->Object(), object);
            EXPECT_NEAR(hit->distance, 3, 1e-4f);
            EXPECT_NEAR3(hit->point, at + side, 1e-4f);
            EXPECT_NEAR3(hit->normal, side, 1e-4f);
            EXPECT_FALSE(CastRay(at + side * 4, -side, 2.9f));
            // Starts halfway between the middle and the surface. The way out must not count as a
            // hit, for the hollow mesh either.
            EXPECT_FALSE(CastRay(at + side * 0.5f, -side, 3)) << object->Name();
            EXPECT_FALSE(CastRay(at + side * 4, side, 3));
        }
    }
    EXPECT_TRUE(CastLine({0, 0, -5}, {0, 0, 5}));
    EXPECT_FALSE(CastLine({0, 0, -5}, {0, 0, -1.1f}));
    // A start that is not a number and a direction without length find nothing.
    EXPECT_FALSE(CastRay({0, NAN, 0}, {0, 0, 1}, 100));
    EXPECT_FALSE(CastRay({0, 0, -5}, {}, 100));
}

TEST_F(Queries, ARayThroughEverythingFindsAllInOrder) {
    std::vector<RayHit> hits;
    // The ray ends at x = 5. It meets the hull at 41, the mesh at 31, the capsule at 21 and the
    // sphere at 11, which is 9, 19, 29 and 39 away. The box at 49 is out of reach. The mesh counts
    // once, though the ray also leaves it through its far side.
    CastRayAll({50, 0, 0}, {-1, 0, 0}, 45, hits);
    ASSERT_EQ(hits.size(), 4u);
    for (std::size_t i = 0; i < hits.size(); ++i) {
        EXPECT_EQ(&hits[i].Object(), all[4 - i]);
        EXPECT_NEAR(hits[i].distance, 9 + 10.0f * i, 1e-3f);
    }
}

TEST_F(Queries, SeeTheLayersAndTriggersThatTheyAreToldTo) {
    all[0]->SetLayer(kIgnoreRaycastLayer);
    EXPECT_FALSE(CastRay({0, 0, -5}, {0, 0, 1}, 100));
    EXPECT_TRUE(CastRay({0, 0, -5}, {0, 0, 1}, 100, LayerMask{"Ignore Raycast"}));
    EXPECT_FALSE(OverlapsSphere({}, 1));
    all[1]->Get<Collider>()->SetTrigger(true);
    // Triggers are seen unless the caller asks to ignore them.
    EXPECT_TRUE(CastRay({10, 0, -5}, {0, 0, 1}, 100));
    EXPECT_FALSE(CastRay({10, 0, -5}, {0, 0, 1}, 100, kQueryLayers, Triggers::Ignore));
    RigidBody& body = all[2]->Add<RigidBody>();
    EXPECT_EQ(CastRay({20, 0, -5}, {0, 0, 1}, 100)->Body(), &body);
    // Switching off the collisions of a body hides its colliders from queries too, with no step
    // between.
    body.SetCollisionsOn(false);
    EXPECT_FALSE(CastRay({20, 0, -5}, {0, 0, 1}, 100));
}

TEST_F(Queries, AFlyingBallStopsWhereItTouches) {
    for (SceneObject* object : all) {
        // The distance is that of the ball's middle: a radius of 2 touches the face at z = -1 when
        // the middle is at -3, 7 from the start.
        const auto hit = CastSphere(object->Position() + Vector3{0, 0, -10}, 2, {0, 0, 1}, 20);
        ASSERT_TRUE(hit) << object->Name();
        EXPECT_NEAR(hit->distance, 7, 0.01f);
        EXPECT_NEAR3(hit->normal, (Vector3{0, 0, -1}), 0.01f);
        // Past the side, then past the corner of what has corners.
        EXPECT_FALSE(CastSphere(object->Position() + Vector3{0, -4.1f, -10}, 1, {0, 0, 1}, 20));
        EXPECT_FALSE(CastSphere(object->Position() + Vector3{0, 0, -2.9f}, 2, {0, 0, 1}, 20))
            << "touches already";
    }
    // The box has an edge at (1, 1). From 1.8 the middle passes it at about 1.13, more than the
    // radius; from 1.6 at about 0.85, which touches. A box merely widened by the radius would be
    // hit both times.
    EXPECT_FALSE(CastSphere({1.8f, 1.8f, -10}, 1, {0, 0, 1}, 20));
    EXPECT_TRUE(CastSphere({1.6f, 1.6f, -10}, 1, {0, 0, 1}, 20));

    // A wide ball that stands on the ground looks for what is ahead: the ground is not.
    Make<MeshCollider>("Ground", {0, -1, 50}).SetMesh(FlatMesh(20));
    // The ball reaches down to -1.3 and the ground lies at -1, so they overlap from the start.
    // Triangles further along the way must not be reported either.
    EXPECT_FALSE(CastSphere({0, 0.2f, 40}, 1.5f, {0, 0, 1}, 10));
    Make<BoxCollider>("Rock", {0, 0, 48});
    EXPECT_EQ(CastSphere({0, 0.2f, 40}, 1.5f, {0, 0, 1}, 10)->Object().Name(), "Rock");
}

TEST_F(Queries, FindWhatIsInABall) {
    std::vector<Handle<Collider>> found;
    FindSphereOverlaps({5, 0, 0}, 4.1f, found);
    EXPECT_EQ(Names(found), "Box Sphere ");
    // The list still holds the two names from before, so this also checks that a search empties it
    // first.
    FindSphereOverlaps({5, 0, 0}, 3.9f, found);
    EXPECT_EQ(Names(found), "");
    EXPECT_TRUE(OverlapsSphere({20, 3.5f, 0}, 0.6f));
    // The nearest end ball has its middle at (20, 2, 0). That is about 1.8 away, less 1 for its
    // radius leaves 0.8, beyond 0.6. With a flat end this would touch.
    EXPECT_FALSE(OverlapsSphere({21, 3.5f, 0}, 0.6f));
    EXPECT_TRUE(OverlapsSphere({40, 0, 0}, 0.1f));   // inside a solid
    EXPECT_FALSE(OverlapsSphere({30, 0, 0}, 0.1f));  // a mesh is hollow
}

TEST_F(Queries, AskOneColliderWhereItStandsNow) {
    for (SceneObject* object : all) {
        const Collider& collider = *object->Get<Collider>();
        // World queries skip this layer by default; asking the collider itself must not.
        object->SetLayer(kIgnoreRaycastLayer);
        // No step follows, so the answers have to come from the object's present place, turn and
        // scale. The doubled scale puts the surface at 2, hence 8 from a start at -10.
        object->SetPosition({0, 100, 0});
        object->SetRotation(Quaternion::Euler(0, 90, 0));
        object->SetLocalScale({2, 2, 2});
        RayHit hit;
        ASSERT_TRUE(collider.CastRay({{0, 100, -10}, {0, 0, 1}}, 20, hit));
        EXPECT_NEAR(hit.distance, 8, 1e-3f);
        EXPECT_FALSE(collider.CastRay({{0, 100, -10}, {0, 0, 1}}, 7, hit));
        EXPECT_NEAR3(collider.ClosestPoint({9, 100, 0}), (Vector3{2, 100, 0}), 1e-3f);
        const Bounds bounds = collider.WorldBounds();
        EXPECT_NEAR3(bounds.center, (Vector3{0, 100, 0}), 1e-3f);
        EXPECT_NEAR(bounds.extents.x, 2, 1e-3f);
    }
    // A point inside a solid is its own closest point.
    EXPECT_EQ(all[0]->Get<Collider>()->ClosestPoint({1, 100, 1}), (Vector3{1, 100, 1}));
}

TEST_F(PhysicsTest, RaysMeetTheSameTrianglesAsWithoutATree) {
    std::mt19937 random(7);
    const auto draw = [&] { return std::uniform_real_distribution<float>(-10, 10)(random); };
    std::vector<Vector3> corners;
    std::vector<std::uint32_t> triangles;
    for (std::uint32_t i = 0; i < 900; ++i) {
        const Vector3 middle = {draw(), draw(), draw()};
        corners.push_back(middle + Vector3{draw(), draw(), draw()} * 0.1f);
        triangles.push_back(i);
    }
    auto& soup = Make<MeshCollider>("Soup", {});
    soup.GetObject().SetLocalScale({1, 2, -1});  // also mirrored
    soup.SetMesh(std::make_shared<CollisionMesh>("soup", corners, triangles));
    Step();
    int hits = 0;
    for (int i = 0; i < 500; ++i) {
        const Vector3 from = {draw() * 2, draw() * 2, draw() * 2}, to = {draw(), draw(), draw()};
        const Vector3 along = Normalized(to - from);
        // Stands for no hit as well as for the reach of the cast, so both sides agree on a
        // triangle that is too far.
        float nearest = 60;
        for (std::size_t k = 0; k < corners.size(); k += 3) {
            // Mirroring along z turns the winding round. Corners 1 and 2 are swapped to make the
            // normal face outward again.
            const auto corner = [&](std::size_t c) { return Scale(corners[k + c], {1, 2, -1}); };
            const Vector3 a = corner(0), b = corner(2), c = corner(1), normal = Cross(b - a, c - a);
            const float distance = Dot(a - from, normal) / Dot(along, normal);
            const Vector3 on = from + along * distance;
            // Counts a triangle only if the ray meets its front, ahead of the start and within all
            // three edges. A ray parallel to the plane divides by zero above, and the first
            // condition drops it.
            if (Dot(along, normal) < 0 && distance > 0 && Dot(Cross(b - a, on - a), normal) > 0 &&
                Dot(Cross(c - b, on - b), normal) > 0 && Dot(Cross(a - c, on - c), normal) > 0)
                nearest = std::min(nearest, distance);
        }
        const auto hit = CastRay(from, along, 60);
        hits += hit.has_value();
        EXPECT_NEAR(hit ? hit->distance : 60, nearest, 1e-3f);
    }
    // Without this, the test would also pass if neither way ever found anything.
    EXPECT_GT(hits, 50);
}

TEST(TriangleTrees, ComeBackFromTheirBytesOrAreRefused) {
    const auto mesh = FlatMesh(8);
    ByteWriter packed;
    mesh->Write(packed);
    const auto castDown = [](const TriangleBvh& tree) {
        // Goes in as the longest distance to look and comes back as the distance of the hit.
        float distance = 10;
        tree.CastRay({3.3f, 5, 2.2f}, {0, -1, 0}, distance);
        return distance;
    };
    ByteReader whole(packed.bytes);
    EXPECT_EQ(castDown(TriangleBvh::Read(whole)), 5);

    std::mt19937 random(3);
    int refused = 0;
    for (int i = 0; i < 1000; ++i) {
        auto bytes = packed.bytes;
        // Every tenth round cuts the bytes at a random length, which may be 0; the loop below then
        // leaves them alone.
        bytes.resize(i % 10 ? bytes.size() : random() % bytes.size());
        for (int k = 0; k < 3 && !bytes.empty(); ++k)
            bytes[random() % bytes.size()] = std::byte(random());
        try {
            ByteReader reader(bytes);
            castDown(TriangleBvh::Read(reader));  // ends, whatever it finds
        } catch (const Error&) {
            ++refused;
        }
    }
    // Only 100 of the rounds are cut short, so some with full length but changed bytes must be
    // refused as well.
    EXPECT_GT(refused, 100);
}

TEST_F(PhysicsTest, DamagedTrianglesAreLeftOutWithOneLine) {
    ErrorLog log;
    const Vector3 corners[] = {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}, {NAN, 0, 0}, {2, 0, 0}};
    // The first triangle is good. The others have a corner that is not a number, three corners on
    // one line and an index past the end, and a single index is left over.
    const std::uint32_t triangles[] = {0, 1, 2, 0, 1, 3, 0, 2, 4, 0, 1, 99, 0};
    auto mesh = std::make_shared<CollisionMesh>("bad", corners, triangles);
    EXPECT_EQ(mesh->TriangleCount(), 1u);
    EXPECT_EQ(log.lines.size(), 1u);

    auto& flat = Make<MeshCollider>("Flat", {});
    flat.SetConvex(true);
    flat.SetMesh(mesh);
    flat.GetObject().Add<RigidBody>();
    Step(3);
    // One triangle has no volume to make a hull from. That adds one line, not one for each step.
    EXPECT_EQ(log.lines.size(), 2u);
    // The ray would meet the triangle from its front, so a miss shows that the failed hull left no
    // shape behind.
    EXPECT_FALSE(CastRay({0.1f, 5, 0.1f}, {0, -1, 0}, 10));
}

}  // namespace
}  // namespace engine
