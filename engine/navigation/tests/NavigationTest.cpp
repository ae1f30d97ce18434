/*
 * Tests planning from baking to the finished path, on small maps put together from quads and
 * boxes. A test adds its geometry, bakes it into the scene with Use, and then asks for paths or
 * points, with vehicles placed as obstacles where needed. Expected lengths follow from the map's
 * measures and the default vehicle radius of 2 m, which keeps the mesh that far from walls. The
 * last test leaves the scene aside and feeds damaged bytes to the reader.
 */
#include <gtest/gtest.h>
#include <random>

#include "engine/navigation/Navigation.h"
#include "engine/navigation/NavigationMap.h"
#include "engine/scene/World.h"

namespace engine {
namespace {

/// The ground and boxes of a test map.
struct Geometry {
    std::vector<NavigationMeshData::Triangle> triangles;
    std::vector<int> areas;

    void AddQuad(Vector3 a, Vector3 b, Vector3 c, Vector3 d, int area = 0) {
        triangles.push_back({{a, b, c}});
        triangles.push_back({{a, c, d}});
        areas.insert(areas.end(), 2, area);
    }
    /// Clockwise seen from above, so that it faces up.
    void AddGround(float left, float back, float right, float front, float height = 0, int area = 0) {
        AddQuad({left, height, back}, {left, height, front}, {right, height, front}, {right, height, back},
                area);
    }
    // Top and sides have area -1, so a box only takes ground away and nobody can drive on its
    // roof.
    void AddBox(float left, float back, float right, float front, float height = 5) {
        AddGround(left, back, right, front, height, -1);
        const Vector3 a = {left, 0, back}, b = {left, 0, front}, c = {right, 0, front}, d = {right, 0, back};
        const Vector3 up = {0, height, 0};
        AddQuad(a, a + up, b + up, b, -1);
        AddQuad(b, b + up, c + up, c, -1);
        AddQuad(c, c + up, d + up, d, -1);
        AddQuad(d, d + up, a + up, a, -1);
    }
    std::shared_ptr<NavigationMesh> Build(NavigationSettings rules = {}) const {
        return std::make_shared<NavigationMesh>(BuildNavigation(triangles, areas, rules));
    }
};

/// 100 x 100 with a wall along x through the middle, which has a gap of 20 at x = 30 and one of 12 at x = -30.
class Navigation : public testing::Test {
protected:
    Navigation() {
        geometry.AddGround(-50, -50, 50, 50);
        geometry.AddBox(-50, -1, -36, 1);
        geometry.AddBox(-24, -1, 20, 1);
        geometry.AddBox(40, -1, 50, 1);
    }
    // Bakes what the geometry holds at this moment, so a test must add its own boxes before.
    void Use(const Geometry& used) { SceneObject::Create("Map").Add<NavigationMap>().SetMesh(used.Build()); }
    NavigationPath Plan(Vector3 from, Vector3 to, std::uint32_t areas = 1) {
        NavigationPath path;
        PlanPath(from, to, areas, path);
        return path;
    }
    // With the vehicle radius around it, this box of 3 by 6 m blocks 3.5 m to each side and 5 m to
    // the front and back.
    NavigationObstacle& Tank(Vector3 position) {
        SceneObject& object = SceneObject::Create("Tank");
        object.SetPosition(position);
        auto& obstacle = object.Add<NavigationObstacle>();
        obstacle.SetSize({3, 3, 6});
        return obstacle;
    }
    static float LengthOf(const NavigationPath& path) {
        float length = 0;
        for (std::size_t i = 1; i < path.corners.size(); ++i)
            length += Distance(path.corners[i - 1], path.corners[i]);
        return length;
    }

