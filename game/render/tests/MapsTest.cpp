// What every battle map has to offer, so that no vehicle spawns in a wall and bots reach every bonus.
#include <gmock/gmock.h>

#include "engine/base/Format.h"
#include "engine/graphics/BakedLighting.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Renderer.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Queries.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/World.h"
#include "game/ports/ISceneLauncher.h"
#include "game/render/props/GateControl.h"
#include "game/start/Application.h"
#include "game/start/ScenePreview.h"

using namespace engine;

namespace {

// MapFixture appends a map number to this prefix and MapNumbers cuts the prefix off again, so the
// two must keep using the same text.
constexpr std::string_view kScenePrefix = "scnb_vl2_";
constexpr const char* kSpawnGroups[] = {"SpawnPoints_T/0", "SpawnPoints_T/1", "SpawnPoints_D/0",
                                        "SpawnPoints_D/1"};

std::string Describe(const SceneObject& point) {
    return Format("{0} at {1}, {2}", point.Path(), RoundToInt(point.Position().x),
                  RoundToInt(point.Position().z));
}

/// The path of the first wall, tree or pole that a turret would meet on that way over the ground; empty without one.
std::string ObstacleAlong(Vector3 from, Vector3 way) {
    // The sphere's centre travels 2.3 above the ground, so with a radius of 1.5 it sweeps heights
    // from 0.8 to 3.8 and passes over lower things.
    constexpr float kRadius = 1.5f, kHeight = 2.3f;
    const auto aboveGround = [](Vector3 position) {
        // Without a navigable point nearby the position's own height serves as ground. Only the
        // height is taken from the found point, so the sweep isn't bent sideways.
        return Vector3{position.x, FindNavigablePoint(position, 4).value_or(position).y + kHeight,
                       position.z};
    };
    // Each end gets its own ground height, so the sweep tilts with a slope. It is straight in
    // between, and a hump of the terrain can therefore count as an obstacle.
    const Vector3 start = aboveGround(from), end = aboveGround(from + way);
    const auto hit =
        CastSphere(start, kRadius, end - start, Distance(start, end), {"Terrain", "Destructible"});
    return hit ? hit->Object().Path() : "";
}

struct MapFixture {
    explicit MapFixture(int number) {
        const Task<> opening = OpenScenePreview(std::string(kScenePrefix) + std::to_string(number));
        // Steps of zero seconds let the opening finish without simulated time passing.
        while (!opening.IsDone())
            world.Step(0);
        opening.Result();
    }

    // The group has to exist in the scene, because the found object is dereferenced directly.
    std::span<SceneObject* const> Points(const std::string& group) const {
        return world.FindObject("/Battlefield/" + group)->Children();
    }

    void ExpectReachable(const SceneObject& point, float clearance) const {
        const Vector3 position = point.Position();
        SCOPED_TRACE(Describe(point));
        // The bots' navigation must have ground within 1.5 of the point.
        EXPECT_TRUE(FindNavigablePoint(position, 1.5f));
        // The centre is raised so that the sphere's lowest point stays 0.6 above the position and
        // uneven ground doesn't count. With a clearance of 3.2 it covers heights from 0.6 to 7,
        // with 1.5 from 0.6 to 3.6.
        EXPECT_FALSE(OverlapsSphere(position + Vector3::Up() * (clearance + 0.6f), clearance,
                                    {"Terrain", "Border"}, Triggers::Ignore));
        NavigationPath path;
        // All points are measured from the same start, the first point of the first group, so
        // points that pass are also connected through it.
        PlanPath(Points("SpawnPoints_T/0").front()->Position(), position, kAllNavigationAreas, path);
        EXPECT_EQ(path.status, PathStatus::Complete);
    }

    // Must stay declared before `world`, which is initialised from it. Both are ready when the
    // constructor's body begins to step.
    Application application;
    World& world = application.World();
};

struct MapsTest : testing::TestWithParam<int>, MapFixture {
    MapsTest() : MapFixture(GetParam()) {}
};

/// A map with a vehicle that is put where a test wants it, as another player's is.
struct VisitedMap : testing::Test, MapFixture {
    explicit VisitedMap(int number) : MapFixture(number) {
        vehicle.SetLayer(LayerByName("Vehicles"));
        // A kinematic body is not moved by gravity or contacts, so the vehicle stays where MoveTo
        // puts it.
        vehicle.Add<RigidBody>().SetKinematic(true);
        vehicle.Add<BoxCollider>();
    }
    void MoveTo(Vector3 position) {
        vehicle.SetPosition(position + Vector3::Up());
        // Fifteen steps of 0.1 let 1.5 seconds pass, in which gates and hinges have to react
        // before the test looks at them.
        for (int frame = 0; frame < 15; ++frame)
            world.Step(0.1);
    }
    // Members are initialised after base classes, so the vehicle is created once the map has been
    // opened.
    SceneObject& vehicle = SceneObject::Create("Vehicle");
};

struct FarmTest : VisitedMap {
    FarmTest() : VisitedMap(1) {}
};

struct FactoryTest : VisitedMap {
    FactoryTest() : VisitedMap(7) {}
};

}  // namespace

