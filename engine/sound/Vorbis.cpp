/*
 * Converts between Ogg Vorbis data in memory and interleaved float samples. For reading,
 * vorbisfile calls ReadMemory, SeekMemory and TellMemory, which treat the bytes and position of a
 * VorbisFile as a file. For writing, EncodeVorbis sends chunks of samples through libvorbis; the
 * resulting packets go into an Ogg stream, from which AddPages collects the pages. The headers
 * must come first and an empty write last.
 */
#include "engine/sound/Vorbis.h"

#include <algorithm>
#include <cstring>
#include <vorbis/vorbisenc.h>

#include "engine/base/Format.h"
#include "engine/base/Object.h"

namespace engine {

namespace {

using Memory = VorbisFile::Memory;

// Like fread it returns whole items, fewer near the end and 0 after it. The position never exceeds
// the size, as SeekMemory ensures, so the subtraction can't wrap around.
std::size_t ReadMemory(void* out, std::size_t size, std::size_t count, void* source) {
    auto& memory = *static_cast<Memory*>(source);
    const std::size_t taken = std::min(size * count, memory.bytes.size() - memory.position);
    std::memcpy(out, memory.bytes.data() + memory.position, taken);
    memory.position += taken;
    return size ? taken / size : 0;
}
// An offset of -100 from the end of 1000 bytes leads to 900. The end itself is a valid position;
// anything outside returns -1 and leaves the position alone.
int SeekMemory(void* source, ogg_int64_t offset, int from) {
    auto& memory = *static_cast<Memory*>(source);
    const auto size = static_cast<ogg_int64_t>(memory.bytes.size());
    const ogg_int64_t position = offset + (from == SEEK_SET   ? 0
                                           : from == SEEK_CUR ? static_cast<ogg_int64_t>(memory.position)
                                                              : size);
    if (position < 0 || position > size) return -1;
    memory.position = static_cast<std::size_t>(position);
    return 0;
}
long TellMemory(void* source) {
    return static_cast<long>(static_cast<Memory*>(source)->position);
}

/// Appends the finished pages; with `flush` also the incomplete one.
void AddPages(ogg_stream_state& stream, std::vector<std::byte>& bytes, bool flush) {
    ogg_page page;
    const auto add = [&](const unsigned char* data, long size) {
        const auto* from = reinterpret_cast<const std::byte*>(data);
        bytes.insert(bytes.end(), from, from + size);
    };
    // Without `flush` a page comes out only when enough has gathered. Its data belongs to the
    // stream and is valid only until the next call, so it is copied at once.
    while (flush ? ogg_stream_flush(&stream, &page) : ogg_stream_pageout(&stream, &page)) {
        add(page.header, page.header_len);
        add(page.body, page.body_len);
    }
}

}  // namespace

// The decoder keeps the address of `memory`, which is why the object can't be copied. There is no
// close callback, since the bytes belong to the caller.
VorbisFile::VorbisFile(std::span<const std::byte> bytes) : memory{bytes} {
    if (ov_open_callbacks(&memory, &file, nullptr, 0, {&ReadMemory, &SeekMemory, nullptr, &TellMemory}) != 0)
        throw Error("the OGG file is damaged or holds no Vorbis sound");
}

Wave DecodeVorbis(std::span<const std::byte> file) {
    Wave wave;
    VorbisFile vorbis(file);
    const vorbis_info* info = ov_info(&vorbis.file, -1);
    wave.rate = static_cast<int>(info->rate);
    wave.channels = info->channels;
    float** samples = nullptr;
    int section = 0;
    // Each call returns at most 4096 frames, often fewer, as one array per channel; the loops
    // interleave them. 0 is the end, and a negative count is an error or a gap in the data.
    while (const long count = ov_read_float(&vorbis.file, &samples, 4096, &section)) {
        if (count < 0) throw Error("the OGG file is damaged");
        for (long i = 0; i < count; ++i) {
            for (int c = 0; c < wave.channels; ++c)
                wave.samples.push_back(samples[c][i]);
        }
    }
    return wave;
}

std::vector<std::byte> EncodeVorbis(const Wave& wave) {
    std::vector<std::byte> bytes;
    vorbis_info info;
    vorbis_info_init(&info);
    constexpr float kQuality = 0.4f;  // about 130 kbit/s for music
    // Nothing else has been set up yet, so `info` is all that must be cleared before throwing.
    if (vorbis_encode_init_vbr(&info, wave.channels, wave.rate, kQuality) != 0) {
        vorbis_info_clear(&info);
        throw Error(Format("sound with {0} channels and {1} samples a second can't be packed", wave.channels,
                           wave.rate));
    }
    vorbis_comment comment;
    vorbis_comment_init(&comment);
    vorbis_dsp_state state;
    vorbis_analysis_init(&state, &info);
    vorbis_block block;
    vorbis_block_init(&state, &block);
    ogg_stream_state stream;
    ogg_stream_init(&stream, 1);

    ogg_packet packets[3];
    vorbis_analysis_headerout(&state, &comment, &packets[0], &packets[1], &packets[2]);
    for (ogg_packet& packet : packets)
        ogg_stream_packetin(&stream, &packet);
    // The flush closes the header pages, because Vorbis requires the sound to begin on a new page.
    AddPages(stream, bytes, true);

    const std::size_t frames = wave.Frames();
    const auto channels = static_cast<std::size_t>(wave.channels);
    constexpr std::size_t kChunkFrames = 4096;
    // Runs once more after the last samples: 10000 frames go in as 4096, 4096, 1808 and 0. An
    // empty wave has only the pass with 0.
    for (std::size_t at = 0;; at += kChunkFrames) {
        const std::size_t count = at < frames ? std::min(kChunkFrames, frames - at) : 0;
        if (count > 0) {
            float** out = vorbis_analysis_buffer(&state, static_cast<int>(count));
            for (std::size_t i = 0; i < count; ++i) {
                for (std::size_t c = 0; c < channels; ++c)
                    out[c][i] = wave.samples[(at + i) * channels + c];
            }
        }
        vorbis_analysis_wrote(&state, static_cast<int>(count));  // 0 signals the end
        // The encoder holds samples back until a block is full, so a chunk can give no block or
        // several. After the final 0 this loop drains the rest.
        while (vorbis_analysis_blockout(&state, &block) == 1) {
            vorbis_analysis(&block, nullptr);
            vorbis_bitrate_addblock(&block);
            ogg_packet packet;
            while (vorbis_bitrate_flushpacket(&state, &packet)) {
                ogg_stream_packetin(&stream, &packet);
                AddPages(stream, bytes, false);
            }
        }
        if (count == 0) break;
    }
    AddPages(stream, bytes, true);
    // `state` refers to `info`, which is therefore cleared last.
    ogg_stream_clear(&stream);
    vorbis_block_clear(&block);
    vorbis_dsp_clear(&state);
    vorbis_comment_clear(&comment);
    vorbis_info_clear(&info);
    return bytes;
}

}  // namespace engine
