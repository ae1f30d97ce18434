/*
 * Turns requests for interface, voice and positional sounds into playback on a pool of reusable
 * sources. A request resolves to a clip, passes its gates if it has them, takes a free slot of its
 * channel or a new one, and has position, clip and loop set before Play. The repeat gate's memory
 * of the last clip is shared by interface and positional sounds. Init builds the pool, a scene
 * load empties it, and a routine started at that point trims it from then on. Music and effect
 * volumes go to the mixer in decibels.
 */
#include "game/audio/AudioDispatcher.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Log.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/World.h"
#include "game/audio/AudioSourceInsert.h"
#include "game/audio/AudioSourcePreset.h"
#include "game/audio/AudioSourceTuner.h"
#include "game/audio/SoundTables.h"
#include "game/audio/events/AudioPlayer3D.h"
#include "game/settings/Settings.h"

using namespace engine;

ENGINE_MEMBERS(AudioDispatcher, Component) {
    members.Field("audioSourceAmount", &AudioDispatcher::audioSourceAmount);
    members.Field("maxDistance", &AudioDispatcher::maxDistance);
    members.Field("distanceIgnoringChannels", &AudioDispatcher::distanceIgnoringChannels);
    members.Required("audioSourcePresetsAsset", &AudioDispatcher::audioSourcePresetsAsset);
    members.Required("gameSD", &AudioDispatcher::gameSD);
    members.Service(&AudioDispatcher::insertFactory);
    members.Service(&AudioDispatcher::settings);
}

namespace {

double Now() {
    return World::Current().Time();
}

std::string_view ClipName(const AudioDispatcher::Clip& clip) {
    return clip ? clip->Name() : "";
}

/// The slot's source while it plays this clip, else null.
SoundSource* SourcePlaying(const AudioSourceInsert& insert, const AudioDispatcher::Clip& clip) {
    SoundSource* source = insert.Source();
    return source && source->IsPlaying() && source->clip == clip ? source : nullptr;
}

}  // namespace

// Defined here, where AudioSourceInsert is complete: the header only declares it, and destroying
// the vector of unique_ptr needs the full type.
AudioDispatcher::AudioDispatcher() = default;
AudioDispatcher::~AudioDispatcher() = default;

void AudioDispatcher::OnStart() {
    Init();
    SetMusicVolume(settings->MusicVolume());
    SetSFXVolume(settings->SoundVolume());
    settings->MusicVolumeSet.Add(this, &AudioDispatcher::SetMusicVolume);
    settings->SoundVolumeSet.Add(this, &AudioDispatcher::SetSFXVolume);
    for (const EventId id :
         {EventId::SettingsSubmited, EventId::BattleSettingsSubmited, EventId::SoundVolumeChanged})
        subscriptions.Add(id, {this, &AudioDispatcher::OnVolumeChanged});
    subscriptions.Add(EventId::BeforeReconnecting, {this, &AudioDispatcher::OnBeforeReconnecting});
    subscriptions.Add(EventId::HangarSoundRequired, {this, &AudioDispatcher::OnHangarSoundRequired});
    subscriptions.Add(EventId::BattleSoundRequired, {this, &AudioDispatcher::OnBattleSoundRequired});
    World::Current().SceneLoaded.Add(this, &AudioDispatcher::OnSceneLoaded);
}

// --- Interface sounds

bool AudioDispatcher::PlayClip(UIHangarSoundEnum soundHangarType, float minRepeatTime, bool isLoop,
                               bool isDontDestroy) {
    const Clip clip = gameSD->hangarData->GetClip(soundHangarType);
    if (gameSD->logUI)
        LogInfo("<color=aqua>[UIHangarPlayClip] soundType={0}; Clip={1}; </color>", soundHangarType,
                ClipName(clip));
    // The gate comes first, so a refused sound takes no slot. Passing it records the clip even if
    // Play then fails.
    return CanPlay(clip, minRepeatTime) &&
           PlayClipWithMixer(clip, AudioChannel::HangarUI, isLoop, isDontDestroy);
}

bool AudioDispatcher::PlayClip(UIBattleSoundEnum soundBattleType) {
    const Clip clip = gameSD->battleData->GetClip(soundBattleType);
    const bool isLoop = gameSD->battleData->GetLoop(soundBattleType);
    if (gameSD->logUI) {
        LogInfo("<color=orange>[UIBattlePlayClip] soundType={0}; Clip={1}; isLoop={2}; </color>",
                soundBattleType, ClipName(clip), isLoop);
    }
    return CanPlay(clip) && PlayClipWithMixer(clip, AudioChannel::BattleUI, isLoop);
}

