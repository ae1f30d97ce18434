// Voice management: tracks every playing sound and gives real voices to the most audible. Internal to
// engine/sound.
#pragma once

#include <memory>
#include <vector>

#include "engine/base/Random.h"
#include "engine/sound/SoundSource.h"
#include "engine/sound/Voices.h"

namespace engine {

class SoundStage : public Object {
public:
    /// That of the World.
    static SoundStage& Current();
    static bool Exists();

    void Play(SoundSource& source, std::shared_ptr<SoundClip> clip, float scale, bool isOneShot);
    /// Stops the source's own clip, and optionally its one-shots.
    void Stop(SoundSource& source, bool includeOneShots);

    std::vector<SoundListener*> listeners;
    std::vector<ReverbZone*> zones;

private:
    struct Playing {
        SoundSource* source;
        std::shared_ptr<SoundClip> clip;
        float scale, pitch;
        bool isOneShot;
        bool begun = false;   // before this frame
        double position = 0;  // seconds
        int voice = -1;
        float audibility = 0;  // in this frame
        VoiceSettings settings = {};
    };
    SoundStage();
    void OnEndOfFrame();
    void OnWorldEnded();
    void Remove(std::size_t index);
    void Silence(Playing& playing);
    bool HasEnded(Playing& playing, float seconds) const;
    void Spatialize(Playing& playing) const;
    void TrackVelocity(SoundSource& source, float seconds) const;
    void AssignVoices();
    Reverb ReverbAtListener() const;

    Random random{1};  // its own, so that sounds don't change the game
    std::vector<Playing> playing;
    std::vector<Playing*> order;  // the most important first
    Voices* voices = nullptr;
    bool voiceTaken[Voices::kCount] = {};
    double lastTime;
    std::uint32_t frame = 1;
    // The listener in this frame
    bool hasListener = false;
    Vector3 listenerPosition, listenerVelocity;
    Quaternion toListener;
};

}  // namespace engine
