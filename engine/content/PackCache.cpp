#include "engine/content/PackCache.h"

#include <algorithm>
#include <dlfcn.h>
#include <filesystem>
#include <fstream>
#include <link.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/base/Format.h"
#include "engine/system/Files.h"

namespace engine {
namespace {

std::string LibraryStamp(const char* library) {
    struct stat file = {};
    if (!library || stat(library, &file) != 0) return {};
    return Format("{0} {1} {2}.{3}\n", library, file.st_size, file.st_mtim.tv_sec, file.st_mtim.tv_nsec);
}

std::string CacheName(const SourceAsset& asset) {
    return HashOf(asset.disk).ToText();
}

}  // namespace

std::optional<PackedSource> PackCache::Find(const SourceAsset& asset) {
    if (!FileExists(FileOf(asset))) return std::nullopt;
    PackedSource source;
    try {
        const std::string bytes = ReadFile(FileOf(asset));
        ByteReader reader(std::as_bytes(std::span(bytes)));
        source = PackedSource::Read(reader);
    } catch (const Error&) {
        return std::nullopt;  // an earlier run was interrupted
    }
    const auto holds = [&](const SourceDependencies::Dependency& dependency) {
        return dependencies.Evaluate(dependency.kind, dependency.query) == dependency.resultHash;
    };
    if (source.step != CodeVersion(*asset.step) || HashOf(source.packed) != source.packedHash ||
        !std::ranges::all_of(source.dependencies, holds))
        return std::nullopt;
    return source;
}

PackedSource PackCache::Get(const SourceAsset& asset) {
    if (std::optional<PackedSource> cached = Find(asset)) return std::move(*cached);
    PackedSource source;
    packing.insert(&asset);
    try {
        source = PackJob(*this, asset).Run();
    } catch (...) {
        packing.erase(&asset);
        throw;
    }
    packing.erase(&asset);
    source.step = CodeVersion(*asset.step);
    ByteWriter writer;
    source.Write(writer);
    WritePackedFile(FileOf(asset), writer.bytes);
    return source;
}

std::string PackCache::FileOf(const SourceAsset& asset) const {
    return JoinPath(folder, CacheName(asset));
}

void PackCache::DeleteUnused() const {
    std::set<std::string> used;
    for (const SourceAsset& asset : dependencies.files.Assets())
        used.insert(CacheName(asset));
    DeleteAllExcept(used, folder);
}

Hash128 PackCache::CodeVersion(const PackStep& step) {
    if (step.pack) {
        Dl_info library = {};
        dladdr(reinterpret_cast<const void*>(step.pack), &library);
        return HashOf(LibraryStamp(library.dli_fname));
    }
    // The code that reads stored fields may be in any library.
    if (allLibraries == Hash128()) {
        std::string stamps;
        dl_iterate_phdr(
            [](dl_phdr_info* library, std::size_t, void* stamps) {
                *static_cast<std::string*>(stamps) += LibraryStamp(library->dlpi_name);
                return 0;
            },
            &stamps);
        allLibraries = HashOf(stamps);
    }
    return allLibraries;
}

void WritePackedFile(const std::string& path, std::span<const std::byte> bytes) {
    const std::string temporary = Format("{0}.{1}.new", path, getpid());
    std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    std::ofstream file(temporary, std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    file.close();
    if (!file) throw Error("can't write " + temporary);
    std::filesystem::rename(temporary, path);
}

void DeleteAllExcept(const std::set<std::string>& wanted, const std::string& folder) {
    for (const std::string& file : FilesBelow(folder)) {
        if (!wanted.contains(file)) DeleteFileBelow(folder, file);
    }
}

}  // namespace engine
