// Downloaders that fetch the bundles from the manager's source in advance, three at a time.
#pragma once

#include <deque>
#include <list>
#include <memory>
#include <string>

#include "engine/base/Value.h"
#include "engine/content/Bundle.h"
#include "engine/scene/Component.h"

class IMessageBox;

namespace AssetBundles {

/// Starts by itself; a progress display may poll it. A failed download is retried after a second.
class AssetBundleDownloaderAbstract : public engine::Component {
    ENGINE_CLASS(AssetBundleDownloaderAbstract)
public:
    /// While it is set no further download begins.
    bool WaitBeforeBundlesDownload() const { return waitBeforeBundlesDownload; }
    void SetWaitBeforeBundlesDownload(bool wait) { waitBeforeBundlesDownload = wait; }

    /// Whether the download list is known, and whether it is finished.
    bool IsInit() const { return isInit; }
    bool IsDone() const { return isDone; }
    /// Whether LoadingBytesFull is final.
    bool IsSizeEstimated() const { return isSizeEstimated; }
    /// Whether there was anything to download.
    bool IsLoading() const { return isLoading; }
    /// Bytes downloaded so far, and in total.
    std::int64_t LoadingBytes() const;
    std::int64_t LoadingBytesFull() const { return loadingFullBytes; }

protected:
    struct Bundleinfo {
        std::string bundleName, uri, file;
        engine::Hash128 hash;
        std::int64_t size = 0;  // 0 when unknown
    };
    using Progress = std::function<void(std::int64_t bytes)>;

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;

    /// Queues the missing bundles. False when some are missing and the source is unreachable.
    virtual engine::Task<bool> QueueMissingBundles() = 0;
    /// Returns false on failure. The task may outlive this component.
    virtual engine::Task<bool> Download(Bundleinfo bundle, Progress progress) = 0;
    /// Called once, when all downloads have finished.
    virtual void OnDownloaded() {}

    void Queue(Bundleinfo bundle);
    Bundleinfo InfoOf(const engine::BundleManifest::Entry& entry, const engine::Value& sizes) const;
    static engine::Task<std::shared_ptr<engine::BundleManifest>> ReadManifest(std::string file);

    // The source's manifest and size file; no manifest means that the source is unreachable.
    std::shared_ptr<engine::BundleManifest> remoteManifest;
    std::string remoteManifestBytes, remoteSizesText;
    engine::Value remoteSizes;

private:
    void Construct(IMessageBox& box) { messageBox = &box; }
    engine::Routine Prepare();
    engine::Routine LoadRemoteManifest();
    static engine::Task<> Run(engine::Handle<AssetBundleDownloaderAbstract> self, Bundleinfo bundle);

    IMessageBox* messageBox = nullptr;
    std::string baseRemoteUri, cacheInvalidationRandomQueryString;
    std::deque<Bundleinfo> queue;
    std::list<std::int64_t> running;  // bytes received per download
    int unfinished = 0;               // running, or waiting to be tried again
    std::int64_t loadingFullBytes = 0, progressBytes = 0;
    bool waitBeforeBundlesDownload = false, isInit = false, isDone = false, isLoading = false;
    bool isSizeEstimated = false;
};

/// Keeps an offline copy of the source in the data folder; AssetsPath gives its location to the manager.
class AssetBundleDownloader : public AssetBundleDownloaderAbstract {
    ENGINE_CLASS(AssetBundleDownloader)
public:
    static std::string AssetsPath();

protected:
    engine::Task<bool> QueueMissingBundles() override;
    engine::Task<bool> Download(Bundleinfo bundle, Progress progress) override;
    void OnDownloaded() override;

private:
    static engine::Task<bool> IsLocalBundleGood(Bundleinfo bundle);
};

/// Prefills the cache that the manager uses for bundles from a web address.
class AssetBundleCacher : public AssetBundleDownloaderAbstract {
    ENGINE_CLASS(AssetBundleCacher)
protected:
    engine::Task<bool> QueueMissingBundles() override;
    engine::Task<bool> Download(Bundleinfo bundle, Progress progress) override;
};

}  // namespace AssetBundles
