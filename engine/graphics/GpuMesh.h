// Internal: a mesh's vertex and index buffers.
#pragma once

#include "engine/graphics/Gl.h"
#include "engine/graphics/Mesh.h"

namespace engine {

/// The vertex streams, by attribute location.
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

/// The streams are stored one after another (not interleaved) in one buffer, so each can be updated
/// partially.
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
    struct Range {
        std::size_t first = 0, end = 0;  // dirty vertex range
    };
    std::array<Range, Streams::kCount> changed = {};
    std::size_t starts[Streams::kCount] = {};  // in the buffer
    int sizes[Streams::kCount] = {};           // bytes per vertex; 0 when the stream is empty
    int layoutVersion = 0;                     // changes whenever the streams move
    // The vertex array with another mesh's streams overriding ours, see MeshRenderer::ExtraVertices
    GlName extraArray;
    int extraLayoutVersion = 0;  // that mesh's layout version when the array was built

    ~GpuData() { Free(); }
    void Free();
    void Changed(int stream, std::size_t first, std::size_t count);
    /// Uploads what changed and binds the mesh for drawing. The caller sets the instance attributes.
    void Bind(const Mesh& mesh, const Mesh* extraVertices = nullptr);

private:
    void Upload(const Mesh& mesh);
    void UploadIndices(const Mesh& mesh);
    void Attach(const Mesh& mesh, int stream) const;
    static std::span<const std::byte> StreamBytes(const Mesh& mesh, int stream, int& size);
};

}  // namespace engine
