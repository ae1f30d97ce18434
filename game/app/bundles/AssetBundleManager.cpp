/*
 * Finds, opens and counts references to asset bundles through one shared instance, which Construct
 * must have set before the functions that use it are called. The source address is set first, then
 * Initialize loads the manifest on which name lookup, variants and dependencies rest. A load
 * resolves a name prefix to a bundle, picks its variant, and lets Request open it together with
 * its dependencies, after which OpenBundle waits for them. Release undoes what Request counted and
 * drops a bundle with its last reference.
 */
#include "game/app/bundles/AssetBundleManager.h"

#include <climits>

#include "engine/base/Text.h"
#include "engine/content/Content.h"
#include "engine/content/TextAsset.h"
#include "engine/system/Device.h"
#include "engine/system/Files.h"

using namespace engine;

ENGINE_MEMBERS(AssetBundles::AssetBundleManager, engine::Component) {
    members.Construct(&AssetBundleManager::Construct);
}

namespace AssetBundles {
namespace {

// Names are appended directly to these addresses, so they must end in a slash; one that is already
// there is not doubled.
std::string WithSlash(std::string address) {
    if (!address.ends_with('/')) address += '/';
    return address;
}

/// "icons" of "icons.hd"
std::string_view BaseName(std::string_view name) {
    // Without a dot, find returns npos and the whole name is kept.
    return name.substr(0, name.find('.'));
}

}  // namespace

// The name serves both as the source's subfolder and as the name of the bundle that holds the
// manifest.
std::string_view GetPlatformForAssetBundles() {
    switch (CurrentPlatform()) {
        case Platform::Android:
            return "Android";
        case Platform::IPhone:
            return "iOS";
        case Platform::Web:
            return "WebGL";
        case Platform::Windows:
            return "Windows";
        case Platform::MacOs:
            return "OSX";
        case Platform::Linux:
            return "Linux";
    }
    return {};
}

void AssetBundleManager::Construct(Container& scope) {
    instance = this;
    container = &scope;
}

// --- Where bundles come from

void AssetBundleManager::SetLogMode(LogMode mode) {
    instance->logMode = mode;
}

void AssetBundleManager::SetSourceAssetBundleURL(std::string_view address) {
    std::string source(address);
    if (source.starts_with('/') || (source.size() > 1 && source[1] == ':')) source = "file://" + source;
    SetSourceAssetBundleAbsoluteDirectory(source);
}
// On Android, "/b" becomes "/b/Android/"; the last slash comes from SetBaseDownloadingURL.
void AssetBundleManager::SetSourceAssetBundleAbsoluteDirectory(std::string_view absolutePath) {
    SetBaseDownloadingURL(WithSlash(std::string(absolutePath)) + std::string(GetPlatformForAssetBundles()));
}
// Unlike the absolute form, this adds no platform folder.
void AssetBundleManager::SetSourceAssetBundleDirectory(std::string_view relativePath) {
    SetBaseDownloadingURL(ContentFolder().append(relativePath));
}
void AssetBundleManager::SetDevelopmentAssetBundleServer() {
    const auto text = Content::Current().Resource<TextAsset>("AssetBundleServerURL");
    const std::string_view address = text ? Trim(text->Text()) : "";
    // A missing resource and a blank one are treated alike: the error is logged and the previous
    // address stays in use.
    if (address.empty())
        instance->Note(LogLevel::Error, "Development Server URL could not be found.");
    else
        SetSourceAssetBundleURL(address);
}

const std::string& AssetBundleManager::BaseDownloadingURL() {
    return instance->baseDownloadingURL;
}
void AssetBundleManager::SetBaseDownloadingURL(std::string_view address) {
    instance->baseDownloadingURL = WithSlash(std::string(address));
}
// Returns the list itself, so callers change it in place. Its order matters, because AddressOf
// takes the first delegate that gives an address.
std::vector<AssetBundleManager::OverrideBaseDownloadingURLDelegate>&
AssetBundleManager::OverrideBaseDownloadingURL() {
    return instance->overrides;
}
void AssetBundleManager::SetActiveVariants(std::vector<std::string> variants) {
    instance->activeVariants = std::move(variants);
}

std::string AssetBundleManager::AddressOf(const std::string& name) const {
    for (const auto& override : overrides) {
        if (const auto address = override(name)) return WithSlash(*address) + name;
    }
    return baseDownloadingURL + name;
}

Task<bool> AssetBundleManager::Initialize() {
    const std::string name(GetPlatformForAssetBundles());
    instance->Note(LogLevel::Info, "Loading Asset Bundle Manifest: " + name);
    try {
        // The manifest bundle is opened without a hash, since hashes are only known from the
        // manifest. It also bypasses Request, so it has no entry in bundles and no reference
        // count.
        const auto bundle = co_await OpenAt(name, instance->AddressOf(name), {});
        const auto manifest = co_await bundle->Load<BundleManifest>("AssetBundleManifest");
        if (!manifest) throw Error(name + " holds no manifest");
        // Replaced only after a successful load; a failed call leaves an earlier manifest in
        // place.
        instance->manifest = manifest;
        co_return true;
    } catch (const Error& error) {
        Report(error);
    }
    co_return false;
}
std::shared_ptr<BundleManifest> AssetBundleManager::AssetBundleManifestObject() {
    return instance->manifest;
}
// Throws until Initialize has succeeded, so lookups and requests depend on that call.
const BundleManifest& AssetBundleManager::Manifest() const {
    if (!manifest)
        throw Error("Please initialize AssetBundleManifest by calling AssetBundleManager.Initialize()");
    return *manifest;
}

std::string AssetBundleManager::FindAssetBundle(std::string_view startsWith) {
    const auto& bundles = instance->Manifest().Bundles();
    // "scnb_vl2_10" also begins with "scnb_vl2_1".
    for (const auto& bundle : bundles) {
        if (bundle.name == startsWith || BaseName(bundle.name) == startsWith) return bundle.name;
    }
    // Only when no name fits exactly does a prefix count, and then the first in manifest order
    // wins.
    for (const auto& bundle : bundles) {
        if (bundle.name.starts_with(startsWith)) return bundle.name;
    }
    LogError("No assets bundle found with name starts with '{0}'", startsWith);
    return "";
}

// Picks the variant that comes first in activeVariants. With {"hd", "sd"}, "icons.sd" has rank 1
// and "icons.hd" rank 0, so "icons" and "icons.sd" both map to "icons.hd". A variant that is not
// active gets rank 2, the size of the list.
std::string AssetBundleManager::RemapVariantName(const std::string& name) const {
    const BundleManifest::Entry* best = nullptr;
    std::size_t bestRank = SIZE_MAX;
    for (const auto& bundle : Manifest().Bundles()) {
        const std::string_view base = BaseName(bundle.name);
        // Skips bundles without a variant and those with another base name.
        if (base == bundle.name || base != BaseName(name)) continue;
        const std::string_view variant = std::string_view(bundle.name).substr(base.size() + 1);
        const auto rank = static_cast<std::size_t>(
            std::find(activeVariants.begin(), activeVariants.end(), variant) - activeVariants.begin());
        // On equal rank the earlier bundle in the manifest stays chosen.
        if (rank >= bestRank) continue;
        best = &bundle;
        bestRank = rank;
    }
    // A bundle that has no variants keeps its name.
    if (!best) return name;
    if (bestRank == activeVariants.size())
        Note(LogLevel::Warning,
             "Ambigious asset bundle variant chosen because there was no matching active variant: " +
                 best->name);
    return best->name;
}

// --- Bundles

AssetBundleManager::Opening AssetBundleManager::OpenAt(std::string name, std::string address,
                                                       std::optional<Hash128> hash) {
    const bool isFile = address.starts_with(DataFolder()) || address.starts_with(ContentFolder());
    try {
        if (isFile) co_return co_await Content::Current().OpenFile(address);
        co_return co_await Content::Current().OpenWeb(address, hash);
    } catch (const Error& error) {
        // Adds the bundle name and address, which the caller's log entry would otherwise lack.
        throw Error(Format("Failed downloading bundle {0} from {1}: {2}", name, address, error.what()));
    }
}

// Each call adds one reference, but only the first starts the opening and takes one reference on
// each dependency. The entry is in bundles before the recursion, so a circular dependency ends
// there. Recursive calls insert while the reference to this entry is still in use, so the
// container must keep references valid.
AssetBundleManager::OpenedBundle& AssetBundleManager::Request(const std::string& name) {
    const auto [found, isNew] = bundles.try_emplace(name);
    OpenedBundle& bundle = found->second;
    ++bundle.references;
    if (isNew) {
        Note(LogLevel::Info, "Loading Asset Bundle: " + name);
        const BundleManifest::Entry* entry = Manifest().Find(name);
        bundle.opening =
            OpenAt(name, AddressOf(name), entry ? Hash128::FromText(entry->hash) : std::optional<Hash128>());
        // A bundle that the manifest does not list is opened without a hash or dependencies.
        if (!entry) return bundle;
        // Stores the names after choosing variants, so Release later gives back the same bundles
        // even if the active variants have changed.
        for (const std::string& dependency : entry->dependencies)
            bundle.dependencies.push_back(RemapVariantName(dependency));
        for (const std::string& dependency : bundle.dependencies)
            Request(dependency);
    }
    return bundle;
}
// Gives back one reference; an unknown name is ignored. If two bundles depend on a third, that one
// has two references and goes only when both have been released.
void AssetBundleManager::Release(const std::string& name) {
    const auto found = bundles.find(name);
    if (found == bundles.end() || --found->second.references > 0) return;
    // Moved out first, because erasing the entry destroys its list.
    const std::vector<std::string> dependencies = std::move(found->second.dependencies);
    bundles.erase(found);
    Note(LogLevel::Info, name + " has been unloaded successfully");
    for (const std::string& dependency : dependencies)
        Release(dependency);
}
// Expects the exact bundle name: neither the prefix search nor the variant choice is applied.
bool AssetBundleManager::IsAssetBundleDownloaded(const std::string& bundleName) {
    const auto found = instance->bundles.find(bundleName);
    try {
        return found != instance->bundles.end() && found->second.opening.IsDone() &&
               found->second.opening.Result();
    } catch (const Error&) {
        return false;  // already reported to the caller that requested it
    }
}

// Chooses the variant anew, so the active variants should be the same as when the bundle was
// requested. Unlike OpenBundle, it does not accept a mere prefix.
void AssetBundleManager::UnloadAssetBundle(std::string_view bundleName) {
    instance->Release(instance->RemapVariantName(std::string(bundleName)));
}

// Each successful call holds a reference until UnloadAssetBundle gives it back. The result is null
// when no bundle matches or when an opening fails.
AssetBundleManager::Opening AssetBundleManager::OpenBundle(std::string name, std::string wanted) {
    const std::string found = FindAssetBundle(name);
    if (found.empty()) co_return nullptr;
    instance->Note(LogLevel::Info, Format("Loading {0} from {1} bundle", wanted, found));
    const OpenedBundle& bundle = instance->Request(instance->RemapVariantName(found));
    // Copied, like those of the dependencies, because the entries may be released while this
    // coroutine waits.
    const Opening opening = bundle.opening;
    std::vector<Opening> others;
    for (const std::string& dependency : bundle.dependencies)
        others.push_back(instance->bundles.at(dependency).opening);
    try {
        const std::shared_ptr<Bundle> opened = co_await opening;
        // The dependencies were started together with the bundle, so this only waits for those
        // still loading.
        for (const Opening& other : others)
            co_await other;
        co_return opened;
    } catch (const Error& error) {
        Report(error);
    }
    co_return nullptr;
}

Task<NewTree> AssetBundleManager::LoadObjectsAsync(std::string bundleName, std::string levelName) {
    const auto bundle = co_await OpenBundle(bundleName, levelName);
    if (!bundle) co_return NewTree();
    // An Error from here goes to the caller, whereas LoadLevelAsync reports it and returns false.
    co_return co_await bundle->LoadScene(levelName);
}

Task<bool> AssetBundleManager::LoadLevelAsync(std::string bundleName, std::string levelName, bool isAdditive,
                                              ExtraBindings extraBindings) {
    const auto bundle = co_await OpenBundle(bundleName, levelName);
    if (!bundle) co_return false;
    try {
        NewTree objects = co_await bundle->LoadScene(levelName);
        // Reached only once all objects are loaded, so a failed load leaves the current scene
        // untouched.
        instance->container->OpenScene(levelName, std::move(objects), extraBindings, isAdditive);
        co_return true;
    } catch (const Error& error) {
        Report(error);
    }
    co_return false;
}

Task<> AssetBundleManager::CachingBundles() {
    const auto [occupied, free] = Content::Current().MeasureCache();
    // Only the three sizes are measured; the flags and the expiration are fixed text.
    LogInfo(
        "Caching:\nenabled: True, ready: True, compressionEnabled: True\nexpirationDelay: never\n"
        "spaceOccupied: {0}\nspaceFree: {1}\nmaximumAvailableDiskSpace: {2}",
        occupied, free, occupied + free);
    std::vector<Opening> openings;
    for (const auto& bundle : instance->Manifest().Bundles()) {
        if (Content::Current().IsCached(Hash128::FromText(bundle.hash).value_or(Hash128()))) continue;
        instance->Note(LogLevel::Info, Format("Load bundle: {0}, isCached: False", bundle.name));
        // All requests start before the first wait, so the bundles load side by side. Each keeps a
        // reference, and so its bundle, after this task has ended.
        openings.push_back(instance->Request(bundle.name).opening);
    }
    for (const Opening& opening : openings) {
        // Caught for each bundle, so that one failure does not end the wait for the others.
        try {
            co_await opening;
        } catch (const Error& error) {
            Report(error);
        }
    }
}

// --- Log

void AssetBundleManager::Note(LogLevel level, std::string_view text) const {
    // Errors are logged in every mode, other levels only with LogMode::All.
    if (level == LogLevel::Error || logMode == LogMode::All)
        Log(level, "[AssetBundleManager] " + std::string(text));
}
// Does not consult logMode, so these errors always appear.
void AssetBundleManager::Report(const Error& error) {
    Log(LogLevel::Error, error.what());
}

}  // namespace AssetBundles
