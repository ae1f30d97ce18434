#pragma once

#include <memory>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/sound/SoundSource.h"

namespace VQ {
class Settings;
}
class AudioDispatcher;
class AudioSourceTuner;

/// The base of components that give a vehicle its continuous sounds.
class SoundControllerBase : public engine::Component {
    ENGINE_CLASS(SoundControllerBase)
public:
    static constexpr float TURN_ENGINE_PITCH_APPLY = 0.05f;
    static constexpr float MOVE_ENGINE_PITCH_MIN = 0.7f, MOVE_ENGINE_PITCH_MAX = 1.15f;

    /// One clip on a source of its own, with a level that can fade. Fades run on the RoutineHelper, in level per
    /// second; when a fade-in and a fade-out overlap, the fade-in wins.
    class AudioWrapper : public engine::Object {
    public:
        AudioWrapper(engine::SoundSource& source, const VQ::Settings& settings, float selfVolume);

        /// The source's volume is this times the load and the player's sound volume.
        float Volume() const { return selfVolume; }
        void SetVolume(float value);
        void UpdateVolume() { SetVolume(selfVolume); }
        /// A factor on top of the level, which fades leave alone: how hard the engine works.
        void SetLoad(float value);
        float Pitch() const { return source->pitch; }
        void SetPitch(float value) { source->pitch = value; }

        bool IsPlaying() const { return source->IsPlaying(); }
        bool IsStarting() const { return isStarting; }
        bool IsStopping() const { return isStopping; }

        void Play() { source->Play(); }
        void Stop() { source->Stop(); }
        void Play(float fadingSpeed);
        void Stop(float fadingSpeed);
        /// Fades in again without restarting the clip.
        void Resume(float fadingSpeed);

    private:
        static engine::Routine FadeIn(engine::Handle<AudioWrapper> self, float speed);
        static engine::Routine FadeOut(engine::Handle<AudioWrapper> self, float speed);

        const engine::Handle<engine::SoundSource> source;
        const VQ::Settings& settings;
        const float initialSelfVolume;  // the full level
        float selfVolume = 0, load = 1;
        bool isResuming = false, isStarting = false, isStopping = false;
    };

protected:
    /// Adds a silent source of the Engine channel to this object. The wrapper lives as long as this component.
    AudioWrapper& SetAudioSource(std::shared_ptr<engine::SoundClip> sound, bool loop, float selfVolume = 1);

    AudioDispatcher* audioDispatcher = nullptr;
    std::vector<std::unique_ptr<AudioWrapper>> audioWrappers;  // in creation order

private:
    AudioSourceTuner* audioSourceTuner = nullptr;
    VQ::Settings* settings = nullptr;
};
