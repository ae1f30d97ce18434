/*
 * Creates a scene object with a tuned source, then moves, fills and plays it on behalf of the
 * pool. The user takes a free slot, moves it, sets its clip and calls Play, which stamps the time
 * used to judge idleness. The methods that move, fill or play dereference the source unchecked, so
 * they need a slot whose source still exists.
 */
#include "game/audio/AudioSourceInsert.h"

#include "engine/base/Format.h"
#include "engine/scene/World.h"
#include "game/audio/AudioSourceTuner.h"
#include "game/audio/events/SoundEvents.h"

using namespace engine;

AudioSourceInsert::AudioSourceInsert(int id, AudioChannel channel, SceneObject* parent,
                                     AudioSourceTuner& tuner)
    : channel(channel), audioSourceTuner(tuner), initialParent(parent) {
    SceneObject& object = SceneObject::Create(Format("AudioSource_{0} ({1})", id, channel), parent);
    audioSource = tuner.AddTunedAudioSource(object, channel);
}

AudioSourceInsert::AudioSourceInsert(int id, const SoundEventsItem* item, SceneObject* parent,
                                     AudioSourceTuner& tuner)
    : AudioSourceInsert(id, AudioChannel::Default, parent, tuner) {
    if (item) FillAudioSource(audioSource->GetObject().Position(), *item, parent);
}

bool AudioSourceInsert::IsPlayedRecently() const {
    // A slot played at 100 s counts as recent until 120 s.
    return World::Current().Time() < lastPlayed + RECENTLY_DURATION;
}

void AudioSourceInsert::SetIsDontDestroy(bool on) {
    isDontDestroy = on;
    // Switching the flag off again does not undo this.
    if (on) audioSource->GetObject().KeepAcrossScenes();
}

void AudioSourceInsert::MoveTo(Vector3 position, SceneObject* parent) {
    SceneObject& object = audioSource->GetObject();
    // If the initial parent is gone too, the object goes to the scene root. The position is set
    // after the parent, so it is final whatever the reparenting does.
    if (!parent) parent = initialParent.Get();
    if (object.Parent() != parent) object.SetParent(parent);
    object.SetPosition(position);
}

AudioSourceInsert& AudioSourceInsert::FillAudioSource(Vector3 position, std::shared_ptr<SoundClip> clip,
                                                      std::shared_ptr<SoundGroup> group,
                                                      SceneObject* parent) {
    MoveTo(position, parent);
    audioSource->clip = std::move(clip);
    audioSource->group = std::move(group);
    return *this;
}

AudioSourceInsert& AudioSourceInsert::FillAudioSource(Vector3 position, const SoundEventsItem& item,
                                                      SceneObject* parent) {
    return FillAudioSource(position, item.Clip(), item.AMG(), parent);
}

void AudioSourceInsert::MultiplyVolume(float multiplier) {
    audioSourceTuner.MultiplyVolume(channel, *audioSource, multiplier);
}

bool AudioSourceInsert::Play() {
    lastPlayed = World::Current().Time();
    if (isDontDestroy) {
        // The delay comes from the clip's length, so the clip must be set before Play: a clip of 3
        // s gives 5 s, no clip gives 2 s.
        const float length = audioSource->clip ? audioSource->clip->Length() : 0;
        audioSource->GetObject().DestroyAfter(length + DELAY_ON_DESTROY);
    }
    return audioSource->Play();
}

void AudioSourceInsert::DestroyObject() {
    if (audioSource) audioSource->GetObject().Destroy();
}
