/*
 * Plays clips on OpenAL sources, one for each numbered voice. Start attaches a clip either as one
 * whole buffer or, if its data is compressed, as a Stream whose short buffers are decoded and
 * queued by the feeder thread, or by Record when the output is memory. Stop swaps the voice's
 * source for a spare and puts the old one on the fading list until Update recycles it. The streams
 * of the voices are shared between threads, so streamsMutex is held while they are fed, attached
 * or detached. SoundDevice owns the Voices and replaces them after an output has vanished.
 */
#include "engine/sound/Voices.h"

#include <AL/al.h>
#include <AL/alc.h>
#define AL_ALEXT_PROTOTYPES
#include <AL/alext.h>
#include <AL/efx.h>
#include <algorithm>
#include <cmath>
#include <dlfcn.h>
#include <sys/mman.h>
#include <unistd.h>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/scene/World.h"

namespace engine {
namespace {

// Set by the constructor and cleared by Abandon, so it can be null while a Voices object still
// exists. SoundDevice::OnFrame takes that as the sign to look for a new output.
Voices* current = nullptr;

constexpr int kOutputRate = 44100;
constexpr std::size_t kStreamBuffers = 4;  // queued buffers per stream, a quarter of a second each
constexpr double kFade = 0.1;              // seconds; the device ramps to a new gain within one mixing period

// Null when the library lacks the function. The cast checks nothing, so F must match the real
// signature.
template <class F>
F Extension(const char* name) {
    return reinterpret_cast<F>(alcGetProcAddress(nullptr, name));
}

void IgnoreAlsaError(const char* /*file*/, int /*line*/, const char* /*function*/, int /*error*/,
                     const char* /*format*/, ...) {}

// Looks the function up at run time, so the program also starts where ALSA isn't installed; the
// result is null then.
template <class F>
F AlsaFunction(const char* name) {
    static void* const alsa = dlopen("libasound.so.2", RTLD_LAZY);
    return alsa ? reinterpret_cast<F>(dlsym(alsa, name)) : nullptr;
}

/// Before the first device is opened.
bool ConfigureLibraries() {
    // Without a sound card ALSA and OpenAL write a dozen lines each time; ours says it in one.
    setenv("ALSOFT_LOGLEVEL", "0", 0);
    // The final 0 of setenv, here and below, keeps a value that the user has set.
    if (const auto set = AlsaFunction<int (*)(decltype(&IgnoreAlsaError))>("snd_lib_error_set_handler"))
        set(&IgnoreAlsaError);
    // Old versions of OpenAL pin the stream to one output unless a file tells them not to.
    constexpr std::string_view kSettings = "[pulse]\nallow-moves = true\n";
    // The file exists only in memory and is reached through its descriptor, which therefore has to
    // stay open. If it can't be created, the write fails as well and the variable stays unset.
    const int file = memfd_create("alsoft.conf", MFD_CLOEXEC);
    if (write(file, kSettings.data(), kSettings.size()) > 0)
        setenv("ALSOFT_CONF", Format("/proc/self/fd/{0}", file).c_str(), 0);
    return true;
}

// The static's initializer runs the configuration once, even when two threads open outputs at the
// same time.
ALCdevice* OpenSpeakers() {
    static const bool isConfigured [[maybe_unused]] = ConfigureLibraries();
    // ALSA would remember that there was no sound server.
    if (const auto forget = AlsaFunction<int (*)()>("snd_config_update_free_global")) forget();
    return alcOpenDevice(nullptr);
}

ALenum FormatOf(const ClipData& clip) {
    return clip.channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16;
}

}  // namespace

// --- Streams

/// The decoder and the buffer queue of a streamed clip.
struct Voices::Stream {
    std::shared_ptr<const ClipData> clip;
    std::int64_t start = 0;  // frame
    // Atomic because Set changes it without the lock while the feeder may be decoding.
    std::atomic<bool> loop = false;
    std::unique_ptr<ClipStream> reader;  // opened by the feeder
    unsigned buffers[kStreamBuffers] = {};
    // The buffers not queued on the source. Feed concludes from a full list that nothing is left
    // to play.
    std::vector<unsigned> free;
    std::vector<std::int16_t> samples;
    bool finished = false;  // all is read
    bool ended = false;     // and played

