/*
 * Finds the level that holds this object's renderer, then copies light probe use, lightmap and
 * lightmap placement from level 0 to that level's renderers, paired by their position in the
 * lists.
 */
#include "game/render/meshes/LightmappedLOD.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/graphics/LodGroup.h"
#include "engine/graphics/Renderer.h"

using namespace engine;
ENGINE_MEMBERS(LightmappedLOD, engine::Component) {}

void LightmappedLOD::RendererInfoTransfer() const {
    const Handle<Renderer> currentRenderer = GetObject().Get<MeshRenderer>();
    const auto* const group = GetObject().GetInParents<LodGroup>();
    if (!currentRenderer || !group) return;
    const auto& levels = group->Levels();
    // The search runs backwards, so a renderer that is listed in several levels counts for the
    // last of them.
    const auto level = std::find_if(levels.rbegin(), levels.rend(), [&](const LodGroup::Level& candidate) {
        return std::ranges::count(candidate.renderers, currentRenderer) > 0;
    });
    if (level == levels.rend())
        return LogInfo("Lightmapped LOD : lod index not found on {0}", GetObject().Name());

    const std::vector<Handle<Renderer>>& sources = levels.front().renderers;
    for (std::size_t k = 0; k < level->renderers.size(); ++k) {
        Renderer* const renderer = level->renderers[k].Get();
        // Levels can differ in length: with two sources, a third renderer is logged and skipped,
        // while the others still get theirs.
        if (!renderer || k >= sources.size() || !sources[k]) {
            LogInfo("Lightmapped LOD : Error setting lightmap settings on {0}", GetObject().Name());
            continue;
        }
        renderer->SetUsesLightProbes(sources[k]->UsesLightProbes());
        renderer->SetLightmap(sources[k]->Lightmap(), sources[k]->LightmapScaleOffset());
    }
}
