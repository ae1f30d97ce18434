/*
 * Stores each packed asset with the hashes of everything that went into it, and reuses it while
 * they still hold. Get asks Find first, and packs and stores the asset when that gives nothing. An
 * entry counts only if the step's code, the packed bytes and all recorded dependencies check out.
 */
#include "engine/content/PackCache.h"

#include <algorithm>
#include <dlfcn.h>
#include <filesystem>
#include <fstream>
#include <link.h>
#include <unistd.h>

#include "engine/base/Format.h"
#include "engine/system/Files.h"

namespace engine {
namespace {

/// The linker's hash of a loaded library: equal builds in different folders may share what they packed.
std::string_view BuildId(const dl_phdr_info& library) {
    constexpr std::size_t nameSize = 4;  // "GNU" and its zero
    for (const ElfW(Phdr) & segment : std::span(library.dlpi_phdr, library.dlpi_phnum)) {
        if (segment.p_type != PT_NOTE) continue;
        const char* note = reinterpret_cast<const char*>(library.dlpi_addr + segment.p_vaddr);
        const char* end = note + segment.p_memsz;
        while (note < end) {
            // A note is a header, a name and a description, the last two padded to multiples of 4:
            // with a name of 4 and a description of 20 bytes, the next note follows 12 + 4 + 20 =
            // 36 bytes later.
            const auto& header = *reinterpret_cast<const ElfW(Nhdr)*>(note);
            const char* name = note + sizeof(header);
            // The view points into the loaded library itself; CodeVersion copies it into its map.
            if (header.n_type == NT_GNU_BUILD_ID && header.n_namesz == nameSize)
                return {name + nameSize, header.n_descsz};
            const auto aligned = [](std::size_t size) { return (size + 3) / 4 * 4; };
            note = name + aligned(header.n_namesz) + aligned(header.n_descsz);
        }
    }
    return {};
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
    // Dependencies are evaluated last, and only when the stored code version and bytes are right.
    if (source.step != CodeVersion(*asset.step) || HashOf(source.packed) != source.packedHash ||
        !std::ranges::all_of(source.dependencies, holds))
        return std::nullopt;
    return source;
}

PackedSource PackCache::Get(const SourceAsset& asset) {
    if (std::optional<PackedSource> cached = Find(asset)) return std::move(*cached);
    PackedSource source;
    // Packing may come back to this cache for other assets, and IsPacking tells them what is still
    // under way. The entry must go on failure too, or the asset would seem to be in progress for
    // good.
    packing.insert(&asset);
    try {
        source = PackJob(*this, asset).Run();
    } catch (...) {
        packing.erase(&asset);
        throw;
    }
    packing.erase(&asset);
    // Has to be set before Write, because Find compares the stored value.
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
    // Names come from CacheName, as in FileOf, so that files still in use are recognized.
    for (const SourceAsset& asset : dependencies.files.Assets())
        used.insert(CacheName(asset));
    DeleteAllExcept(used, folder);
}

Hash128 PackCache::CodeVersion(const PackStep& step) {
    if (buildIds.empty()) {
        // The callback is a plain function pointer and can't capture, so the map travels through
        // the void pointer. Returning 0 continues with the next library.
        dl_iterate_phdr(
            [](dl_phdr_info* library, std::size_t, void* ids) {
                auto& buildIds = *static_cast<std::map<std::string, std::string>*>(ids);
                buildIds[library->dlpi_name] = BuildId(*library);
                return 0;
            },
            &buildIds);
        std::string all;
        // The map is ordered by file name, so the order in which libraries were loaded doesn't
        // affect the hash.
        for (const auto& [library, id] : buildIds)
            all += id;
        allLibraries = HashOf(all);
    }
    // The code that reads stored fields may be in any library.
    if (!step.pack) return allLibraries;
    Dl_info library = {};
    dladdr(reinterpret_cast<const void*>(step.pack), &library);
    return HashOf(buildIds[library.dli_fname]);
}

void WritePackedFile(const std::string& path, std::span<const std::byte> bytes) {
    // The process number keeps processes that share the folder from writing to the same temporary
    // file. It lies beside the target because a rename is atomic only within one file system.
    const std::string temporary = Format("{0}.{1}.new", path, getpid());
    std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    std::ofstream file(temporary, std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    // Closing writes out what is still buffered, so a full disk may show only now; the check has
    // to come after it and before the rename.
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
