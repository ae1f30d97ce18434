#pragma once

#include <memory>
#include <string>

#include "engine/graphics/Renderer.h"
#include "engine/graphics/Sprite.h"

namespace Vequor::DecalSystem {

/// A sprite that lies on whatever is inside its box, projected along the object's -y axis. The MeshRenderer on the
/// same object draws it, and is added when it is missing.
class DecalBase : public engine::Component {
    ENGINE_CLASS(DecalBase)
public:
    engine::Bounds Bounds = {{}, engine::Vector3::One()};
    engine::Color color;
    int sortingOrder = 0;
    std::shared_ptr<engine::Sprite> sprite;  // without it, the whole of the material's texture
    bool NeedUpdate = true;

    virtual void UpdateDecal();
    static void RebuildAllDecals();
    /// Gives the object's x and z scale the sprite's proportions, and keeps their mean.
    void FixDecalSizeRatio();

    bool IsValid() const { return Renderer().SharedMesh() != nullptr; }
    int VertexCount() const;
    int TrianglesCount() const;
    std::shared_ptr<engine::Texture> CurrentTexture() const;
    engine::Rect RectUV() const { return sprite ? sprite->RelativeRect() : engine::Rect{0, 0, 1, 1}; }
    std::string SpriteName() const;
    std::string MeshName() const;

protected:
    void OnEnable() override;
    void OnDisable() override;
    engine::MeshRenderer& Renderer() const;

    std::shared_ptr<engine::Mesh> decalMesh;  // of the last build
};

/// Draws its box with a shader that projects the sprite onto the depth buffer. Every vertex carries the colour, and in
/// texture coordinate set 0 the sprite's tiling and offset.
class ScreenSpaceDecal : public DecalBase {
    ENGINE_CLASS(ScreenSpaceDecal)
public:
    void UpdateDecal() override;
    static engine::Vector4 GetTilingOffset(const engine::Sprite* sprite);

private:
    static std::shared_ptr<engine::Mesh> GenerateDecalMesh();
};

}  // namespace Vequor::DecalSystem
