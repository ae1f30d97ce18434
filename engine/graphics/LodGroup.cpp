/*
 * Switches renderers on and off through their hiddenByLod flag, according to how much of the
 * screen height the group covers. Enabled groups stand in the shared render list, and Choose picks
 * a level for a camera. The last applied level is remembered in shown, so flags are rewritten only
 * when it changes; -1 forces the next Choose to apply them.
 */
#include "engine/graphics/LodGroup.h"

#include <algorithm>

#include "engine/graphics/RenderList.h"

namespace engine {

void LodGroup::OnEnable() {
    RenderList::Add(RenderList::Get().lodGroups, this);
}
void LodGroup::OnDisable() {
    RenderList::Remove(RenderList::Get().lodGroups, this);
    for (const Level& level : levels) {
        for (const auto& renderer : level.renderers) {
            if (renderer) renderer->hiddenByLod = false;
        }
    }
    shown = -1;
}

void LodGroup::SetLevels(std::vector<Level> list) {
    const bool isRunning = IsRunning();
    if (isRunning) OnDisable();  // what leaves the group is seen again
    levels = std::move(list);
    if (isRunning) OnEnable();
    RecalculateBounds();
}
void LodGroup::AddRenderers(int level, std::span<Renderer* const> renderers) {
    if (level < 0 || level >= static_cast<int>(levels.size()))
        throw Error("there is no such level of detail");
    for (Renderer* renderer : renderers)
        levels[level].renderers.emplace_back(renderer);
    shown = -1;
}

void LodGroup::RecalculateBounds() {
    bool any = false;
    Bounds world;
    for (const Level& level : levels) {
        for (const auto& renderer : level.renderers) {
            if (!renderer) continue;
            // The first box replaces the default one, which would otherwise be counted in.
            if (!any) world = renderer->WorldBounds();
            world.Include(renderer->WorldBounds());
            any = true;
        }
    }
    // Kept in local space, so the bounds follow the object when it moves.
    bounds = any ? Transformed(world, GetObject().WorldToLocal()) : Bounds();
}

void LodGroup::Choose(const Camera& camera, float bias) {
    // Bounds are not among the registered members, so they are worked out on first use.
    if (bounds == Bounds() && !levels.empty()) RecalculateBounds();
    int wanted = forced;
    if (wanted < 0) {
        const Bounds world = Transformed(bounds, GetObject().LocalToWorld());
        const float size = 2 * std::max({world.extents.x, world.extents.y, world.extents.z});
        const float distance = Distance(world.center, camera.GetObject().Position());
        // The height of the view at the group's distance. A size of 2 at distance 10 with a field
        // of view of 60 degrees gives 2 / 11.55 = 0.17, so levels with screenHeight 0.5 and 0.1
        // select level 1. A bias of 3 raises this to 0.52 and selects level 0. The minimum
        // distance prevents division by zero.
        const float viewHeight = camera.orthographic ? 2 * camera.orthographicSize
                                                     : 2 * std::max(distance, 0.01f) *
                                                           std::tan(camera.fieldOfView * 0.5f * kRadians);
        wanted = 0;
        while (wanted < static_cast<int>(levels.size()) &&
               size * bias / viewHeight < levels[wanted].screenHeight)
            ++wanted;
    }
    if (wanted == shown) return;
    shown = wanted;
    // A renderer may serve on several levels.
    for (const Level& level : levels) {
        for (const auto& renderer : level.renderers) {
            if (renderer) renderer->hiddenByLod = true;
        }
    }
    // Too small for the last level, or forced past it: everything stays hidden.
    if (wanted >= static_cast<int>(levels.size())) return;
    // Showing comes after hiding, or a renderer shared with another level would end up hidden.
    for (const auto& renderer : levels[wanted].renderers) {
        if (renderer) renderer->hiddenByLod = false;
    }
}

}  // namespace engine

ENGINE_MEMBERS(engine::LodGroup::Level) {
    members.Field("screenHeight", &Level::screenHeight);
    members.Field("renderers", &Level::renderers);
}
ENGINE_MEMBERS(engine::LodGroup, engine::Component) {
    members.Field("levels", &LodGroup::levels);
}
