// Loads assets from bundles, together with their dependencies: vehicles, camouflages, sounds, texts, scenes.
//
//     AssetBundleManager::SetSourceAssetBundleURL(engine::ContentFolder());
//     if (!co_await AssetBundleManager::Initialize()) ...
//     auto decals = co_await AssetBundleManager::LoadGameAssetAsync<DecalOptionsAsset>("vehicles/decals", "DecalSettings");
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Log.h"
#include "engine/content/Bundle.h"
#include "engine/services/Container.h"
#include "game/app/HelpTools.h"

namespace AssetBundles {

/// "Android": the folder with this platform's bundles, and the name of their manifest.
std::string_view GetPlatformForAssetBundles();

/// A singleton with static operations, so any code can use it. A bundle can also be named by a prefix, and
/// stays open once opened. One that can't be opened fails for the rest of the run.
class AssetBundleManager : public engine::Component {
    ENGINE_CLASS(AssetBundleManager)
public:
    ENGINE_NESTED_ENUM(LogMode, All, JustErrors)
    static void SetLogMode(LogMode mode);

    // --- Where bundles come from
    /// A folder or a web address that holds one folder for each platform.
    static void SetSourceAssetBundleURL(std::string_view address);
    /// The same, without appending the platform folder.
    static void SetSourceAssetBundleAbsoluteDirectory(std::string_view absolutePath);
    /// A folder of bundles inside the game's own content; `relativePath` begins with "/".
    static void SetSourceAssetBundleDirectory(std::string_view relativePath);
    /// Uses the URL in the built-in text asset "AssetBundleServerURL".
    static void SetDevelopmentAssetBundleServer();
    /// With the platform's folder and "/".
    static const std::string& BaseDownloadingURL();
    static void SetBaseDownloadingURL(std::string_view address);
    /// Called for each bundle; the first non-empty URL wins.
    using OverrideBaseDownloadingURLDelegate =
        engine::Delegate<std::optional<std::string>(const std::string& bundle)>;
    static std::vector<OverrideBaseDownloadingURLDelegate>& OverrideBaseDownloadingURL();
    /// For bundles with variants ("icons.hd", "icons.sd"), the variants in order of preference.
    static void SetActiveVariants(std::vector<std::string> variants);

    /// Loads the manifest, which all other loads need. Logs the reason and returns false on failure.
    static engine::Task<bool> Initialize();
    /// Null before Initialize.
    static std::shared_ptr<engine::BundleManifest> AssetBundleManifestObject();
    /// The bundle with that name, else the first with that prefix. Logs an error and returns an empty name when there
    /// is none.
    static std::string FindAssetBundle(std::string_view startsWith);

    // --- Loading. What can't be loaded gives null, or nothing, and a logged error.
    template <class T>
    static engine::Task<std::shared_ptr<T>> LoadAssetAsync(std::string bundleName, std::string assetName) {
        std::shared_ptr<T> asset;
        const auto bundle = co_await OpenBundle(bundleName, assetName);
        try {
            if (bundle) asset = co_await bundle->template Load<T>(assetName);
        } catch (const engine::Error& error) {
            Report(error);
        }
        co_return asset;
    }
    /// From a bundle of this title.
    template <class T>
    static engine::Task<std::shared_ptr<T>> LoadGameAssetAsync(std::string_view bundleName,
                                                               std::string assetName) {
        return LoadAssetAsync<T>(HelpTools::GameBundle(bundleName), std::move(assetName));
    }
    /// All of that class, in the bundle's order.
    template <class T>
    static engine::Task<std::vector<std::shared_ptr<T>>> LoadAllGameAssetsAsync(std::string bundleName) {
        std::vector<std::shared_ptr<T>> all;
        const auto bundle = co_await OpenBundle(HelpTools::GameBundle(bundleName), "all " + T::Class().name);
        try {
            if (bundle) all = co_await bundle->template LoadAll<T>();
        } catch (const engine::Error& error) {
            Report(error);
        }
        co_return all;
    }
    /// The names of all of that class; loads none of them.
    template <class T>
    static engine::Task<std::vector<std::string>> ListGameAssetsAsync(std::string bundleName) {
        const auto bundle = co_await OpenBundle(HelpTools::GameBundle(bundleName), "the list");
        co_return bundle ? bundle->template AssetNames<T>() : std::vector<std::string>();
    }
    /// Preloads a scene's objects, detached. While they are held, LoadLevelAsync is fast.
    static engine::Task<engine::NewTree> LoadObjectsAsync(std::string bundleName, std::string levelName);
    /// Loads a scene, replacing the current ones or additively, with the application's services plus the extra
    /// bindings. On failure it returns false and the old scenes stay.
    static engine::Task<bool> LoadLevelAsync(std::string bundleName, std::string levelName, bool isAdditive,
                                             engine::ExtraBindings extraBindings = {});

    /// Whether it is open.
    static bool IsAssetBundleDownloaded(const std::string& bundleName);
    /// Releases one reference; the last one closes the bundle and its dependencies. Loaded assets stay valid.
    static void UnloadAssetBundle(std::string_view bundleName);
    /// Downloads every bundle whose current version is not in the cache.
    static engine::Task<> CachingBundles();

private:
    using Opening = engine::Task<std::shared_ptr<engine::Bundle>>;
    struct OpenedBundle {
        Opening opening;
        int references = 0;
        std::vector<std::string> dependencies;  // each holds one reference
    };

    void Construct(engine::Container& container);

    /// Null when the bundle or a dependency can't be opened; `wanted` is only for the log.
    static Opening OpenBundle(std::string name, std::string wanted);
    static Opening OpenAt(std::string name, std::string address, std::optional<engine::Hash128> hash);
    std::string AddressOf(const std::string& name) const;
    OpenedBundle& Request(const std::string& name);
    void Release(const std::string& name);
    std::string RemapVariantName(const std::string& name) const;
    const engine::BundleManifest& Manifest() const;
    void Note(engine::LogLevel level, std::string_view text) const;
    static void Report(const engine::Error& error);

    inline static engine::Handle<AssetBundleManager> instance;
    engine::Container* container = nullptr;
    LogMode logMode = LogMode::All;
    std::string baseDownloadingURL;
    std::vector<OverrideBaseDownloadingURLDelegate> overrides;
    std::vector<std::string> activeVariants;
    std::shared_ptr<engine::BundleManifest> manifest;
    std::map<std::string, OpenedBundle> bundles;
};

}  // namespace AssetBundles
