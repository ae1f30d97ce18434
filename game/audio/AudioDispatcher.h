// Plays every short sound of the game on pooled sources.
//
//     audioDispatcher->PlayClip(UIHangarSoundEnum::MoneySpend);
//     audioDispatcher->PlayClipAtPosition(shotSound, AudioChannel::Shot, muzzle);
//
// Code without the service sends HangarSoundRequired or BattleSoundRequired instead.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/audio/AudioChannel.h"
#include "game/audio/SoundEnums.h"

namespace engine {
class Camera;
template <class T, class... Args>
class Factory;
class Scene;
class SoundClip;
class SoundGroup;
}  // namespace engine
namespace VQ {
class Settings;
}
class AudioPlayer3D;
class AudioSourceInsert;
class AudioSourcePresetsAsset;
class GameSoundData;

/// A null clip plays as silence. The "repeat gate" drops a clip that is the same as the previous one, from the same
/// place, and follows it too closely, so that ten hits on one tank are not ten times as loud.
class AudioDispatcher : public engine::Component {
    ENGINE_CLASS(AudioDispatcher)
public:
    using Clip = std::shared_ptr<engine::SoundClip>;

    static constexpr std::string_view VARIABLE_MUSIC = "musicVolume", VARIABLE_SFX = "sfxVolume";
    static constexpr float SOURCES_CLEANING_INTERVAL = 10;      // seconds
    static constexpr float MIN_TIME_BETWEEN_SAME_AUDIO = 0.2f;  // seconds

    AudioDispatcher();
    ~AudioDispatcher() override;

    // --- Interface sounds. False when the repeat gate refused it or it could not start.
    /// `isDontDestroy` lets the sound play on through a scene change.
    bool PlayClip(UIHangarSoundEnum soundHangarType, float minRepeatTime = MIN_TIME_BETWEEN_SAME_AUDIO,
                  bool isLoop = false, bool isDontDestroy = false);
    bool PlayClip(UIBattleSoundEnum soundBattleType);
    /// The type's clip for `data`, such as a consumable's id. Not gated.
    bool PlayClip(UIBattleSoundEnum soundBattleType, std::string_view data);
    void StopClip(UIHangarSoundEnum soundHangarType);
    void StopClip(UIBattleSoundEnum soundBattleType);

    // --- Plain clips. Not gated.
    /// On the default channel. The slot stays the dispatcher's, and may go at the next scene load or cleaning.
    AudioSourceInsert& PlayClip(const Clip& clip);
    bool PlayClipWithMixer(const Clip& clip, AudioChannel channel, bool isLoop = false,
                           bool isDontDestroy = false);
    bool IsPlaying(const Clip& clip, const engine::SoundGroup* group) const;
    void StopClip(const Clip& clip, const engine::SoundGroup* group);
    /// In every group.
    void Stop(const Clip& clip);

    // --- Positional sounds: gated, and dropped beyond `maxDistance` from the main camera. They follow `parent`.
    void PlayClipAtPosition(const Clip& clip, float volume, AudioChannel channel, engine::Vector3 position,
                            engine::SceneObject* parent = nullptr, bool needLoop = false);
    void PlayClipAtPosition(const Clip& clip, AudioChannel channel, engine::Vector3 position,
                            engine::SceneObject* parent = nullptr);
    void PlayClipAtPosition(const Clip& clip, AudioChannel channel, engine::Vector3 position, float volume,
                            engine::SceneObject* parent = nullptr);
    void PlayClipAtPosition(const Clip& clip, AudioChannel channel, engine::SceneObject& parent);
    void PlayClipAtPosition(const Clip& clip, float volume, AudioChannel channel,
                            engine::SceneObject& parent);
    AudioPlayer3D Player3d(engine::Vector3 position) const;
    AudioPlayer3D Player3d(engine::SceneObject& parent) const;

    // --- Voice lines
    bool VoicePlayClip(const Clip& clip);
    bool IsPlayingVoiceClip(const Clip& clip) const;
    /// Always true.
    bool StopVoiceClip(const Clip& clip);

    // --- Mixer volumes, linear 0..1
    void SetMusicVolume(float volume) { SetVolume(VARIABLE_MUSIC, volume); }
    void SetSFXVolume(float volume) { SetVolume(VARIABLE_SFX, volume); }
    /// -80 for silence.
    static float LinearToDecibel(float linear);

    const ::AudioSourcePresetsAsset& AudioSourcePresetsAsset() const { return *audioSourcePresetsAsset; }

protected:
    void OnStart() override;

private:
    void Init();
    void DestroyInserts();
    std::unique_ptr<AudioSourceInsert> CreateInsert(AudioChannel channel, engine::SceneObject* parent);
    AudioSourceInsert& FindFreeInsert(AudioChannel channel);
    engine::Routine CleanSources();
    bool CanPlay(const Clip& clip, float minTimeBetweenRepeats = MIN_TIME_BETWEEN_SAME_AUDIO,
                 engine::Vector3 position = {});
    bool PassesEventGate();
    bool IsWithinEarshot(AudioChannel channel, engine::Vector3 position);
    void SetVolume(std::string_view variable, float value);
    void ApplySoundVolume();

    void OnSceneLoaded(engine::Scene& scene);
    void OnVolumeChanged(EventId, EventInfo*) { ApplySoundVolume(); }
    void OnBeforeReconnecting(EventId, EventInfo*) { Init(); }
    void OnHangarSoundRequired(EventId id, EventInfo* info);
    void OnBattleSoundRequired(EventId id, EventInfo* info);

    int audioSourceAmount = 5;  // slots made at start; a larger pool has its idle slots cleaned
    float maxDistance = 65;     // metres
    std::vector<AudioChannel> distanceIgnoringChannels;
    std::shared_ptr<::AudioSourcePresetsAsset> audioSourcePresetsAsset;
    std::shared_ptr<GameSoundData> gameSD;

    engine::Factory<AudioSourceInsert, int, AudioChannel, engine::SceneObject*>* insertFactory = nullptr;
    VQ::Settings* settings = nullptr;
    Dispatcher::Subscriptions subscriptions;

    std::vector<std::unique_ptr<AudioSourceInsert>> audioSourceInserts;  // in creation order
    int lastInsertId = 0;
    engine::Handle<engine::SceneObject> slotParent;  // below the listener
    engine::Handle<engine::Camera> mainCamera;
    Clip lastAudioClipPlayed;
    engine::Vector3 lastAudioClipPosition;
    double lastAudioClipPlayedTime = 0, lastSoundRequiredTime = 0;
};
