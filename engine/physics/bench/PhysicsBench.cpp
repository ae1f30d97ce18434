/*
 * Measures one physics step of ten tanks that drive over a mesh of hills. Each tank writes its
 * velocities and casts its rays from OnPhysicsStep, so World::Step includes that work. The world
 * first runs until the tanks have landed, then steps are timed and their allocations counted.
 */
#include <benchmark/benchmark.h>

#include "engine/base/tests/Allocations.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Queries.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/World.h"

namespace {

using namespace engine;

constexpr int kCells = 158;  // 2 x 158 x 158 triangles: 50,000
constexpr float kCell = 2.5f;

/// A hilly map of 400 m, its middle at the origin.
std::shared_ptr<CollisionMesh> Hills() {
    std::vector<Vector3> vertices;
    std::vector<std::uint32_t> triangles;
    for (int z = 0; z <= kCells; ++z) {
        for (int x = 0; x <= kCells; ++x) {
            const float px = (x - kCells / 2) * kCell, pz = (z - kCells / 2) * kCell;
            // The offset of 50 keeps the noise coordinates positive: they run from about 46.7 to
            // 53.3.
            vertices.push_back({px, 12 * PerlinNoise(px / 60 + 50, pz / 60 + 50), pz});
            if (x == kCells || z == kCells) continue;
            // b is the vertex one row further, 159 after a. This winding makes the triangles face
            // up, which matters as rays hit only front faces.
            const std::uint32_t a = z * (kCells + 1) + x, b = a + kCells + 1;
            triangles.insert(triangles.end(), {a, b, a + 1, a + 1, b, b + 1});
        }
    }
    return std::make_shared<CollisionMesh>("hills", vertices, triangles);
}

/// Drives round in a circle as tanks do: by writing the velocities of its body.
class Tank : public Component {
    ENGINE_CLASS(Tank)
public:
    static Tank& Make(int number) {
        SceneObject& root = SceneObject::Create("Tank");
        root.SetPosition({-120.0f + 60 * (number % 5), 20, number < 5 ? -40.0f : 40.0f});
        root.Add<RigidBody>().SetMass(3000);
        const auto add = [&](const char* name, Vector3 center, Vector3 size, bool trigger) {
            BoxCollider& box = SceneObject::Create(name, &root).Add<BoxCollider>();
            box.SetCenter(center);
            box.SetSize(size);
            box.SetTrigger(trigger);
            box.SetMaterial({0.05f, 0, CombineMode::Minimum, CombineMode::Average});
        };
        add("Hull", {0, 1.2f, 0}, {3, 1, 6}, false);
        add("Turret", {0, 2.2f, 0}, {2, 1, 2.5f}, false);
        add("Bumper", {0, 1.4f, 0}, {3.4f, 2.8f, 6.6f}, false);
        add("GroundCollider", {0, 0, 0}, {3, 0.5f, 5}, true);
        return root.Add<Tank>();
    }

    void OnPhysicsStep() override {
        auto& body = *GetObject().Get<RigidBody>();
        // The vertical speed is kept, so that gravity and the ground still act on the tank.
        const float up = body.Velocity().y;
        const Vector3 ahead = GetObject().Forward() * 12;
        body.SetVelocity({ahead.x, up, ahead.z});
        // At 12 m/s, 0.5 radians per second make a circle of 24 m radius.
        body.SetAngularVelocity({body.AngularVelocity().x, 0.5f, body.AngularVelocity().z});
        for (int wheel = 0; wheel < 16; ++wheel) {
            // Eight rays on each side: wheel 5 is in the odd row, at 2 * 0.8 - 2.8 = -1.2 along
            // the hull.
            const Vector3 from =
                GetObject().PointToWorld({wheel % 2 ? -1.4f : 1.4f, 0.3f, wheel / 2 * 0.8f - 2.8f});
            hits += CastRay(from, -GetObject().Up(), 1.5f).has_value();
        }
        // Aiming and shells in all directions
        for (int shot = 0; shot < 14; ++shot) {
            // With the 16 wheels, 14 shots make 30 rays per tank, 300 for ten. They turn by 25
            // degrees each, up to 325, with pitches from -2 to 1.
            const Quaternion turn = Quaternion::Euler(-2.0f + shot % 4, shot * 25.0f, 0);
            hits += CastRay(GetObject().Position() + Vector3{0, 5, 0}, turn * Vector3::Forward(), 300)
                        .has_value();
        }
    }
    static inline int hits = 0;
};

void StepTenTanksWith300Rays(benchmark::State& state) {
    World world;
    SceneObject::Create("Map").Add<MeshCollider>().SetMesh(Hills());
    for (int i = 0; i < 10; ++i)
        Tank::Make(i);
    // Twenty simulated seconds, left out of both the time and the count of allocations.
    for (int i = 0; i < 1000; ++i)
        world.Step(0.02);
    const long before = allocations;
    for (auto _ : state)
        world.Step(0.02);
    // The goals are only reported beside the results; nothing here compares them.
    state.counters["goal"] = 200;
    state.counters["allocations"] = static_cast<double>((allocations - before) / state.iterations());
    state.counters["allocations goal"] = 0;
}
BENCHMARK(StepTenTanksWith300Rays)->Unit(benchmark::kMicrosecond);

}  // namespace

ENGINE_MEMBERS(Tank, engine::Component) {}