    World world;
    Geometry geometry;
};

TEST_F(Navigation, PathsAreStraightOrGoAroundCorners) {
    Use(geometry);
    const NavigationPath open = Plan({-40, 0, -40}, {40, 0, -20});
    EXPECT_EQ(open.status, PathStatus::Complete);
    ASSERT_EQ(open.corners.size(), 2u);
    EXPECT_LT(Distance(open.corners[0], {-40, 0, -40}), 0.6f);
    EXPECT_LT(Distance(open.corners[1], {40, 0, -20}), 0.6f);

    const NavigationPath round = Plan({0, 0, -20}, {0, 0, 20});
    EXPECT_EQ(round.status, PathStatus::Complete);
    ASSERT_GE(round.corners.size(), 3u);
    // Through the wide gap, past the wall's end by the vehicle's radius.
    const float shortest = 2 * std::hypot(22.0f, 17.0f) + 6;
    // Each leg goes 22 m sideways, to the wall's end at 20 plus the radius, and 17 m forward, from
    // z -20 to z -3. That is 27.8 m twice, and with 6 m past the wall about 61.6 m.
    EXPECT_NEAR(LengthOf(round), shortest, 3);
    for (const Vector3 corner : round.corners)
        EXPECT_LT(corner.x, 25);
}

TEST_F(Navigation, APartialPathEndsAsNearAsPossible) {
    // This wall spans the whole map. Its near face is at z -18, so the reachable mesh ends about 2
    // m before it, at z -16.
    geometry.AddBox(-50, -20, 50, -18);
    Use(geometry);
    const NavigationPath path = Plan({0, 0, 20}, {10, 0, -40});
    EXPECT_EQ(path.status, PathStatus::Partial);
    EXPECT_NEAR(path.corners.back().z, -16, 1);
    EXPECT_NEAR(path.corners.back().x, 10, 1.5f);

    // The mesh ends near z 50, far more than the 10 m within which a start is snapped to it. A
    // goal that far out still gives a partial path.
    EXPECT_EQ(Plan({0, 0, 200}, {0, 0, 0}).status, PathStatus::Invalid);
    EXPECT_TRUE(Plan({0, 0, 200}, {0, 0, 0}).corners.empty());
    EXPECT_EQ(Plan({0, 0, 20}, {0, 0, 200}).status, PathStatus::Partial);
    EXPECT_EQ(Plan({NAN, 0, 20}, {}).status, PathStatus::Invalid);
    // The mesh ends about 3 m from the wall's middle, so this goal is 1 m off it and within the
    // tolerance. The next one is as close in plan but 5 m up, more than the 3 m allowed.
    EXPECT_EQ(Plan({0, 0, 20}, {0, 0, 2}).status, PathStatus::Complete)
        << "a thing at the foot of a wall is reached";
    EXPECT_EQ(Plan({0, 0, 20}, {0, 5, 0}).status, PathStatus::Partial) << "but none on top of it";
}

TEST_F(Navigation, ChoosesAreasByTheirNames) {
    Geometry lake;
    lake.AddGround(-50, -50, 50, -10);
    lake.AddGround(-50, -10, 50, 10, 0, NavigationAreaByName("Water"));
    lake.AddGround(-50, 10, 50, 50);
    Use(lake);
    // An area mask has one bit for each area, at the position of its number.
    const std::uint32_t walkable = 1u << NavigationAreaByName("Walkable"),
                        water = 1u << NavigationAreaByName("Water");
    EXPECT_EQ(Plan({0, 0, -30}, {0, 0, 30}, walkable).status, PathStatus::Partial);
    EXPECT_EQ(Plan({0, 0, -30}, {0, 0, 30}, walkable | water).status, PathStatus::Complete);
    // From z 2 the bank at z 10 is 8 m away and the one at z -10 is 12 m, so the first is found. A
    // limit of 5 m reaches neither.
    EXPECT_NEAR(FindNavigablePoint({0, 0, 2}, 60, walkable)->z, 10, 1);
    EXPECT_NEAR(FindNavigablePoint({0, 3, 2}, 60, water)->z, 2, 0.1f);
    EXPECT_FALSE(FindNavigablePoint({0, 0, 2}, 5, walkable));
    EXPECT_FALSE(FindNavigablePoint({0, 0, 200}, 60));
    EXPECT_EQ(NavigationAreaByName("Nowhere"), -1);
}

TEST_F(Navigation, FollowsTheHeightsAndSlopesOfTheTerrain) {
    Geometry hill;
    hill.AddGround(-50, -50, 50, -20);
    // It climbs 10 m over 20 m, about 27 degrees and below the limit of 40. The slope beside it
    // climbs as much over 4 m, about 68 degrees.
    hill.AddQuad({-50, 0, -20}, {-50, 10, 0}, {0, 10, 0}, {0, 0, -20});    // a ramp
    hill.AddQuad({0, 0, -20}, {0, 10, -16}, {50, 10, -16}, {50, 0, -20});  // too steep
    hill.AddGround(0, -16, 50, 0, 10);
    hill.AddGround(-50, 0, 50, 50, 10);
    Use(hill);
    const NavigationPath path = Plan({30, 0, -40}, {30, 10, 20});
    EXPECT_EQ(path.status, PathStatus::Complete);
    EXPECT_NEAR(path.corners.back().y, 10, 0.5f);
    // The straight way would be about 60 m, but it leads up the steep side; the path has to swing
    // over to the ramp at negative x.
    EXPECT_GT(LengthOf(path), 90);
    EXPECT_NEAR(FindNavigablePoint({-30, 5, -10}, 3)->y, 5, 0.5f);
}

TEST_F(Navigation, PathsAvoidVehiclesAtTheirCurrentPositions) {
    Use(geometry);
    const Vector3 from = {30, 0, -20}, to = {30, 0, 20};
    EXPECT_NEAR(LengthOf(Plan(from, to)), 40, 0.5f);

    NavigationObstacle& tank = Tank({30, 0, 0});
    const NavigationPath round = Plan(from, to);
    EXPECT_EQ(round.status, PathStatus::Complete);
    // The tank's blocked outline is 3.5 m to the side and from z -5 to z 5: two legs of 15 by 3.5
    // m and 10 m alongside make about 40.8 m.
    EXPECT_NEAR(LengthOf(round), 2 * std::hypot(15.0f, 3.5f) + 10, 1);
    for (const Vector3 corner : round.corners)
        EXPECT_FALSE(std::abs(corner.x - 30) < 3.4f && std::abs(corner.z) < 4.9f);

    // Across the gap it closes it: the other one is left.
    tank.GetObject().SetRotation(Quaternion::Euler(0, 90, 0));
    // Turned sideways, the three block x 19 to 29, 25 to 35 and 31 to 41, and together the whole
    // gap from 20 to 40.
    Tank({24, 0, 0}).GetObject().SetRotation(Quaternion::Euler(0, 90, 0));
    Tank({36, 0, 0}).GetObject().SetRotation(Quaternion::Euler(0, 90, 0));
    const NavigationPath far = Plan(from, to);
    EXPECT_EQ(far.status, PathStatus::Complete);
    EXPECT_GT(LengthOf(far), 100);
    NavigationObstacle& second = Tank({-30, 0, 0});
    // Blocks x -38 to -22 and so the other gap too, which runs from -36 to -24.
    second.SetSize({12, 3, 3});
    EXPECT_EQ(Plan(from, to).status, PathStatus::Partial);

    // Without the middle tank, 2 m stay open from x 29 to 31. The outlines already contain the
    // vehicle's radius, so that is enough to pass.
    tank.SetEnabled(false);
    EXPECT_EQ(Plan(from, to).status, PathStatus::Complete);
    EXPECT_LT(LengthOf(Plan(from, to)), 50);
}

TEST_F(Navigation, PathsNeverCrossAnObstacleInACrowd) {
    Use(geometry);
    std::mt19937 random(5);
    const auto draw = [&](float low, float high) {
        return std::uniform_real_distribution<float>(low, high)(random);
    };
    std::vector<NavigationObstacle*> tanks;
    for (int i = 0; i < 10; ++i)
        tanks.push_back(&Tank({}));
    int complete = 0;
    for (int round = 0; round < 200; ++round) {
        for (NavigationObstacle* tank : tanks)
            tank->GetObject().SetPose({draw(-45, 45), 0, draw(-45, 45)},
                                      Quaternion::Euler(0, draw(0, 360), 0));
        const NavigationPath path =
            Plan({draw(-45, 45), 0, draw(-45, 45)}, {draw(-45, 45), 0, draw(-45, 45)});
        complete += path.status == PathStatus::Complete;
        // Partial paths are checked as well, since they must not cross anything either. Each
        // segment is sampled in steps of a fiftieth of its length.
        for (std::size_t i = 1; i < path.corners.size(); ++i) {
            for (float part = 0; part <= 1; part += 0.02f) {
                const Vector3 at = Lerp(path.corners[i - 1], path.corners[i], part);
                EXPECT_FALSE(std::abs(at.z) < 1 && (at.x < -36 || (at.x > -24 && at.x < 20) || at.x > 40));
                for (const NavigationObstacle* tank : tanks) {
                    // In the tank's own space its turned box is aligned with the axes. The margin
                    // is 1.9 instead of the full 2 m, so that paths along the outline don't fail
                    // through rounding.
                    const Vector3 local = tank->GetObject().PointToLocal(at);
                    EXPECT_FALSE(std::abs(local.x) < 1.5f + 1.9f && std::abs(local.z) < 3 + 1.9f) << round;
                }
            }
        }
    }
    // An empty path has nothing to check, so a planner that found none would pass the loop; this
    // demands that most are complete.
    EXPECT_GT(complete, 150);
}

TEST_F(Navigation, DamagedMeshesAreRefused) {
    ByteWriter packed;
    geometry.Build()->Data().Write(packed);
    EXPECT_EQ(NavigationMeshData::Read(packed.bytes).polygons.size(),
              geometry.Build()->Data().polygons.size());
    std::mt19937 random(1);
    for (int i = 0; i < 2000; ++i) {
        auto bytes = packed.bytes;
        // Every tenth copy is cut to a random length, possibly 0, which is why the next loop tests
        // for empty bytes before it takes a remainder.
        bytes.resize(i % 10 ? bytes.size() : random() % bytes.size());
        for (int k = 0; k < 3 && !bytes.empty(); ++k)
            bytes[random() % bytes.size()] = std::byte(random());
        // Changed bytes may still form a valid mesh, so no error is demanded. Anything thrown
        // other than Error fails the test.
        try {
            NavigationMesh mesh(NavigationMeshData::Read(bytes));
        } catch (const Error&) {
        }
    }
    EXPECT_THROW(BuildNavigation({}, {}, {}), Error);
}

}  // namespace
}  // namespace engine
