// Loads what stands in asset bundles, with all bundles that it needs: vehicles, camouflages, sounds, texts, scenes.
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
    /// The same for an address that is used as it stands.
    static void SetSourceAssetBundleAbsoluteDirectory(std::string_view absolutePath);
    /// A folder of bundles inside the game's own content; `relativePath` begins with "/".
    static void SetSourceAssetBundleDirectory(std::string_view relativePath);
    /// The one that the text "AssetBundleServerURL" of the built-in content names.
    static void SetDevelopmentAssetBundleServer();
    /// With the platform's folder and "/".
    static const std::string& BaseDownloadingURL();
    static void SetBaseDownloadingURL(std::string_view address);
    /// Asked for each bundle; the first that gives an address counts.
    using OverrideBaseDownloadingURLDelegate =
        engine::Delegate<std::optional<std::string>(const std::string& bundle)>;
    static std::vector<OverrideBaseDownloadingURLDelegate>& OverrideBaseDownloadingURL();
    /// Of bundles that come as "icons.hd" and "icons.sd", the first of these that there is.
    static void SetActiveVariants(std::vector<std::string> variants);

    /// Loads the manifest, which must be there before anything else loads. False, and a logged reason, when it can't be.
    static engine::Task<bool> Initialize();
    /// Null before that.
    static std::shared_ptr<engine::BundleManifest> AssetBundleManifestObject();
    /// The bundle of that name, else the first whose name begins so; empty, and a logged error, when there is none.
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
    /// A scene's objects, detached: LoadLevelAsync is quick while somebody keeps them.
    static engine::Task<engine::NewTree> LoadObjectsAsync(std::string bundleName, std::string levelName);
    /// Replaces the scenes by this one, or adds it. Its services are those of the application and the extra ones. False
    /// when it can't be loaded; then the old scenes stay.
    static engine::Task<bool> LoadLevelAsync(std::string bundleName, std::string levelName, bool isAdditive,
                                             engine::ExtraBindings extraBindings = {});

    /// Whether it is open.
    static bool IsAssetBundleDownloaded(const std::string& bundleName);
    /// Closes the bundle, and what it needed, once this was called as often as something was loaded from it. What was
    /// loaded stays.
    static void UnloadAssetBundle(std::string_view bundleName);
    /// Brings every bundle from the web that the cache doesn't hold in its present version.
    static engine::Task<> CachingBundles();

private:
    using Opening = engine::Task<std::shared_ptr<engine::Bundle>>;
    struct OpenedBundle {
        Opening opening;
        int references = 0;
        std::vector<std::string> dependencies;  // each with a reference of ours
    };

    void Construct(engine::Container& container);

    /// Null when it, or a bundle that it needs, can't be opened; `wanted` is for the log.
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
