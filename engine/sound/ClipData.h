// Sound clips as they are packed and played.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "engine/base/Bytes.h"
#include "engine/sound/Wave.h"

namespace engine {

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
