/*
 * Turns WAV and OGG files into interleaved float samples, and samples into 16-bit PCM or a WAV
 * file. DecodeWave chooses the decoder by the first bytes and then holds both results to the same
 * limits on channels and rate. DecodeWav walks through the chunks, taking the format from one and
 * passing each sample of the next data chunk to ReadSample.
 */
#include "engine/sound/Wave.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "engine/base/Bytes.h"
#include "engine/base/Format.h"
#include "engine/sound/Vorbis.h"

namespace engine {
namespace {

std::string_view Tag(ByteReader& reader) {
    return AsText(reader.ReadBytes(4));
}

float ReadSample(const std::byte* at, int bits, bool isFloat) {
    if (isFloat) {
        float value;
        std::memcpy(&value, at, 4);
        // A NaN or infinity would spread through any later mixing, so it becomes silence. Values
        // beyond 1 are kept.
        return std::isfinite(value) ? value : 0;
    }
    // 8-bit samples are unsigned with silence at 128: 0 becomes -1 and 255 about 0.99.
    if (bits == 8) return static_cast<float>(std::to_integer<int>(*at) - 128) / 128;
    // Whatever the width, the bytes end at the top, so one scale fits all. For 16 bits they are
    // shifted by 16 and 24: 0x4000 becomes 0x40000000, which is 0.5.
    std::uint32_t value = 0;  // the sign bit on top
    for (int i = 0; i < bits / 8; ++i)
        value |= std::to_integer<std::uint32_t>(at[i]) << (32 - bits + 8 * i);
    return static_cast<float>(static_cast<std::int32_t>(value)) * 0x1p-31f;
}

Wave DecodeWav(std::span<const std::byte> file) {
    // Skips "RIFF", the size and "WAVE"; DecodeWave has checked that these 12 bytes exist.
    ByteReader reader(file.subspan(12));
    Wave wave;
    int bits = 0, formatTag = 0;
    while (reader.Remaining() >= 8) {
        const std::string_view tag = Tag(reader);
        const std::size_t size = reader.Read<std::uint32_t>();
        if (tag == "fmt ") {
            // A reader of its own keeps the outer one at the chunk's end, however many fields are
            // read.
            ByteReader format(reader.ReadBytes(size));
            formatTag = format.Read<std::uint16_t>();
            wave.channels = format.Read<std::uint16_t>();
            wave.rate = static_cast<int>(format.Read<std::uint32_t>());
            format.ReadBytes(6);
            bits = format.Read<std::uint16_t>();
            if (formatTag == 0xFFFE) {  // WAVE_FORMAT_EXTENSIBLE
                // Passes over the extension's size, the valid bits and the channel mask. The
                // sub-format that follows begins with the ordinary format tag.
                format.ReadBytes(8);
                formatTag = format.Read<std::uint16_t>();
            }
        } else if (tag == "data") {
            const bool isFloat = formatTag == 3;
            // Also rejects data that comes before any format chunk, as the tag is still 0 then.
            // Integers may have 8, 16, 24 or 32 bits, floats only 32.
            if ((formatTag != 1 && formatTag != 3) ||
                (isFloat ? bits != 32 : bits % 8 != 0 || bits < 8 || bits > 32))
                throw Error(Format("WAV data of format {0} with {1} bits can't be read", formatTag, bits));
            const std::size_t step = static_cast<std::size_t>(bits) / 8;
            const auto data =
                reader.ReadBytes(std::min(size, reader.Remaining()));  // some writers leave the size open
            // The division drops an incomplete sample at the end.
            wave.samples.resize(data.size() / step);
            for (std::size_t i = 0; i < wave.samples.size(); ++i)
                wave.samples[i] = ReadSample(data.data() + i * step, bits, isFloat);
            return wave;
        } else {
            // Chunks are padded to an even length: one of 5 bytes takes up 6.
            reader.ReadBytes(std::min(size + size % 2, reader.Remaining()));
        }
    }
    throw Error("the WAV file has no sound data");
}

}  // namespace

Wave DecodeWave(std::span<const std::byte> file) {
    const std::string_view start = AsText(file).substr(0, 12);
    Wave wave;
    if (start.size() == 12 && start.starts_with("RIFF") && start.ends_with("WAVE")) {
        wave = DecodeWav(file);
    } else if (start.starts_with("OggS")) {
        wave = DecodeVorbis(file);
    } else {
        throw Error("this is neither a WAV nor an OGG file");
    }
    if (wave.channels < 1 || wave.channels > 2)
        throw Error(Format("sounds have 1 or 2 channels, not {0}", wave.channels));
    if (wave.rate < 4000 || wave.rate > 192000)
        throw Error(Format("a sample rate of {0} Hz is not supported", wave.rate));
    // Drops an incomplete last frame, such as a left sample without its right one.
    wave.samples.resize(wave.Frames() * static_cast<std::size_t>(wave.channels));
    return wave;
}

std::vector<std::byte> EncodePcm16(const Wave& wave) {
    ByteWriter pcm;
    pcm.bytes.reserve(wave.samples.size() * sizeof(std::int16_t));
    // Clamping comes first, since a louder sample would not fit into 16 bits: 1.5 becomes 32767
    // and -1 becomes -32767.
    for (const float sample : wave.samples)
        pcm.Add(static_cast<std::int16_t>(std::lround(std::clamp(sample, -1.0f, 1.0f) * 32767)));
    return std::move(pcm.bytes);
}

std::vector<std::byte> EncodeWav(const Wave& wave) {
    const auto channels = static_cast<std::uint16_t>(wave.channels);
    const auto size = static_cast<std::uint32_t>(wave.samples.size() * 2);
    ByteWriter file;
    file.AddBytes("RIFF");
    // The RIFF size leaves out its own first 8 bytes, so 36 of the 44 header bytes count. A second
    // of mono at 44100 Hz has 88200 bytes of data and gets 88236 here.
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
    file.AddBytes(EncodePcm16(wave));
    return std::move(file.bytes);
}

}  // namespace engine