    Stream() {
        alGenBuffers(kStreamBuffers, buffers);
        free.assign(buffers, buffers + kStreamBuffers);
    }
    // AL refuses to delete a buffer that is still queued, so the source must have let go of them
    // before; EndOldestFading sees to that.
    ~Stream() { alDeleteBuffers(kStreamBuffers, buffers); }

    /// Decodes the next buffer into `samples` and returns its frame count; 0 at the end.
    std::size_t Read() {
        // Opening and seeking are left to the first read, so that their cost falls on the feeder
        // and not on the caller of Start.
        if (!reader) {
            reader = std::make_unique<ClipStream>(clip);
            if (start > 0) reader->Seek(start);
            samples.resize(static_cast<std::size_t>(clip->rate / 4 * clip->channels));
        }
        std::size_t frames = reader->Read(samples);
        // Fills the rest of the buffer from the clip's beginning, so that the loop has no gap.
        // With room for 11025 frames and 1000 left in the clip, 10025 more are read after the
        // seek. A very short clip goes round several times.
        while (loop && frames < samples.size() / static_cast<std::size_t>(clip->channels)) {
            reader->Seek(0);
            const std::size_t more =
                reader->Read(std::span(samples).subspan(frames * static_cast<std::size_t>(clip->channels)));
            // A clip that yields nothing even from its start would keep this loop running forever.
            if (more == 0) break;
            frames += more;
        }
        return frames;
    }
};

// Takes back the played buffers, refills and queues them, then starts the source if it isn't
// playing or notes that the stream has ended.
void Voices::Feed(Voice& voice) {
    Stream& stream = *voice.stream;
    if (stream.ended) return;
    int state = 0, done = 0;
    alGetSourcei(voice.source, AL_SOURCE_STATE,
                 &state);  // first: once it has stopped, all buffers are processed
    alGetSourcei(voice.source, AL_BUFFERS_PROCESSED, &done);
    for (; done > 0; --done) {
        unsigned buffer = 0;
        alSourceUnqueueBuffers(voice.source, 1, &buffer);
        stream.free.push_back(buffer);
    }
    // Looping may have been switched on after the last frame was read; as long as the stream
    // hasn't ended, decoding resumes. A broken clip would only fail again.
    if (stream.loop && !voice.clip->isBroken) stream.finished = false;
    while (!stream.finished && !stream.free.empty()) {
        std::size_t frames = 0;
        try {
            frames = stream.Read();
        } catch (const Error& error) {
            // The exchange lets only the first failure of a clip be logged, even if several voices
            // play it. The frame count stays 0, so the stream finishes after what is already
            // queued.
            if (!voice.clip->isBroken.exchange(true))
                LogError("{0} falls silent: {1}", voice.clip->Path(), error.what());
        }
        if (frames == 0) {
            stream.finished = true;
            break;
        }
        const unsigned buffer = stream.free.back();
        stream.free.pop_back();
        alBufferData(buffer, FormatOf(*stream.clip), stream.samples.data(),
                     static_cast<int>(frames * 2) * stream.clip->channels, stream.clip->rate);
        alSourceQueueBuffers(voice.source, 1, &buffer);
    }
    if (state == AL_PLAYING) return;
    // Anything queued on a source that isn't playing needs a new start. With nothing queued, the
    // stream has ended only if all was read.
    if (stream.free.size() < kStreamBuffers)
        alSourcePlay(voice.source);  // at the start, or after an underrun
    else
        stream.ended = stream.finished;
}

// Sources on the fading list get no new data; what they have queued has to last for the fade.
void Voices::FeedStreams() {
    for (Voice& voice : voices) {
        if (voice.stream) Feed(voice);
    }
}

// The wait releases the lock, so Start and Stop get their turn. 50 ms is short against the second
// of sound that four full buffers hold, and Start wakes the feeder earlier.
void Voices::RunFeeder() {
    for (std::unique_lock lock(streamsMutex); !ending; wake.wait_for(lock, std::chrono::milliseconds(50)))
        FeedStreams();
}

// --- The device

std::unique_ptr<OpenOutput> OpenOutput::Try(SoundOutput kind) {
    ALCdevice* device = nullptr;
    // 64 mono sources are enough for the 32 voices and their 32 spares.
    std::vector<ALCint> attributes = {
        ALC_MONO_SOURCES,        2 * Voices::kCount, ALC_STEREO_SOURCES,      Voices::kCount,
        ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE,           ALC_MAX_AUXILIARY_SENDS, 1};
    if (kind == SoundOutput::Memory) {
        const auto open = Extension<LPALCLOOPBACKOPENDEVICESOFT>("alcLoopbackOpenDeviceSOFT");
        device = open ? open(nullptr) : nullptr;
        // The format is fixed to what Record renders into: interleaved float pairs at kOutputRate.
        attributes.insert(attributes.end(),
                          {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT,
                           ALC_FREQUENCY, kOutputRate, ALC_HRTF_SOFT, ALC_FALSE});
    } else {
        device = OpenSpeakers();
    }
    // The zero ends the list, so it must come after the optional attributes.
    attributes.push_back(0);
    if (!device) return nullptr;
    if (ALCcontext* const context = alcCreateContext(device, attributes.data()))
        return std::unique_ptr<OpenOutput>(new OpenOutput{kind, device, context});
    alcCloseDevice(device);
    return nullptr;
}

// The context belongs to the device and must go first. Voices has made it no longer current by
// then.
OpenOutput::~OpenOutput() {
    alcDestroyContext(static_cast<ALCcontext*>(context));
    alcCloseDevice(static_cast<ALCdevice*>(device));
}

Voices::Voices(std::unique_ptr<OpenOutput> opened) : output(std::move(opened)) {
    if (current) throw Error("a sound device is open already");
    alcMakeContextCurrent(static_cast<ALCcontext*>(output->context));
    alDistanceModel(AL_NONE);  // we compute the attenuation ourselves
    for (Voice& voice : voices) {
        alGenSources(1, &voice.source);
        // Positions are relative to the listener, so the AL listener stays where it is and Apply
        // passes directions.
        alSourcei(voice.source, AL_SOURCE_RELATIVE, AL_TRUE);
    }
    spareSources.resize(kCount);
    alGenSources(kCount, spareSources.data());
    for (const unsigned source : spareSources)
        alSourcei(source, AL_SOURCE_RELATIVE, AL_TRUE);
    // The list can't outgrow this, because each entry has used up one spare source.
    fading.reserve(kCount);
    alGenFilters(1, &filter);
    alFilteri(filter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
    alGenEffects(1, &reverbEffect);
    alEffecti(reverbEffect, AL_EFFECT_TYPE, AL_EFFECT_REVERB);
    alGenAuxiliaryEffectSlots(1, &reverbSlot);
    // For memory, Record feeds the streams itself, in step with the rendering.
    if (output->kind == SoundOutput::Speakers) feeder = std::thread(&Voices::RunFeeder, this);
    current = this;
}

Voices::~Voices() {
    if (feeder.joinable()) {
        {
            // Without the lock the feeder could test `ending`, miss the notification and sleep
            // through its whole interval.
            const std::lock_guard lock(streamsMutex);
            ending = true;
        }
        wake.notify_all();
        feeder.join();
    }
    // Moves whatever still plays to the fading list, which is then emptied. After that all sources
    // are free of buffers, and the spares number kCount again.
    Abandon();
    while (!fading.empty())
        EndOldestFading();
    for (const Voice& voice : voices)
        alDeleteSources(1, &voice.source);
    alDeleteSources(kCount, spareSources.data());
    alDeleteAuxiliaryEffectSlots(1, &reverbSlot);
    alDeleteEffects(1, &reverbEffect);
    alDeleteFilters(1, &filter);
    *open = false;
    // The context must not be current when `output` destroys it after this body.
    alcMakeContextCurrent(nullptr);
}

Voices* Voices::Current() {
    return current;
}

// Uploads a clip once and keeps the buffer with the clip, for all voices that play it. A buffer
// from an earlier device has a different `open` pointer and is replaced.
unsigned Voices::BufferOf(const SoundClip& clip) {
    struct Buffer {
        unsigned name = 0;
        std::shared_ptr<bool> open;
        // The clip may outlive the device; its buffer name means nothing then and must not be
        // passed to AL.
        ~Buffer() {
            if (*open) alDeleteBuffers(1, &name);
        }
    };
    const auto* kept = static_cast<const Buffer*>(clip.onDevice.get());
    if (!kept || kept->open != open) {
        auto buffer = std::make_shared<Buffer>();
        buffer->open = open;
        alGenBuffers(1, &buffer->name);
        const ClipData& data = *clip.Data();
        alBufferData(buffer->name, FormatOf(data), data.bytes.data(), static_cast<int>(data.bytes.size()),
                     data.rate);
        kept = buffer.get();
        clip.onDevice = std::move(buffer);
    }
    return kept->name;
}

void Voices::Apply(unsigned source, const VoiceSettings& settings, const ClipData& clip) const {
    const bool stereo = clip.channels == 2;
    alSourcei(source, AL_LOOPING, settings.loop && !clip.compressed);  // a stream loops in its decoder
    alSourcef(source, AL_GAIN, settings.gain);
    alSourcef(source, AL_PITCH, settings.pitch);
    // Mono sounds are positioned even in 2D, which is how they are panned; 2D stereo keeps its two
    // channels.
    alSourcei(source, AL_SOURCE_SPATIALIZE_SOFT, settings.isSpatial || !stereo);
    Vector3 from = settings.direction;
    if (!settings.isSpatial) {
        // The direction stays on the unit circle ahead of the listener: a pan of 0.6 gives (0.6,
        // 0, 0.8).
        const float pan = Clamp(settings.pan, -1, 1);
        from = {pan, 0, std::sqrt(1 - pan * pan)};
        // Two channels come from the loudspeakers, 30 degrees to each side; panned, they move together on one side.
        const float side = kPi / 6;
        // Angles count to the left. Pan 0 gives 30 and -30 degrees, pan 0.5 gives 0 and -30, and
        // pan 1 gives -30 for both.
        const float angles[] = {side * (1 - 2 * std::max(pan, 0.0f)), -side * (1 + 2 * std::min(pan, 0.0f))};
        if (stereo) alSourcefv(source, AL_STEREO_ANGLES, angles);
    }
    // In AL, ahead is the negative z axis.
    alSource3f(source, AL_POSITION, from.x, from.y, -from.z);
    // Inverts the way OpenAL Soft derives a spread from a radius, at distance 1: 60 degrees give
    // 0.5 and 270 give 2. Both formulas meet at 1 for 180 degrees, and the limit of 359 keeps the
    // divisor above zero.
    const float spread = Clamp(settings.spread, 0, 359) * kRadians;
    alSourcef(source, AL_SOURCE_RADIUS, spread <= kPi ? std::sin(spread / 2) : kPi / (2 * kPi - spread));

    // A source copies the filter's parameters when it is attached.
    alFilterf(filter, AL_LOWPASS_GAIN, 1);
    alFilterf(filter, AL_LOWPASS_GAINHF, settings.brightness);
    alSourcei(source, AL_DIRECT_FILTER, static_cast<int>(filter));
    // The one filter is reused for the reverb send, with the same brightness. That works only
    // because the direct path has already copied its own gain.
    alFilterf(filter, AL_LOWPASS_GAIN, settings.reverb);
    alSource3i(source, AL_AUXILIARY_SEND_FILTER, static_cast<int>(settings.reverb > 0 ? reverbSlot : 0), 0,
               static_cast<int>(filter));
}

void Voices::SetReverb(const Reverb& wanted) {
    if (wanted == reverb) return;
    reverb = wanted;
    // EFX rejects values outside a parameter's range, so they are clamped. A delay of 0.2 applies
    // fully to the reflections, but as 0.1 to the late reverb.
    const auto set = [&](int parameter, float value, float least, float most) {
        alEffectf(reverbEffect, parameter, Clamp(value, least, most));
    };
    set(AL_REVERB_GAIN, reverb.gain, 0, 1);
    set(AL_REVERB_DECAY_TIME, reverb.decay, 0.1f, 20);
    set(AL_REVERB_DECAY_HFRATIO, 1 - reverb.damping, 0.1f, 1);
    set(AL_REVERB_REFLECTIONS_DELAY, reverb.delay, 0, 0.3f);
    set(AL_REVERB_LATE_REVERB_DELAY, reverb.delay, 0, 0.1f);
    // The slot copies the effect when it is attached, so each change needs this again.
    alAuxiliaryEffectSloti(reverbSlot, AL_EFFECTSLOT_EFFECT, static_cast<int>(reverbEffect));
}

void Voices::Start(int number, const std::shared_ptr<SoundClip>& clip, double seconds,
                   const VoiceSettings& settings) {
    // Leaves the voice with a spare source that is stopped and has no buffer, so the new clip can
    // start while the old one fades.
    Stop(number);
    Voice& voice = voices[static_cast<std::size_t>(number)];
    const ClipData& data = *clip->Data();
    const auto frame =
        std::clamp<std::int64_t>(static_cast<std::int64_t>(seconds * data.rate), 0, data.frames);
    voice.settings = settings;
    // The zero is stored too, so the next Set with an audible gain sees a difference and applies
    // it.
    if (data.compressed && frame > 0) voice.settings.gain = 0;  // for a moment, so that it doesn't click
    Apply(voice.source, voice.settings, data);
    if (data.compressed) {
        auto stream = std::make_unique<Stream>();
        stream->clip = clip->Data();
        stream->start = frame;
        stream->loop = settings.loop;
        {
            // The feeder walks through the voices and must not see a stream that is half assigned.
            const std::lock_guard lock(streamsMutex);
            voice.clip = clip;
            voice.stream = std::move(stream);
        }
        wake.notify_all();
        return;
    }
    voice.clip = clip;
    alSourcei(voice.source, AL_BUFFER, static_cast<int>(BufferOf(*clip)));
    if (frame > 0 && frame < data.frames) alSourcei(voice.source, AL_SAMPLE_OFFSET, static_cast<int>(frame));
    alSourcePlay(voice.source);
}

// The voice must hold a clip, whose data Apply needs. Unchanged settings cost no AL calls.
void Voices::Set(int number, const VoiceSettings& settings) {
    Voice& voice = voices[static_cast<std::size_t>(number)];
    if (voice.settings == settings) return;
    voice.settings = settings;
    if (voice.stream) voice.stream->loop = settings.loop;
    Apply(voice.source, settings, *voice.clip->Data());
}

void Voices::Stop(int number) {
    Voice& voice = voices[static_cast<std::size_t>(number)];
    if (!voice.clip) return;
    // With 32 sources fading at once, the oldest is cut short to free one.
    if (spareSources.empty()) EndOldestFading();
    alSourcef(voice.source, AL_GAIN, 0);
    // The feeder may be working on this stream, so the move waits for it.
    const std::lock_guard lock(streamsMutex);
    fading.push_back({voice.source, std::move(voice.clip), std::move(voice.stream)});
    voice.source = spareSources.back();
    spareSources.pop_back();
}

// Needs a list that isn't empty. The source is stopped and detached before the erase, which may
// destroy the clip and the stream and with them the buffers it was reading.
void Voices::EndOldestFading() {
    const unsigned source = fading[0].source;
    alSourceStop(source);
    alSourcei(source, AL_BUFFER, 0);
    spareSources.push_back(source);
    fading.erase(fading.begin());
}

bool Voices::HasEnded(int number) {
    Voice& voice = voices[static_cast<std::size_t>(number)];
    if (voice.stream) {
        // The feeder can hold the lock for as long as it decodes. Rather than wait, this answers
        // false, and a later call finds out.
        const std::unique_lock lock(streamsMutex, std::try_to_lock);
        return lock && voice.stream->ended;
    }
    int state = 0;
    alGetSourcei(voice.source, AL_SOURCE_STATE, &state);
    return state == AL_STOPPED;
}

void Voices::Pause(bool paused) {
    const auto change = paused ? Extension<LPALCDEVICEPAUSESOFT>("alcDevicePauseSOFT")
                               : Extension<LPALCDEVICERESUMESOFT>("alcDeviceResumeSOFT");
    if (change && output->kind == SoundOutput::Speakers) change(static_cast<ALCdevice*>(output->device));
}

void Voices::Update(double now) {
    // Stop doesn't know the time, so the fade is counted from the first Update after it.
    for (Fading& one : fading) {
        if (one.since < 0) one.since = now;
    }
    // The absolute difference also ends a fade when the clock has jumped back.
    while (!fading.empty() && std::abs(now - fading[0].since) > kFade)
        EndOldestFading();

    if (output->kind != SoundOutput::Speakers) return;
    // Stays true if the query fails, so that an error doesn't count as a lost output.
    ALCint connected = ALC_TRUE;
    alcGetIntegerv(static_cast<ALCdevice*>(output->device), ALC_CONNECTED, 1, &connected);
    if (connected) return;
    LogWarning("The sound output has vanished: the game plays silently until there is one again.");
    Abandon();
}

void Voices::Abandon() {
    for (int i = 0; i < kCount; ++i)
        Stop(i);
    if (current == this) current = nullptr;
}

void Voices::Record(std::span<float> stereo) {
    static const auto render = Extension<LPALCRENDERSAMPLESSOFT>("alcRenderSamplesSOFT");
    // 2048 floats are 1024 stereo frames, about 23 ms, so full stream queues can't run dry within
    // a step.
    constexpr std::size_t kStep = 2048;  // streams are fed between
    while (!stereo.empty()) {
        const std::lock_guard lock(streamsMutex);
        FeedStreams();
        const std::size_t count = std::min(kStep, stereo.size());
        render(static_cast<ALCdevice*>(output->device), stereo.data(), static_cast<int>(count / 2));
        stereo = stereo.subspan(count);
    }
}

// --- SoundDevice

SoundDevice::SoundDevice(SoundOutput kind) {
    if (auto output = OpenOutput::Try(kind))
        voices = std::make_unique<Voices>(std::move(output));
    else
        LogInfo("There is no sound output: the game plays silently until there is one.");
    if (kind == SoundOutput::Memory) return;
    World::Current().Add(FrameStage::Draw, {this, &SoundDevice::OnFrame});
    World::Current().Paused.Add(this, &SoundDevice::OnPause);
}

SoundDevice::~SoundDevice() {
    if (World::Exists()) World::Current().Remove(FrameStage::Draw, {this, &SoundDevice::OnFrame});
}

// Does nothing while voices are open. Otherwise it drops the abandoned ones, opens an output in
// the background, polls for it each frame and takes it over when it is ready.
void SoundDevice::OnFrame() {
    constexpr double kRetryInterval = 2;  // seconds
    if (Voices::Current()) return;
    // Must come before new voices are made: the old destructor clears the current context, which
    // would be theirs.
    voices.reset();
    const double now = World::Current().RealTime();
    if (!opening.valid()) {
        if (now >= nextTry) opening = std::async(std::launch::async, &OpenOutput::Try, SoundOutput::Speakers);
        return;
    }
    if (opening.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
    // Counted from the end of an attempt: one that fails at 10 s is repeated at 12 s. Getting the
    // result empties `opening`, which allows the next try.
    nextTry = now + kRetryInterval;
    auto output = opening.get();
    if (!output) return;
    voices = std::make_unique<Voices>(std::move(output));
    // A new device starts out running, so a pause that came while there was none is made up for
    // here.
    if (isPaused) voices->Pause(true);
    LogInfo("A sound output has appeared.");
}

void SoundDevice::OnPause(bool paused) {
    isPaused = paused;
    if (voices) voices->Pause(paused);
}

// Rounds to whole frames: 0.1 seconds give 4410 frames or 8820 floats. Without voices they stay
// zero, which is silence.
Wave SoundDevice::Record(float seconds) {
    Wave wave{kOutputRate, 2, std::vector<float>(static_cast<std::size_t>(seconds * kOutputRate + 0.5f) * 2)};
    if (voices) voices->Record(wave.samples);
    return wave;
}

}  // namespace engine
