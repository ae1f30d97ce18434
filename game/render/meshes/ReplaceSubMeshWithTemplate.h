#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"
#include "game/util/scene/TemplateReplacement.h"

/// Replaces children, by name, with copies of templates when it starts.
class ReplaceSubMeshWithTemplate : public engine::Component {
    ENGINE_CLASS(ReplaceSubMeshWithTemplate)
public:
    /// For authoring: one record without a template for each distinct name among the children.
    void Reset();

    std::vector<TemplateReplacement> replacements;

protected:
    void OnStart() override;
};
