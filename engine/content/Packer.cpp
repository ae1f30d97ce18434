#include "engine/content/Packer.h"

#include <algorithm>
#include <atomic>
#include <dlfcn.h>
#include <filesystem>
#include <fstream>
#include <link.h>
#include <set>
#include <sys/mman.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/base/Text.h"
#include "engine/content/Bundle.h"
#include "engine/content/PackJob.h"
#include "engine/system/Files.h"

namespace engine {
namespace {

constexpr std::string_view kResources = "resources";

// Hashes the code that packs an asset, to detect changes to it.
class Programs {
public:
    Hash128 Of(const PackStep& step) {
        if (step.pack) {
            Dl_info library = {};
            dladdr(reinterpret_cast<const void*>(step.pack), &library);
            return HashOf(Stamp(library.dli_fname));
        }
        // The code that reads stored fields may be in any library.
        if (all == Hash128()) {
            std::string stamps;
            dl_iterate_phdr(
                [](dl_phdr_info* library, std::size_t, void* stamps) {
                    *static_cast<std::string*>(stamps) += Stamp(library->dlpi_name);
                    return 0;
                },
                &stamps);
            all = HashOf(stamps);
        }
        return all;
    }

private:
    static std::string Stamp(const char* library) {
        struct stat file = {};
        if (!library || stat(library, &file) != 0) return {};
        return Format("{0} {1} {2}.{3}\n", library, file.st_size, file.st_mtim.tv_sec, file.st_mtim.tv_nsec);
    }

