// A sticker without a mesh of its own: it is a second render pass over the part that carries it, projected from both
// sides. So one template fits every vehicle and follows every plate of armour.
#pragma once

#include <memory>
#include <vector>

#include "engine/scene/Component.h"

namespace engine {
class Material;
class Renderer;
class Texture;
}  // namespace engine

/// On a sticker parent: its position is the centre of the sticker.
class StickerArea : public engine::Component {
    ENGINE_CLASS(StickerArea)
public:
    float size = 0.5f;  // of a side, in metres
};

class ProjectedSticker : public engine::Component {
    ENGINE_CLASS(ProjectedSticker)
protected:
    void OnStart() override;
    void OnDestroy() override;

private:
    std::shared_ptr<engine::Material> material;
    std::shared_ptr<engine::Texture> picture;
    std::vector<engine::Handle<engine::Renderer>> covered;
};
