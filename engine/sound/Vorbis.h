// Ogg Vorbis encoding and decoding. Internal to engine/sound.
#pragma once

#include <cstddef>
#include <span>
#include <vector>
#include <vorbis/vorbisfile.h>

#include "engine/sound/Wave.h"

namespace engine {

/// An open decoder over a file in memory, which must outlive it.
class VorbisFile {
public:
    /// Throws when the headers are damaged.
    explicit VorbisFile(std::span<const std::byte> bytes);
    ~VorbisFile() { ov_clear(&file); }
    VorbisFile(const VorbisFile&) = delete;
    VorbisFile& operator=(const VorbisFile&) = delete;

    struct Memory {
        std::span<const std::byte> bytes;
        std::size_t position = 0;
    };

    OggVorbis_File file;

private:
    Memory memory;
};

/// Both throw an Error.
Wave DecodeVorbis(std::span<const std::byte> file);
std::vector<std::byte> EncodeVorbis(const Wave& wave);

}  // namespace engine
