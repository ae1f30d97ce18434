/*
 * When it starts, swaps named children for copies of templates, each copy taking over the world
 * pose, the local scale and the parent of the child it displaces. Reset only prepares the list of
 * names that OnStart works through.
 */
#include "game/render/meshes/ReplaceSubMeshWithTemplate.h"

#include <algorithm>

#include "engine/content/Template.h"

using namespace engine;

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
        // A record whose template is still null is skipped and its child stays, so a list fresh
        // from Reset changes nothing.
        if (!child || !replacement) continue;
        NewTree copy = replacement->Copy();
        copy.Root().SetPose(child->Position(), child->Rotation());
        copy.Root().SetLocalScale(child->LocalScale());
        copy.Place().SetParent(&GetObject());
        // The child goes last, because its pose and scale are read above.
        child->Destroy();
    }
}
