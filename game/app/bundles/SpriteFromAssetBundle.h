#pragma once

#include <string>

#include "engine/scene/Component.h"
#include "engine/scene/Task.h"

/// Fills the image of its object from an atlas in a bundle of this title. Without an `assetName` there is no atlas: each
/// sprite is an image file of its own, so that large ones load only when they are shown.
class SpriteFromAssetBundle : public engine::Component {
    ENGINE_CLASS(SpriteFromAssetBundle)
public:
    /// The image stays as it is when there is no such sprite.
    engine::Task<> SetSpriteFromAtlas(std::string spriteName);

private:
    std::string assetBundleName, assetName;
};
