#include <gtest/gtest.h>

#include "engine/content/Bundle.h"
#include "engine/content/tests/SmallContent.h"
#include "engine/navigation/Navigation.h"
#include "engine/navigation/NavigationMap.h"
#include "engine/physics/Queries.h"

namespace engine {
namespace {

constexpr const char* kScene = R"({"objects": [
    {"name": "Land", "components": {"NavigationMap": {"mesh": "arena"}}},
    {"name": "Ground", "layer": "Terrain", "components": {"MeshCollider": {"mesh": "ground"}}},
    {"template": "wall", "name": "Wall", "position": [-10, 0, 0]},
    {"name": "Crate", "position": [25, 0, 0], "components": {"RigidBody": {}, "BoxCollider": {"size": [20, 9, 9]}}},
    {"name": "Zone", "components": {"BoxCollider": {"size": [90, 9, 9], "trigger": true}}}]})";
constexpr const char* kWall =
    R"({"components": {"BoxCollider": {"size": [50, 8, 2]}, "NavigationSurface": {"area": "Not Walkable"}}})";

TEST(PackedNavigation, IsBakedFromTheStaticCollidersOfTheScene) {
    World world;
    SmallContent files{{"arena.bundle/arena.scene.json", kScene},
                       {"arena.bundle/arena.navigation.json", R"({"rules": {"radius": 1.5}})"},
                       {"arena.bundle/ground.collision", "include earth.model"},
                       {"arena.bundle/earth.model", "box 80 1 80 at 0 -0.5 0"},
                       {"arena.bundle/wall.template.json", kWall}};
    Content content;
    const auto bundle = WaitFor(content.OpenFile(JoinPath(ContentFolder(), "Android/arena")));
    NewTree tree = WaitFor(bundle->LoadScene("arena"));
    world.ChangeScene("arena", [&](Scene& scene) { tree.Place(scene); });

    EXPECT_EQ(CastRay({5, 5, 20}, {0, -1, 0}, 20)->Object().Name(), "Ground");
    NavigationPath path;
    PlanPath({0, 0, -20}, {0, 0, 20}, 1u << NavigationAreaByName("Walkable"), path);
    EXPECT_EQ(path.status, PathStatus::Complete);
    ASSERT_GE(path.corners.size(), 3u);  // round the end of the wall at 15
    EXPECT_NEAR(path.corners[1].x, 16.5f, 1);

    // What is moved in the source is packed again.
    files.Write("arena.bundle/wall.template.json",
                std::string(kWall).replace(std::string(kWall).find("50"), 2, "70"));
    EXPECT_EQ(files.Pack().packed, 3);
    files.Write("arena.bundle/earth.model", "box 80 1 70 at 0 -0.5 0");
    EXPECT_EQ(files.Pack().packed, 3);
    files.Write("arena.bundle/earth.model", "box 3 1 3 at 0 -0.5 0");
    ASSERT_EQ(files.Pack().errors.size(), 1u);
    EXPECT_NE(files.Pack().errors[0].find("arena.navigation.json: no ground is wide"), std::string::npos);
}

}  // namespace
}  // namespace engine
