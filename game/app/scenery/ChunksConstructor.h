#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/Renderer.h"

namespace VQ::Utils {

/// Cuts the mesh of its object into square pieces when the scene starts, a few in each frame, so that cameras draw only
/// those that they see. Then it goes, and the whole mesh with it. The pieces of an object with a collider get colliders.
class ChunksConstructor : public engine::Component {
    ENGINE_CLASS(ChunksConstructor)
protected:
    void OnStart() override;

private:
    struct Triangle {
        int subMesh;
        std::uint32_t vertexIndices[3];
    };
    engine::Routine RebuildChunksRoutine(engine::Handle<engine::MeshRenderer> source);
    /// Removes the triangles with a vertex in the box from the list; null when there are none.
    std::shared_ptr<engine::Mesh> BuildChunk(const engine::Bounds& box,
                                             std::vector<Triangle>& triangles) const;
    void BatchStaticMeshes();

    int chunkSize = 500;                 // along each side, in the mesh's own units
    int rebuildStep = 5;                 // one more is tried in each frame
    std::shared_ptr<engine::Mesh> mesh;  // that of the object's renderer when there is none
};

}  // namespace VQ::Utils
