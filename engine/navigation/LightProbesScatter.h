#pragma once

#include <span>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace engine {

struct NavigationMeshData;

/// Tells the lighting bake where a scene's light probes go: above its navigation mesh.
class LightProbesScatter : public Component {
    ENGINE_CLASS(LightProbesScatter)
public:
    /// A grid over each triangle, and the mesh's vertices, without those inside the static colliders among the
    /// scene's active components; in this object's space and in a random order that is the same each time.
    std::vector<Vector3> CalculateLightProbesPositions(const NavigationMeshData& navigation,
                                                       std::span<Component* const> scene) const;

    int pointsLimit = 10000;  // of grid points
    float gridSize = 1, verticalOffset = 0.5f;
    bool secondLayer = false;  // all points once more, higher up
    float secondLayerOffset = 3;

private:
    std::vector<Vector3> SampleNavigationMesh(const NavigationMeshData& navigation) const;
};

}  // namespace engine
