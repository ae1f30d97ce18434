// A sticker without a mesh of its own: it is a second render pass over the vehicle's parts, projected onto their paint.
// So one template fits every vehicle and follows every plate of armour.
#pragma once

#include <memory>
#include <vector>

#include "engine/scene/Component.h"

namespace engine {
class Material;
class Renderer;
class Texture;
}  // namespace engine

/// Where a part shows stickers: on a child of that part, whose position is their centre.
class StickerArea : public engine::Component {
    ENGINE_CLASS(StickerArea)
public:
    float size = 0.5f;       // of a side, in metres
    bool fromAbove = false;  // else from the left and the right
};

/// Shows its texture in every StickerArea of its vehicle, until it is destroyed.
class ProjectedSticker : public engine::Component {
    ENGINE_CLASS(ProjectedSticker)
protected:
    void OnStart() override;
    void OnDestroy() override;

private:
    void Project(const StickerArea& area);

    std::shared_ptr<engine::Material> material;
    std::shared_ptr<engine::Texture> texture;
    std::vector<std::pair<engine::Handle<engine::Renderer>, std::shared_ptr<engine::Material>>> passes;
};
