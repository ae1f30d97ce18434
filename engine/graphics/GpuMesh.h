// Internal: a mesh's memory on the GPU.
#pragma once

#include "engine/graphics/Gl.h"
#include "engine/graphics/Mesh.h"

namespace engine {

/// The lists of corners, by the places that shaders read them from.
struct Streams {
    enum : int {
        kPositions = 0,
        kNormals,
        kTangents,
        kColors,
        kSurfaces,
        kUv0,
        kJoints = 13,
        kWeights,
        kCount
    };
};

/// All lists lie one behind the other in one buffer, so that each can be replaced in part.
struct Mesh::GpuData {
    struct SubMesh {
        std::size_t firstByte = 0;
        GLsizei count = 0;
        GLenum topology = GL_TRIANGLES;
    };
    GlName array, vertices, indices;
    std::size_t bytes = 0, vertexBytes = 0;
    GLenum indexType = GL_UNSIGNED_SHORT;
    std::vector<SubMesh> subMeshes;
    bool rebuild = true, indicesChanged = true;
    struct Run {
        std::size_t first = 0, end = 0;  // corners that changed
    };
    std::array<Run, Streams::kCount> changed = {};
    std::size_t starts[Streams::kCount] = {};  // in the buffer
    int sizes[Streams::kCount] = {};           // bytes of each corner; 0 when the list is empty
    int order = 0;                             // a new number whenever the lists get other places
    // With another mesh's corners in place of ours, see MeshRenderer::ExtraVertices
    GlName extraArray;
    int extraOrder = 0;  // the other's, when the array was made

    ~GpuData() { Free(); }
    void Free();
    void Changed(int stream, std::size_t first, std::size_t count);
    /// Sends what changed, and binds the mesh for drawing. The instance attributes are the caller's.
    void Bind(const Mesh& mesh, const Mesh* extraVertices = nullptr);

private:
    void Send(const Mesh& mesh);
    void UploadIndices(const Mesh& mesh);
    void Attach(const Mesh& mesh, int stream) const;
    static std::span<const std::byte> List(const Mesh& mesh, int stream, int& size);
};

}  // namespace engine
