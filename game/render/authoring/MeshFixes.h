// Components that adjust imported models when a scene loads.
#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"
#include "game/util/scene/TemplateReplacement.h"

/// Enlarges the bounds of the meshes on and below its object while it is enabled, for shaders that move vertices.
class BoundsCompensate : public engine::Component {
    ENGINE_CLASS(BoundsCompensate)
public:
    /// Without `compensate` it restores the true bounds.
    void FixBounds(bool compensate) const;

protected:
    void OnEnable() override { FixBounds(true); }
    void OnDisable() override { FixBounds(false); }

private:
    float sizeMultiplier = 1.1f;
};

/// On a renderer of a LodGroup: gives the renderers of its level the baked lighting of level 0.
class LightmappedLOD : public engine::Component {
    ENGINE_CLASS(LightmappedLOD)
public:
    void RendererInfoTransfer() const;

protected:
    void OnCreate() override { RendererInfoTransfer(); }
};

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
