/*
 * Builds the bundles of a content folder in stages, each of which needs the one before.
 * PackContent first gets each source in packed form, from the cache or by packing it, in worker
 * processes if the options allow several. Workers hand results and errors back through files,
 * which the parent collects afterwards. The packed references then form a graph that is checked
 * for cycles and missing parts and gives the dependencies between bundles. Bundles are deleted or
 * written only when no stage has found an error.
 */
#include "engine/content/Packer.h"

#include <algorithm>
#include <atomic>
#include <set>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/base/Json.h"
#include "engine/base/Text.h"
#include "engine/content/Bundle.h"
#include "engine/content/PackCache.h"
#include "engine/system/Files.h"

namespace engine {
namespace {

/// All assets in their packed form; only those that are out of date are packed.
class PackedSources {
public:
    // The cache is asked first, and only sources without a current result count as changed. Their
    // results are collected in a separate pass in source order, so the order of the errors doesn't
    // depend on which worker was faster.
    PackedSources(const SourceFiles& files, const PackOptions& options)
        : cache(files, options.work), assets(files.Assets()), all(assets.size()) {
        std::vector<std::size_t> changed;
        for (std::size_t i = 0; i < assets.size(); ++i) {
            if (!ReadCached(i)) changed.push_back(i);
        }
        packed = static_cast<int>(changed.size());
        if (options.processes > 1 && changed.size() > 1) {
            PackInProcesses(changed, options.processes);
        } else {
            for (const std::size_t i : changed)
                Pack(i);
        }
        for (const std::size_t i : changed)
            Collect(i);
        cache.DeleteUnused();
    }

    const PackedSource& operator[](std::size_t i) const { return all[i]; }
    std::vector<std::string> errors;
    int packed = 0;

private:
    std::string ErrorFile(std::size_t i) const { return cache.FileOf(assets[i]) + ".error"; }

    bool ReadCached(std::size_t i) {
        std::optional<PackedSource> cached = cache.Find(assets[i]);
        if (cached) all[i] = std::move(*cached);
        return cached.has_value();
    }

    /// Results and errors go through files, since this may run in a worker process.
    void Pack(std::size_t i) {
        // Collect takes the existence of this file as a failure, so one that was left behind would
        // hide a good result.
        DeleteFile(ErrorFile(i));  // an earlier run was interrupted
        try {
            // The returned value is dropped, since in a worker it would be lost with the process.
            // Collect fetches the result from the cache again.
            cache.Get(assets[i]);
        } catch (const std::exception& error) {
            WritePackedFile(ErrorFile(i), std::as_bytes(std::span(std::string_view(error.what()))));
        }
    }

    // Tells three outcomes apart: an error file means that packing failed with a message, a cached
    // result means success, and neither means that the process ended before it could write one. A
    // message can hold several mistakes, one per line, which become separate errors.
    void Collect(std::size_t i) {
        if (FileExists(ErrorFile(i))) {
            const std::string lines = ReadFile(ErrorFile(i));
            for (const std::string_view line : Split(lines, '\n'))
                errors.emplace_back(line);
            DeleteFile(ErrorFile(i));
        } else if (!ReadCached(i)) {
            errors.push_back(JoinPath(cache.dependencies.files.Root(), assets[i].disk) +
                             ": packing this crashed the packer");
        }
    }

    /// Processes rather than threads: steps need not be thread-safe, and one that crashes ends only its own worker.
    void PackInProcesses(const std::vector<std::size_t>& changed, int processes) {
        // The counter must be in a shared mapping. In ordinary memory each worker would get its
        // own copy at the fork and pack all the sources.
        void* const shared = mmap(nullptr, sizeof(std::atomic<std::size_t>), PROT_READ | PROT_WRITE,
                                  MAP_SHARED | MAP_ANONYMOUS, -1, 0);
        if (shared == MAP_FAILED) throw Error("can't allocate shared memory");
        auto& next = *new (shared) std::atomic<std::size_t>(0);
        const auto packRemaining = [&] {
            // Each increment hands out one index once. With three sources and two workers, 0, 1
            // and 2 are shared out, and whoever gets 3 or more stops. The index of a crashed
            // worker isn't handed out again.
            for (std::size_t i = next++; i < changed.size(); i = next++)
                Pack(changed[i]);
        };
        std::vector<pid_t> workers;
        for (int n = 0; n < processes && n < std::ssize(changed); ++n) {
            const pid_t worker = fork();
            if (worker > 0) workers.push_back(worker);
            // Skips both the parent and a failed fork, which returns -1; only the child, which
            // gets 0, goes on to pack.
            if (worker != 0) continue;
            packRemaining();
            // Leaves without running the exit handlers and destructors that the child has
            // inherited from the parent, and without falling back into this loop.
            _exit(0);
        }
        // Collect needs the files of all workers, so they must have ended. Their exit status is
        // ignored, since a missing result already shows a crash.
        for (const pid_t worker : workers)
            waitpid(worker, nullptr, 0);
        packRemaining();  // if all workers have crashed, or none could be started
        munmap(shared, sizeof(std::atomic<std::size_t>));
    }

