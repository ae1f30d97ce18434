#include "engine/sound/Wave.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <vorbis/vorbisenc.h>
#include <vorbis/vorbisfile.h>

#include "engine/base/Format.h"

namespace engine {
namespace {

// --- WAV

std::string_view Tag(ByteReader& reader) {
    const auto bytes = reader.ReadBytes(4);
    return {reinterpret_cast<const char*>(bytes.data()), 4};
}

float ReadSample(const std::byte* at, int bits, bool isFloat) {
    if (isFloat) {
        float value;
        std::memcpy(&value, at, 4);
        return std::isfinite(value) ? value : 0;
    }
    if (bits == 8) return static_cast<float>(std::to_integer<int>(*at) - 128) / 128;
    std::uint32_t value = 0;  // the sign bit on top
    for (int i = 0; i < bits / 8; ++i)
        value |= std::to_integer<std::uint32_t>(at[i]) << (32 - bits + 8 * i);
    return static_cast<float>(static_cast<std::int32_t>(value)) * 0x1p-31f;
}

Wave DecodeWav(std::span<const std::byte> file) {
    ByteReader reader(file.subspan(12));
    Wave wave;
    int bits = 0, form = 0;
    while (reader.Left() >= 8) {
        const std::string_view tag = Tag(reader);
        const std::size_t size = reader.Read<std::uint32_t>();
        if (tag == "fmt ") {
            ByteReader format(reader.ReadBytes(size));
            form = format.Read<std::uint16_t>();
            wave.channels = format.Read<std::uint16_t>();
            wave.rate = static_cast<int>(format.Read<std::uint32_t>());
            format.ReadBytes(6);
            bits = format.Read<std::uint16_t>();
            if (form == 0xFFFE) {  // WAVE_FORMAT_EXTENSIBLE
                format.ReadBytes(8);
                form = format.Read<std::uint16_t>();
            }
        } else if (tag == "data") {
            const bool isFloat = form == 3;
            if ((form != 1 && form != 3) || (isFloat ? bits != 32 : bits % 8 != 0 || bits < 8 || bits > 32))
                throw Error(Format("WAV data of form {0} with {1} bits can't be read", form, bits));
            const std::size_t step = static_cast<std::size_t>(bits) / 8;
            const auto data =
                reader.ReadBytes(std::min(size, reader.Left()));  // some writers leave the size open
            wave.samples.resize(data.size() / step);
            for (std::size_t i = 0; i < wave.samples.size(); ++i)
                wave.samples[i] = ReadSample(data.data() + i * step, bits, isFloat);
            return wave;
        } else {
            reader.ReadBytes(std::min(size + size % 2, reader.Left()));
        }
    }
    throw Error("the WAV file has no sound data");
}

// --- Vorbis

struct Memory {
    std::span<const std::byte> bytes;
    std::size_t place = 0;
};
std::size_t ReadMemory(void* out, std::size_t size, std::size_t count, void* source) {
    auto& memory = *static_cast<Memory*>(source);
    const std::size_t taken = std::min(size * count, memory.bytes.size() - memory.place);
    std::memcpy(out, memory.bytes.data() + memory.place, taken);
    memory.place += taken;
    return size ? taken / size : 0;
}
int SeekMemory(void* source, ogg_int64_t offset, int from) {
    auto& memory = *static_cast<Memory*>(source);
    const auto size = static_cast<ogg_int64_t>(memory.bytes.size());
    const ogg_int64_t place = offset + (from == SEEK_SET   ? 0
                                        : from == SEEK_CUR ? static_cast<ogg_int64_t>(memory.place)
                                                           : size);
    if (place < 0 || place > size) return -1;
    memory.place = static_cast<std::size_t>(place);
    return 0;
}
long TellMemory(void* source) {
    return static_cast<long>(static_cast<Memory*>(source)->place);
}

class VorbisFile {
public:
    explicit VorbisFile(std::span<const std::byte> bytes) : memory{bytes} {
        if (ov_open_callbacks(&memory, &file, nullptr, 0, {&ReadMemory, &SeekMemory, nullptr, &TellMemory}) !=
            0)
            throw Error("the OGG file is damaged or holds no Vorbis sound");
    }
    ~VorbisFile() { ov_clear(&file); }
    VorbisFile(const VorbisFile&) = delete;
    VorbisFile& operator=(const VorbisFile&) = delete;

