/*
 * Finds the sources that sound in the current world by the start of their clip's name, and gives
 * the tests a running game plus clips made on the spot, which are later looked up by that name.
 */
#pragma once

#include <gmock/gmock.h>

#include "engine/scene/World.h"
#include "engine/sound/SoundSource.h"
#include "game/audio/AudioDispatcher.h"
#include "game/playtest/Playtest.h"

/// The sources that play a clip whose name starts with `prefix`.
inline std::vector<engine::SoundSource*> Playing(std::string_view prefix) {
    auto sources = engine::World::Current().FindAll<engine::SoundSource>();
    std::erase_if(sources, [&](auto* source) {
        // A source that is not playing is dropped before its clip is read.
        return !source->IsPlaying() || !source->clip->Name().starts_with(prefix);
    });
    return sources;
}
inline bool IsPlaying(std::string_view prefix) {
    return !Playing(prefix).empty();
}

/// The real game, and clips to play in it.
class AudioTest : public testing::Test {
protected:
    AudioDispatcher& Audio() { return test.Host().Get<AudioDispatcher>(); }
    void Wait(double seconds) { test.Host().Run(seconds); }

    static std::shared_ptr<engine::SoundClip> Clip(std::string_view name, float seconds = 1) {
        // Silent samples are enough: 1 second gives 8000 of them at 8000 Hz.
        auto clip = std::make_shared<engine::SoundClip>(
            engine::Wave{8000, 1, std::vector<float>(static_cast<std::size_t>(seconds * 8000))});
        clip->SetPath(name);
        return clip;
    }

    playtest::Playtest test;
};