    PackCache cache;
    const std::vector<SourceAsset>& assets;
    std::vector<PackedSource> all;
};

/// The dependency graph of the assets, checked for cycles and missing parts, and that of the bundles.
class Dependencies {
public:
    // The index must be complete before the first Visit, as a reference can point to any asset. It
    // is a multimap because several bundles can have assets with the same path.
    Dependencies(const SourceFiles& files, const PackedSources& packed)
        : assets(files.Assets()), packed(packed), visits(assets.size()) {
        for (std::size_t i = 0; i < assets.size(); ++i)
            indexByPath.emplace(assets[i].path, i);
        for (std::size_t i = 0; i < assets.size(); ++i) {
            Visit(i);
            for (const PackedSource::PartUse& use : packed[i].partUses)
                CheckPart(use);
        }
        // Repeats until nothing is added: if a needs b and b needs c, a gets c as well. The sets
        // only grow, so this ends. The inner loop runs over a copy because needs changes
        // meanwhile, and a bundle is kept out of its own set when two need each other.
        for (bool more = true; more;) {
            more = false;
            for (auto& [bundle, needs] : ofBundles) {
                for (const std::string& need : std::set(needs)) {
                    for (const std::string& further : ofBundles[need])
                        more |= further != bundle && needs.insert(further).second;
                }
            }
        }
    }

    std::vector<std::string> errors;
    std::map<std::string, std::set<std::string>> ofBundles;  // transitive

private:
    enum class Mark : char { New, Open, Done };

    // A depth-first walk in which Open marks the assets on the current path, the same ones that
    // stack holds in order. Reaching an Open asset closes a cycle: with a, b, c on the stack and c
    // referring to b, the message reads "b -> c -> b". Done assets aren't walked again, so shared
    // ones cost nothing extra.
    void Visit(std::size_t i) {
        if (visits[i] != Mark::New) return;
        visits[i] = Mark::Open;
        stack.push_back(i);
        for (const PackedReference& reference : packed[i].references) {
            const std::size_t needed = Find(reference, assets[i].bundle);
            const std::string& bundle = assets[needed].bundle;
            if (bundle != assets[i].bundle && bundle != kResources)
                ofBundles[assets[i].bundle].insert(bundle);
            if (visits[needed] == Mark::Open) {
                std::string cycle;
                for (auto at = std::find(stack.begin(), stack.end(), needed); at != stack.end(); ++at)
                    cycle += assets[*at].path + " -> ";
                errors.push_back("cyclic asset references: " + cycle + assets[needed].path);
            }
            Visit(needed);
        }
        stack.pop_back();
        visits[i] = Mark::Done;
    }

    // In the same bundle, else the first one: variants have the same names.
    std::size_t Find(const PackedReference& reference, const std::string& bundle) const {
        std::size_t found = assets.size();
        for (auto [at, end] = indexByPath.equal_range(reference.path); at != end; ++at) {
            const SourceAsset& asset = assets[at->second];
            if (asset.assetClass->name == reference.assetClass &&
                (found == assets.size() || asset.bundle == bundle))
                found = at->second;
        }
        return found;
    }

    // Variants share a path, so it is enough if one of them has the part.
    void CheckPart(const PackedSource::PartUse& use) {
        for (auto [at, end] = indexByPath.equal_range(use.path); at != end; ++at) {
            const auto& parts = packed[at->second].parts;
            if (std::find(parts.begin(), parts.end(), use.part) != parts.end()) return;
        }
        errors.push_back(use.location + use.path + " has no " + use.part);
    }