bool AudioDispatcher::PlayClip(UIBattleSoundEnum soundBattleType, std::string_view data) {
    const Clip clip = gameSD->battleData->GetClipWithData(soundBattleType, data);
    const bool isLoop = gameSD->battleData->GetLoop(soundBattleType);
    if (gameSD->logUI) {
        LogInfo("<color=orange>[UIBattlePlayClip] soundType={0}; Clip={1};  Data={2}; isLoop={3}; </color>",
                soundBattleType, ClipName(clip), data, isLoop);
    }
    return PlayClipWithMixer(clip, AudioChannel::BattleUI, isLoop);
}

void AudioDispatcher::StopClip(UIHangarSoundEnum soundHangarType) {
    if (gameSD->logUI) LogInfo("<color=lime>[UIStopClip] soundHangarType={0}; </color>", soundHangarType);
    StopClip(gameSD->hangarData->GetClip(soundHangarType), gameSD->hangarData->AMG());
}

void AudioDispatcher::StopClip(UIBattleSoundEnum soundBattleType) {
    if (gameSD->logUI) LogInfo("<color=orange>[UIStopClip] soundBattleType={0}; </color>", soundBattleType);
    StopClip(gameSD->battleData->GetClip(soundBattleType), gameSD->battleData->AMG());
}

void AudioDispatcher::OnHangarSoundRequired(EventId, EventInfo* info) {
    // Shared with battle requests and blind to which sound is asked for; PlayClip then applies the
    // repeat gate as well.
    if (!PassesEventGate()) return;
    const auto request = info->As<HangarSoundEvent>();
    PlayClip(request.sound, MIN_TIME_BETWEEN_SAME_AUDIO, false, request.dontDestroy);
}

void AudioDispatcher::OnBattleSoundRequired(EventId, EventInfo* info) {
    if (PassesEventGate()) PlayClip(info->As<BattleSoundEvent>().sound);
}

// --- Plain clips

AudioSourceInsert& AudioDispatcher::PlayClip(const Clip& clip) {
    AudioSourceInsert& insert = FindFreeInsert(AudioChannel::Default);
    // A reused slot may still hang on the object of an earlier positional sound; null brings it
    // back to its initial parent.
    insert.MoveTo(GetObject().Position(), nullptr);
    insert.Source()->clip = clip;
    insert.Source()->loop = false;
    insert.Play();
    return insert;
}

bool AudioDispatcher::PlayClipWithMixer(const Clip& clip, AudioChannel channel, bool isLoop,
                                        bool isDontDestroy) {
    // A keep-alive slot stays out of the pool, which every scene load empties.
    const auto keepAlive = isDontDestroy ? CreateInsert(channel, nullptr) : nullptr;
    // keepAlive dies when the method returns, but the scene owns its object, which plays on until
    // the delay set in Play destroys it. Stop, StopClip and IsPlaying search only the pool, so
    // they do not reach such a sound.
    AudioSourceInsert& insert = keepAlive ? *keepAlive : FindFreeInsert(channel);
    insert.MoveTo(GetObject().Position(), nullptr);
    insert.Source()->clip = clip;
    insert.Source()->loop = isLoop;
    // Must precede Play, which reads the flag to schedule the object's destruction.
    insert.SetIsDontDestroy(isDontDestroy);
    return insert.Play();
}

bool AudioDispatcher::IsPlaying(const Clip& clip, const SoundGroup* group) const {
    return std::any_of(audioSourceInserts.begin(), audioSourceInserts.end(), [&](const auto& insert) {
        const SoundSource* source = SourcePlaying(*insert, clip);
        // Groups are compared by address; a null group matches sources that have none.
        return source && source->group.get() == group;
    });
}

void AudioDispatcher::StopClip(const Clip& clip, const SoundGroup* group) {
    for (const auto& insert : audioSourceInserts) {
        SoundSource* source = SourcePlaying(*insert, clip);
        if (source && source->group.get() == group) source->Stop();
    }
}

void AudioDispatcher::Stop(const Clip& clip) {
    for (const auto& insert : audioSourceInserts) {
        if (SoundSource* source = SourcePlaying(*insert, clip)) source->Stop();
    }
}

// --- Positional sounds

