// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include <memory>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/services/Factory.h"
#include "game/audio/AudioChannel.h"

class SoundEventsItem;

/// A slot in which one sound plays at a time.
class AudioSourceInsert {
public:
    using Slots = std::vector<std::shared_ptr<AudioSourceInsert>>;
    using Factory = engine::Factory<AudioSourceInsert, int, AudioChannel, bool, engine::SceneObject*,
                                    engine::SceneObject*, Slots&>;
    using FactorySei = engine::Factory<AudioSourceInsert, int, bool, engine::SceneObject*,
                                       std::shared_ptr<SoundEventsItem>, Slots&>;

    AudioSourceInsert(int id, AudioChannel channel, bool useParent, engine::SceneObject* parent,
                      engine::SceneObject* target, Slots& slots)
        : id(id), channel(channel), useParent(useParent), parent(parent), target(target), slots(slots) {}
    AudioSourceInsert(int id, bool useParent, engine::SceneObject* parent,
                      std::shared_ptr<SoundEventsItem> item, Slots& slots)
        : id(id), useParent(useParent), parent(parent), item(std::move(item)), slots(slots) {}

    const int id;
    const AudioChannel channel = AudioChannel::Default;
    const bool useParent;
    const engine::Handle<engine::SceneObject> parent, target;
    const std::shared_ptr<SoundEventsItem> item;
    Slots& slots;
};
