/*
 * Bakes a small yard from text resources and checks the light in its probes and lightmap, then
 * tests the blending of probes and their placement separately. The bake is compared at four spots:
 * in the open, under a roof, and on both sides of a wall. Most expectations are relations or wide
 * tolerances, since they are about shade and tint rather than exact values.
 */
#include <gmock/gmock.h>

#include "engine/content/tests/SmallContent.h"
#include "engine/graphics/BakedLighting.h"
#include "engine/graphics/Environment.h"
#include "engine/navigation/LightProbesScatter.h"
#include "engine/navigation/NavigationMesh.h"
#include "engine/physics/Collider.h"

namespace engine {
namespace {

// Grey ground under a grey sky. The sun shines along z onto a red wall at z = 0; a roof hovers around x = 20.
constexpr const char* kScene = R"({"objects": [
    {"name": "Sun", "rotation": [45, 0, 0], "components": {"Light": {"kind": "Sun", "strength": 3},
     "EnvironmentSettings": {"environment": {"zenith": "#A0A0A0", "horizon": "#A0A0A0", "ground": "#808080"}}}},
    {"name": "Ground", "static": true, "components": {
        "MeshRenderer": {"mesh": "yard:Ground"}, "BoxCollider": {"center": [0, -0.5, 0], "size": [60, 1, 60]},
        "NavigationMap": {"mesh": "yard"}, "SceneLighting": {"baked": "yard"}, "LightProbesScatter": {"gridSize": 2}}},
    {"name": "Wall", "static": true, "components": {"MeshRenderer": {"mesh": "yard:Wall"}}},
    {"name": "Roof", "static": true, "position": [20, 0, 0], "components": {"MeshRenderer": {"mesh": "yard:Roof"}}},
    {"name": "Movable", "position": [-20, 0, -20], "components": {"MeshRenderer": {"mesh": "yard:Roof"}}}]})";
// Boxes are given by size and centre. The ground's top is at y = 0, the wall reaches from 0 to 6
// metres, and the roof's underside is at 1.9.
constexpr const char* kModel =
    "mesh Ground\n    box 60 1 60 at 0 -0.5 0 color #808080\n"
    "mesh Wall\n    box 12 6 1 at 0 3 0 color #FF0000\n"
    "mesh Roof\n    box 12 0.2 12 at 0 2 0 color #808080\n";

TEST(LightingTest, StaticGeometryShadesAndTintsProbesAndLightmap) {
    // The shared name "yard" ties these together: the recipe looks for the scene of its own name,
    // and the scene refers to the mesh and the baked lighting by it.
    const SmallContent files{{"resources/yard.scene.json", kScene},
                             {"resources/yard.model", kModel},
                             {"resources/yard.navigation.json", "{}"},
                             {"resources/yard.lighting.json", R"({"size": 64, "resolution": 64})"}};
    World world;
    Content content;
    const auto baked = content.Resource<BakedLighting>("yard");
    // The sun stands at 45 degrees, so the wall, 6 metres high, shades about 6 metres of ground
    // behind it, well past z = 3.
    const Vector3 open = {-20, 0.5f, -20}, roofed = {20, 0.5f, 0}, beforeWall = {0, 0.5f, -2},
                  behindWall = {0, 0.5f, 3};

    const auto skyAt = [&](Vector3 position) {
        return baked->probes.Sample(position).Irradiance(Vector3::Up()).y;
    };
    // The movable roof hangs right above this spot, so the open sky here also proves that it was
    // left out.
    EXPECT_NEAR(skyAt(open), 0.48f, 0.06f) << "as bright as the shaders' sky; what moves is not baked";
    EXPECT_LT(skyAt(roofed), skyAt(open) / 2);
    // A surface that faces along z looks at the sunlit red wall from here, so red has to outweigh
    // green.
    const Vector3 fromWall = baked->probes.Sample(beforeWall).Irradiance(Vector3::Forward());
    EXPECT_GT(fromWall.x, 2 * fromWall.y);
    EXPECT_GT(baked->probes.Sample(beforeWall).sunVisibility, 0.8f);
    EXPECT_LT(baked->probes.Sample(behindWall).sunVisibility, 0.2f);

    const Image lightmap = baked->lightmaps.at(0)->Pixels();
    // The lightmap starts at -32 and has one texel per metre, so x = -20 is found in column -20 +
    // 32 = 12.
    const auto texelAt = [&](Vector3 p) { return lightmap.At(RoundToInt(p.x) + 32, RoundToInt(p.z) + 32); };
    EXPECT_NEAR(texelAt(open).g, 128, 1) << "neutral";
    EXPECT_EQ(texelAt(open).a, 255);
    EXPECT_LT(texelAt(roofed).g, 50);
    EXPECT_GT(texelAt(beforeWall).r, texelAt(beforeWall).g + 50);
    // Alpha follows the sun: 255 in the open, 0 in the wall's shade.
    EXPECT_EQ(texelAt(behindWall).a, 0);
}

TEST(LightingTest, ProbesBlendContinuouslyAndFallBackToTheirMean) {
    // The third probe is far from the first two and matters just for the mean, (0 + 1 + 1) / 3.
    const LightProbeGroup group({{{}, {0, 0, 0}, 0}, {{}, {4, 0, 0}, 1}, {{}, {-50, 0, 90}, 1}}, 6);
    EXPECT_NEAR(group.Sample({}).sunVisibility, 0, 1e-3f);
    EXPECT_NEAR(group.Sample({2, 0, 0}).sunVisibility, 0.5f, 1e-3f);
    EXPECT_NEAR(group.Sample({500, 0, -500}).sunVisibility, 2 / 3.0f, 1e-3f);
    // Starts 8 metres before the first probe and ends 8 beyond the second, so a jump where either
    // drops out would show. The assertion stops at the first of some 2000 steps that fails.
    for (float x = -8; x < 12; x += 0.01f)
        ASSERT_NEAR(group.Sample({x, 1, 0}).sunVisibility, group.Sample({x + 0.01f, 1, 0}).sunVisibility,
                    0.1f)
            << x;
}

TEST(LightingTest, ScatteredProbesStayWithinTheirLimitAndOutOfColliders) {
    World world;
    NavigationMeshData navigation;
    // Two halves of a 10 by 10 square; their six vertices are four distinct corners.
    navigation.detailTriangles = {{{{0, 0, 0}, {0, 0, 10}, {10, 0, 0}}},
                                  {{{10, 0, 0}, {0, 0, 10}, {10, 0, 10}}}};
    SceneObject& rock = SceneObject::Create("Rock");
    rock.SetStatic(true);
    rock.SetPosition({10, 0.5f, 0});
    Component* const collider = &rock.Add<BoxCollider>();
    auto& scatter = SceneObject::Create("Probes").Add<LightProbesScatter>();
    scatter.pointsLimit = 7;
    scatter.secondLayer = true;
    // Seven grid points and four corners, less the corner at (10, 0, 0), which lies in the rock
    // once lifted by 0.5, make 10; the second layer doubles them.
    EXPECT_EQ(scatter.CalculateLightProbesPositions(navigation, {&collider, 1}).size(), (7u + 4 - 1) * 2);
}

}  // namespace
}  // namespace engine
