/*
 * Writes and reads packed bundles: a 32-byte header, an index and the compressed assets one after
 * another. WriteIndex and ReadIndex mirror each other field by field, and Compress and Decompress
 * do the same for an asset's bytes. Opening a BundleFile checks the header, then the index against
 * its hash, and works out where each asset lies, without touching the assets' bytes. Those are
 * checked in Read, against the hash that the index holds, so a damaged asset shows up only when it
 * is read.
 */
#include "engine/content/BundleFile.h"

#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zstd.h>

#include "engine/base/Bytes.h"
#include "engine/system/Files.h"

namespace engine {
namespace {

constexpr std::uint32_t kMagic = 0x4C444E42;  // "BNDL"
constexpr std::uint32_t kVersion = 1;
// Checked on opening, so that Read never allocates more than 1 GiB for one asset, whatever size
// the index gives.
constexpr std::uint64_t kMaxAssetSize = std::uint64_t(1) << 30;
constexpr int kCompressionLevel = 7;

// Its size, 4 + 4 + 8 + 16 = 32 bytes, is also where the index begins, so a changed field needs a
// new kVersion.
struct Header {
    std::uint32_t magic = kMagic;
    std::uint32_t version = kVersion;
    std::uint64_t indexSize = 0;
    Hash128 indexHash;
};

void Add(ByteWriter& out, const std::vector<std::string>& texts) {
    out.Add(static_cast<std::uint32_t>(texts.size()));
    for (const std::string& text : texts)
        out.AddText(text);
}

// Must read the fields in exactly the order in which WriteIndex adds them. Offsets aren't among
// them; the BundleFile constructor fills them in.
BundleIndex ReadIndex(std::span<const std::byte> bytes) {
    ByteReader in(bytes);
    BundleIndex index;
    index.name = in.ReadText();
    for (auto count = in.Read<std::uint32_t>(); count > 0; --count)
        index.dependencies.emplace_back(in.ReadText());
    for (auto count = in.Read<std::uint32_t>(); count > 0; --count) {
        PackedAsset& asset = index.assets.emplace_back();
        asset.path = in.ReadText();
        asset.assetClass = in.ReadText();
        for (auto references = in.Read<std::uint32_t>(); references > 0; --references) {
            PackedReference& reference = asset.references.emplace_back();
            reference.path = in.ReadText();
            reference.assetClass = in.ReadText();
        }
        asset.size = in.Read<std::uint64_t>();
        asset.packedSize = in.Read<std::uint64_t>();
        asset.packedHash = in.Read<Hash128>();
    }
    // Bytes left over mean that writer and reader disagree about the layout.
    if (in.Remaining() != 0) throw Error("its index is too long");
    return index;
}

}  // namespace

std::vector<std::byte> Compress(std::span<const std::byte> bytes) {
    // Room for the worst case, since incompressible bytes grow a little; the vector is cut to the
    // real size afterwards.
    std::vector<std::byte> packed(ZSTD_compressBound(bytes.size()));
    const std::size_t size =
        ZSTD_compress(packed.data(), packed.size(), bytes.data(), bytes.size(), kCompressionLevel);
    if (ZSTD_isError(size)) throw Error(ZSTD_getErrorName(size));
    packed.resize(size);
    return packed;
}

// Only the frame's header is looked at. Where it gives no size or isn't valid, zstd returns one of
// two values next to the top of the 64-bit range, far above kMaxAssetSize.
std::uint64_t UncompressedSize(std::span<const std::byte> packed) {
    return ZSTD_getFrameContentSize(packed.data(), packed.size());
}

std::vector<std::byte> Decompress(std::span<const std::byte> packed, std::uint64_t size) {
    // Compared before the allocation, so the buffer fits exactly what the frame announces.
    if (UncompressedSize(packed) != size) throw Error("its size is wrong");
    std::vector<std::byte> bytes(size);
    if (ZSTD_decompress(bytes.data(), bytes.size(), packed.data(), packed.size()) != size)
        throw Error("it can't be unpacked");
    return bytes;
}

Hash128 BundleHash(std::span<const std::byte> file) {
    return ByteReader(file).Read<Header>().indexHash;
}

// The assets must already be sorted by path, because Content::Find searches them by bisection;
// nothing is sorted here.
std::vector<std::byte> WriteIndex(const BundleIndex& index) {
    ByteWriter body;
    body.AddText(index.name);
    Add(body, index.dependencies);
    body.Add(static_cast<std::uint32_t>(index.assets.size()));
    for (const PackedAsset& asset : index.assets) {
        body.AddText(asset.path);
        body.AddText(asset.assetClass);
        body.Add(static_cast<std::uint32_t>(asset.references.size()));
        for (const PackedReference& reference : asset.references) {
            body.AddText(reference.path);
            body.AddText(reference.assetClass);
        }
        body.Add(asset.size);
        body.Add(asset.packedSize);
        body.Add(asset.packedHash);
    }
    ByteWriter file;
    file.Add(Header{.indexSize = body.bytes.size(), .indexHash = HashOf(body.bytes)});
    file.AddBytes(body.bytes);
    // A member isn't moved implicitly on return, so without the move the whole index would be
    // copied.
    return std::move(file.bytes);
}

BundleFile::BundleFile(const std::string& path)
    : path(path), file(open(SystemPath(path).c_str(), O_RDONLY | O_CLOEXEC)) {
    if (file < 0) throw Error(path + ": " + std::strerror(errno));
    try {
        struct stat facts = {};
        if (fstat(file, &facts) != 0 || !S_ISREG(facts.st_mode)) throw Error("it is not a file");
        const auto size = static_cast<std::uint64_t>(facts.st_size);
        if (size < sizeof(Header)) throw Error("it is not a bundle");
        const auto header = ByteReader(ReadAt(0, sizeof(Header))).Read<Header>();
        if (header.magic != kMagic) throw Error("it is not a bundle");
        if (header.version != kVersion) throw Error("another version of the game has packed it");
        // Subtracting from the file size can't wrap, as the size was found to be at least that of
        // the header; adding to indexSize could.
        if (header.indexSize > size - sizeof(Header)) throw Error("it is cut off");
        const std::vector<std::byte> body = ReadAt(sizeof(Header), header.indexSize);
        if (HashOf(body) != header.indexHash) throw Error("its index is damaged");
        hash = header.indexHash;
        index = ReadIndex(body);

        std::uint64_t offset = sizeof(Header) + header.indexSize;
        for (PackedAsset& asset : index.assets) {
            // The offset never exceeds the file size here, so the subtraction can't wrap. With an
            // index of 100 bytes the first asset begins at 32 + 100 = 132, and with a packed size
            // of 50 the next one at 182.
            if (asset.packedSize > size - offset) throw Error("it is cut off");
            if (asset.size > kMaxAssetSize) throw Error("its assets are too large");
            asset.offset = offset;
            offset += asset.packedSize;
        }
        if (offset != size) throw Error("it is too long");
    } catch (const std::exception& error) {
        // The destructor doesn't run when a constructor throws, so the descriptor has to be closed
        // here.
        close(file);
        throw Error(path + ": " + error.what());
    }
}

BundleFile::~BundleFile() {
    close(file);
}

std::vector<std::byte> BundleFile::Read(const PackedAsset& asset) const {
    try {
        const std::vector<std::byte> packed = ReadAt(asset.offset, asset.packedSize);
        // The hash is that of the packed bytes, so damage is found before zstd sees them.
        if (HashOf(packed) != asset.packedHash) {
            // A downloaded file is fetched again when it isn't there.
            if (path.starts_with(DataFolder()) || path.starts_with(CacheFolder())) DeleteFile(path);
            throw Error("it is damaged");
        }
        return Decompress(packed, asset.size);
    } catch (const std::exception& error) {
        throw Error(path + ": " + asset.path + ": " + error.what());
    }
}

std::vector<std::byte> BundleFile::ReadAt(std::uint64_t offset, std::uint64_t size) const {
    std::vector<std::byte> bytes(size);
    for (std::size_t done = 0; done < size;) {
        // Unlike read, pread leaves the descriptor's position alone, so several threads can read
        // from one BundleFile at once. It may deliver fewer bytes than asked for, hence the loop;
        // an interrupted call is just repeated.
        const ssize_t count =
            pread(file, bytes.data() + done, size - done, static_cast<off_t>(offset + done));
        if (count == 0) throw Error("it is cut off");
        if (count < 0 && errno != EINTR) throw Error(std::strerror(errno));
        if (count > 0) done += static_cast<std::size_t>(count);
    }
    return bytes;
}

}  // namespace engine