    Hash128 all;
};

// Not WriteFile: what is lost when the machine stops is just packed again.
void WriteOutput(const std::string& path, std::span<const std::byte> bytes) {
    const std::string arriving = path + ".new";
    std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    std::ofstream file(arriving, std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    file.close();
    if (!file) throw Error("can't write " + arriving);
    std::filesystem::rename(arriving, path);
}

void DeleteAllBut(const std::set<std::string>& wanted, const std::string& folder) {
    for (const std::string& file : FilesBelow(folder)) {
        if (!wanted.contains(file)) DeleteFileBelow(folder, file);
    }
}

// All assets in their packed form, from an earlier run where nothing about them has changed.
class PackedSources {
public:
    PackedSources(const SourceFiles& files, const PackOptions& options)
        : facts(files), assets(files.Assets()), options(options), all(assets.size()), steps(assets.size()) {
        std::vector<std::size_t> changed;
        for (std::size_t i = 0; i < assets.size(); ++i) {
            steps[i] = programs.Of(*assets[i].step);
            if (!ReadKept(i)) changed.push_back(i);
        }
        packed = static_cast<int>(changed.size());
        if (options.processes > 1 && changed.size() > 8)
            PackInProcesses(changed);
        else
            for (const std::size_t i : changed)
                Pack(i);
        for (const std::size_t i : changed) {
            const std::string problem = WorkFile(i) + ".error";
            if (FileExists(problem)) {
                const std::string lines = ReadFile(problem);
                for (const std::string_view line : Split(lines, '\n'))
                    errors.emplace_back(line);
                DeleteFile(problem);
            } else if (!ReadKept(i)) {
                errors.push_back(JoinPath(options.source, assets[i].disk) +
                                 ": packing this ended the packer");
            }
        }
        DeleteOld();
    }

    const PackedSource& operator[](std::size_t i) const { return all[i]; }
    std::vector<std::string> errors;
    int packed = 0;

private:
    std::string WorkFile(std::size_t i) const {
        return JoinPath(options.work, HashOf(assets[i].disk).ToText());
    }

    bool ReadKept(std::size_t i) {
        if (!FileExists(WorkFile(i))) return false;
        try {
            const std::string kept = ReadFile(WorkFile(i));
            ByteReader in(std::as_bytes(std::span(kept)));
            all[i] = PackedSource::Read(in);
        } catch (const Error&) {
            return false;  // an earlier run was stopped
        }
        return all[i].step == steps[i] && HashOf(all[i].packed) == all[i].packedHash &&
               std::all_of(all[i].facts.begin(), all[i].facts.end(), [&](const auto& fact) {
                   return facts.Evaluate(fact.kind, fact.query) == fact.resultHash;
               });
    }

    void Pack(std::size_t i) {
        try {
            PackedSource source = PackJob(facts, assets[i]).Run();
            source.step = steps[i];
            ByteWriter out;
            source.Write(out);
            WriteOutput(WorkFile(i), out.bytes);
        } catch (const std::exception& error) {
            const std::string_view problem = error.what();
            WriteOutput(WorkFile(i) + ".error", std::as_bytes(std::span(problem)));
        }
    }

    // Steps need not be thread-safe, and one that crashes ends only its own process.
    void PackInProcesses(const std::vector<std::size_t>& changed) {
        void* const shared = mmap(nullptr, sizeof(std::atomic<std::size_t>), PROT_READ | PROT_WRITE,
                                  MAP_SHARED | MAP_ANONYMOUS, -1, 0);
        if (shared == MAP_FAILED) throw Error("there is no memory to share");
        auto& next = *new (shared) std::atomic<std::size_t>(0);
        std::vector<pid_t> workers;
        for (int n = 0; n < options.processes; ++n) {
            const pid_t worker = fork();
            if (worker < 0 && workers.empty()) throw Error("can't start a process");
            if (worker > 0) workers.push_back(worker);
            if (worker != 0) continue;
            for (std::size_t i = next++; i < changed.size(); i = next++)
                Pack(changed[i]);
            _exit(0);
        }
        for (const pid_t worker : workers)
            waitpid(worker, nullptr, 0);
        // What crashed workers have left.
        for (std::size_t i = next++; i < changed.size(); i = next++)
            Pack(changed[i]);
        munmap(shared, sizeof(std::atomic<std::size_t>));
    }

    void DeleteOld() const {
        std::set<std::string> used;
        for (const SourceAsset& asset : assets)
            used.insert(HashOf(asset.disk).ToText());
        DeleteAllBut(used, options.work);
    }

    SourceFacts facts;
    const std::vector<SourceAsset>& assets;
    const PackOptions& options;
    Programs programs;
    std::vector<PackedSource> all;
    std::vector<Hash128> steps;
};

// Which asset needs which, and so which bundle.
class Dependencies {
public:
    Dependencies(const SourceFiles& files, const PackedSources& packed)
        : assets(files.Assets()), packed(packed), visits(assets.size()) {
        for (std::size_t i = 0; i < assets.size(); ++i)
            places.emplace(assets[i].path, i);
        for (std::size_t i = 0; i < assets.size(); ++i) {
            Visit(i);
            for (const PackedSource::PartUse& use : packed[i].partUses)
                CheckPart(use);
        }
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
    std::map<std::string, std::set<std::string>> ofBundles;  // also those of dependencies

private:
    enum class Mark : char { New, Open, Done };

    void Visit(std::size_t i) {
        if (visits[i] != Mark::New) return;
        visits[i] = Mark::Open;
        way.push_back(i);
        for (const PackedReference& reference : packed[i].references) {
            const std::size_t needed = Find(reference, assets[i].bundle);
            const std::string& bundle = assets[needed].bundle;
            if (bundle != assets[i].bundle && bundle != kResources)
                ofBundles[assets[i].bundle].insert(bundle);
            if (visits[needed] == Mark::Open) {
                std::string circle;
                for (auto at = std::find(way.begin(), way.end(), needed); at != way.end(); ++at)
                    circle += assets[*at].path + " -> ";
                errors.push_back("assets refer to each other in a circle: " + circle + assets[needed].path);
            }
            Visit(needed);
        }
        way.pop_back();
        visits[i] = Mark::Done;
    }

    // In the same bundle, else the first one: variants have the same names.
    std::size_t Find(const PackedReference& reference, const std::string& bundle) const {
        std::size_t found = assets.size();
        for (auto [at, end] = places.equal_range(reference.path); at != end; ++at) {
            const SourceAsset& asset = assets[at->second];
            if (asset.assetClass->name == reference.assetClass &&
                (found == assets.size() || asset.bundle == bundle))
                found = at->second;
        }
        return found;
    }

    void CheckPart(const PackedSource::PartUse& use) {
        for (auto [at, end] = places.equal_range(use.path); at != end; ++at) {
            const auto& parts = packed[at->second].parts;
            if (std::find(parts.begin(), parts.end(), use.part) != parts.end()) return;
        }
        errors.push_back(use.place + use.path + " has no " + use.part);
    }

    const std::vector<SourceAsset>& assets;
    const PackedSources& packed;
    std::multimap<std::string, std::size_t> places;
    std::vector<Mark> visits;
    std::vector<std::size_t> way;
};

// Writes a bundle unless it is up to date, and returns its manifest entry.
BundleManifest::Entry WriteBundle(const std::string& path, BundleIndex index,
                                  const std::vector<std::span<const std::byte>>& packed) {
    ByteWriter file;
    file.bytes = WriteIndex(index);
    const Hash128 hash = BundleHash(file.bytes);
    std::uint64_t size = file.bytes.size();
    for (const auto& bytes : packed)
        size += bytes.size();
    bool isThere = false;
    if (FileExists(path)) {
        try {
            isThere = BundleFile(path).Hash() == hash;
        } catch (const Error&) {  // an earlier run was stopped
        }
    }
    if (!isThere) {
        for (const auto& bytes : packed)
            file.AddBytes(bytes);
        WriteOutput(path, file.bytes);
    }
    return {index.name, hash.ToText(), static_cast<std::int64_t>(size), index.dependencies};
}

BundleManifest::Entry WriteBundle(const std::string& path, const std::string& name, const SourceFiles& files,
                                  const PackedSources& packed, const std::set<std::string>& needs) {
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

}  // namespace

PackReport PackContent(const PackOptions& options) {
    PackReport report;
    const SourceFiles files(options.source);
    report.errors = files.Errors();
    report.assets = static_cast<int>(files.Assets().size());
    std::set<std::string> inputs = {options.source};
    for (const std::string& file : FilesBelow(options.source)) {
        for (std::size_t end = file.find('/'); end != file.npos; end = file.find('/', end + 1))
            inputs.insert(JoinPath(options.source, file.substr(0, end)));
        inputs.insert(JoinPath(options.source, file));
    }
    report.inputs.assign(inputs.begin(), inputs.end());

    const PackedSources packed(files, options);
    report.packed = packed.packed;
    report.errors.insert(report.errors.end(), packed.errors.begin(), packed.errors.end());
    // A mistake in a shared file is found once for each file that uses it.
    std::set<std::string> reported;
    std::erase_if(report.errors, [&](const std::string& error) { return !reported.insert(error).second; });
    if (!report.errors.empty()) return report;
    Dependencies dependencies(files, packed);
    report.errors = dependencies.errors;

    const std::string folder = JoinPath(options.output, options.platform);
    std::set<std::string> bundles;
    for (const SourceAsset& asset : files.Assets()) {
        if (asset.bundle != kResources) bundles.insert(asset.bundle);
    }
    for (const std::string& bundle : bundles) {
        const auto below = bundles.lower_bound(bundle + "/");
        if (below != bundles.end() && below->starts_with(bundle + "/"))
            report.errors.push_back(options.source + "/" + bundle + ".bundle: " + *below +
                                    " needs a folder where this one's file would be");
    }
    if (!report.errors.empty()) return report;

    std::set<std::string> outputs = bundles;
    outputs.insert({options.platform, options.platform + ".json"});
    DeleteAllBut(outputs, folder);

    WriteBundle(JoinPath(options.output, kResources), std::string(kResources), files, packed, {});
    Value entries = Value::List(), sizes = Value::Table();
    for (const std::string& bundle : bundles) {
        const auto entry =
            WriteBundle(JoinPath(folder, bundle), bundle, files, packed, dependencies.ofBundles[bundle]);
        entries.Add(WriteField(entry));
        sizes.Set(bundle, Value::Table({{"size", entry.size}}));
    }

    const std::string manifest = WriteJson(Value::Table({{"bundles", entries}}));
    const std::vector<std::byte> bytes = Compress(std::as_bytes(std::span(manifest)));
    WriteBundle(JoinPath(folder, options.platform),
                {options.platform,
                 {},
                 {{options.platform + "/AssetBundleManifest",
                   BundleManifest::Class().name,
                   {},
                   manifest.size(),
                   bytes.size(),
                   HashOf(bytes)}}},
                {bytes});
    const std::string sizeText = WriteJson(sizes, JsonStyle::Indented) + "\n";
    WriteOutput(JoinPath(folder, options.platform + ".json"), std::as_bytes(std::span(sizeText)));
    return report;
}

}  // namespace engine
