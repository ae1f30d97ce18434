/*
 * Keeps track of the open bundles and finds assets in them. Each way of opening a bundle ends in
 * Open, which records a weak reference, so the list never keeps a bundle alive. Files are opened
 * and validated on a worker, and the result is registered after the wait. OpenWeb puts a cache in
 * front of that, with files named after the bundle's hash, and downloads only what the cache can't
 * deliver.
 */
#include "engine/content/Content.h"

#include <algorithm>
#include <set>

#include "engine/base/Log.h"
#include "engine/content/AssetLoading.h"
#include "engine/scene/Workers.h"
#include "engine/system/Files.h"
#include "engine/system/WebRequest.h"

namespace engine {
namespace {

Content* current = nullptr;

constexpr std::string_view kFilePrefix = "file://";

std::unique_ptr<const BundleFile> OpenBundleFile(const std::string& path) {
    return std::make_unique<const BundleFile>(path);
}

std::string CachePath(const std::string& name) {
    return JoinPath(CacheFolder(), "bundles/" + name);
}

/// Versions being downloaded: two downloads of the same one would overwrite each other.
std::set<Hash128> downloading;
// Held in OpenWeb across its waits, and released on every way out, exceptions included.
struct DownloadLock {
    explicit DownloadLock(Hash128 hash) : hash(hash) { downloading.insert(hash); }
    ~DownloadLock() { downloading.erase(hash); }
    DownloadLock(const DownloadLock&) = delete;
    const Hash128 hash;
};

}  // namespace

// Open uses the list `open`, which must therefore be declared before `resources`. The built-in
// bundle becomes its first entry, so Find looks there before it tries later bundles.
Content::Content(double secondsPerFrame)
    : budget(std::make_shared<FrameBudget>(secondsPerFrame)),
      resources(Open(OpenBundleFile(JoinPath(ContentFolder(), "resources")))) {
    // The destructor doesn't run after this throw, so `current` still points to the first Content.
    if (current) throw Error("there is a Content already");
    current = this;
}
Content::~Content() {
    current = nullptr;
}

Content& Content::Current() {
    if (!current) throw Error("there is no Content");
    return *current;
}

std::shared_ptr<Bundle> Content::Open(std::unique_ptr<const BundleFile> file) {
    // The constructor of Bundle is private, which rules out make_shared.
    const std::shared_ptr<Bundle> bundle(new Bundle(std::move(file)));
    std::erase_if(open, [](const auto& known) { return known.expired(); });
    open.push_back(bundle);
    return bundle;
}

// Bundles are tried in a fixed order: the requester, then the open ones from the oldest to the
// newest. The first match wins when several hold the same path and class.
std::optional<AssetLoading> Content::Find(const PackedReference& reference,
                                          const std::shared_ptr<Bundle>& requester) const {
    const auto findIn = [&](const std::shared_ptr<Bundle>& bundle) -> std::optional<AssetLoading> {
        const auto& assets = bundle->file->Index().assets;
        // Bisection needs the index ordered by path. Assets of different classes may share a path,
        // so the search starts at the first of them and walks on until the class fits too.
        auto found = std::lower_bound(
            assets.begin(), assets.end(), reference.path,
            [](const PackedAsset& asset, const std::string& path) { return asset.path < path; });
        for (; found != assets.end() && found->path == reference.path; ++found) {
            if (found->assetClass == reference.assetClass)
                return AssetLoading(bundle, static_cast<std::size_t>(found - assets.begin()));
        }
        return std::nullopt;
    };
    auto found = findIn(requester);
    for (std::size_t i = 0; !found && i < open.size(); ++i) {
        // The lock fails for a bundle that has closed but is not yet erased from the list.
        if (const auto bundle = open[i].lock()) found = findIn(bundle);
    }
    return found;
}

std::shared_ptr<Asset> Content::LoadNow(std::string_view path, const ClassInfo& wanted) {
    const int index = resources->Find(path, wanted);
    return index < 0 ? nullptr : AssetLoading(resources, static_cast<std::size_t>(index)).LoadNow();
}

Task<std::shared_ptr<Bundle>> Content::OpenFile(std::string path) {
    auto opened = co_await RunOnWorker([path] { return OpenBundleFile(path); });
    // Current() is asked for only after the wait, so if the Content has gone by then this throws
    // instead of using a dead object.
    co_return Current().Open(std::move(opened));
}

Task<std::shared_ptr<Bundle>> Content::OpenWeb(std::string address, std::optional<Hash128> hash,
                                               std::function<void(std::int64_t)> progress) {
    if (address.starts_with(kFilePrefix)) co_return co_await OpenFile(address.substr(kFilePrefix.size()));
    std::optional<DownloadLock> lock;
    if (hash) {
        // There is no wait between the last look at the set and taking the lock, so of several
        // tasks resumed in one frame just one goes on. The others find the finished file in the
        // cache later.
        while (downloading.contains(*hash))
            co_await NextFrame();
        lock.emplace(*hash);
    }
    if (hash && Current().IsCached(*hash)) {
        try {
            auto cached =
                co_await RunOnWorker([path = CachePath(hash->ToText())] { return OpenBundleFile(path); });
            // A cached file with another hash, like one that fails to open, falls through to the
            // download, which writes to the same path.
            if (cached->Hash() == *hash) co_return Current().Open(std::move(cached));
        } catch (const Error& error) {
            LogWarning("{0}; it is fetched again", error.what());
        }
    }

    // Without a hash it is not cached: the file is deleted as soon as it is open.
    static int unnamed = 0;
    const std::string file =
        hash ? CachePath(hash->ToText()) : CachePath(std::to_string(++unnamed) + ".part");
    MakeFolder(JoinPath(CacheFolder(), "bundles"));
    WebRequest request = WebRequest::Get(address);
    request.SaveTo(file);
    request.Send();
    while (!request.IsDone()) {
        if (progress) progress(request.BytesReceived());
        co_await NextFrame();
    }
    if (request.HasFailed()) throw Error(address + ": " + request.Error());
    try {
        auto downloaded = co_await RunOnWorker([file] { return OpenBundleFile(file); });
        if (hash && downloaded->Hash() != *hash)
            throw Error(address + " is not the version that was asked for");
        if (!hash) DeleteFile(file);
        co_return Current().Open(std::move(downloaded));
    } catch (...) {
        // IsCached looks only at whether the file exists, so a rejected download must not stay
        // under that name.
        DeleteFile(file);
        throw;
    }
}

Content::CacheSpace Content::MeasureCache() const {
    const std::string folder = JoinPath(CacheFolder(), "bundles");
    MakeFolder(folder);
    CacheSpace space{.free = FreeSpace(folder)};
    // A negative size counts as 0, so it can't lower the sum.
    for (const std::string& name : FilesBelow(folder))
        space.occupied += std::max<std::int64_t>(FileSize(CachePath(name)), 0);
    return space;
}

bool Content::IsCached(Hash128 hash) const {
    return FileExists(CachePath(hash.ToText()));
}

// Repeats passes over all open bundles until one pass releases nothing. If A refers to B and B's
// bundle comes first, the first pass may release only A, the second B, and the third ends the
// loop.
Task<> Content::ReleaseUnused() {
    // Releasing one asset may make those that it referred to unused.
    for (bool released = true; released;) {
        released = false;
        for (std::size_t i = 0; i < Current().open.size(); ++i) {
            if (const auto bundle = Current().open[i].lock())
                released |= AssetLoading::ReleaseUnused(*bundle);
        }
    }
    co_await NextFrame();
}

}  // namespace engine
