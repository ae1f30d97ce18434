// Where the running game gets its content from.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/Bundle.h"

namespace engine {

class AssetLoading;
class FrameBudget;
struct PackedReference;

/// Opens bundles, and loads what is built into the application. One at a time, used while there is a World.
class Content {
public:
    /// `secondsPerFrame` is the main-thread loading budget; at least one asset is created per frame. Throws
    /// when the built-in content is missing or damaged.
    explicit Content(double secondsPerFrame = 0.004);
    ~Content();
    /// Throws when there is none.
    static Content& Current();

    // --- Built into the application: "ProjectContextTemplates/GameData"
    /// At once. Null when there is none of that path and class; throws when it is damaged.
    template <class T>
    std::shared_ptr<T> Resource(std::string_view path) {
        return std::dynamic_pointer_cast<T>(LoadNow(path, T::Class()));
    }
    Task<NewTree> LoadScene(std::string name) { return resources->LoadScene(std::move(name)); }

    // --- Bundles
    /// A path as in Files.h: below ContentFolder() for the application's own.
    Task<std::shared_ptr<Bundle>> OpenFile(std::string path);
    /// With a hash, the cache is checked first and stores the download, and any other version is rejected.
    /// `progress` is called each frame with the bytes received.
    Task<std::shared_ptr<Bundle>> OpenWeb(std::string address, std::optional<Hash128> hash = {},
                                          std::function<void(std::int64_t)> progress = {});
    bool IsCached(Hash128 hash) const;
    /// In bytes. Cached bundles never expire, and only the disk limits them.
    struct CacheSpace {
        std::int64_t occupied = 0, free = 0;
    };
    CacheSpace MeasureCache() const;

    /// Releases all assets that nobody uses any more; it may take several frames.
    Task<> ReleaseUnused();

private:
    friend class AssetLoading;
    std::shared_ptr<Asset> LoadNow(std::string_view path, const ClassInfo& wanted);
    std::shared_ptr<Bundle> Open(std::unique_ptr<const BundleFile> file);
    /// In the requesting bundle, in the built-in content or in any open bundle.
    std::optional<AssetLoading> Find(const PackedReference& reference,
                                     const std::shared_ptr<Bundle>& requester) const;

    const std::shared_ptr<FrameBudget> budget;
    std::vector<std::weak_ptr<Bundle>> open;  // in the order in which they were opened
    const std::shared_ptr<Bundle> resources;
};

}  // namespace engine
