/*
 * Plays the sounds of all sources and decides in each frame which of them get one of the device's
 * limited voices. Play only adds an entry; OnEndOfFrame then advances every entry, drops the ended
 * ones, computes gain, pitch and direction, and gives voices to the most important. An entry
 * without a voice keeps its position in time, so it can come in at the right place later, also
 * after the device has changed. The stage is created on first use and destroyed when the world
 * ends.
 */
#include "engine/sound/SoundStage.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Log.h"
#include "engine/scene/World.h"

namespace engine {
namespace {

std::unique_ptr<SoundStage> instance;

constexpr float kSilent = 0.0005f;
constexpr float kSoundSpeed = 343;     // metres a second
constexpr float kTeleportSpeed = 120;  // m/s; anything faster was teleported
constexpr double kDeviceTimeout = 2;   // seconds that a clip waits for a device that hangs

/// The Doppler pitch factor for these closing speeds.
float Doppler(float source, float listener) {
    // Both speeds count as positive when they close the gap. A source approaching at 34.3 m/s
    // gives 343 / 308.7, about 1.11. The lower limit of 1 keeps the divisor positive at the speed
    // of sound and beyond.
    return Clamp((kSoundSpeed + listener) / std::max(kSoundSpeed - source, 1.0f), 0.5f, 2);
}

Vector3 VelocityOf(Vector3 moved, float seconds) {
    // The strict comparison also covers a frame of zero seconds: it fails then, so nothing is
    // divided by zero.
    return Length(moved) < kTeleportSpeed * seconds ? moved / seconds : Vector3();
}

}  // namespace

SoundStage& SoundStage::Current() {
    if (!instance) instance.reset(new SoundStage);
    return *instance;
}
bool SoundStage::Exists() {
    return instance != nullptr;
}

SoundStage::SoundStage() : lastTime(World::Current().RealTime()) {
    World& world = World::Current();
    world.Add(FrameStage::Draw, {this, &SoundStage::OnEndOfFrame});
    world.Ended.Add(this, &SoundStage::OnWorldEnded);
    playing.reserve(256);
    order.reserve(256);
}

void SoundStage::OnWorldEnded() {
    for (Playing& sound : playing)
        Silence(sound);
    // Destroys this very object, so nothing may use its members afterwards.
    instance.reset();
}

void SoundStage::Play(SoundSource& source, std::shared_ptr<SoundClip> clip, float scale, bool isOneShot) {
    // Set before the early return, and kept from then on; the source uses it to decide whether it
    // must tell the stage when it is disabled or destroyed.
    source.isKnownToStage = true;
    if (!clip || clip->Length() <= 0) return;
    if (!isOneShot) source.playing = true;
    if (const auto& others = clip->OtherTakes(); !others.empty()) {  // never the same twice in a row
        const std::size_t count = others.size() + 1;
        // Steps on from the last take and wraps round. Of three takes with 2 as the last, a step
        // of 1 gives 0, the clip itself, and a step of 2 gives 1, the first of the others. The
        // counter is in the clip, so all sources that play it share it.
        clip->lastTake =
            (clip->lastTake + static_cast<std::size_t>(random.Int(1, static_cast<int>(count)))) % count;
        if (clip->lastTake > 0) clip = others[clip->lastTake - 1];
    }
    // A variation of 0.1 gives 0.9 to 1.1, drawn once and kept for the whole play.
    const float pitch = 1 + random.Float(-1, 1) * source.pitchVariation;
    playing.push_back({&source, std::move(clip), scale, pitch, isOneShot});
}

void SoundStage::Stop(SoundSource& source, bool includeOneShots) {
    // Runs backwards because Remove fills the gap with the last entry, which has been checked by
    // then.
    for (std::size_t i = playing.size(); i-- > 0;) {
        if (playing[i].source == &source && (!playing[i].isOneShot || includeOneShots)) Remove(i);
    }
    source.playing = false;
}

void SoundStage::Remove(std::size_t index) {
    Silence(playing[index]);
    // The order of entries does not matter, so the last one fills the gap. The check avoids moving
    // an entry onto itself.
    if (index + 1 < playing.size()) playing[index] = std::move(playing.back());
    playing.pop_back();
}

void SoundStage::Silence(Playing& sound) {
    if (sound.voice < 0) return;
    // After a change of device the number means a voice of the old one, and stopping it on the new
    // one could cut off another sound.
    if (voices && voices == Voices::Current()) voices->Stop(sound.voice);
    voiceTaken[sound.voice] = false;
    sound.voice = -1;
}

bool SoundStage::HasEnded(Playing& sound, float seconds) const {
    // The first call only marks the sound as begun. The time of this frame passed before the sound
    // was started and must not be skipped in it.
    if (!std::exchange(sound.begun, true)) return false;
    const double length = sound.clip->Length();
    // A longer frame may have been a pause, in which the device stood still too.
    sound.position += std::min(seconds, 1.0f) * static_cast<double>(sound.settings.pitch);
    // The source's loop is read anew each frame, so clearing it lets the current round finish.
    // Position 9.5 in a clip of 4 seconds wraps to 1.5; Play admits no clip of zero length, which
    // fmod could not handle.
    if (sound.source->loop && !sound.isOneShot) {
        sound.position = std::fmod(sound.position, length);
        return false;
    }
    // Without a voice only the clock can tell. With one, the device decides, and the clock steps
    // in only after the timeout. OnEndOfFrame has already taken the voices away if the device is
    // gone, so voices is not null below.
    if (sound.voice < 0) return sound.position >= length;
    return voices->HasEnded(sound.voice) || sound.position >= length + kDeviceTimeout;
}

/// Tracks the source's velocity, for the Doppler shift.
void SoundStage::TrackVelocity(SoundSource& source, float seconds) const {
    // A second pass in the same frame would see no movement and pull the pitch back.
    if (source.lastFrame == frame) return;  // it plays several clips
    const Vector3 position = source.GetObject().Position();
    // The last position is outdated, and the way from there would look like a very fast movement.
    if (source.lastFrame + 1 != frame) {  // it was silent meanwhile
        source.lastPosition = position;
        source.pitchFactor = 1;
    }
    source.lastFrame = frame;
    const Vector3 moved = position - source.lastPosition;
    source.lastPosition = position;
    const Vector3 towards = Normalized(listenerPosition - position);
    const Vector3 speed = VelocityOf(moved, seconds);
    // The direction points from source to listener, so a listener who moves along it is getting
    // away; hence the minus sign. A doppler of 0 gives a factor of 1.
    const float factor =
        Doppler(source.doppler * Dot(speed, towards), -source.doppler * Dot(listenerVelocity, towards));
    // Positions change in steps; the pitch must be smooth.
    source.pitchFactor += (factor - source.pitchFactor) * std::min(1.0f, seconds * 10);
}

// Fills in the settings for the voice and the audibility that AssignVoices sorts by. Needs
// TrackVelocity first, which updates lastPosition and pitchFactor.
void SoundStage::Spatialize(Playing& sound) const {
    const SoundSource& source = *sound.source;
    const Vector3 from = source.lastPosition - listenerPosition;
    const float distance = Length(from);
    const float blend = source.SpatialBlendAt(distance);
    VoiceSettings& settings = sound.settings;
    settings.loop = source.loop && !sound.isOneShot;
    // The blend mixes full 2D gain with the gain at this distance: half 3D with a distance gain of
    // 0.2 gives 0.6. Without a listener the 3D part is silent.
    settings.gain = Clamp(source.volume, 0, 1) * sound.scale * (source.group ? source.group->Gain() : 1) *
                    Lerp(1, hasListener ? source.GainAt(distance) : 0, blend);
    if (!(settings.gain > kSilent)) settings.gain = 0;  // also catches NaN
    const float pitch = source.pitch * sound.pitch * Lerp(1, source.pitchFactor, blend);
    settings.pitch = std::isfinite(pitch) ? Clamp(pitch, 0.01f, 8) : 1;
    settings.isSpatial = blend > 0;
    settings.pan = source.pan;
    settings.spread = source.SpreadAt(distance);
    settings.reverb = source.ReverbMixAt(distance);
    if (settings.isSpatial) {
        // What is close has no clear direction.
        const Vector3 direction = distance > 1e-4f ? toListener * (from / distance) : Vector3();
        const float directness = blend * std::min(1.0f, distance);
        // Pulls the direction towards straight ahead, which is +z for the listener, when the
        // source is nearly 2D or closer than a metre.
        settings.direction = Normalized(Lerp(Vector3(0, 0, 1), direction, directness));
        // Half 3D and straight behind, the two directions cancel out and leave none, so the sound
        // goes ahead.
        if (settings.direction == Vector3()) settings.direction = {0, 0, 1};
    }
    const float behind = settings.isSpatial ? std::max(0.0f, -settings.direction.z) : 0;
    settings.brightness = Lerp(1, source.BrightnessAt(distance, behind), blend);
    // Hysteresis: a playing voice is not stolen by one that is hardly louder.
    sound.audibility = settings.gain * (sound.voice >= 0 ? 1.2f : 1);
}

void SoundStage::OnEndOfFrame() {
    const double now = World::Current().RealTime();
    const auto seconds = static_cast<float>(now - lastTime);
    lastTime = now;
    if (Voices::Current()) Voices::Current()->Update(now);
    // Compared before anything uses a voice number, since the numbers belong to the old device.
    // They are dropped without Stop, and AssignVoices starts the sounds again at their positions.
    if (voices != Voices::Current()) {  // the device changed: the sounds get new voices
        for (Playing& sound : playing)
            sound.voice = -1;
        std::ranges::fill(voiceTaken, false);
        voices = Voices::Current();
    }

    hasListener = !listeners.empty();
    if (hasListener) {
        const SceneObject& object = listeners.front()->GetObject();
        // Must come before the position is overwritten, as it needs that of the last frame.
        listenerVelocity = VelocityOf(object.Position() - listenerPosition, seconds);
        listenerPosition = object.Position();
        toListener = Inverse(object.Rotation());
    }

    // The index stays after a removal, because another entry has moved into its place.
    for (std::size_t i = 0; i < playing.size();) {
        if (!HasEnded(playing[i], seconds)) {
            ++i;
            continue;
        }
        if (!playing[i].isOneShot) playing[i].source->playing = false;
        Remove(i);
    }
    ++frame;
    // A pass of its own: Duck asks whether the other group was heard in this very frame, so all
    // groups must be marked before the first call.
    for (const Playing& sound : playing) {
        if (sound.source->group) sound.source->group->OnHeard(frame);
    }
    for (Playing& sound : playing) {
        if (sound.source->group) sound.source->group->Duck(frame, seconds);
        TrackVelocity(*sound.source, seconds);
        Spatialize(sound);
    }
    // Without a device the entries above still advance and end on time.
    if (!voices) return;
    voices->SetReverb(ReverbAtListener());
    AssignVoices();
}

Reverb SoundStage::ReverbAtListener() const {
    Reverb strongest;
    strongest.gain = 0;
    float presence = 0;
    for (const ReverbZone* zone : zones) {
        const float distance = Distance(zone->GetObject().Position(), listenerPosition);
        // With distances of 10 and 15, a listener at 12.5 metres gets 0.5, which halves the zone's
        // gain. Zones do not mix: the strictly highest value wins, and of equal ones the first in
        // the list.
        const float here = 1 - Clamp01(InverseLerp(zone->minDistance, zone->maxDistance, distance));
        if (!hasListener || here <= presence) continue;
        presence = here;
        strongest = zone->reverb;
        strongest.gain *= here;
    }
    return strongest;
}

void SoundStage::AssignVoices() {
    // Holds pointers into playing, so no entry may be added or removed until this method ends.
    order.clear();
    for (Playing& sound : playing) {
        if (sound.audibility > 0) order.push_back(&sound);
    }
    if (order.size() > Voices::kCount) {
        // Only who is among the first kCount matters, not their order, so a full sort is not
        // needed. A lower priority number goes first, and among equals the more audible sound.
        std::nth_element(order.begin(), order.begin() + Voices::kCount, order.end(),
                         [](const Playing* a, const Playing* b) {
                             return a->source->priority != b->source->priority
                                        ? a->source->priority < b->source->priority
                                        : a->audibility > b->audibility;
                         });
        // Marks the losers for the next loop, which treats them like silent sounds.
        for (std::size_t i = Voices::kCount; i < order.size(); ++i)
            order[i]->audibility = 0;
        order.resize(Voices::kCount);
    }
    // Must come before the new sounds start, since it frees the voices they need.
    for (Playing& sound : playing) {
        if (sound.audibility <= 0) Silence(sound);
    }
    for (Playing* sound : order) {
        if (sound->voice >= 0) {
            voices->Set(sound->voice, sound->settings);
            continue;
        }
        // The order holds at most kCount sounds and all others have given up their voices, which
        // leaves a free one to find.
        sound->voice = static_cast<int>(std::ranges::find(voiceTaken, false) - voiceTaken);
        voiceTaken[sound->voice] = true;
        // Starts at the tracked position, so a sound that was inaudible or lost its voice comes
        // back where it would be by now.
        voices->Start(sound->voice, sound->clip, sound->position, sound->settings);
    }
}

}  // namespace engine
