#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"

namespace engine {
struct NavigationMeshData;
}

/// For authoring: finds positions for light probes above the navigation mesh.
class LightProbesScatter : public engine::Component {
    ENGINE_CLASS(LightProbesScatter)
public:
    /// A grid over each triangle, and the triangles' vertices, without those inside static colliders; in this
    /// object's space and in random order.
    std::vector<engine::Vector3> CalculateLightProbesPositions(
        const engine::NavigationMeshData& navigation) const;

    int pointsLimit = 10000;  // of grid points
    float gridSize = 1, verticalOffset = 0.5f;
    bool secondLayer = false;  // all points once more, higher up
    float secondLayerOffset = 3;

private:
    std::vector<engine::Vector3> SampleNavigationMesh(const engine::NavigationMeshData& navigation) const;
};
