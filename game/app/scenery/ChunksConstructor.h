#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/Renderer.h"

namespace VQ::Utils {

/// Splits its object's mesh into square chunks at scene start, a few per frame, so that they can be culled separately.
/// Then it removes itself and the original mesh. Chunks get colliders if the object had one.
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
    int rebuildStep = 5;                 // one more chunk is built per frame
    std::shared_ptr<engine::Mesh> mesh;  // defaults to the mesh of the object's renderer
};

}  // namespace VQ::Utils