TEST_P(MapsTest, SpawnAndBonusPointsAreFreeAndConnected) {
    for (const char* group : kSpawnGroups) {
        EXPECT_GE(Points(group).size(), 8u);
        for (const SceneObject* point : Points(group))
            ExpectReachable(*point, 3.2f);
    }
    EXPECT_GE(Points("BonusPoints").size(), 16u);
    for (const SceneObject* point : Points("BonusPoints"))
        ExpectReachable(*point, 1.5f);
}

TEST_P(MapsTest, VehiclesSpawnWithAClearWayAheadAndRoomForTheCamera) {
    for (const char* group : kSpawnGroups) {
        for (const SceneObject* point : Points(group)) {
            SCOPED_TRACE(Describe(*point));
            // Comparing with an empty path makes a failure print what is in the way. The sweep
            // reaches 18 ahead, and the next one 9 back for the camera.
            EXPECT_EQ(ObstacleAlong(point->Position(), point->Forward() * 18), "");
            EXPECT_EQ(ObstacleAlong(point->Position(), point->Forward() * -9), "");
        }
    }
}

TEST_P(MapsTest, NoTankWedgesItselfBetweenAnObstacleAndTheBorder) {
    // A sweep from the border that is stopped before 4 has found a gap too narrow to enter, and
    // one that meets nothing within 7 leaves room to turn. What lies between is a trap: a hit at 3
    // passes, a hit at 5.5 fails.
    constexpr float kBorder = 104, kTooNarrowToEnter = 4, kRoomToTurn = 7, kRadius = 0.5f;
    const MeshCollider& ground = *world.FindObject("/Battlefield/Terrain")->Get<MeshCollider>();
    for (const int side : {0, 90, 180, 270}) {
        // One row of starting points is turned to the four sides. At 0 degrees it runs along z =
        // -103.5, half a unit inside the border, and the sweep heads towards +z.
        const Quaternion inwards = Quaternion::Euler(0, static_cast<float>(side), 0);
        for (float place = -100; place <= 100; place += 2) {
            const Vector3 above = inwards * Vector3{place, 60, kRadius - kBorder};
            RayHit foot;
            // The ray asks the ground mesh alone, so a tree or roof above the place can't be taken
            // for the ground. From height 60 it reaches down to -40.
            ASSERT_TRUE(ground.CastRay({above, -Vector3::Up()}, 100, foot));
            // With its centre 1.5 above the ground and a radius of 0.5, the sphere starts between
            // heights 1 and 2.
            const auto hit = CastSphere(foot.point + Vector3::Up() * 1.5f, kRadius,
                                        inwards * Vector3::Forward(), kRoomToTurn, {"Terrain"});
            // A hit on the ground itself, such as a rising slope, is not an obstacle.
            if (hit && hit->collider != &ground)
                EXPECT_LT(hit->distance, kTooNarrowToEnter) << Describe(hit->Object());
        }
    }
}

TEST_P(MapsTest, BuildingsAndRocksDoNotFloat) {
    constexpr float kBottom = 0.05f, kMaxGap = 0.3f;
    const MeshCollider& ground = *world.FindObject("/Battlefield/Terrain")->Get<MeshCollider>();
    for (const SceneObject* object : world.FindObject("/Battlefield/Scenery")->Children()) {
        const auto* renderer = object->Get<MeshRenderer>();
        if (!renderer || !object->Get<Collider>() || object->Layer() != LayerByName("Terrain")) continue;
        const auto vertices = renderer->SharedMesh()->Vertices();
        // The limit is in the mesh's own space, before the object's scale and rotation. With the
        // lowest vertex at -1, the vertices below -0.95 count as the underside. The mesh needs at
        // least one vertex for the minimum.
        const float bottom = std::ranges::min(vertices, {}, &Vector3::y).y + kBottom;
        float gap = 0;
        for (const Vector3 vertex : vertices) {
            RayHit hit;
            const Vector3 corner = object->PointToWorld(vertex);
            // The largest distance counts, so one corner in the air is enough to fail. A corner
            // whose ray finds no ground adds nothing, which lets buildings be sunk into the
            // terrain.
            if (vertex.y < bottom && ground.CastRay({corner, -Vector3::Up()}, 100, hit))
                gap = std::max(gap, hit.distance);
        }
        EXPECT_LT(gap, kMaxGap) << Describe(*object);
    }
}

