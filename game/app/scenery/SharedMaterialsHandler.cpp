/*
 * Replaces the materials of an object's renderers with private copies and remembers them in
 * sharedMaterials. OnStart makes one copy per original material, so renderers that shared a
 * material still share one; detached and tagged renderers get their own. The setters then loop
 * over that list instead of the renderers, so they have no effect before OnStart has run.
 */
#include "game/app/scenery/SharedMaterialsHandler.h"

#include <algorithm>
#include <map>

#include "engine/base/Log.h"
#include "engine/graphics/LodGroup.h"

using namespace engine;

ENGINE_MEMBERS(SharedMaterialsHandler, engine::Component) {
    members.Field("detachedList", &SharedMaterialsHandler::detachedList);
}

// If there is a LOD group, its levels alone decide, and renderers outside them are not returned.
// Otherwise all mesh renderers on and below the object count.
std::vector<Renderer*> SharedMaterialsHandler::FindRenderers() const {
    std::vector<Renderer*> found;
    if (const auto* group = GetObject().GetInChildren<LodGroup>()) {
        for (const LodGroup::Level& level : group->Levels()) {
            for (const auto& renderer : level.renderers) {
                // One renderer may be in several LODs.
                if (renderer && std::find(found.begin(), found.end(), renderer.Get()) == found.end())
                    found.push_back(renderer.Get());
            }
        }
        return found;
    }
    for (MeshRenderer* renderer : GetObject().GetAllInChildren<MeshRenderer>(true))
        found.push_back(renderer);
    return found;
}

void SharedMaterialsHandler::OnStart() {
    for (const auto& renderer : detachedList) {
        // Detached renderers come first and are skipped below. Unlike the others, they get their
        // material even while inactive.
        if (renderer && renderer->SharedMaterial()) sharedMaterials.push_back({renderer->OwnMaterial()});
    }
    // Leads from an original to its copy. Four renderers, three using one material and one
    // another, end up with two copies and two entries in sharedMaterials.
    std::map<std::shared_ptr<Material>, std::shared_ptr<Material>> copies;
    for (Renderer* renderer : FindRenderers()) {
        const bool isDetached =
            std::find(detachedList.begin(), detachedList.end(), renderer) != detachedList.end();
        const std::shared_ptr<Material> original = renderer->SharedMaterial();
        // Inactive renderers keep the original material, so the setters do not reach them.
        if (isDetached || !original || !renderer->GetObject().IsActiveInTree()) continue;
        if (renderer->GetObject().Tag() == IGNORE_TAG) {
            sharedMaterials.push_back({renderer->OwnMaterial()});
            continue;
        }
        // A reference into the map: the first renderer with this original finds null and fills the
        // entry, the following ones reuse it.
        std::shared_ptr<Material>& copy = copies[original];
        if (!copy) {
            copy = original->Copy();
            sharedMaterials.push_back({copy});
        }
        renderer->SetSharedMaterial(copy);
    }
}

void SharedMaterialsHandler::EnableKeyword(std::string_view keyword, bool enable) {
    for (const auto& each : sharedMaterials)
        each.material->SetKeyword(Keyword(keyword), enable);
}
void SharedMaterialsHandler::SetTexture(PropertyName name, std::shared_ptr<Texture> texture) {
    for (const auto& each : sharedMaterials)
        each.material->SetTexture(name, texture);
}
void SharedMaterialsHandler::SetTextureScale(PropertyName name, Vector2 scale) {
    for (const auto& each : sharedMaterials)
        each.material->SetTextureScale(name, scale);
}
void SharedMaterialsHandler::SetFloat(PropertyName name, float value) {
    for (const auto& each : sharedMaterials)
        each.material->SetFloat(name, value);
}
void SharedMaterialsHandler::SetColor(PropertyName name, Color color) {
    for (auto& each : sharedMaterials) {
        if (!each.material->Has(name)) continue;
        // Remembered on the first call only. After red is painted blue and then green, ResetColor
        // still brings back red.
        if (!each.defaultColor) each.defaultColor = each.material->GetColor(name);
        each.material->SetColor(name, color);
    }
}
void SharedMaterialsHandler::ResetColor(PropertyName name) {
    for (const auto& each : sharedMaterials) {
        // Materials that SetColor never changed have no remembered colour and are left alone.
        if (each.defaultColor) each.material->SetColor(name, *each.defaultColor);
    }
}

SharedMaterialsHandler* SharedMaterialsHandler::TryGetHandler(const Component& context) {
    auto* handler = context.GetObject().Get<SharedMaterialsHandler>();
    if (!handler) LogError("SharedMaterialsHandler not found: {0}", context.Label());
    return handler;
}
