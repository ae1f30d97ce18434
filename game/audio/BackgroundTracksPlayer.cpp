/*
 * Runs two decks, music and ambience, each with its own sound source and routine. A scene change
 * or the hangar event looks up the play list of the current map and starts PlayTracks, which loads
 * a track, puts it on the source and sleeps until it is over. Volume changes in the settings start
 * or stop the same source through SetVolume, and the routine learns of a restart from the deck's
 * start time. OnStart creates the sources before it subscribes, because the operations skip a deck
 * that has none.
 */
#include "game/audio/BackgroundTracksPlayer.h"

#include "engine/base/Culture.h"
#include "engine/scene/World.h"
#include "engine/sound/SoundSource.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/audio/AudioSourceTuner.h"
#include "game/audio/GameSoundOptions.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/settings/Settings.h"
#include "game/util/CollectionExtensions.h"

using namespace engine;
using AssetBundles::AssetBundleManager;
using CollectionExtensions::GetRandomItemIndex;

ENGINE_MEMBERS(BackgroundTracksPlayer, Component) {
    members.Required("soundOptions", &BackgroundTracksPlayer::soundOptions);
    members.Service(&BackgroundTracksPlayer::audioSourceTuner);
    members.Service(&BackgroundTracksPlayer::gameData);
    members.Service(&BackgroundTracksPlayer::profile);
    members.Service(&BackgroundTracksPlayer::sceneLauncher);
    members.Service(&BackgroundTracksPlayer::settings);
}

void BackgroundTracksPlayer::OnStart() {
    for (Deck* deck : {&music, &ambience})
        deck->source = audioSourceTuner->AddTunedAudioSource(GetObject(), deck->channel);
    settings->MusicVolumeSet.Add(this, &BackgroundTracksPlayer::OnMusicVolumeSet);
    settings->SoundVolumeSet.Add(this, &BackgroundTracksPlayer::OnSoundVolumeSet);
    World::Current().ActiveSceneChanged.Add(this, &BackgroundTracksPlayer::OnActiveSceneChanged);
    subscriptions.Add(EventId::AfterHangarInit, {this, &BackgroundTracksPlayer::OnAfterHangarInit});
}

BackgroundTracksPlayer::Deck* BackgroundTracksPlayer::FindDeck(AudioChannel channel) {
    for (Deck* deck : {&music, &ambience}) {
        // Callers use the source of a found deck unchecked, so a deck without one must count as
        // missing.
        if (deck->channel == channel && deck->source) return deck;
    }
    return nullptr;
}

void BackgroundTracksPlayer::SetVolume(AudioChannel channel, float value) {
    const Deck* deck = FindDeck(channel);
    if (!deck) return;
    // Keeps the clip and the routine, so a later volume above zero can start the same track again.
    if (std::abs(value) < 1e-6f) return deck->source->Stop();
    Play(channel);
    if (!deck->source->group) deck->source->volume = value;
}

void BackgroundTracksPlayer::Play(AudioChannel channel) {
    Deck* deck = FindDeck(channel);
    // Leaving early also keeps `started`, so moving the volume slider during a track doesn't
    // lengthen the wait in PlayTracks.
    if (!deck || deck->source->IsPlaying()) return;
    deck->source->Play();
    deck->started = World::Current().RealTime();
}

void BackgroundTracksPlayer::Stop(AudioChannel channel) {
    const Deck* deck = FindDeck(channel);
    if (!deck) return;
    // Left running, the routine would go on to its next track and start the source again.
    deck->routine.Stop();
    deck->source->Stop();
    deck->source->clip = nullptr;
}

void BackgroundTracksPlayer::OnActiveSceneChanged(Scene&) {
    // The next AfterHangarInit clears this and returns. A further one without a scene change finds
    // it false and restarts both lists.
    if (gameData->IsHangarScene()) alreadyStarted = true;
    StartTracksLoading(music);
    StartTracksLoading(ambience);
}

void BackgroundTracksPlayer::OnAfterHangarInit(EventId, EventInfo*) {
    if (std::exchange(alreadyStarted, false)) return;
    StartTracksLoading(music);
    StartTracksLoading(ambience);
}

void BackgroundTracksPlayer::StartTracksLoading(Deck& deck) {
    if (World::Current().ActiveScene().Name().find("LoadingScene") != std::string::npos)
        return Stop(deck.channel);
    // Returns before the routine is stopped, so the deck carries on with what it was doing.
    if (gameData->IsHangarScene() && profile->IsBattleTutorial()) return;

    deck.routine.Stop();  // also drops a load that is still under way for the previous scene
    // Having no current map counts as LoadingScene, which the check below turns away. The old
    // routine has ended by then, but a clip already on the source isn't stopped here.
    const MapId scene = sceneLauncher->CurrentMap().value_or(MapId::LoadingScene);
    const PlayListOptionsNames* playList = soundOptions->FindPlayList(scene, deck.channel);
    if (scene != MapId::LoadingScene && playList && !playList->tracks.empty())
        deck.routine = StartRoutine(PlayTracks(deck, *playList, scene));
}

// Both references must outlive the suspended routine: the deck is a member, and the play list lies
// inside `soundOptions`, which this component shares ownership of.
Routine BackgroundTracksPlayer::PlayTracks(Deck& deck, const PlayListOptionsNames& playList, MapId scene) {
    const std::string bundle = Culture::Invariant().Lower(AudioOptionsPaths::FullAssetBundlePath());
    const auto& tracks = playList.tracks;
    const PlayingMode mode = playList.playingMode;
    const auto randomIndex = [&] { return static_cast<std::size_t>(GetRandomItemIndex(tracks)); };

    std::size_t index = mode == PlayingMode::Single || mode == PlayingMode::Random ? randomIndex() : 0;
    // A missing track is skipped; a list with nothing but missing tracks gives up after one round.
    for (std::size_t misses = 0; misses < tracks.size();) {
        const std::string& name = tracks[index];
        if (name.empty()) {
            LogError("Empty track for scene {0}", scene);
            co_return;
        }
        const auto clip = co_await AssetBundleManager::LoadAssetAsync<SoundClip>(bundle, name);
        if (!clip) {
            LogError("Can't find track {0} in assets bundle {1}!", name, soundOptions->SoundBundlePath());
            ++misses;
            // Steps in list order even in Random mode, so that one round tries each entry once: of
            // 3 tracks, a start at 2 tries 2, 0 and 1, then `misses` is 3 and the loop ends.
            index = (index + 1) % tracks.size();
            continue;
        }
        // Only misses in a row count towards giving up.
        misses = 0;

        // Play returns early on a playing source, so without this stop the new clip would neither
        // start nor get a new start time.
        deck.source->Stop();
        deck.source->clip = clip;
        deck.source->loop = mode == PlayingMode::Single;
        // At volume 0 the source stays stopped, but the clip is in place for a later SetVolume.
        SetVolume(deck.channel, &deck == &music ? settings->MusicVolume() : settings->SoundVolume());
        if (mode == PlayingMode::Single) co_return;

        // Switched off and on again, it plays from its beginning.
        const double length = clip->Length();
        // The time left is worked out anew after each sleep, since Play may have reset `started`.
        // A 60 s track restarted at second 20 still has 20 + 60 - 60 = 20 s to go when the first
        // sleep ends.
        for (double left = length; left > 0; left = deck.started + length - World::Current().RealTime())
            co_await RealSeconds(static_cast<float>(left));
        if (mode == PlayingMode::Random) index = randomIndex();
        if (mode == PlayingMode::Sequence) index = (index + 1) % tracks.size();
    }
}
