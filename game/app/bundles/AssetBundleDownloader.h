// Bring the bundles of the manager's source to this device before they are needed, three at a time.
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

/// Works from its start on by itself; a display may follow it. A download that fails is tried again after a second.
class AssetBundleDownloaderAbstract : public engine::Component {
    ENGINE_CLASS(AssetBundleDownloaderAbstract)
public:
    /// While it is set no further download begins.
    bool WaitBeforeBundlesDownload() const { return waitBeforeBundlesDownload; }
    void SetWaitBeforeBundlesDownload(bool wait) { waitBeforeBundlesDownload = wait; }

    /// Whether it is known what has to come; and whether all of it is here.
    bool IsInit() const { return isInit; }
    bool IsDone() const { return isDone; }
    /// Whether there was anything to download.
    bool IsLoading() const { return isLoading; }
    /// In bytes: what has come so far, and all that has to come.
    std::int64_t LoadingBytes() const;
    std::int64_t LoadingBytesFull() const { return loadingFullBytes; }

protected:
    struct Bundleinfo {
        std::string bundleName, uri, file;
        engine::Hash128 hash;
        std::int64_t size = 0;  // 0 when it isn't known
    };
    using Progress = std::function<void(std::int64_t bytes)>;

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;

    /// Queues what this device lacks. False when it lacks something and there is no source to get it from.
    virtual engine::Task<bool> QueueMissingBundles() = 0;
    /// False when it has failed. It may outlive this component.
    virtual engine::Task<bool> Download(Bundleinfo bundle, Progress progress) = 0;
    /// Once, when everything is here.
    virtual void OnDownloaded() {}

    void Queue(Bundleinfo bundle);
    Bundleinfo InfoOf(const engine::BundleManifest::Entry& entry, const engine::Value& sizes) const;
    static engine::Task<std::shared_ptr<engine::BundleManifest>> ReadManifest(std::string file);

    // The source's manifest and size file. Without a manifest the source can't be reached.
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
    std::list<std::int64_t> running;  // the bytes that have come of each
    int unfinished = 0;               // running, or waiting to be tried again
    std::int64_t loadingFullBytes = 0, progressBytes = 0;
    bool waitBeforeBundlesDownload = false, isInit = false, isDone = false, isLoading = false;
};

/// Keeps a copy of the source in the data folder that works without it, and that AssetsPath names for the manager.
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

/// Fills the cache from which the manager takes bundles of a web address.
class AssetBundleCacher : public AssetBundleDownloaderAbstract {
    ENGINE_CLASS(AssetBundleCacher)
protected:
    engine::Task<bool> QueueMissingBundles() override;
    engine::Task<bool> Download(Bundleinfo bundle, Progress progress) override;
};

}  // namespace AssetBundles
