// The packer's incremental build cache.
#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>

#include "engine/content/PackJob.h"

namespace engine {

/// Keeps each packed asset in a file of its own, which is valid until a dependency or the packing step's code changes.
/// Several processes may share the folder.
class PackCache {
public:
    PackCache(const SourceFiles& files, std::string folder)
        : dependencies(files), folder(std::move(folder)) {}

    /// None when the asset has to be packed again.
    std::optional<PackedSource> Find(const SourceAsset& asset);
    /// From the cache, or else packed and stored now. Throws a SourceError for an invalid source.
    PackedSource Get(const SourceAsset& asset);
    /// Whether a Get of this asset is in progress further up the call stack.
    bool IsPacking(const SourceAsset& asset) const { return packing.contains(&asset); }

    std::string FileOf(const SourceAsset& asset) const;
    /// Deletes the files of assets whose sources were removed.
    void DeleteUnused() const;

    SourceDependencies dependencies;

private:
    Hash128 CodeVersion(const PackStep& step);

    const std::string folder;
    std::set<const SourceAsset*> packing;
    // Filled on first use.
    std::map<std::string, std::string> buildIds;  // of the loaded libraries, by file
    Hash128 allLibraries;
};

/// Replaces the file atomically. Unlike WriteFile it doesn't wait for the disk: what is lost is just packed again.
void WritePackedFile(const std::string& path, std::span<const std::byte> bytes);
/// Deletes every other file below the folder; names are relative to it.
void DeleteAllExcept(const std::set<std::string>& wanted, const std::string& folder);

}  // namespace engine
