// Stickers that are part of a vehicle model, as the other titles of the family have them. TryActivate shows the one
// with that id; 0 shows none.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Component.h"

class GameData;
namespace engine {
class Shader;
class Texture;
}  // namespace engine

/// One object for each sticker.
class StickerKit : public engine::Component {
    ENGINE_CLASS(StickerKit)
public:
    virtual void TryActivate(int stickerId);

    int id = 0;
};

/// One object for all stickers, with a listed texture offset for each.
class StickerKitSK : public StickerKit {
    ENGINE_CLASS(StickerKitSK)
public:
    struct StickerOffset {
        ENGINE_RECORD(StickerOffset)
        int id = 0;
        engine::Vector2 value;
    };

    void TryActivate(int stickerId) override;

    std::vector<StickerOffset> offsets;
};

/// One object for all stickers, which are the cells of a grid in the texture, counted from 1.
class StickerKitFN : public StickerKit {
    ENGINE_CLASS(StickerKitFN)
public:
    void TryActivate(int stickerId) override;
    engine::Vector2 OffsetOf(int stickerId) const;

private:
    std::shared_ptr<engine::Shader> unlitDiffuseCutoutReference;
    std::shared_ptr<engine::Texture> mainTexture, alphaTexture;
    engine::Vector2 scaleTex = {1.5f, 1.5f}, offsetTex = {0, 0.5f};
    engine::Vector2 sizeGrid = {4, 4}, directionCell = {1, -1};
    std::string stickerMaterialName = "Material_sticker_FN";
    GameData* gameData = nullptr;
};

/// All objects of a model that are named for one sticker, such as "Stickers_12".
class StickerKitDR {
public:
    static std::vector<StickerKitDR> ParseList(engine::SceneObject& root);
    void TryActivate(int stickerId) const;

    int id = 0;
    std::vector<engine::Handle<engine::SceneObject>> transforms = {};
};
