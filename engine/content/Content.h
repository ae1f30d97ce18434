// Where the running game gets its content from.
#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

#include "engine/content/Bundle.h"

namespace engine {

/// Opens bundles and loads what is built into the application. One at a time, made after the World, whose
/// frames make the assets that were asked for.
class Content {
public:
    struct Settings {
        std::filesystem::path folder;  // what the build has packed
        std::filesystem::path cache;   // for bundles from the web; empty: they are fetched each time
        double frameSeconds = 0.004;   // that making assets may take from a frame
    };
    explicit Content(Settings settings);
    ~Content();
    /// An Error when there is none.
    static Content& Current();

    // --- Built into the application, at once: "ProjectContextTemplates/GameData"
    /// Null when there is none of that path and class; an Error when it is damaged.
    template <class T>
    std::shared_ptr<T> Resource(std::string_view path);
    /// The built-in scene of that name, as Bundle::LoadScene gives it.
    Task<std::shared_ptr<NewTree>> LoadScene(std::string name);

    // --- Bundles
    /// The application's own content folder in addresses: "content:Android/common/localization".
    static constexpr std::string_view kFolder = "content:";
    /// From a file. The same file gives the same bundle as long as that is in use. Fails with a text for the
    /// log.
    Task<std::shared_ptr<Bundle>> OpenFile(std::string path);
    /// From a web address. With a hash the cache is asked first and keeps what came; a bundle that doesn't
    /// have that hash fails.
    Task<std::shared_ptr<Bundle>> OpenWeb(std::string address, std::optional<Hash128> hash = {});
    bool IsCached(Hash128 hash) const;

    /// Lets go of all assets that only the bundles still hold.
    void ReleaseUnused();

private:
    friend class Bundle;
    struct Data;
    std::unique_ptr<Data> data;
};

}  // namespace engine