void AudioDispatcher::PlayClipAtPosition(const Clip& clip, float volume, AudioChannel channel,
                                         Vector3 position, SceneObject* parent, bool needLoop) {
    if (!IsWithinEarshot(channel, position)) return;  // what is not heard must not silence what is
    if (!CanPlay(clip, MIN_TIME_BETWEEN_SAME_AUDIO, position)) return;
    AudioSourceInsert& insert = FindFreeInsert(channel);
    insert.MultiplyVolume(volume);
    insert.MoveTo(position, parent);
    insert.Source()->clip = clip;
    insert.Source()->loop = needLoop;
    if (gameSD->log3d) LogError("<color=blue>[3DPlayClip] audioClip={0}; </color>", ClipName(clip));
    insert.Play();
}

void AudioDispatcher::PlayClipAtPosition(const Clip& clip, AudioChannel channel, Vector3 position,
                                         SceneObject* parent) {
    PlayClipAtPosition(clip, 1, channel, position, parent);
}

void AudioDispatcher::PlayClipAtPosition(const Clip& clip, AudioChannel channel, Vector3 position,
                                         float volume, SceneObject* parent) {
    PlayClipAtPosition(clip, volume, channel, position, parent);
}

void AudioDispatcher::PlayClipAtPosition(const Clip& clip, AudioChannel channel, SceneObject& parent) {
    PlayClipAtPosition(clip, 1, channel, parent);
}

void AudioDispatcher::PlayClipAtPosition(const Clip& clip, float volume, AudioChannel channel,
                                         SceneObject& parent) {
    // The position is read once, for the distance check, the repeat gate and the start; after that
    // the slot is attached to the parent and moves with it.
    PlayClipAtPosition(clip, volume, channel, parent.Position(), &parent);
}

AudioPlayer3D AudioDispatcher::Player3d(Vector3 position) const {
    return AudioPlayer3D(position);
}

AudioPlayer3D AudioDispatcher::Player3d(SceneObject& parent) const {
    return AudioPlayer3D(parent);
}

bool AudioDispatcher::IsWithinEarshot(AudioChannel channel, Vector3 position) {
    if (std::count(distanceIgnoringChannels.begin(), distanceIgnoringChannels.end(), channel)) return true;
    if (!mainCamera) mainCamera = Camera::Main();
    if (!mainCamera) return true;  // nothing to measure from; the listener's attenuation decides
    const Vector3 offset = position - mainCamera->GetObject().Position();
    // Squared lengths are compared, which avoids a root. With maxDistance 65 the limit is 4225: an
    // offset of (60, 0, 20) gives 4000 and is heard, (60, 0, 30) gives 4500 and is dropped.
    return Dot(offset, offset) <= maxDistance * maxDistance;
}

// --- Voice lines

bool AudioDispatcher::VoicePlayClip(const Clip& clip) {
    if (gameSD->logVoice) LogInfo("<color=aqua>[VoicePlayClip] audioClip={0}; </color>", ClipName(clip));
    return PlayClipWithMixer(clip, AudioChannel::Voice);
}

bool AudioDispatcher::IsPlayingVoiceClip(const Clip& clip) const {
    // Finds voice lines by mixer group, so it relies on the Voice preset using the same group as
    // voiceAMG.
    return IsPlaying(clip, gameSD->voiceAMG.get());
}

bool AudioDispatcher::StopVoiceClip(const Clip& clip) {
    if (gameSD->logVoice) LogInfo("<color=orange>[UIStopClip] clip={0}; </color>", ClipName(clip));
    StopClip(clip, gameSD->voiceAMG.get());
    return true;
}

// --- Volumes

float AudioDispatcher::LinearToDecibel(float linear) {
    // A volume of 1 gives 0 dB, 0.5 about -6 and 0.1 gives -20. Zero has no logarithm, so tiny
    // values are caught first.
    return linear < 1e-6f ? -80 : 20 * std::log10(linear);
}

void AudioDispatcher::SetVolume(std::string_view variable, float value) {
    if (gameSD->logUI)
        LogInfo("<color=yellow>[SetVolume] variable={0}; value={1}; </color>", variable, value);
    gameSD->audioMixer->SetVolume(variable, LinearToDecibel(value));
}

/// Sources in a mixer group get the setting through the mixer instead.
void AudioDispatcher::ApplySoundVolume() {
    for (const auto& insert : audioSourceInserts) {
        SoundSource* source = insert->Source();
        if (source && !source->group) source->volume = settings->SoundVolume();
    }
}