    const std::vector<SourceAsset>& assets;
    const PackedSources& packed;
    std::multimap<std::string, std::size_t> indexByPath;
    std::vector<Mark> visits;
    std::vector<std::size_t> stack;
};

// Writes a bundle unless it is up to date, and returns its manifest entry.
BundleManifest::Entry WriteBundle(const std::string& path, BundleIndex index,
                                  const std::vector<std::span<const std::byte>>& packed) {
    ByteWriter file;
    file.bytes = WriteIndex(index);
    // Hashing the index alone is enough to notice changed data, because it has the hash of each
    // packed asset.
    const Hash128 hash = BundleHash(file.bytes);
    std::uint64_t size = file.bytes.size();
    for (const auto& bytes : packed)
        size += bytes.size();
    bool isUpToDate = false;
    if (FileExists(path)) {
        try {
            isUpToDate = BundleFile(path).Hash() == hash;
        } catch (const Error&) {  // an earlier run was interrupted
        }
    }
    if (!isUpToDate) {
        for (const auto& bytes : packed)
            file.AddBytes(bytes);
        WritePackedFile(path, file.bytes);
    }
    return {index.name, hash.ToText(), static_cast<std::int64_t>(size), index.dependencies};
}

BundleManifest::Entry WriteBundle(const std::string& path, const std::string& name, const SourceFiles& files,
                                  const PackedSources& packed, const std::set<std::string>& needs) {
    // The spans collected here point into the packed sources, which must stay unchanged until the
    // file is written.
    BundleIndex index{name, {needs.begin(), needs.end()}, {}};
    std::vector<std::span<const std::byte>> bytes;
    for (std::size_t i = 0; i < files.Assets().size(); ++i) {
        const SourceAsset& asset = files.Assets()[i];
        if (asset.bundle != name) continue;
        index.assets.push_back({asset.path, asset.assetClass->name, packed[i].references, packed[i].size,
                                packed[i].packed.size(), packed[i].packedHash});
        bytes.push_back(packed[i].packed);
    }
    return WriteBundle(path, std::move(index), bytes);
}

/// The bundle that lists all others, and their sizes as JSON for the download progress.
void WriteManifest(const std::string& folder, const std::string& platform,
                   const std::vector<BundleManifest::Entry>& entries) {
    // The manifest is itself packed as the only asset of a bundle named after the platform. For a
    // platform "web" the files are web/web and web/web.json. Its own entry is dropped, so it isn't
    // listed among the others.
    const std::string manifest = WriteJson(Value::Table({{"bundles", WriteField(entries)}}));
    const std::vector<std::byte> bytes = Compress(std::as_bytes(std::span(manifest)));
    const PackedAsset asset = {platform + "/AssetBundleManifest",
                               BundleManifest::Class().name,
                               {},
                               manifest.size(),
                               bytes.size(),
                               HashOf(bytes)};
    WriteBundle(JoinPath(folder, platform), {platform, {}, {asset}}, {bytes});

    Value sizes = Value::Table();
    for (const BundleManifest::Entry& entry : entries)
        sizes.Set(entry.name, Value::Table({{"size", entry.size}}));
    const std::string text = WriteJson(sizes, JsonStyle::Indented) + "\n";
    WritePackedFile(JoinPath(folder, platform + ".json"), std::as_bytes(std::span(text)));
}

/// All source files and their folders, so that the build also notices added and deleted files.
std::vector<std::string> InputsBelow(const std::string& source) {
    std::set<std::string> inputs = {source};
    for (const std::string& file : FilesBelow(source)) {
        // Adds each folder on the way to the file: "a/b/c.json" gives "a" and "a/b". The set drops
        // the repeats from files that share a folder.
        for (std::size_t end = file.find('/'); end != file.npos; end = file.find('/', end + 1))
            inputs.insert(JoinPath(source, file.substr(0, end)));
        inputs.insert(JoinPath(source, file));
    }
    return {inputs.begin(), inputs.end()};
}

std::set<std::string> BundleNames(const SourceFiles& files, std::vector<std::string>& errors) {
    std::set<std::string> bundles;
    for (const SourceAsset& asset : files.Assets()) {
        if (asset.bundle != kResources) bundles.insert(asset.bundle);
    }
    for (const std::string& bundle : bundles) {
        // A bundle "ships" can't be a file while "ships/red" needs a folder of that name. The
        // search starts at "ships/" because names like "ships-old" sort between the two, so the
        // next name in the set might not show the clash.
        const auto below = bundles.lower_bound(bundle + "/");
        if (below != bundles.end() && below->starts_with(bundle + "/"))
            errors.push_back(files.Root() + "/" + bundle + ".bundle: " + *below +
                             " needs a folder where this one's file would be");
    }
    return bundles;
}

}  // namespace

PackReport PackContent(const PackOptions& options) {
    const SourceFiles files(options.source);
    const PackedSources packed(files, options);
    // The inputs are filled in before any early return, so a failed run reports them too.
    PackReport report = {files.Errors(), InputsBelow(options.source), static_cast<int>(files.Assets().size()),
                         packed.packed};
    report.errors.insert(report.errors.end(), packed.errors.begin(), packed.errors.end());
    // A mistake in a shared file is found once for each file that uses it.
    std::set<std::string> reported;
    std::erase_if(report.errors, [&](const std::string& error) { return !reported.insert(error).second; });
    // The graph needs the references of all assets, so it is built only when each has been packed.
    if (!report.errors.empty()) return report;

    Dependencies dependencies(files, packed);
    report.errors = dependencies.errors;
    const std::set<std::string> bundles = BundleNames(files, report.errors);
    if (!report.errors.empty()) return report;

    const std::string folder = JoinPath(options.output, options.platform);
    std::set<std::string> outputs = bundles;
    outputs.insert({options.platform, options.platform + ".json"});
    // Removes bundles that no longer exist. This comes after the last check, so a run with errors
    // leaves the earlier output as it was.
    DeleteAllExcept(outputs, folder);

    // The built-in bundle goes beside the platform folder and gets no manifest entry, which is why
    // Visit doesn't count it as a dependency.
    WriteBundle(JoinPath(options.output, kResources), std::string(kResources), files, packed, {});
    std::vector<BundleManifest::Entry> entries;
    for (const std::string& bundle : bundles)
        entries.push_back(
            WriteBundle(JoinPath(folder, bundle), bundle, files, packed, dependencies.ofBundles[bundle]));
    WriteManifest(folder, options.platform, entries);
    return report;
}

}  // namespace engine
