#pragma once

#include <functional>
#include <memory>

#include "engine/content/Asset.h"

namespace engine {

/// What an asset or scene gets in place of a referenced asset of this class that is missing or damaged, so that it
/// still loads. Without a placeholder such a reference fails the whole. Registered once, beside the class:
///     static const AssetPlaceholder missingTextures(Texture::Class(), &Texture::Missing);
class AssetPlaceholder {
public:
    using Get = std::function<std::shared_ptr<Asset>()>;

    AssetPlaceholder(const ClassInfo& assetClass, Get get);
    /// The placeholder for the asset at `path`, which logs `problem` the first time; null when its class has none.
    static std::shared_ptr<Asset> For(const std::string& className, const std::string& path,
                                      std::string_view problem);
};

}  // namespace engine