    OggVorbis_File file;

private:
    Memory memory;
};

/// One after the other, as they come out of the encoder.
void AddPages(ogg_stream_state& stream, std::vector<std::byte>& bytes, bool all) {
    ogg_page page;
    const auto add = [&](const unsigned char* data, long size) {
        const auto* from = reinterpret_cast<const std::byte*>(data);
        bytes.insert(bytes.end(), from, from + size);
    };
    while (all ? ogg_stream_flush(&stream, &page) : ogg_stream_pageout(&stream, &page)) {
        add(page.header, page.header_len);
        add(page.body, page.body_len);
    }
}

std::vector<std::byte> EncodeVorbis(const Wave& wave) {
    std::vector<std::byte> bytes;
    vorbis_info info;
    vorbis_info_init(&info);
    constexpr float kQuality = 0.4f;  // about 130 kbit/s for music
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
    AddPages(stream, bytes, true);

    const std::size_t frames = wave.Frames();
    const auto channels = static_cast<std::size_t>(wave.channels);
    constexpr std::size_t kPiece = 4096;
    for (std::size_t at = 0;; at += kPiece) {
        const std::size_t count = at < frames ? std::min(kPiece, frames - at) : 0;
        if (count > 0) {
            float** out = vorbis_analysis_buffer(&state, static_cast<int>(count));
            for (std::size_t i = 0; i < count; ++i) {
                for (std::size_t c = 0; c < channels; ++c)
                    out[c][i] = wave.samples[(at + i) * channels + c];
            }
        }
        vorbis_analysis_wrote(&state, static_cast<int>(count));  // 0 signals the end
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
    ogg_stream_clear(&stream);
    vorbis_block_clear(&block);
    vorbis_dsp_clear(&state);
    vorbis_comment_clear(&comment);
    vorbis_info_clear(&info);
    return bytes;
}

void AddShorts(ByteWriter& bytes, const std::vector<float>& samples) {
    std::vector<std::int16_t> shorts(samples.size());
    std::transform(samples.begin(), samples.end(), shorts.begin(), [](float sample) {
        return static_cast<std::int16_t>(std::lround(std::clamp(sample, -1.0f, 1.0f) * 32767));
    });
    bytes.AddBytes(std::as_bytes(std::span(shorts)));
}

}  // namespace

Wave DecodeWave(std::span<const std::byte> file) {
    const std::string_view start(reinterpret_cast<const char*>(file.data()),
                                 std::min<std::size_t>(file.size(), 12));
    Wave wave;
    if (start.size() == 12 && start.starts_with("RIFF") && start.ends_with("WAVE")) {
        wave = DecodeWav(file);
    } else if (start.starts_with("OggS")) {
        VorbisFile vorbis(file);
        const vorbis_info* info = ov_info(&vorbis.file, -1);
        wave.rate = static_cast<int>(info->rate);
        wave.channels = info->channels;
        float** samples = nullptr;
        int section = 0;
        while (const long count = ov_read_float(&vorbis.file, &samples, 4096, &section)) {
            if (count < 0) throw Error("the OGG file is damaged");
            for (long i = 0; i < count; ++i) {
                for (int c = 0; c < wave.channels; ++c)
                    wave.samples.push_back(samples[c][i]);
            }
        }
    } else {
        throw Error("this is neither a WAV nor an OGG file");
    }
    if (wave.channels < 1 || wave.channels > 2)
        throw Error(Format("sounds have 1 or 2 channels, not {0}", wave.channels));
    if (wave.rate < 4000 || wave.rate > 192000)
        throw Error(Format("{0} samples a second can't be played", wave.rate));
    wave.samples.resize(wave.Frames() * static_cast<std::size_t>(wave.channels));
    return wave;
}

std::vector<std::byte> EncodeWav(const Wave& wave) {
    const auto channels = static_cast<std::uint16_t>(wave.channels);
    const auto size = static_cast<std::uint32_t>(wave.samples.size() * 2);
    ByteWriter file;
    file.AddBytes("RIFF");
    file.Add(size + 36);
    file.AddBytes("WAVEfmt ");
    file.Add(std::uint32_t{16});
    file.Add(std::uint16_t{1});
    file.Add(channels);
    file.Add(static_cast<std::uint32_t>(wave.rate));
    file.Add(static_cast<std::uint32_t>(wave.rate * wave.channels * 2));
    file.Add(static_cast<std::uint16_t>(channels * 2));
    file.Add(std::uint16_t{16});
    file.AddBytes("data");
    file.Add(size);
    AddShorts(file, wave.samples);
    return std::move(file.bytes);
}

// --- Clips

ClipData MakeClipData(const Wave& wave) {
    ClipData clip{wave.rate,
                  wave.channels,
                  static_cast<std::int64_t>(wave.Frames()),
                  wave.Seconds() >= kStreamedFrom,
                  {}};
    if (clip.compressed) {
        clip.bytes = EncodeVorbis(wave);
    } else {
        ByteWriter samples;
        AddShorts(samples, wave.samples);
        clip.bytes = std::move(samples.bytes);
    }
    return clip;
}

void WriteClip(ByteWriter& packed, const ClipData& clip) {
    packed.Add(clip.rate);
    packed.Add(clip.channels);
    packed.Add(clip.frames);
    packed.Add(clip.compressed);
    packed.AddList(clip.bytes);
}

ClipData ReadClip(std::span<const std::byte> packed) {
    ByteReader reader(packed);
    ClipData clip;
    clip.rate = reader.Read<int>();
    clip.channels = reader.Read<int>();
    clip.frames = reader.Read<std::int64_t>();
    clip.compressed = reader.ReadBool();
    clip.bytes = reader.ReadList<std::byte>();
    const bool sound = clip.rate >= 4000 && clip.rate <= 192000 && clip.channels >= 1 && clip.channels <= 2 &&
                       clip.frames >= 0 &&
                       (clip.compressed ||
                        clip.frames == static_cast<std::int64_t>(clip.bytes.size()) / (2 * clip.channels));
    if (!sound) throw Error("the sound is damaged");
    return clip;
}

struct ClipStream::Decoder {
    explicit Decoder(std::shared_ptr<const ClipData> source) : clip(std::move(source)), vorbis(clip->bytes) {}
    const std::shared_ptr<const ClipData> clip;
    VorbisFile vorbis;
};

ClipStream::ClipStream(std::shared_ptr<const ClipData> clip)
    : decoder(std::make_unique<Decoder>(std::move(clip))) {
    const vorbis_info* info = ov_info(&decoder->vorbis.file, -1);
    if (info->channels != decoder->clip->channels || info->rate != decoder->clip->rate)
        throw Error("the sound is damaged");
}
ClipStream::~ClipStream() = default;

void ClipStream::Seek(std::int64_t frame) {
    if (ov_pcm_seek(&decoder->vorbis.file, frame) != 0) throw Error("the sound is damaged");
}

std::size_t ClipStream::Read(std::span<std::int16_t> samples) {
    const auto channels = static_cast<std::size_t>(decoder->clip->channels);
    std::size_t done = 0;
    while (done < samples.size()) {
        int section = 0;
        const long count = ov_read(&decoder->vorbis.file, reinterpret_cast<char*>(samples.data() + done),
                                   static_cast<int>((samples.size() - done) * 2), 0, 2, 1, &section);
        if (count < 0) throw Error("the sound is damaged");
        if (count == 0) break;
        done += static_cast<std::size_t>(count) / 2;
    }
    return done / channels;
}

}  // namespace engine
