/*
 * Keeps a mesh's vertex streams and indices in OpenGL buffers and binds them for a draw. Bind is
 * the entry: it lets Upload send what is new, may then drop the CPU lists, and binds a vertex
 * array. Edits reach Upload through two flags and the ranges gathered by Changed: `rebuild` lays
 * out the vertex buffer afresh, while a range rewrites only its own bytes. Attach works from the
 * `starts` and `sizes` of the last rebuild, so it does not need the lists themselves.
 */
#include "engine/graphics/GpuMesh.h"

#include <algorithm>
#include <vector>

namespace engine {
namespace {

/// Assigning `{}` to a vector would keep its memory.
template <class... Containers>
void FreeMemory(Containers&... containers) {
    ((containers = Containers()), ...);
}

}  // namespace

void Mesh::GpuData::Free() {
    // `vertices` tells whether this mesh was counted in the current context. A name from an
    // earlier context tests false and leaves the counters alone.
    if (vertices) {
        Gl::meshBytes -= bytes;
        --Gl::meshes;
    }
    vertices.Delete(glDeleteBuffers);
    indices.Delete(glDeleteBuffers);
    array.Delete(glDeleteVertexArrays);
    extraArray.Delete(glDeleteVertexArrays);
    extraLayoutVersion = 0;
    bytes = 0;
}

void Mesh::GpuData::Changed(int stream, std::size_t first, std::size_t count) {
    Range& dirty = changed[stream];
    // An empty range is replaced, not widened, since its first of 0 would pull the start down to
    // vertex 0. From empty, vertices 10 to 15 (end excluded) and then 20 to 22 give {10, 22}.
    if (dirty.first == dirty.end) dirty = {first, first + count};
    dirty = {std::min(dirty.first, first), std::max(dirty.end, first + count)};
}

// `size` receives the bytes per vertex; 0 tells the callers to skip the stream. The span is a view
// into the mesh's own lists.
std::span<const std::byte> Mesh::GpuData::StreamBytes(const Mesh& mesh, int stream, int& size) {
    const auto list = [&](const auto& values) {
        size = values.empty() ? 0 : static_cast<int>(sizeof(values[0]));
        return std::as_bytes(std::span(values));
    };
    switch (stream) {
        case Streams::kPositions:
            return list(mesh.positions);
        case Streams::kNormals:
            return list(mesh.normals);
        case Streams::kTangents:
            return list(mesh.tangents);
        case Streams::kColors:
            return list(mesh.colors);
        case Streams::kSurfaces:
            return list(mesh.surfaces);
        case Streams::kJoints:
            return list(mesh.vertexJoints);
        case Streams::kWeights:
            // Both share one list of 8 bytes a vertex: four joints, then four weights from byte 4
            // on, which Attach sets up together.
            size = 0;
            return {};  // beside the joints
        default:
            break;
    }
    const int set = stream - Streams::kUv0;
    size = mesh.uvSizes[set] * static_cast<int>(sizeof(float));
    return std::as_bytes(std::span(mesh.uvs[set]));
}

// OpenGL records the buffer bound to GL_ARRAY_BUFFER along with the pointer, so the caller must
// bind that buffer and the vertex array first. An empty stream is left as it was, hence the
// callers disable the attributes beforehand.
void Mesh::GpuData::Attach(const Mesh& mesh, int stream) const {
    const auto at = [&](std::size_t more = 0) { return BufferOffset{starts[stream] + more}; };
    const GLuint location = static_cast<GLuint>(stream);
    if (sizes[stream] == 0) return;
    Enqueue(glEnableVertexAttribArray, location);
    switch (stream) {
        case Streams::kPositions:
        case Streams::kNormals:
            Enqueue(glVertexAttribPointer, location, 3, GL_FLOAT, false, 12, at());
            break;
        case Streams::kTangents:
            Enqueue(glVertexAttribPointer, location, 4, GL_FLOAT, false, 16, at());
            break;
        case Streams::kColors:
        case Streams::kSurfaces:
            Enqueue(glVertexAttribPointer, location, 4, GL_UNSIGNED_BYTE, true, 4, at());
            break;
        case Streams::kJoints:
            Enqueue(glVertexAttribIPointer, location, 4, GL_UNSIGNED_BYTE, 8, at());
            Enqueue(glEnableVertexAttribArray, Streams::kWeights);
            Enqueue(glVertexAttribPointer, Streams::kWeights, 4, GL_UNSIGNED_BYTE, true, 8, at(4));
            break;
        default:
            Enqueue(glVertexAttribPointer, location, mesh.uvSizes[stream - Streams::kUv0], GL_FLOAT, false,
                    sizes[stream], at());
    }
}

void Mesh::GpuData::UploadIndices(const Mesh& mesh) {
    const bool isShort = mesh.vertexCount <= 0xFFFF;
    indexType = isShort ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT;
    subMeshes.clear();
    std::vector<std::uint32_t> all;
    for (int i = 0; i < mesh.SubMeshCount(); ++i) {
        const std::vector<std::uint32_t> triangulated =
            mesh.subMeshes[i].topology == Topology::Quads ? mesh.Triangles(i) : std::vector<std::uint32_t>();
        const auto& list = triangulated.empty() ? mesh.subMeshes[i].indices : triangulated;
        // The offset counts bytes in the joined list: after 6 short indices the next submesh
        // starts at byte 12.
        subMeshes.push_back(
            {all.size() * (isShort ? 2 : 4), static_cast<GLsizei>(list.size()),
             mesh.subMeshes[i].topology == Topology::Lines ? GLenum(GL_LINES) : GLenum(GL_TRIANGLES)});
        all.insert(all.end(), list.begin(), list.end());
    }
    const GLenum usage = mesh.isDynamic ? GL_DYNAMIC_DRAW : GL_STATIC_DRAW;
    // The element buffer binding belongs to the vertex array, so without this the indices would be
    // attached to whichever array was bound last.
    Gl::BindVertexArray(array.value);
    Enqueue(glBindBuffer, GL_ELEMENT_ARRAY_BUFFER, indices.value);
    if (isShort) {
        const std::vector<std::uint16_t> narrow(all.begin(), all.end());
        Enqueue(glBufferData, GL_ELEMENT_ARRAY_BUFFER, narrow.size() * 2, CopyOf(narrow), usage);
    } else {
        Enqueue(glBufferData, GL_ELEMENT_ARRAY_BUFFER, all.size() * 4, CopyOf(all), usage);
    }
    Gl::meshBytes -= bytes;
    bytes = vertexBytes + all.size() * (isShort ? 2 : 4);
    Gl::meshBytes += bytes;
    indicesChanged = false;
}

void Mesh::GpuData::Upload(const Mesh& mesh) {
    if (!vertices) {
        vertices.Generate(glGenBuffers);
        indices.Generate(glGenBuffers);
        array.Generate(glGenVertexArrays);
        ++Gl::meshes;
        rebuild = indicesChanged = true;
    }
    if (rebuild) {
        std::size_t end = 0;
        // Lays the streams end to end: with 100 vertices, positions take 1200 bytes and normals
        // start at 1200.
        for (int stream = 0; stream < Streams::kCount; ++stream) {
            starts[stream] = end;
            end += StreamBytes(mesh, stream, sizes[stream]).size();
        }
        vertexBytes = end;
        Gl::BindVertexArray(array.value);
        Enqueue(glBindBuffer, GL_ARRAY_BUFFER, vertices.value);
        Enqueue(glBufferData, GL_ARRAY_BUFFER, end, nullptr,
                mesh.isDynamic ? GL_DYNAMIC_DRAW : GL_STATIC_DRAW);
        // The array remembers the previous layout, and a stream that has become empty since would
        // stay enabled with a stale offset.
        for (int stream = 0; stream < Streams::kCount; ++stream)
            Enqueue(glDisableVertexAttribArray, stream);
        for (int stream = 0; stream < Streams::kCount; ++stream) {
            int size;
            const std::span<const std::byte> list = StreamBytes(mesh, stream, size);
            if (size) Enqueue(glBufferSubData, GL_ARRAY_BUFFER, starts[stream], list.size(), CopyOf(list));
            Attach(mesh, stream);
            changed[stream] = {};
        }
        rebuild = false;
        static int last = 0;
        // The counter is shared by all meshes, so Bind notices by one comparison both that the
        // other mesh moved its streams and that a different mesh is passed.
        layoutVersion = ++last;
        // Our streams moved too, so the combined array is outdated. Uploaded layouts count from 1,
        // so 0 matches none.
        extraLayoutVersion = 0;
    } else {
        for (int stream = 0; stream < Streams::kCount; ++stream) {
            Range& dirty = changed[stream];
            if (dirty.first == dirty.end) continue;
            int size;
            const std::span<const std::byte> list = StreamBytes(mesh, stream, size);
            if (size) {
                Enqueue(glBindBuffer, GL_ARRAY_BUFFER, vertices.value);
                // Positions of vertices 10 to 15 are 60 bytes from byte 120. The range must lie
                // within the list, so a changed vertex count needs `rebuild` instead.
                const auto range = list.subspan(dirty.first * size, (dirty.end - dirty.first) * size);
                Enqueue(glBufferSubData, GL_ARRAY_BUFFER, starts[stream] + dirty.first * size, range.size(),
                        CopyOf(range));
            }
            dirty = {};
        }
    }
    if (indicesChanged) UploadIndices(mesh);
}

void Mesh::GpuData::Bind(const Mesh& mesh, const Mesh* extraVertices) {
    // A mesh whose CPU copy was freed has nothing left to upload.
    if (!mesh.positions.empty() || !vertices) Upload(mesh);
    // With the positions gone, later calls skip both this and the upload. `uvSizes` is kept
    // because Attach still reads it.
    if (!mesh.readable && !mesh.isDynamic && !mesh.positions.empty()) {
        Mesh& freed = const_cast<Mesh&>(mesh);  // nobody may read them any more
        FreeMemory(freed.positions, freed.normals, freed.tangents, freed.colors, freed.surfaces,
                   freed.vertexJoints);
        for (auto& uv : freed.uvs)
            FreeMemory(uv);
        for (auto& subMesh : freed.subMeshes)
            FreeMemory(subMesh.indices);
    }
    if (!extraVertices) {
        Gl::BindVertexArray(array.value);
        return;
    }
    GpuData& other = extraVertices->Gpu();
    // Must precede the comparison, since it may give the other mesh a new layout version.
    other.Upload(*extraVertices);
    if (extraLayoutVersion != other.layoutVersion || !extraArray) {
        if (!extraArray) extraArray.Generate(glGenVertexArrays);
        Gl::BindVertexArray(extraArray.value);
        // The indices remain ours. UploadIndices refills this same buffer, so new indices need no
        // new array.
        Enqueue(glBindBuffer, GL_ELEMENT_ARRAY_BUFFER, indices.value);
        for (int stream = 0; stream < Streams::kCount; ++stream)
            Enqueue(glDisableVertexAttribArray, stream);
        for (int stream = 0; stream < Streams::kCount; ++stream) {
            const bool theirs = other.sizes[stream] != 0;
            // Their stream wins where they have one. Buffer, offsets and sizes must come from the
            // same mesh.
            Enqueue(glBindBuffer, GL_ARRAY_BUFFER, theirs ? other.vertices.value : vertices.value);
            (theirs ? other : *this).Attach(theirs ? *extraVertices : mesh, stream);
        }
        extraLayoutVersion = other.layoutVersion;
    }
    Gl::BindVertexArray(extraArray.value);
}

}  // namespace engine
