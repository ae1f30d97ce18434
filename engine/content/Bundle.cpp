/*
 * Gives access to the contents of an opened bundle file: finds assets and scenes by name and
 * class, and starts loading them through AssetLoading. Each indexed asset has a slot at the same
 * position, so one index serves the file, the slots and the loader. The manifest part checks its
 * list of bundles when loaded, and its binary search depends on that check.
 */
#include "engine/content/Bundle.h"

#include <algorithm>

#include "engine/content/AssetLoading.h"
#include "engine/scene/Routine.h"
#include "engine/system/Files.h"

ENGINE_MEMBERS(engine::BundleManifest::Entry) {
    members.Field("name", &engine::BundleManifest::Entry::name);
    members.Field("hash", &engine::BundleManifest::Entry::hash);
    members.Field("size", &engine::BundleManifest::Entry::size);
    members.Field("dependencies", &engine::BundleManifest::Entry::dependencies);
}
ENGINE_MEMBERS(engine::BundleManifest, engine::Asset) {
    members.Field("bundles", &engine::BundleManifest::bundles);
}

namespace engine {

Bundle::Bundle(std::unique_ptr<const BundleFile> opened) : file(std::move(opened)) {
    for (const PackedAsset& asset : file->Index().assets) {
        const ClassInfo* const info = ClassInfo::Find(asset.assetClass);
        // The class must be known, derive from Asset, and have either a factory or a reader, its
        // own or inherited.
        const bool canMake = info && info->Is(Asset::Class()) && (info->make || AssetKind::Find(*info));
        // Assets that can't be made still get a slot, or the later indices would no longer match
        // the file's.
        slots.push_back({canMake ? info : nullptr, {}, {}});
    }
}
// Defined here because Slot is an incomplete type until AssetLoading.h is included.
Bundle::~Bundle() = default;

const std::string& Bundle::Name() const {
    return file->Index().name;
}
Hash128 Bundle::Hash() const {
    return file->Hash();
}
const std::vector<std::string>& Bundle::Dependencies() const {
    return file->Index().dependencies;
}

// An exact path below the bundle's folder wins over suffix matches, even those found earlier. In
// the folder "tanks", "gun" means "tanks/gun" if that exists, or else "tanks/a/gun"; the slash in
// the suffix keeps "tanks/shotgun" out. Gives -1 when nothing matches.
int Bundle::Find(std::string_view name, const ClassInfo& wanted) const {
    const std::string fullPath = file->Index().Folder().append("/").append(name);
    const std::string suffix = "/" + std::string(name);
    std::vector<int> suffixMatches;
    for (const std::size_t i : FindAll(wanted)) {
        const std::string& path = file->Index().assets[i].path;
        if (path == fullPath) return static_cast<int>(i);
        if (path.ends_with(suffix)) suffixMatches.push_back(static_cast<int>(i));
    }
    if (suffixMatches.empty()) return -1;
    // Picking one would make the result depend on the order in the file, so an ambiguous name is
    // an error.
    if (suffixMatches.size() > 1) {
        const auto& assets = file->Index().assets;
        throw Error(Name() + " has several assets called " + std::string(name) + ": " +
                    assets[static_cast<std::size_t>(suffixMatches[0])].path + ", " +
                    assets[static_cast<std::size_t>(suffixMatches[1])].path);
    }
    return suffixMatches[0];
}

std::vector<std::size_t> Bundle::FindAll(const ClassInfo& wanted) const {
    std::vector<std::size_t> indices;
    for (std::size_t i = 0; i < slots.size(); ++i) {
        if (slots[i].assetClass && slots[i].assetClass->Is(wanted)) indices.push_back(i);
    }
    return indices;
}

std::vector<std::string> Bundle::NamesOf(const std::vector<std::size_t>& indices) const {
    // Counts the slash too: with the folder "tanks", "tanks/a/gun" becomes "a/gun". The min below
    // keeps substr from throwing on a shorter path.
    const std::size_t folder = file->Index().Folder().size() + 1;
    std::vector<std::string> names;
    for (const std::size_t i : indices) {
        const std::string& path = file->Index().assets[i].path;
        names.push_back(path.substr(std::min(folder, path.size())));
    }
    return names;
}

// Holds the bundle by shared_ptr for as long as the coroutine runs, so the caller may let go of it
// meanwhile.
Task<Bundle::Assets> Bundle::LoadAssets(std::shared_ptr<Bundle> bundle, std::vector<std::size_t> indices) {
    std::vector<Task<std::shared_ptr<Asset>>> tasks;
    for (const std::size_t index : indices)
        tasks.push_back(AssetLoading(bundle, index).Load());
    // Never completes synchronously, so that callers can prepare for the result after requesting it.
    co_await NextFrame();
    co_return co_await AssetLoading::All(std::move(tasks));
}

bool Bundle::HasScene(std::string_view name) const {
    return Find(name, SceneFile::Class()) >= 0;
}

// Not a coroutine itself, so an unknown or ambiguous name throws at the call and not when the task
// is awaited. The bundle must be owned by a shared_ptr for shared_from_this to work.
Task<NewTree> Bundle::LoadScene(std::string name) {
    const int index = Find(name, SceneFile::Class());
    if (index < 0) throw Error(Name() + " has no scene " + name);
    return AssetLoading::LoadTree(AssetLoading(shared_from_this(), static_cast<std::size_t>(index)));
}

// A binary search, which needs the order that OnLoad enforces. The result points into `bundles`
// and is valid only while that list stays unchanged.
const BundleManifest::Entry* BundleManifest::Find(std::string_view name) const {
    const auto found =
        std::lower_bound(bundles.begin(), bundles.end(), name,
                         [](const Entry& entry, std::string_view name) { return entry.name < name; });
    return found != bundles.end() && found->name == name ? &*found : nullptr;
}

// Rejects the whole manifest if one entry is bad. Names are checked because they become parts of
// paths, dependencies included, and hashes must be readable as a Hash128.
void BundleManifest::OnLoad() {
    for (const Entry& entry : bundles) {
        JoinPath(Path(), entry.name);  // throws on path traversal
        for (const std::string& name : entry.dependencies)
            JoinPath(Path(), name);
        if (!Hash128::FromText(entry.hash)) throw Error(entry.name + " has no hash");
    }
    if (!std::is_sorted(bundles.begin(), bundles.end(),
                        [](const Entry& a, const Entry& b) { return a.name < b.name; }))
        throw Error("its bundles are not sorted");
}

}  // namespace engine
