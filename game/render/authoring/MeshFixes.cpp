/*
 * Three independent components change a model in place, each working from its own object. One
 * recomputes and may enlarge the bounds of shared meshes, one copies light probe and lightmap
 * settings between the levels of a LodGroup, and one puts template copies where named children
 * were. They share no state. A missing mesh, renderer, group, child or template leaves the part
 * concerned as it was.
 */
#include "game/render/authoring/MeshFixes.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/content/Template.h"
#include "engine/graphics/LodGroup.h"
#include "engine/graphics/Renderer.h"

using namespace engine;

ENGINE_MEMBERS(BoundsCompensate, engine::Component) {
    members.Field("sizeMultiplier", &BoundsCompensate::sizeMultiplier);
}

void BoundsCompensate::FixBounds(bool compensate) const {
    for (const MeshRenderer* renderer : GetObject().GetAllInChildren<MeshRenderer>(true)) {
        Mesh* const mesh = renderer->SharedMesh().get();
        if (!mesh) continue;
        // Starting from the true bounds keeps the enlargement from adding up when several
        // renderers share the mesh or the component is enabled again.
        mesh->RecalculateBounds();
        if (!compensate) continue;
        Bounds bounds = mesh->GetBounds();
        // The minimum comes before the multiplier, since scaling alone would leave a flat mesh
        // flat: an extent of 0 becomes 0.5, then 0.55 with the default 1.1.
        bounds.extents.y = std::max(bounds.extents.y, 0.5f);
        mesh->SetBounds({bounds.center, bounds.extents * sizeMultiplier});
    }
}

ENGINE_MEMBERS(LightmappedLOD, engine::Component) {}

void LightmappedLOD::RendererInfoTransfer() const {
    const Handle<Renderer> currentRenderer = GetObject().Get<MeshRenderer>();
    const auto* const group = GetObject().GetInParents<LodGroup>();
    if (!currentRenderer || !group) return;
    const auto& levels = group->Levels();
    // The search runs from the last level back, so a renderer listed in several levels counts as
    // part of the one with the highest index.
    const auto level = std::find_if(levels.rbegin(), levels.rend(), [&](const LodGroup::Level& candidate) {
        return std::ranges::count(candidate.renderers, currentRenderer) > 0;
    });
    if (level == levels.rend())
        return LogInfo("Lightmapped LOD : lod index not found on {0}", GetObject().Name());

    // A level was found, so there is a front one. Renderers pair up by position: number k of this
    // level takes its settings from number k of level 0, which makes the order of both lists
    // matter.
    const std::vector<Handle<Renderer>>& sources = levels.front().renderers;
    for (std::size_t k = 0; k < level->renderers.size(); ++k) {
        Renderer* const renderer = level->renderers[k].Get();
        if (!renderer || k >= sources.size() || !sources[k]) {
            LogInfo("Lightmapped LOD : Error setting lightmap settings on {0}", GetObject().Name());
            continue;
        }
        renderer->SetUsesLightProbes(sources[k]->UsesLightProbes());
        renderer->SetLightmap(sources[k]->Lightmap(), sources[k]->LightmapScaleOffset());
    }
}

ENGINE_MEMBERS(ReplaceSubMeshWithTemplate, engine::Component) {
    members.Field("replacements", &ReplaceSubMeshWithTemplate::replacements);
}

void ReplaceSubMeshWithTemplate::Reset() {
    replacements.clear();
    for (const SceneObject* child : GetObject().Children()) {
        if (!std::ranges::count(replacements, child->Name(), &TemplateReplacement::childName))
            replacements.push_back({child->Name(), nullptr});
    }
}

void ReplaceSubMeshWithTemplate::OnStart() {
    for (const auto& [childName, replacement] : replacements) {
        SceneObject* const child = GetObject().Find(childName);
        // A record without a template, as Reset creates them, keeps its child.
        if (!child || !replacement) continue;
        NewTree copy = replacement->Copy();
        copy.Root().SetPose(child->Position(), child->Rotation());
        copy.Root().SetLocalScale(child->LocalScale());
        copy.Place().SetParent(&GetObject());
        // The child goes last because the copy takes its pose and scale from it.
        child->Destroy();
    }
}
