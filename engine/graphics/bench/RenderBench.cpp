#include <benchmark/benchmark.h>
#include <cmath>
#include <memory>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Renderer.h"
#include "engine/scene/World.h"

namespace engine {
namespace {

struct Scene {
    World world;
    Graphics graphics;
    Camera& camera = SceneObject::Create("eye").Add<Camera>();

    Scene(int width, int height) : graphics({.offscreen = true, .width = width, .height = height}) {
        camera.GetObject().SetPosition({0, 12, -30});
        camera.GetObject().LookAt({0, 0, 15});
        auto& sun = SceneObject::Create("sun").Add<Light>();
        sun.kind = LightKind::Sun;
        sun.strength = 3;
        sun.GetObject().SetRotation(Quaternion::Euler(40, 30, 0));
    }

    MeshRenderer& Show(const std::shared_ptr<Mesh>& mesh, const std::shared_ptr<Material>& material,
                       Vector3 at) {
        SceneObject& object = SceneObject::Create("thing");
        object.SetPosition(at);
        auto& renderer = object.Add<MeshRenderer>();
        renderer.SetSharedMesh(mesh);
        renderer.SetSharedMaterial(material);
        return renderer;
    }
};

/// A square piece of bumpy land, with its corner at that place.
std::shared_ptr<Mesh> Land(int cells, float size, Vector2 corner) {
    std::vector<Vector3> places;
    std::vector<std::uint32_t> order;
    for (int z = 0; z <= cells; ++z) {
        for (int x = 0; x <= cells; ++x) {
            const Vector2 at = corner + Vector2{float(x), float(z)} * (size / cells);
            places.push_back({at.x, PerlinNoise(at.x * 0.2f, at.y * 0.2f) * 3, at.y});
            if (x == cells || z == cells) continue;
            const std::uint32_t a = static_cast<std::uint32_t>(z * (cells + 1) + x), b = a + cells + 1;
            for (const std::uint32_t i : {a, b, a + 1, a + 1, b, b + 1})
                order.push_back(i);
        }
    }
    auto mesh = std::make_shared<Mesh>();
    mesh->SetVertices(places);
    mesh->SetIndices(order);
    mesh->RecalculateNormals();
    return mesh;
}

// Main-thread time to cull, sort and submit 1,000 renderers in sight with 50 materials. They have two triangles each:
// where the processor draws, more would only measure that.
void Submit1000Renderers(benchmark::State& state) {
    Scene scene(64, 36);  // small, or the processor would measure itself drawing
    scene.graphics.SetQualityLevel(0);
    std::vector<std::shared_ptr<Material>> materials;
    for (int i = 0; i < 50; ++i)
        materials.push_back(std::make_shared<Material>("Lit"));
    for (int i = 0; i < 1000; ++i)
        scene.Show(Mesh::Quad(), materials[i % 50], {float(i % 40) - 20, 0, float(i / 40) * 1.5f});
    for (int i = 0; i < 3; ++i)
        scene.world.Step(0.02);
    for (auto _ : state) {
        scene.graphics.DrawFrame();
        state.SetIterationTime(scene.graphics.LastFrame().mainThreadSeconds);
        scene.graphics.Screenshot();  // the next frame begins with an idle card
    }
    state.counters["renderers"] = scene.graphics.LastFrame().renderers;
    state.counters["goal"] = 0.3;
}
BENCHMARK(Submit1000Renderers)->Unit(benchmark::kMillisecond)->UseManualTime();

// One whole frame at 1280 x 720: 100,000 lit triangles in sight, with shadows, drawn by the processor.
void FrameOf100000Triangles(benchmark::State& state) {
    Scene scene(1280, 720);
    const auto material = std::make_shared<Material>("Lit");
    // Land in pieces, as maps have it; low hills throw no shadows.
    for (int i = 0; i < 100; ++i)
        scene.Show(Land(18, 8, {(i % 10 - 5) * 8.0f, (i / 10 - 1) * 8.0f}), material, {})
            .SetCastsShadows(false);
    const auto ball = Mesh::Sphere();
    for (int i = 0; i < 90; ++i)
        scene.Show(ball, material, {float(i % 10) * 4 - 18, 3, float(i / 10) * 4 - 5});
    for (int i = 0; i < 3; ++i)
        scene.world.Step(0.02);
    for (auto _ : state) {
        scene.graphics.DrawFrame();
        benchmark::DoNotOptimize(scene.graphics.Screenshot());
    }
    state.counters["triangles, shadows too"] = scene.graphics.LastFrame().triangles;
    state.counters["goal"] = 50;
}
BENCHMARK(FrameOf100000Triangles)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace engine
