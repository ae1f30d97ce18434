/*
 * Indexes the sources below a folder: which disk file stands behind each path without bundle
 * suffixes, and which files become assets of which bundle and class. The constructor adds all
 * files, then reads the settings, which may add generated dictionaries, then sorts the assets and
 * indexes them by path. Problems are collected in `errors`, so that one bad file doesn't hide
 * those of others. The lookups afterwards share one list of candidates, from the nearest folder
 * outwards.
 */
#include "engine/content/SourceFiles.h"

#include <algorithm>
#include <filesystem>
#include <fnmatch.h>

#include "engine/base/Json.h"
#include "engine/content/Translations.h"
#include "engine/system/Files.h"

namespace engine {
namespace {

constexpr std::string_view kBundle = ".bundle";
const std::string kSettings = "packing.json";

bool Matches(const std::string& pattern, const std::string& path) {
    return fnmatch(pattern.c_str(), path.c_str(), FNM_PATHNAME) == 0;
}

bool IsOfType(const ClassInfo* info, std::string_view type) {
    for (; info; info = info->base) {
        if (info->type.name() == type) return true;
    }
    // An empty type accepts every class. Otherwise the loop has already accepted the class itself
    // or one of its bases.
    return type.empty();
}

}  // namespace

std::string FolderOf(std::string_view path) {
    // Keeps the slash at the end. Without any slash, npos + 1 is 0 and the folder is empty.
    return std::string(path.substr(0, path.rfind('/') + 1));
}

SourceFiles::SourceFiles(const std::string& root) : root(root) {
    for (const std::string& file : FilesBelow(root)) {
        try {
            Add(file);
        } catch (const Error& error) {
            errors.push_back(JoinPath(root, file) + ": " + error.what());
        }
    }
    // Must follow the loop above, because the patterns for dictionaries are matched against all
    // files found.
    try {
        if (files.contains(kSettings)) ReadSettings();
    } catch (const Error& error) {
        errors.push_back(JoinPath(root, kSettings) + ": " + error.what());
    }
    // Brings assets of the same bundle, path and class next to each other for the check below, and
    // makes their order independent of the order in which files are listed.
    std::sort(assets.begin(), assets.end(), [](const SourceAsset& a, const SourceAsset& b) {
        return std::tie(a.bundle, a.path, a.assetClass->name) <
               std::tie(b.bundle, b.path, b.assetClass->name);
    });
    for (std::size_t i = 0; i < assets.size(); ++i) {
        const SourceAsset& asset = assets[i];
        // Points into `assets`, which must not grow or be sorted again from here on.
        byPath.emplace(asset.path, &asset);
        if (i > 0 && assets[i - 1].bundle == asset.bundle && assets[i - 1].path == asset.path &&
            assets[i - 1].assetClass == asset.assetClass)
            errors.push_back(JoinPath(root, asset.disk) + ": " + assets[i - 1].disk +
                             " has the same name and class");
    }
}

void SourceFiles::Add(const std::string& disk) {
    // "velloa2/vehicles.bundle/07/hull.mesh.json"
    std::string file, bundle;
    for (std::string_view rest = disk; !rest.empty();) {
        const std::string_view part = rest.substr(0, rest.find('/'));
        const bool isFolder = part.size() < rest.size();
        // The last part has no slash after it, so one more character would go past the end.
        rest.remove_prefix(std::min(part.size() + 1, rest.size()));
        if (!isFolder) {
            file += part;
        } else if (part.ends_with(kBundle)) {
            if (!bundle.empty()) throw Error("a bundle can't stand in another one");
            const std::string_view name = part.substr(0, part.size() - kBundle.size());
            // The bundle keeps its variant, the folder in `file` drops it: "vehicles.hd.bundle"
            // gives the bundle "vehicles.hd" and the folder "vehicles/". That is how variants come
            // to hold the same paths.
            bundle = file + std::string(name);
            if (std::any_of(bundle.begin(), bundle.end(), [](char c) { return c >= 'A' && c <= 'Z'; }))
                throw Error("the name of a bundle must be lower case");
            file.append(name.substr(0, name.find('.'))).append("/");
        } else {
            // Only a folder at the top counts. As it sets the bundle, a ".bundle" folder inside it
            // is refused above.
            if (file.empty() && part == kResources) bundle = kResources;
            file.append(part).append("/");
        }
    }
    // Variants of a bundle have the same names; sources outside read those of the first one.
    const bool isFirst = files.emplace(file, disk).second;
    // Files outside bundles can be looked up and read by others but don't become assets
    // themselves.
    if (bundle.empty()) return;
    if (!isFirst && bundle.find('.') == bundle.npos)
        throw Error("another folder makes a file of the same name");

    const std::string_view name = std::string_view(disk).substr(disk.rfind('/') + 1);
    const PackStep* const step = PackStep::Find(name);
    if (!step) throw Error("nothing packs files that end like this; known are " + PackStep::Extensions());
    SourceAsset asset{
        file.substr(0, file.size() - step->extension.size()), file, disk, bundle, step, &step->assetClass};
    // A step for the base class leaves the choice to the file. Its "class" must derive from Asset
    // and have a `make`.
    if (&step->assetClass == &Asset::Class()) {
        const Value content = ParseJson(ReadFile(JoinPath(root, disk)));
        asset.assetClass = ClassInfo::Find(content["class"].ToText());
        if (!asset.assetClass || !asset.assetClass->Is(Asset::Class()) || !asset.assetClass->make)
            throw Error("\"class\" must be a class of assets, but is " + WriteJson(content["class"]));
    }
    assets.push_back(std::move(asset));
}

void SourceFiles::ReadSettings() {
    const Value settings = ParseJson(Read(kSettings));
    // Candidates appends names directly, hence the slash.
    for (const Value& folder : settings["searchPath"].Items())
        searchPath.push_back(std::string(folder.ToText()) + "/");
    for (const auto& [folder, pattern] : settings["dictionaries"].Members())
        GenerateDictionaries(folder, std::string(pattern.ToText()), settings["languages"]);
}

void SourceFiles::GenerateDictionaries(const std::string& folder, const std::string& pattern,
                                       const Value& languages) {
    std::vector<std::string> codes;
    for (const auto& [code, name] : languages.Members())
        codes.push_back(code);
    if (codes.empty()) throw Error("dictionaries need \"languages\"");
    Translations translations(codes);
    // Every matching source is parsed before the first dictionary is added, since Add enters the
    // dictionaries into `files` too.
    for (const auto& [file, disk] : files) {
        if (Matches(pattern, file)) translations.Parse(Read(disk), JoinPath(root, disk));
    }
    errors.insert(errors.end(), translations.Errors().begin(), translations.Errors().end());
    for (const auto& [code, name] : languages.Members()) {
        // The member's key is the code and its value names the file: "en": "English" in the folder
        // "texts" makes "texts/English.dictionary". The text stays in `generated`; Add then treats
        // the path like one on disk, so the folder needs a bundle for the dictionary to become an
        // asset.
        const std::string disk = folder + "/" + std::string(name.ToText()) + ".dictionary";
        generated[disk] = translations.Dictionary(code);
        Add(disk);
    }
}

std::vector<std::string> SourceFiles::Candidates(std::string_view name, const std::string& file) const {
    if (name.starts_with('/')) return {std::string(name.substr(1))};
    std::vector<std::string> candidates;
    // Climbs by cutting the slash at the end and taking the folder of the rest. For "coin" in
    // "a/b/x.json" the candidates are "a/b/coin", "a/coin", "coin" and then those of the search
    // path. Normalizing lets names with "../" match the keys.
    for (std::string folder = FolderOf(file); !folder.empty();
         folder = FolderOf(std::string_view(folder).substr(0, folder.size() - 1)))
        candidates.push_back(std::filesystem::path(folder + std::string(name)).lexically_normal().string());
    candidates.emplace_back(name);
    for (const std::string& folder : searchPath)
        candidates.push_back(folder + std::string(name));
    return candidates;
}

std::string SourceFiles::FindFile(std::string_view name, const std::string& file) const {
    for (const std::string& candidate : Candidates(name, file)) {
        if (files.contains(candidate)) return candidate;
    }
    return {};
}

const SourceAsset* SourceFiles::FindAsset(std::string_view name, const std::string& file,
                                          std::string_view type) const {
    for (const std::string& candidate : Candidates(name, file)) {
        for (auto [found, end] = byPath.equal_range(candidate); found != end; ++found) {
            // An asset of another type doesn't end the search, so a nearer one of the same name
            // can't hide the one wanted.
            if (IsOfType(found->second->assetClass, type)) return found->second;
        }
    }
    return nullptr;
}

std::set<std::string> SourceFiles::MatchAssets(std::string_view pattern, const std::string& file,
                                               std::string_view type) const {
    // Patterns don't climb: only the first candidate is used, which is relative to the file's own
    // folder or, after a "/", to the top.
    const std::string fromTop = Candidates(pattern, file).front();
    // Being a set, it lists a path once even if several variants or classes have it.
    std::set<std::string> paths;
    for (const SourceAsset& asset : assets) {
        if (IsOfType(asset.assetClass, type) && Matches(fromTop, asset.path)) paths.insert(asset.path);
    }
    return paths;
}

bool SourceFiles::Exists(const std::string& disk) const {
    return generated.contains(disk) || FileExists(JoinPath(root, disk));
}

std::string SourceFiles::Read(const std::string& disk) const {
    // Generated files exist only in memory and take precedence over the disk.
    const auto found = generated.find(disk);
    return found != generated.end() ? found->second : ReadFile(JoinPath(root, disk));
}

}  // namespace engine
