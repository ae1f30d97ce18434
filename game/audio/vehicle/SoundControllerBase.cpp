/*
 * Gives each clip a tuned source and a wrapper that sets its volume and runs its fades. The
 * source's volume is a product of level, load and the player's setting, so a change to one of them
 * has to pass through SetVolume to be heard. Fades are coroutines that move the level once a frame
 * and settle overlaps through three shared flags: a fade-out that finds a fade-in under way ends
 * without stopping the source.
 */
#include "game/audio/vehicle/SoundControllerBase.h"

#include "engine/scene/World.h"
#include "game/app/RoutineHelper.h"
#include "game/audio/AudioDispatcher.h"
#include "game/audio/AudioSourceTuner.h"
#include "game/settings/Settings.h"

using namespace engine;
using AudioWrapper = SoundControllerBase::AudioWrapper;

ENGINE_MEMBERS(SoundControllerBase, Component) {
    members.Service(&SoundControllerBase::audioDispatcher);
    members.Service(&SoundControllerBase::audioSourceTuner);
    members.Service(&SoundControllerBase::settings);
}

AudioWrapper& SoundControllerBase::SetAudioSource(std::shared_ptr<SoundClip> sound, bool loop,
                                                  float selfVolume) {
    SoundSource& source = audioSourceTuner->AddTunedAudioSource(GetObject(), AudioChannel::Engine);
    source.clip = std::move(sound);
    source.loop = loop;
    // The wrapper has its own heap allocation, so the returned reference stays valid when the
    // vector grows.
    return *audioWrappers.emplace_back(std::make_unique<AudioWrapper>(source, *settings, selfVolume));
}

AudioWrapper::AudioWrapper(SoundSource& source, const VQ::Settings& settings, float selfVolume)
    : source(source), settings(settings), initialSelfVolume(selfVolume) {
    SetVolume(selfVolume);
}

void AudioWrapper::SetVolume(float value) {
    selfVolume = value;
    source->volume = value * load * settings.SoundVolume();
}

void AudioWrapper::SetLoad(float value) {
    load = value;
    UpdateVolume();
}

void AudioWrapper::Play(float fadingSpeed) {
    RoutineHelper::Play(FadeIn(this, fadingSpeed));
}

void AudioWrapper::Stop(float fadingSpeed) {
    RoutineHelper::Play(FadeOut(this, fadingSpeed));
}

void AudioWrapper::Resume(float fadingSpeed) {
    // Set before the routine starts, because it makes a running FadeOut leave its loop without
    // stopping the source and keeps FadeIn from restarting the clip.
    isResuming = true;
    Play(fadingSpeed);
}

// The routine host outlives the vehicle, so both fades check for it after every wait.

Routine AudioWrapper::FadeIn(Handle<AudioWrapper> self, float speed) {
    if (!self->source) co_return;
    self->isStarting = true;
    self->SetVolume(0);
    if (!self->isResuming) self->Play();
    while (self->selfVolume < Clamp01(self->initialSelfVolume) && (self->isResuming || !self->isStopping)) {
        self->SetVolume(self->selfVolume + speed * World::Current().DeltaTime());
        co_await NextFrame();
        if (!self || !self->source) co_return;
    }
    self->isResuming = self->isStarting = false;
}

Routine AudioWrapper::FadeOut(Handle<AudioWrapper> self, float speed) {
    if (!self->source) co_return;
    self->isStopping = true;
    while (!self->isStarting && !self->isResuming) {
        if (self->selfVolume <= 0) {
            self->Stop();
            // The source has stopped by now, so this restores the full level unheard, for a later
            // Play() that has no fade.
            self->SetVolume(self->initialSelfVolume);
            break;
        }
        self->SetVolume(self->selfVolume - speed * World::Current().DeltaTime());
        co_await NextFrame();
        if (!self || !self->source) co_return;
    }
    self->isStopping = false;
}
