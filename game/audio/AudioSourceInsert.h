#pragma once

#include <memory>

#include "engine/scene/SceneObject.h"
#include "engine/services/Factory.h"
#include "engine/sound/SoundSource.h"
#include "game/audio/AudioChannel.h"

class AudioSourceTuner;
struct SoundEventsItem;

/// One slot of the AudioDispatcher's pool: a source on a scene object of its own, tuned for one channel. The
/// scene owns the object, which may die with whatever the slot was attached to.
class AudioSourceInsert {
public:
    static constexpr float DELAY_ON_DESTROY = 2;    // seconds after the end of a keep-alive slot's clip
    static constexpr float RECENTLY_DURATION = 20;  // seconds

    using Factory = engine::Factory<AudioSourceInsert, int, AudioChannel, engine::SceneObject*>;
    using FactorySei = engine::Factory<AudioSourceInsert, int, const SoundEventsItem*, engine::SceneObject*>;

    /// A null `parent` puts its object at the root of the scene.
    AudioSourceInsert(int id, AudioChannel channel, engine::SceneObject* parent, AudioSourceTuner& tuner);
    /// A slot of the default channel, ready to play one of the item's clips.
    AudioSourceInsert(int id, const SoundEventsItem* item, engine::SceneObject* parent,
                      AudioSourceTuner& tuner);

    AudioChannel Channel() const { return channel; }
    /// Null once its object was destroyed.
    engine::SoundSource* Source() const { return audioSource.Get(); }
    bool IsFree() const { return audioSource && !audioSource->IsPlaying(); }
    bool IsPlayedRecently() const;

    /// A keep-alive slot survives scene changes, and destroys its object after playing once.
    bool IsDontDestroy() const { return isDontDestroy; }
    void SetIsDontDestroy(bool on);

    /// Moves it to a world position, following `parent` from then on; null returns it to its initial parent.
    void MoveTo(engine::Vector3 position, engine::SceneObject* parent);
    AudioSourceInsert& FillAudioSource(engine::Vector3 position, std::shared_ptr<engine::SoundClip> clip,
                                       std::shared_ptr<engine::SoundGroup> group,
                                       engine::SceneObject* parent);
    /// With a random clip of the item, and its mixer group.
    AudioSourceInsert& FillAudioSource(engine::Vector3 position, const SoundEventsItem& item,
                                       engine::SceneObject* parent);
    void MultiplyVolume(float multiplier);

    /// False when the source cannot start because its object is inactive.
    bool Play();
    void DestroyObject();

private:
    const AudioChannel channel;
    AudioSourceTuner& audioSourceTuner;
    const engine::Handle<engine::SceneObject> initialParent;
    engine::Handle<engine::SoundSource> audioSource;
    bool isDontDestroy = false;
    double lastPlayed = 0;  // game time
};
