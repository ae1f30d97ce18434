// PCM audio in memory, and its file formats.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "engine/base/Object.h"

namespace engine {

/// Samples from -1 to 1; stereo is interleaved.
struct Wave {
    int rate = 44100;
    int channels = 1;  // or 2
    std::vector<float> samples;

    std::size_t Frames() const { return samples.size() / static_cast<std::size_t>(channels); }
    float Seconds() const { return static_cast<float>(Frames()) / static_cast<float>(rate); }
};

/// Reads a WAV (integers of 8, 16, 24 or 32 bits, or floats) or OGG Vorbis file. Throws an Error that says what is wrong.
Wave DecodeWave(std::span<const std::byte> file);
/// The samples as 16-bit PCM, without a header.
std::vector<std::byte> EncodePcm16(const Wave& wave);
/// A WAV file with 16 bits per sample.
std::vector<std::byte> EncodeWav(const Wave& wave);

}  // namespace engine
