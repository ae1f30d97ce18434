/*
 * Draws lines into the scene that show the navigation mesh and the plans of the bots. The
 * navigation mesh is built once on creation, whereas the plans are collected anew in each late
 * frame: the bots add their strokes to two shared lists, which then replace the contents of a
 * single mesh. Both meshes come from the same helper and hold world positions.
 */
#include "game/bots/BotPathView.h"

#include <numeric>

#include "engine/base/Format.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Shader.h"
#include "engine/navigation/NavigationMap.h"
#include "engine/scene/World.h"
#include "game/battle/BattleController.h"
#include "game/bots/ai/BotAI.h"
#include "game/hud/indicators/TankIndicator.h"
#include "game/hud/indicators/TankIndicators.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

ENGINE_MEMBERS(BotPathView, engine::Component) {}

namespace {

constexpr Color32 kNavigationColor = {70, 130, 255, 255}, kTargetColor = {255, 40, 40, 255};
constexpr Vector3 kAboveGround = {0, 0.3f, 0};

constexpr const char* kShader = R"(
queue overlay
depth 8
depth-write off
cull none
lighting off
fog off
)";

Color32 ColorOf(BotState state) {
    switch (state) {
        case BotState::Normal:
            return {60, 255, 60, 255};
        case BotState::OneShotKill:
        case BotState::Revenge:
            return {255, 140, 0, 255};
        case BotState::Stop:
            return {255, 255, 60, 255};
        case BotState::Stuck:
            return {255, 0, 255, 255};
        case BotState::TakingBonus:
            return {0, 255, 255, 255};
    }
    // White marks a value that none of the cases names.
    return {255, 255, 255, 255};
}

}  // namespace

std::shared_ptr<Mesh> BotPathView::AddMesh() {
    // Static, so the shader is built once and shared, while each mesh gets a material of its own.
    static const std::shared_ptr<Shader> shader = Shader::FromText("BotPaths", kShader);
    const auto mesh = std::make_shared<Mesh>();
    SceneObject& object = SceneObject::Create("Lines", &GetObject());
    // The vertices are world positions, so the object that carries them has to stay at the origin.
    object.SetPose({}, {});
    mesh->SetBounds({{}, Vector3::One() * 1e5f});  // never culled
    auto& renderer = object.Add<MeshRenderer>();
    renderer.SetSharedMesh(mesh);
    renderer.SetSharedMaterial(std::make_shared<Material>(shader));
    renderer.SetCastsShadows(false);
    return mesh;
}

void BotPathView::OnCreate() {
    indicators = World::Current().Find<TankIndicators>();
    intentions = AddMesh();
    intentions->MarkDynamic();
    DrawNavigation();
}

void BotPathView::DrawNavigation() {
    const auto* const map = World::Current().Find<NavigationMap>();
    // Without a navigation mesh only the blue lines are missing; the mesh for the bots' plans
    // exists already.
    if (!map || !map->Mesh()) return;
    const NavigationMeshData& data = map->Mesh()->Data();
    std::vector<Vector3> vertices;
    for (const Vector3 vertex : data.vertices)
        vertices.push_back(vertex + kAboveGround);
    std::vector<std::uint32_t> edges;
    for (const NavigationMeshData::Polygon& polygon : data.polygons) {
        // The remainder closes the outline: with firstVertex 10 and vertexCount 4 the edges are
        // 10-11, 11-12, 12-13 and 13-10.
        for (std::uint32_t i = 0; i < polygon.vertexCount; ++i)
            edges.insert(edges.end(),
                         {polygon.firstVertex + i, polygon.firstVertex + (i + 1) % polygon.vertexCount});
    }
    const std::shared_ptr<Mesh> mesh = AddMesh();
    mesh->SetVertices(vertices);
    mesh->SetColors(std::vector(vertices.size(), kNavigationColor));
    mesh->SetIndices(edges, 0, Topology::Lines);
}

void BotPathView::OnLateFrame() {
    corners.clear();
    colors.clear();
    for (const auto& vehicle : BattleController::vehicles->GetBotVehicles()) {
        if (vehicle && vehicle->BotAI() && vehicle->IsAvailable()) AddBot(*vehicle->BotAI());
    }
    // No corner is shared between ribbons, so the indices simply count up and every four in a row
    // form one quad.
    std::vector<std::uint32_t> indices(corners.size());
    std::iota(indices.begin(), indices.end(), 0);
    intentions->SetIndices({});  // the old ones may exceed the new vertices
    intentions->SetVertices(corners);
    intentions->SetColors(colors);
    intentions->SetIndices(indices, 0, Topology::Quads);
}

void BotPathView::AddBot(const BotAI& bot) {
    const VehicleController& vehicle = bot.ThisVehicle();
    // Moves along the path as the strokes are added. After the loop it is the path's last corner,
    // or still the vehicle's position when there is no path, which makes the label read 0 m.
    Vector3 from = vehicle.GetObject().Position();
    for (const Vector3 corner : bot.PathAhead()) {
        AddStroke(from + kAboveGround, corner + kAboveGround, ColorOf(bot.CurrentState()));
        from = corner;
    }
    if (const VehicleController* target = bot.Target())
        AddStroke(vehicle.IndicatorPointPosition(), target->IndicatorPointPosition(), kTargetColor);
    TankIndicator* const indicator = indicators ? indicators->TryGetIndicator(vehicle.PlayerId()) : nullptr;
    // The metres are the straight distance to the end of the path, not the length of the way
    // there.
    if (indicator)
        indicator->SetupChatMessage(Format("{0}, {1} m", bot.CurrentState(),
                                           RoundToInt(Distance(vehicle.GetObject().Position(), from))),
                                    1);
}

void BotPathView::AddStroke(Vector3 from, Vector3 to, Color32 color) {
    constexpr float kHalfWidth = 0.0015f;  // per metre of distance
    const Camera* const camera = Camera::Main();
    if (!camera) return;
    const Vector3 eye = camera->GetObject().Position();
    // At right angles to both the stroke and the line of sight, which turns the flat side of the
    // ribbon to the camera.
    const Vector3 side = Normalized(Cross(to - from, eye - from)) * kHalfWidth;
    // Each end widens with its own distance from the eye, so the ribbon looks equally thick along
    // its length: 0.015 m to either side at 10 m, 0.15 m at 100 m.
    const Vector3 atFrom = side * Distance(eye, from), atTo = side * Distance(eye, to);
    // The corners go round the outline. With the last two swapped, the quad would cross itself.
    corners.insert(corners.end(), {from - atFrom, from + atFrom, to + atTo, to - atTo});
    colors.insert(colors.end(), 4, color);
}
