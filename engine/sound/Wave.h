// PCM audio in memory, and its file formats.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "engine/base/Bytes.h"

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
/// Writes 16 bits a sample.
std::vector<std::byte> EncodeWav(const Wave& wave);

/// A clip at run time: short ones as PCM, long ones as Vorbis that is streamed.
struct ClipData {
    int rate = 44100, channels = 1;
    std::int64_t frames = 0;
    bool compressed = false;
    std::vector<std::byte> bytes;  // 16 bits a sample, or a Vorbis file
};
constexpr float kStreamedFrom = 6;  // seconds

ClipData MakeClipData(const Wave& wave);
void WriteClip(ByteWriter& packed, const ClipData& clip);
/// Throws when the bytes are damaged.
ClipData ReadClip(std::span<const std::byte> packed);

/// Decodes a compressed clip incrementally.
class ClipStream {
public:
    /// Throws when it is damaged.
    explicit ClipStream(std::shared_ptr<const ClipData> clip);
    ~ClipStream();

    void Seek(std::int64_t frame);
    /// Fills as many frames as there are left, and gives their number; 0 at the end. Damaged parts throw an Error.
    std::size_t Read(std::span<std::int16_t> samples);

private:
    struct Decoder;
    std::unique_ptr<Decoder> decoder;
};

}  // namespace engine
