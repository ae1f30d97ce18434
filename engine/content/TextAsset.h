// Texts as assets: "AssetBundleServerURL.txt".
#pragma once

#include "engine/content/Asset.h"

namespace engine {

// The constructor takes over the text, and readers get a const reference that lasts as long as the
// asset.
class TextAsset : public Asset {
    ENGINE_CLASS(TextAsset)
public:
    TextAsset() = default;
    explicit TextAsset(std::string text) : text(std::move(text)) {}
    const std::string& Text() const { return text; }

private:
    std::string text;
};

}  // namespace engine
