/*
 * Measures how long one path takes across a large map with moving obstacles. The town is built and
 * baked once, before the timed loop, from a height field and boxes whose triangles are all
 * unwalkable. In the loop the vehicles move before each plan, so the time includes carving them
 * out of the mesh again.
 */
#include <benchmark/benchmark.h>
#include <random>

#include "engine/navigation/Navigation.h"
#include "engine/navigation/NavigationMap.h"
#include "engine/scene/World.h"

namespace {

using namespace engine;

constexpr float kHalf = 200;

/// Hills of 400 x 400 m with 150 houses and rocks.
std::shared_ptr<NavigationMesh> Town() {
    std::vector<NavigationMeshData::Triangle> triangles;
    std::vector<int> areas;
    const auto add = [&](Vector3 a, Vector3 b, Vector3 c, Vector3 d, int area) {
        triangles.push_back({{a, b, c}});
        triangles.push_back({{a, c, d}});
        areas.insert(areas.end(), 2, area);
    };
    const auto at = [](float x, float z) {
        return Vector3{x, 12 * PerlinNoise(x / 60 + 50, z / 60 + 50), z};
    };
    constexpr float cell = 2.5f;
    for (float z = -kHalf; z < kHalf; z += cell) {
        // 160 by 160 cells of two triangles make 51200 triangles of ground.
        for (float x = -kHalf; x < kHalf; x += cell)
            add(at(x, z), at(x, z + cell), at(x + cell, z + cell), at(x + cell, z), 0);
    }
    // The fixed seed gives the same town from run to run, so that times can be compared.
    std::mt19937 random(11);
    const auto draw = [&](float low, float high) {
        return low + (high - low) * static_cast<float>(random() % 1000) / 1000;
    };
    for (int i = 0; i < 150; ++i) {
        // The boxes start 3 m below the ground at their corner, so that on a slope they don't
        // hover.
        const Vector3 low = at(draw(-kHalf, kHalf), draw(-kHalf, kHalf)) - Vector3::Up() * 3;
        const Vector3 x = {draw(3, 14), 0, 0}, y = {0, 10, 0}, z = {0, 0, draw(3, 14)};
        add(low, low + y, low + y + z, low + z, -1);
        add(low + z, low + z + y, low + z + y + x, low + z + x, -1);
        add(low + z + x, low + z + x + y, low + x + y, low + x, -1);
        add(low + x, low + x + y, low + y, low, -1);
        add(low + y, low + y + z, low + y + z + x, low + y + x, -1);
    }
    return std::make_shared<NavigationMesh>(BuildNavigation(triangles, areas, {}));
}

/// From one corner of the map to the other, while ten vehicles drive.
void PathAcrossTheMap(benchmark::State& state) {
    World world;
    const auto mesh = Town();
    SceneObject::Create("Map").Add<NavigationMap>().SetMesh(mesh);
    std::vector<SceneObject*> tanks;
    for (int i = 0; i < 10; ++i) {
        tanks.push_back(&SceneObject::Create("Tank"));
        // They stand along the other diagonal, from x -160, z 150 to x 155, z -147, and so lie
        // across the route.
        tanks.back()->SetPosition(*FindNavigablePoint({-160.0f + i * 35, 5, 150.0f - i * 33}, 60));
        tanks.back()->Add<NavigationObstacle>().SetSize({3.4f, 3, 6.6f});
    }
    NavigationPath path;
    for (auto _ : state) {
        // Even a centimetre makes the shapes differ; with equal ones SetObstacles would return
        // early and the carving would drop out of the measurement.
        for (SceneObject* tank : tanks)
            tank->SetPosition(tank->Position() + Vector3{0.01f, 0, 0});
        PlanPath({-190, 5, -190}, {190, 5, 190}, 1, path);
    }
    if (path.status != PathStatus::Complete) state.SkipWithError("there is no path");
    state.counters["goal"] = 25;
    state.counters["polygons"] = static_cast<double>(mesh->Data().polygons.size());
    state.counters["corners"] = static_cast<double>(path.corners.size());
}
BENCHMARK(PathAcrossTheMap)->Unit(benchmark::kMicrosecond);

}  // namespace
