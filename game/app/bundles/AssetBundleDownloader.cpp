/*
 * Brings the bundles of a remote source onto the device ahead of use. Prepare loads the remote
 * manifest and size list and lets the derived class queue what is missing; from then on OnFrame
 * hands queued bundles to Run, which puts failed ones back into the queue. When the queue is empty
 * and nothing is unfinished, OnDownloaded closes the work. One derived class compares and stores
 * plain files, the other asks the content cache.
 */
#include "game/app/bundles/AssetBundleDownloader.h"

#include <climits>
#include <numeric>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/content/Content.h"
#include "engine/scene/World.h"
#include "engine/system/Files.h"
#include "engine/system/WebRequest.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/ui/windows/IMessageBox.h"
#include "game/util/CollectionExtensions.h"

using namespace engine;

ENGINE_MEMBERS(AssetBundles::AssetBundleDownloaderAbstract, engine::Component) {
    members.Construct(&AssetBundleDownloaderAbstract::Construct);
}
ENGINE_MEMBERS(AssetBundles::AssetBundleDownloader, AssetBundles::AssetBundleDownloaderAbstract) {}
ENGINE_MEMBERS(AssetBundles::AssetBundleCacher, AssetBundles::AssetBundleDownloaderAbstract) {}

namespace AssetBundles {
namespace {

constexpr std::size_t kMaxConcurrentDownloads = 3;
// In seconds; the pause before a retry, both in Fetch and in Run.
constexpr float DELAY_BETWEEN_DOWNLOADS = 1;
constexpr int kMaxTries = 4;  // for the manifest

/// The folder of the local copy, which also holds the manifest and the size file.
std::string LocalFolder() {
    return JoinPath(AssetBundleDownloader::AssetsPath(), GetPlatformForAssetBundles());
}
// The manifest is named after its folder: on Android it is assets/Android/Android in the data
// folder, and the size file is assets/Android/Android.json.
std::string LocalManifest() {
    return JoinPath(LocalFolder(), GetPlatformForAssetBundles());
}
std::string LocalSizes() {
    return LocalManifest() + ".json";
}

/// Sizes by bundle name; null when the text is not a JSON object.
Value ReadSizes(std::string_view text, std::string_view name) {
    try {
        const Value sizes = ParseJson(text, name);
        if (sizes.IsTable()) return sizes;
    } catch (const Error& error) {
        LogWarning("{0}", error.what());
    }
    LogWarning("JSON manifest is null. Skipping bundles size checking.");
    return {};
}

Value ReadLocalSizes() {
    if (FileExists(LocalSizes())) return ReadSizes(ReadFile(LocalSizes()), LocalSizes());
    LogWarning("JSON manifest does not exist. Skipping bundles size checking.");
    return {};
}

/// Returns the response body; empty after a failure, which is logged.
Task<std::optional<std::string>> Fetch(std::string address) {
    // Makes up to four tries, a second apart. Status 0 or a status from 500 up leads to another
    // try, while 404, for example, gives up at once.
    for (int tries = 1;; ++tries) {
        WebRequest request = WebRequest::Get(address);
        request.Send();
        while (!request.IsDone())
            co_await NextFrame();
        if (!request.HasFailed()) co_return request.Body();

        // An HTTP error is not retried.
        if (tries == kMaxTries || (request.Status() != 0 && request.Status() < 500)) {
            LogError("[AssetBundleDownloader] Can't load {0}: {1}", address, request.Error());
            co_return std::nullopt;
        }
        LogWarning("[AssetBundleDownloader] Error while loading {0}: {1}", address, request.Error());
        LogWarning("[AssetBundleDownloader] Try to redownload...");
        co_await RealSeconds(DELAY_BETWEEN_DOWNLOADS);
    }
}

}  // namespace

// --- What both have in common

void AssetBundleDownloaderAbstract::OnCreate() {
    // Copied once, so the manager must exist and have its source set before this component is
    // created; a later change of source has no effect here.
    baseRemoteUri = AssetBundleManager::BaseDownloadingURL();
    // A random suffix for the manifest and size file requests, so that an HTTP cache does not
    // answer them with an old copy.
    cacheInvalidationRandomQueryString = Format("?={0:X}", Random::Shared().Int(0, INT_MAX));
}
void AssetBundleDownloaderAbstract::OnStart() {
    StartRoutine(Prepare());
}

Routine AssetBundleDownloaderAbstract::Prepare() {
    bool isKnown = false;
    // An Error leaves isKnown false and so ends in the message box, just like a false result.
    try {
        co_await LoadRemoteManifest();
        isKnown = co_await QueueMissingBundles();
    } catch (const Error& error) {
        LogError("[AssetBundleDownloader] {0}", error.what());
    }
    isSizeEstimated = true;
    // isInit stays false on this path, so OnFrame does not start any download.
    if (!isKnown) {
        messageBox->Show(IMessageBox::Type::Critical, "Can't download game assets.",
                         [](IMessageBox::Answer) { World::Current().Quit(); });
        co_return;
    }
    isLoading = !queue.empty();
    // Set only after the queue is complete. OnFrame would otherwise take a queue that is still
    // empty for finished work.
    isInit = true;
}

// Leaves remoteManifest null on failure, which QueueMissingBundles takes as an unreachable source.
Routine AssetBundleDownloaderAbstract::LoadRemoteManifest() {
    const std::string address = baseRemoteUri + std::string(GetPlatformForAssetBundles());
    const auto manifest = co_await Fetch(address + cacheInvalidationRandomQueryString);
    if (!manifest) co_return;
    // ReadManifest opens a file, so the received bytes pass through a temporary one.
    const std::string file = JoinPath(CacheFolder(), "manifest.part");
    try {
        WriteFile(file, *manifest);
    } catch (const Error& error) {  // the disk is full: the bundles already here may be enough
        LogError("[AssetBundleDownloader] {0}", error.what());
        co_return;
    }
    remoteManifest = co_await ReadManifest(file);
    DeleteFile(file);
    if (!remoteManifest) co_return;
    // The raw bytes and the size text are kept so that OnDownloaded can store them unchanged.
    remoteManifestBytes = *manifest;
    // A failed fetch of the sizes is not fatal: the bundles are then handled as having unknown
    // size.
    remoteSizesText = (co_await Fetch(address + ".json" + cacheInvalidationRandomQueryString)).value_or("");
    remoteSizes = ReadSizes(remoteSizesText, address + ".json");
}

Task<std::shared_ptr<BundleManifest>> AssetBundleDownloaderAbstract::ReadManifest(std::string file) {
    std::shared_ptr<BundleManifest> manifest;
    try {
        const auto bundle = co_await Content::Current().OpenFile(file);
        manifest = co_await bundle->Load<BundleManifest>("AssetBundleManifest");
    } catch (const Error& error) {
        LogError("[AssetBundleDownloader] {0}", error.what());
    }
    co_return manifest;
}

// An unreadable hash becomes the default Hash128. A missing size becomes 0, which turns off both
// the size check and the byte count for that bundle.
AssetBundleDownloaderAbstract::Bundleinfo AssetBundleDownloaderAbstract::InfoOf(
    const BundleManifest::Entry& entry, const Value& sizes) const {
    return {entry.name, baseRemoteUri + entry.name, JoinPath(LocalFolder(), entry.name),
            Hash128::FromText(entry.hash).value_or(Hash128()),
            CollectionExtensions::ExtractOrDefault<std::int64_t>(sizes[entry.name], "size")};
}

// The total grows only here. Run puts a failed bundle back without this method, so that its size
// is not added twice.
void AssetBundleDownloaderAbstract::Queue(Bundleinfo bundle) {
    loadingFullBytes += bundle.size;
    queue.push_back(std::move(bundle));
}

void AssetBundleDownloaderAbstract::OnFrame() {
    if (!isInit || isDone || waitBeforeBundlesDownload) return;
    // Run adds its entry to running before its first co_await, and that entry is what this limit
    // counts.
    while (!queue.empty() && running.size() < kMaxConcurrentDownloads) {
        const Bundleinfo next = std::move(queue.front());
        queue.pop_front();
        Run(this, next);
    }
    // A failed bundle waiting for its retry is in neither queue nor running; only unfinished still
    // counts it and keeps the work from ending too early.
    if (!queue.empty() || unfinished > 0) return;
    // Set before the call, so that OnDownloaded is not entered again in a later frame, even if it
    // throws.
    isDone = true;
    OnDownloaded();
}

// Static and given a Handle, because the component may be destroyed while the download goes on.
// After each co_await, self must be checked before members are used.
Task<> AssetBundleDownloaderAbstract::Run(Handle<AssetBundleDownloaderAbstract> self, Bundleinfo bundle) {
    ++self->unfinished;
    // List iterators stay valid while other downloads add and remove their entries, so this one
    // can be kept across the waits.
    const auto received = self->running.insert(self->running.end(), 0);
    const bool isSizeKnown = bundle.size > 0;  // otherwise it is not counted in LoadingBytesFull either
    const bool isDownloaded =
        co_await self->Download(bundle, [self, received, isSizeKnown](std::int64_t bytes) {
            if (self && isSizeKnown) *received = bytes;
        });
    if (!self) co_return;
    // Frees the slot before the retry delay, so another bundle can load meanwhile. The partial
    // bytes of a failed download also leave LoadingBytes, which can therefore go down.
    self->running.erase(received);
    if (isDownloaded) {
        self->progressBytes += bundle.size;
    } else {
        co_await RealSeconds(DELAY_BETWEEN_DOWNLOADS);
        if (!self) co_return;
        self->queue.push_back(bundle);
    }
    --self->unfinished;
}

// Adds the partial counts to the finished bundles: with progressBytes 1000 and running {200, 300}
// the result is 1500. If the first of these, of size 400, completes, its entry goes and
// progressBytes becomes 1400, giving 1700.
std::int64_t AssetBundleDownloaderAbstract::LoadingBytes() const {
    return std::accumulate(running.begin(), running.end(), progressBytes);
}

// --- A copy in files

std::string AssetBundleDownloader::AssetsPath() {
    return JoinPath(DataFolder(), "assets");
}

// Goes from cheap to costly: existence, then size if known, then opening the file to compare its
// hash with the manifest's.
Task<bool> AssetBundleDownloader::IsLocalBundleGood(Bundleinfo bundle) {
    const std::int64_t size = FileSize(bundle.file);
    if (size < 0) {
        LogWarning("Local bundle does not exist: '{0}'", bundle.bundleName);
        co_return false;
    }
    if (bundle.size > 0 && size != bundle.size) {
        LogWarning("Loaded bundle size not equal required in JSON manifest: '{0}' ({1}), requred size: {2}",
                   bundle.bundleName, size, bundle.size);
        co_return false;
    }
    try {
        const auto opened = co_await Content::Current().OpenFile(bundle.file);
        co_return opened->Hash() == bundle.hash;
    } catch (const Error& error) {
        LogWarning("Test load local bundle failed! '{0}': {1}", bundle.bundleName, error.what());
    }
    co_return false;
}

Task<bool> AssetBundleDownloader::QueueMissingBundles() {
    // The component may be destroyed during the waits below, so self is tested after them before
    // members are used.
    const Handle<AssetBundleDownloader> self = this;
    std::shared_ptr<BundleManifest> local;
    if (FileExists(LocalManifest())) local = co_await ReadManifest(LocalManifest());
    if (!self) co_return false;
    // Without the remote manifest the local one decides, and the copy is accepted only if each of
    // its bundles is good.
    const std::shared_ptr<BundleManifest> wanted = remoteManifest ? remoteManifest : local;
    if (!wanted) co_return false;

    // Deletes bundles that the source no longer lists. Only names from the local manifest are
    // considered, so other files in the folder stay.
    if (remoteManifest && local) {
        for (const auto& bundle : local->Bundles()) {
            if (!remoteManifest->Find(bundle.name)) DeleteFileBelow(LocalFolder(), bundle.name);
        }
    }
    const Value sizes = remoteManifest ? remoteSizes : ReadLocalSizes();
    for (const auto& entry : wanted->Bundles()) {
        const Bundleinfo bundle = InfoOf(entry, sizes);
        // At the first start nothing is missing yet.
        const bool isGood = (local || FileExists(bundle.file)) && co_await IsLocalBundleGood(bundle);
        // Offline, a single bad bundle ends the search, since there is no source to replace it
        // from.
        if (!self || (!isGood && !remoteManifest)) co_return false;
        if (!isGood) Queue(bundle);
    }
    co_return true;
}

Task<bool> AssetBundleDownloader::Download(Bundleinfo bundle, Progress progress) {
    try {
        // A bundle name may contain slashes, so the folder is taken from the full path.
        MakeFolder(bundle.file.substr(0, bundle.file.rfind('/')));
        WebRequest request = WebRequest::Get(bundle.uri);
        request.SaveTo(bundle.file);
        request.Send();
        while (!request.IsDone()) {
            progress(request.BytesReceived());
            co_await NextFrame();
        }
        if (request.HasFailed()) throw Error(bundle.uri + ": " + request.Error());
        // The opened bundle is not used. If the file cannot be opened, the Error makes this a
        // failed download, which Run tries again.
        co_await Content::Current().OpenFile(bundle.file);
        co_return true;
    } catch (const Error& error) {
        LogWarning("[AssetBundleDownloader] {0}", error.what());
    }
    co_return false;
}

void AssetBundleDownloader::OnDownloaded() {
    // Offline, the stored manifest and sizes were themselves the reference, so there is nothing to
    // write.
    if (!remoteManifest) return;
    // Written last: the local manifest marks the copy as complete.
    WriteFile(LocalSizes(), remoteSizesText);
    WriteFile(LocalManifest(), remoteManifestBytes);
}

// --- The cache

Task<bool> AssetBundleCacher::QueueMissingBundles() {
    // Unlike the file copy, the cache has no local manifest to fall back on, so an unreachable
    // source always means failure.
    if (!remoteManifest) co_return false;
    for (const auto& entry : remoteManifest->Bundles()) {
        const Bundleinfo bundle = InfoOf(entry, remoteSizes);
        // Looked up by hash and not by name, so a bundle whose content has changed is queued
        // again.
        if (!Content::Current().IsCached(bundle.hash)) Queue(bundle);
    }
    co_return true;
}
// The opened bundle is not kept. OpenWeb gets the same hash that QueueMissingBundles looks up in
// the cache.
Task<bool> AssetBundleCacher::Download(Bundleinfo bundle, Progress progress) {
    try {
        // Bypass HTTP caches, which could return an older version.
        co_await Content::Current().OpenWeb(bundle.uri + "?=" + bundle.hash.ToText(), bundle.hash, progress);
        co_return true;
    } catch (const Error& error) {
        LogWarning("[AssetBundleDownloader] {0}", error.what());
    }
    co_return false;
}

}  // namespace AssetBundles
