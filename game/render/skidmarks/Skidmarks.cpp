/*
 * Turns contact points into strips of quads in one mesh whose size is fixed at start. AddSkidMark
 * stores a section in the ring and writes its quad to the arrays here, and Chop makes the end of a
 * strip transparent; both just note which slots changed, and OnLateFrame uploads that range once
 * for the frame. A caller continues its strip by passing back the slot it was given last, and a
 * slot is overwritten once the ring has come round to it.
 */
#include "game/render/skidmarks/Skidmarks.h"

#include <algorithm>

#include "engine/graphics/Renderer.h"
#include "engine/scene/World.h"
#include "game/render/water/WaterPlane.h"
#include "game/util/scene/SceneExtensions.h"

using namespace engine;

ENGINE_MEMBERS(Skidmarks, engine::Component) {
    members.Field("skidmarksMaterial", &Skidmarks::skidmarksMaterial);
    members.Field("maxMarks", &Skidmarks::maxMarks);
    members.Field("markWidth", &Skidmarks::markWidth);
}

void Skidmarks::OnStart() {
    water = World::Current().Find<WaterSystem::WaterPlane>();
    // With a single slot a strip could never continue, since its last slot would also be the next
    // one to fill.
    skidmarks.resize(std::max(maxMarks, 2));
    const std::size_t vertexCount = skidmarks.size() * 4;
    vertices.resize(vertexCount);
    normals.resize(vertexCount);
    tangents.resize(vertexCount);
    colors.resize(vertexCount);

    // Texture coordinates and triangles never change; unused slots are degenerate quads.
    std::vector<Vector2> uvs;
    std::vector<std::uint32_t> triangles;
    for (std::uint32_t v = 0; v < vertexCount; v += 4) {
        // In a slot the first two vertices are the older edge, left then right, and the last two
        // the newer edge. UpdateSkidmarksMesh and Chop rely on this order.
        uvs.insert(uvs.end(), {{0, 0}, {1, 0}, {0, 1}, {1, 1}});
        triangles.insert(triangles.end(), {v, v + 2, v + 1, v + 2, v + 3, v + 1});
    }
    marksMesh = std::make_shared<Mesh>();
    marksMesh->MarkDynamic();
    marksMesh->SetVertices(vertices);
    marksMesh->SetUv(0, std::span<const Vector2>(uvs));
    marksMesh->SetIndices(triangles);
    marksMesh->SetNormals(normals);
    marksMesh->SetTangents(tangents);
    marksMesh->SetColors(colors);
    marksMesh->SetBounds({{}, Vector3::One() * 5000});  // never culled

    auto& renderer = SceneObjectExtensions::GetOrAddComponent<MeshRenderer>(GetObject());
    renderer.SetSharedMesh(marksMesh);
    renderer.SetSharedMaterial(skidmarksMaterial);
    renderer.SetCastsShadows(false);
    renderer.SetReceivesShadows(false);
    renderer.SetUsesLightProbes(false);
}

// Compares heights alone, so the water counts as level and endless. Without a water plane nothing
// is under water.
bool Skidmarks::IsUnderWater(Vector3 position) const {
    return water && position.y < water->GetObject().Position().y;
}

