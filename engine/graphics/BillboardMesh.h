// A dynamic mesh of camera-facing quads, in the vertex format of the shader "Particle".
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/graphics/Mesh.h"
#include "engine/graphics/Properties.h"

namespace engine {

class BillboardMesh {
public:
    /// Null until it is allocated.
    const Mesh* Get() const { return mesh.get(); }
    std::size_t Capacity() const { return positions.size(); }
    void Allocate(std::size_t vertexCount, std::span<const std::uint32_t> indices);

    /// The shader expands each vertex from `center` by `offset`: along the camera's axes, or, when `axis.w` is not
    /// 0, across and along that axis.
    void SetVertex(std::size_t index, Vector3 center, Color32 color, Vector2 uv, Vector2 offset,
                   Vector4 axis) {
        positions[index] = center;
        colors[index] = color;
        corners[index] = {uv.x, uv.y, offset.x, offset.y};
        axes[index] = axis;
    }
    /// Uploads the first vertices and draws that many quads.
    void Upload(std::size_t vertexCount, std::size_t quadCount);

private:
    std::shared_ptr<Mesh> mesh;
    std::vector<Vector3> positions;
    std::vector<Vector4> corners, axes;
    std::vector<Color32> colors;
};

/// Sets the properties of the shader "Particle" that all its users have.
void SetBillboardProperties(Properties& properties, std::shared_ptr<Texture> texture, bool additive,
                            float glow);

}  // namespace engine
