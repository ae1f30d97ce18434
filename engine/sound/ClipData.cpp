/*
 * Turns a wave into the form in which a clip is stored, and reads that form back. Clips shorter
 * than kStreamedFrom become 16-bit PCM, the others Vorbis, which ClipStream decodes piece by
 * piece. WriteClip and ReadClip must keep the same order of fields, as the data carries no field
 * names.
 */
#include "engine/sound/ClipData.h"

#include "engine/sound/Vorbis.h"

namespace engine {

ClipData MakeClipData(const Wave& wave) {
    ClipData clip{wave.rate,
                  wave.channels,
                  static_cast<std::int64_t>(wave.Frames()),
                  wave.Seconds() >= kStreamedFrom,
                  {}};
    clip.bytes = clip.compressed ? EncodeVorbis(wave) : EncodePcm16(wave);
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
    // For PCM the frame count must match the bytes: 400 bytes in stereo are 400 / (2 * 2) = 100
    // frames. For Vorbis the count isn't compared.
    const bool isValid = clip.rate >= 4000 && clip.rate <= 192000 && clip.channels >= 1 &&
                         clip.channels <= 2 && clip.frames >= 0 &&
                         (clip.compressed ||
                          clip.frames == static_cast<std::int64_t>(clip.bytes.size()) / (2 * clip.channels));
    if (!isValid) throw Error("the sound is damaged");
    return clip;
}

struct ClipStream::Decoder {
    explicit Decoder(std::shared_ptr<const ClipData> source) : clip(std::move(source)), vorbis(clip->bytes) {}
    // Declared before vorbis, which is built from the bytes of this clip: members are made in this
    // order and destroyed in reverse.
    const std::shared_ptr<const ClipData> clip;
    VorbisFile vorbis;
};

ClipStream::ClipStream(std::shared_ptr<const ClipData> clip)
    : decoder(std::make_unique<Decoder>(std::move(clip))) {
    const vorbis_info* info = ov_info(&decoder->vorbis.file, -1);
    // Read divides by the clip's channel count, so it has to agree with the stream.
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
        // ov_read may give less than asked, hence the loop. It counts in bytes: with 6 samples
        // left it is asked for 12.
        const long count = ov_read(&decoder->vorbis.file, reinterpret_cast<char*>(samples.data() + done),
                                   static_cast<int>((samples.size() - done) * 2), 0, 2, 1, &section);
        if (count < 0) throw Error("the sound is damaged");
        if (count == 0) break;
        done += static_cast<std::size_t>(count) / 2;
    }
    return done / channels;
}

}  // namespace engine