// --- Gates

bool AudioDispatcher::CanPlay(const Clip& clip, float minTimeBetweenRepeats, Vector3 position) {
    constexpr float kSamePlace = 2;  // metres; two muzzles are always further apart
    // All three conditions must hold for a refusal. With 0.2 s, a clip played at 1.0 is refused at
    // 1.1 from one metre away, but passes at 1.3, or at 1.1 from 2 metres or more. Interface
    // sounds share the default position, so between them only clip and time count.
    if (clip == lastAudioClipPlayed && Now() < lastAudioClipPlayedTime + minTimeBetweenRepeats &&
        Distance(position, lastAudioClipPosition) < kSamePlace)
        return false;
    // Only the last accepted clip is remembered, so A, B, A in quick succession all pass. A
    // refusal leaves the time alone, so a steady stream is thinned to about one sound per interval
    // and not silenced.
    lastAudioClipPlayed = clip;
    lastAudioClipPlayedTime = Now();
    lastAudioClipPosition = position;
    return true;
}

/// One tap often requests several sounds; only the first plays.
bool AudioDispatcher::PassesEventGate() {
    // With requests at 1.00, 1.15 and 1.25 s, the first passes, the second is refused without
    // extending the wait, and the third passes because the wait ended at 1.20.
    if (Now() < lastSoundRequiredTime + MIN_TIME_BETWEEN_SAME_AUDIO) return false;
    lastSoundRequiredTime = Now();
    return true;
}

// --- The pool

void AudioDispatcher::Init() {
    DestroyInserts();
    const std::vector<SoundListener*> listeners = World::Current().FindAll<SoundListener>();
    if (gameSD->logUI && listeners.size() > 1)
        LogWarning("<color=orange>[AudioDispatcher] On stage more than one audioListener!</color>");
    // Kept while its handle is valid, so a repeated Init reuses it. If there has been no listener
    // it stays null, and the slots are created at the scene root.
    if (!listeners.empty() && !slotParent)
        slotParent = SceneObject::Create("AudioSourceInserts", &listeners.front()->GetObject());
    for (int i = 0; i < audioSourceAmount; ++i)
        audioSourceInserts.push_back(CreateInsert(AudioChannel::Default, slotParent.Get()));
    ApplySoundVolume();
}

void AudioDispatcher::DestroyInserts() {
    // Dropping a slot does not remove its scene object, so each object is destroyed before the
    // vector is cleared.
    for (const auto& insert : audioSourceInserts)
        insert->DestroyObject();
    audioSourceInserts.clear();
}

std::unique_ptr<AudioSourceInsert> AudioDispatcher::CreateInsert(AudioChannel channel, SceneObject* parent) {
    return insertFactory->Create(lastInsertId++, channel, parent);
}

// A slot is tuned for its channel once, so only one of the same channel can be reused; if all of
// those are busy, another is added without an upper limit. With five default slots, the first Shot
// sound makes a sixth. The reference survives growth of the vector, because slots are held by
// pointer, but not the erasing of its slot.
AudioSourceInsert& AudioDispatcher::FindFreeInsert(AudioChannel channel) {
    for (const auto& insert : audioSourceInserts) {
        if (insert->Channel() == channel && insert->IsFree()) return *insert;
    }
    return *audioSourceInserts.emplace_back(CreateInsert(channel, &GetObject()));
}

// The camera is looked up again on the next distance check, and slots are made again on demand.
// Stopping all routines before starting CleanSources keeps a single cleaning loop however many
// scenes are loaded.
void AudioDispatcher::OnSceneLoaded(Scene&) {
    mainCamera = nullptr;
    DestroyInserts();
    StopAllRoutines();
    StartRoutine(CleanSources());
}

Routine AudioDispatcher::CleanSources() {
    for (;;) {
        // Above the nominal size, every slot not played recently goes, not just the surplus: with
        // a size of 5 and 7 slots of which 6 are stale, one remains. FindFreeInsert then creates
        // what is needed.
        if (std::ssize(audioSourceInserts) > audioSourceAmount) {
            std::erase_if(audioSourceInserts, [](const auto& insert) {
                // A null source means the object was destroyed, for instance with its parent; such
                // a slot can never be free again, so it is removed whatever its age.
                if (insert->Source() && insert->IsPlayedRecently()) return false;
                insert->DestroyObject();
                return true;
            });
        }
        co_await Seconds(SOURCES_CLEANING_INTERVAL);
    }
}