int Skidmarks::AddSkidMark(Vector3 pos, Vector3 normal, int lastIndex, float skidmarkWidth,
                           bool isUsedCustomSkidmarkWidth) {
    // The ring has no slots until OnStart has run.
    if (skidmarks.empty()) return kNewStrip;
    // A strip that paused for a whole turn of the ring would connect its slot to itself.
    if (lastIndex == markIndex) lastIndex = kNewStrip;
    if (lastIndex != kNewStrip) {
        // The stored position is already raised by GROUND_OFFSET. On flat ground a step of 0.2
        // gives 0.04 + 0.0004, below the limit of 0.0625, and is dropped.
        const Vector3 step = pos - skidmarks[lastIndex].Pos;
        if (Dot(step, step) < MIN_SQR_DISTANCE) return lastIndex;
    }

    MarkSection& current = skidmarks[markIndex];
    current.Pos = pos + normal * GROUND_OFFSET;
    current.Normal = normal;
    current.LastIndex = lastIndex;
    if (lastIndex != kNewStrip) {
        MarkSection& last = skidmarks[lastIndex];
        // For travel along +z on flat ground, side is -x, so the left edge of a mark 1 wide lies
        // at x = -0.5.
        const Vector3 direction = current.Pos - last.Pos, side = Normalized(Cross(direction, normal));
        const Vector3 halfWidth = side * ((isUsedCustomSkidmarkWidth ? skidmarkWidth : markWidth) * 0.5f);
        current.Posl = current.Pos + halfWidth;
        current.Posr = current.Pos - halfWidth;
        current.Tangent = {side.x, side.y, side.z, 1};
        // The first section of a strip had no direction until now.
        const bool isStarted = last.LastIndex == kNewStrip;
        // Its edges are the new ones moved back by the whole step, which gives the first quad
        // parallel sides.
        if (isStarted) {
            last.Tangent = current.Tangent;
            last.Posl = current.Posl - direction;
            last.Posr = current.Posr - direction;
        }
        // Has to run before markIndex advances, because it reads the new section from that slot.
        UpdateSkidmarksMesh(isStarted);
    }
    return std::exchange(markIndex, (markIndex + 1) % static_cast<int>(skidmarks.size()));
}

// Each quad holds its own copy of both edges, so it stays whole when the slot of its previous
// section is overwritten.
void Skidmarks::UpdateSkidmarksMesh(bool isStarted) {
    const MarkSection& current = skidmarks[markIndex];
    const auto writeEdge = [this](int vertex, const MarkSection& section, Color32 color) {
        vertices[vertex] = section.Posl;
        vertices[vertex + 1] = section.Posr;
        normals[vertex] = normals[vertex + 1] = section.Normal;
        tangents[vertex] = tangents[vertex + 1] = section.Tangent;
        colors[vertex] = colors[vertex + 1] = color;
    };
    writeEdge(markIndex * 4, skidmarks[current.LastIndex], isStarted ? fadeColor : defaultColor);
    writeEdge(markIndex * 4 + 2, current, defaultColor);
    MarkChanged(markIndex);
    // A new quad moves vertices, so a Chop earlier in the frame must not limit the upload to
    // colours.
    updateColorsOnly = false;
}

// The index has to be a real slot, not kNewStrip. The newer edge turns transparent, and the quad
// fades towards it.
void Skidmarks::Chop(int index) {
    colors[index * 4 + 2] = colors[index * 4 + 3] = fadeColor;
    if (!meshUpdated) updateColorsOnly = true;  // a quad of this frame still needs the full upload
    MarkChanged(index);
}

// Keeps one span from the lowest to the highest changed slot. The first change after an upload
// restarts it, so the old limits need no reset. If the ring wraps from slot 3 to slot 0 within a
// frame, slots 0 to 3 are all uploaded.
void Skidmarks::MarkChanged(int slot) {
    firstChanged = meshUpdated ? std::min(firstChanged, slot) : slot;
    lastChanged = meshUpdated ? std::max(lastChanged, slot) : slot;
    meshUpdated = true;
}

void Skidmarks::OnLateFrame() {
    if (meshUpdated) UpdateMesh();
}

void Skidmarks::UpdateMesh() {
    // Slots 1 to 2, for example, become 8 vertices from vertex 4 on.
    const std::size_t first = firstChanged * 4, count = (lastChanged - firstChanged + 1) * 4;
    marksMesh->UpdateColors(first, std::span(colors).subspan(first, count));
    if (!updateColorsOnly) {
        marksMesh->UpdateVertices(first, std::span(vertices).subspan(first, count));
        marksMesh->UpdateNormals(first, std::span(normals).subspan(first, count));
        marksMesh->UpdateTangents(first, std::span(tangents).subspan(first, count));
    }
    meshUpdated = updateColorsOnly = false;
}