TEST_P(MapsTest, VehiclesAtTheSpawnPointsAreLitByTheProbes) {
    const BakedLighting* const lighting = BakedLighting::Current();
    // An assertion rather than an expectation, since the loop dereferences `lighting`.
    ASSERT_TRUE(lighting && !lighting->probes.IsEmpty());
    for (const SceneObject* point : Points("SpawnPoints_D/0"))
        EXPECT_GT(Length(lighting->probes.Sample(point->Position()).Irradiance(Vector3::Up())), 0.05f)
            << point->Path();
}

// A scatter rule that finds no room places nothing, without an error.
TEST(MapEffectsTest, ScatteredEffectsFindRoom) {
    // Classes are compared by name, so renaming one of these components needs a change here too.
    const struct {
        int map;
        const char* component;
    } cases[] = {{1, "Vequor::Vegetation::DisappearanceRadius"},
                 {3, "Vequor::BillboardSystem::BillboardRender"},
                 {6, "Foliage"},
                 {9, "Foliage"}};
    for (const auto& [map, component] : cases) {
        const MapFixture fixture(map);
        const auto isWanted = [name = component](const Component* found) {
            return found->GetClass().name == name;
        };
        EXPECT_TRUE(std::ranges::any_of(fixture.world.FindAll<Component>(true), isWanted))
            << component << " on " << map;
    }
}

TEST_F(FactoryTest, GatesOpenForAVehicleAndCloseBehindIt) {
    const std::vector<GateControl*> gates = world.FindAll<GateControl>();
    EXPECT_FALSE(gates.empty());
    for (const GateControl* gate : gates) {
        const auto stopsShells = [&object = gate->GetObject()] {
            // The line is given in the gate's own space and runs through it from z = -1 to z = 1,
            // so the check works whichever way the gate faces.
            return CastLine(object.PointToWorld({1, 2, -1}), object.PointToWorld({1, 2, 1}), {"Destructible"})
                .has_value();
        };
        MoveTo(gate->GetObject().Position());
        EXPECT_TRUE(gate->IsOpen());
        EXPECT_FALSE(stopsShells());
        // Far above the map the vehicle is out of the gate's reach. The gate has the 1.5 seconds
        // of MoveTo to close.
        MoveTo({0, 100, 0});
        EXPECT_FALSE(gate->IsOpen());
        EXPECT_TRUE(stopsShells());
    }
}

TEST_F(FarmTest, BotsKnowTheWayThroughABarn) {
    NavigationPath path;
    PlanPath({-84, 0, 11.2f}, {-56, 0, 8.8f}, kAllNavigationAreas, path);
    ASSERT_EQ(path.status, PathStatus::Complete);
    // The way leads along z = 10 from one side of the barn to the other. A detour around it would
    // have a corner outside 7 to 13.
    for (const Vector3 corner : path.corners)
        EXPECT_NEAR(corner.z, 10, 3);
}

TEST_F(FarmTest, BarnDoorsHoldUntilAVehicleTearsThemOff) {
    // The vehicle is taken away first, so that the hinges are counted after 1.5 seconds without
    // anyone touching the doors.
    MoveTo({0, 100, 0});
    const std::vector<Joint*> hinges = world.FindAll<Joint>();
    EXPECT_EQ(hinges.size(), 8u);
    // A handle turns false when its joint is destroyed, which a plain pointer couldn't show.
    for (const Handle<Joint> hinge : hinges) {
        ASSERT_TRUE(hinge);
        // Taken while the hinge exists, because the door is still examined after the hinge is
        // gone.
        const SceneObject& door = hinge->GetObject();
        MoveTo(door.Position());
        EXPECT_FALSE(hinge);
        EXPECT_EQ(LayerName(door.Layer()), "Debris");  // it is in nobody's way
    }
}

/// The numbers in the scene names of all battle maps.
std::vector<int> MapNumbers() {
    std::vector<int> numbers;
    for (const auto& [name, id] : NamesOf(MapId()).Entries()) {
        if (name.starts_with(kScenePrefix))
            numbers.push_back(std::stoi(std::string(name.substr(kScenePrefix.size()))));
    }
    return numbers;
}

// Instances are named by their map number, so a failure on map 7 ends in "/7".
INSTANTIATE_TEST_SUITE_P(All, MapsTest, testing::ValuesIn(MapNumbers()), testing::PrintToStringParamName());
