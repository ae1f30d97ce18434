// A mesh as plain arrays: what recipes build, bundles hold and worker threads may touch.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "engine/base/Bytes.h"
#include "engine/base/Math.h"

namespace engine {

class Mesh;

struct MeshData {
    std::vector<Vector3> positions, normals;
    std::vector<Color32> colors, surfaces;  // see Mesh::Surfaces
    std::vector<Vector2> uv;
    std::vector<std::vector<Vector4>> extraUvs;  // sets 1 and up; unused ones are empty
    std::vector<std::vector<std::uint32_t>> subMeshes;

    static MeshData From(const Mesh& mesh);
    std::shared_ptr<Mesh> MakeMesh() const;
    void Write(ByteWriter& bytes) const;
    /// Throws when the bytes are damaged.
    static MeshData Read(ByteReader& reader);
};

}  // namespace engine
