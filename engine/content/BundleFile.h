// The packed form of a bundle. The packer writes it, Content reads it.
//
// A header (magic, version, size and hash of the index), the index, then the assets' bytes, each compressed
// separately. The index's hash versions the whole bundle, since the index holds the hashes of all bytes.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/content/Hash128.h"

namespace engine {

struct PackedReference {
    std::string path;  // in the content: "velloa2/vehicles/07/hull"
    std::string assetClass;
    friend auto operator<=>(const PackedReference&, const PackedReference&) = default;
};

/// An asset's location in the file, and its references.
struct PackedAsset {
    std::string path;  // in the content
    std::string assetClass;
    std::vector<PackedReference> references;
    std::uint64_t size = 0;        // unpacked
    std::uint64_t packedSize = 0;  // in the file
    Hash128 packedHash;
    std::uint64_t offset = 0;  // in the file; not stored, since the assets are contiguous
};

struct BundleIndex {
    std::string name;
    /// The content folder of its assets: its name without a variant.
    std::string Folder() const { return name.substr(0, name.find('.')); }

    std::vector<std::string> dependencies;
    std::vector<PackedAsset> assets;  // ordered by path
};

/// An asset's bytes as a bundle stores them, and back. `size` is that of the uncompressed bytes.
std::vector<std::byte> Compress(std::span<const std::byte> bytes);
std::vector<std::byte> Decompress(std::span<const std::byte> packed, std::uint64_t size);
/// What the compressed bytes say about their size.
std::uint64_t UncompressedSize(std::span<const std::byte> packed);

/// The version of the bundle that begins with this.
Hash128 BundleHash(std::span<const std::byte> file);
/// Header and index, to be followed by the assets' bytes in order.
std::vector<std::byte> WriteIndex(const BundleIndex& index);

/// An open bundle file. Thread-safe.
class BundleFile {
public:
    /// Validates header and index; throws an Error that names the file.
    explicit BundleFile(const std::string& path);
    ~BundleFile();
    BundleFile(const BundleFile&) = delete;
    BundleFile& operator=(const BundleFile&) = delete;

    const BundleIndex& Index() const { return index; }
    Hash128 Hash() const { return hash; }
    const std::string& Path() const { return path; }
    /// Reads, checks and unpacks. Throws an Error that names file and asset.
    std::vector<std::byte> Read(const PackedAsset& asset) const;

private:
    std::vector<std::byte> ReadAt(std::uint64_t offset, std::uint64_t size) const;

    std::string path;
    int file = -1;
    BundleIndex index;
    Hash128 hash;
};

}  // namespace engine
