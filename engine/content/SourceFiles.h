// The files under content/, and what their names say.
//
//     content/resources/...               built into the application
//     content/velloa2/vehicles.bundle/    the bundle "velloa2/vehicles"
//     content/icons.hd.bundle/            the variant "hd" of the bundle "icons"
//     anything else                       only read by other sources
//     content/packing.json                the search path, and which dictionaries are generated from which texts
//
// Names inside the content leave ".bundle" and variants out: "velloa2/vehicles/07/hull".
#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/Packing.h"

namespace engine {

/// The bundle that is built into the application.
inline constexpr std::string_view kResources = "resources";

/// The folder of a path, with the "/" after it; empty at the top.
std::string FolderOf(std::string_view path);

struct SourceAsset {
    std::string path;    // "velloa2/vehicles/07/hull"
    std::string file;    // "velloa2/vehicles/07/hull.mesh.json"
    std::string disk;    // "velloa2/vehicles.bundle/07/hull.mesh.json"
    std::string bundle;  // "velloa2/vehicles"
    const PackStep* step;
    const ClassInfo* assetClass;
};

class SourceFiles {
public:
    explicit SourceFiles(const std::string& root);

    /// Ordered by bundle, then path, then class.
    const std::vector<SourceAsset>& Assets() const { return assets; }
    /// What is wrong with names and places of files.
    const std::vector<std::string>& Errors() const { return errors; }

    /// The file that a name in `file` means: the nearest one, beside it or from a folder above, else one on
    /// the search path; with "/" before it only from the top of the content. Empty when there is none.
    std::string FindFile(std::string_view name, const std::string& file) const;
    /// The asset that a name in `file` means, in the same way. `type` is the type_index name of its class or
    /// of a base; empty for any. Null when there is none.
    const SourceAsset* FindAsset(std::string_view name, const std::string& file, std::string_view type) const;
    /// The paths of all such assets that match a wildcard pattern, which is relative to the folder of `file` unless it
    /// starts with "/". A "*" matches no "/".
    std::set<std::string> MatchAssets(std::string_view pattern, const std::string& file,
                                      std::string_view type) const;

    /// A file by its name in the content.
    const std::string& DiskName(const std::string& file) const { return files.at(file); }
    /// A file by its name below the root.
    std::string Read(const std::string& disk) const;
    bool Exists(const std::string& disk) const;
    const std::string& Root() const { return root; }

private:
    void Add(const std::string& disk);
    void ReadSettings();
    void GenerateDictionaries(const std::string& folder, const std::string& pattern, const Value& languages);
    /// The paths that a name in a file may mean, the nearest first.
    std::vector<std::string> Candidates(std::string_view name, const std::string& file) const;

    const std::string root;
    std::map<std::string, std::string> files;      // to their real names below the root
    std::map<std::string, std::string> generated;  // the contents of files that are not on the disk
    std::vector<std::string> searchPath;
    std::vector<SourceAsset> assets;
    std::multimap<std::string, const SourceAsset*> byPath;
    std::vector<std::string> errors;
};

}  // namespace engine
