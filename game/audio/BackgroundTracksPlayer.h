#pragma once

#include <memory>

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/audio/AudioChannel.h"
#include "game/ports/ISceneLauncher.h"

namespace engine {
class Scene;
class SoundSource;
}  // namespace engine
namespace VQ {
class Settings;
}
class AudioSourceTuner;
class GameData;
class GameSoundOptions;
class IProfile;
struct PlayListOptionsNames;

/// Plays each scene's play lists on the channels `Music` and `Ambience`, loading one track at a time from the sound
/// bundle. The operations ignore other channels.
class BackgroundTracksPlayer : public engine::Component {
    ENGINE_CLASS(BackgroundTracksPlayer)
public:
    /// 0 stops the channel, anything else starts it. The level itself comes from the mixer, unless the channel's
    /// preset has no group.
    void SetVolume(AudioChannel channel, float value);
    /// Does nothing while it is playing.
    void Play(AudioChannel channel);
    /// Also drops the track: the channel stays silent until the next scene.
    void Stop(AudioChannel channel);

protected:
    void OnStart() override;

private:
    struct Deck {
        const AudioChannel channel;
        engine::Handle<engine::SoundSource> source = {};
        double started = 0;                  // real time
        engine::RoutineHandle routine = {};  // PlayTracks
    };

    Deck* FindDeck(AudioChannel channel);
    void StartTracksLoading(Deck& deck);
    engine::Routine PlayTracks(Deck& deck, const PlayListOptionsNames& playList, MapId scene);
    void OnMusicVolumeSet(float volume) { SetVolume(AudioChannel::Music, volume); }
    void OnSoundVolumeSet(float volume) { SetVolume(AudioChannel::Ambience, volume); }
    void OnActiveSceneChanged(engine::Scene& scene);
    void OnAfterHangarInit(EventId id, EventInfo* info);

    std::shared_ptr<GameSoundOptions> soundOptions;

    AudioSourceTuner* audioSourceTuner = nullptr;
    GameData* gameData = nullptr;
    IProfile* profile = nullptr;
    ISceneLauncher* sceneLauncher = nullptr;
    VQ::Settings* settings = nullptr;
    Dispatcher::Subscriptions subscriptions;

    Deck music{AudioChannel::Music}, ambience{AudioChannel::Ambience};
    // By the change to the hangar scene, so its AfterHangarInit must not restart the lists.
    bool alreadyStarted = false;
};
