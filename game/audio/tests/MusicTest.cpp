/*
 * Plays the hangar's music and ambience in a running game and checks how they move on, react to
 * volume changes and end with the scene. One test replaces the play lists in the loaded options
 * with names that do not exist. The last one goes through the options themselves and loads the
 * listed tracks to check that they exist and how long a scene's music lasts.
 */
#include <gmock/gmock.h>
#include <map>

#include "engine/base/tests/LogRecorder.h"
#include "engine/content/Content.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/audio/BackgroundTracksPlayer.h"
#include "game/audio/GameSoundOptions.h"
#include "game/audio/tests/AudioTest.h"
#include "game/model/GameData.h"
#include "game/settings/Settings.h"

using namespace engine;

namespace {

GameSoundOptions& Options() {
    return *Content::Current().Resource<GameSoundOptions>("sounds/settings/Velloa2SoundOptions");
}

}  // namespace

TEST_F(AudioTest, MusicFollowsItsPlayListWhileTheAmbienceLoops) {
    test.Run("start\nwait 2");
    ASSERT_TRUE(IsPlaying("HangarTheme"));
    // The same source plays one track after another, so its clip, and with it the length to wait
    // for, changes during the test.
    const SoundSource& music = *Playing("HangarTheme")[0];
    // Coming back to the first track shows that the list starts over at its end.
    for (const char* next : {"HangarMarch", "HangarTheme"}) {
        Wait(music.clip->Length());
        EXPECT_TRUE(test.Host().RunUntil([&] { return IsPlaying(next); }, 5)) << next;
        EXPECT_TRUE(IsPlaying("Workshop"));
    }

    auto& player = test.Host().Get<BackgroundTracksPlayer>();
    Wait(20);
    player.SetVolume(AudioChannel::Music, 0);
    EXPECT_FALSE(music.IsPlaying());
    player.SetVolume(AudioChannel::Music, 0.5f);
    EXPECT_TRUE(IsPlaying("HangarTheme"));
    // Tells a restart from a resume: resumed at 20 s, the track would have ended 15 s ago; started
    // anew, it has 5 s left.
    Wait(music.clip->Length() - 5);
    EXPECT_TRUE(IsPlaying("HangarTheme")) << "the rest of what was started anew";

    const float gain = music.group->Gain();
    test.Host().Get<VQ::Settings>().SetSoundVolume(0);
    Wait(0.1);
    EXPECT_TRUE(music.IsPlaying()) << "only the sounds are muted";
    EXPECT_EQ(music.group->Gain(), gain);
    EXPECT_FALSE(IsPlaying("Workshop"));
    // Runs past the end of the track, because the next one has to start while the other sounds are
    // still muted.
    Wait(music.clip->Length());
    EXPECT_TRUE(test.Host().RunUntil([&] { return music.IsPlaying(); }, 5)) << "the next track, too";
    test.Host().Get<VQ::Settings>().SetSoundVolume(1);
    EXPECT_TRUE(IsPlaying("Workshop"));

    test.Host().Get<ISceneLauncher>().GotoLoadingScene();
    test.Run("wait scene = LoadingScene");
    EXPECT_FALSE(music.IsPlaying() || IsPlaying("Workshop"));
}

TEST_F(AudioTest, MissingTracksAreReportedOnceEach) {
    test.Run("start\nwait 2");
    Options().InitializeAsset({{MapId::scnh_vl2_standart,
                                {PlayingMode::Sequence, {"Lost", "BattleSiege"}},
                                {PlayingMode::Random, {"Gone", "Missing"}}}},
                              "", "sounds");
    // Makes the player take up the lists that were just replaced.
    Dispatcher::Send(EventId::AfterHangarInit);
    test.Host().AllowError("Can't find track");
    const LogRecorder log;
    Wait(10);
    // Three names cannot be found, Lost, Gone and Missing, so three lines mean that none is
    // reported again when its list comes round. BattleSiege must play although the entry before it
    // failed.
    EXPECT_THAT(log.Lines(), testing::Contains(testing::StartsWith("Can't find track")).Times(3));
    EXPECT_TRUE(IsPlaying("BattleSiege"));
}

TEST_F(AudioTest, EveryListedTrackExistsAndABattlesMusicLastsAsLongAsTheBattle) {
    test.Run("start");
    std::map<std::string, float> lengths;
    const auto lengthOf = [&](const std::string& name) {
        // A track can be listed in several scenes, so a known length is returned without loading
        // again. A missing track fails the test and counts as 0.
        if (const auto known = lengths.find(name); known != lengths.end()) return known->second;
        const auto loading = AssetBundles::AssetBundleManager::LoadGameAssetAsync<SoundClip>("sounds", name);
        EXPECT_TRUE(test.Host().RunUntil([&] { return loading.IsDone(); }));
        EXPECT_TRUE(loading.Result()) << name;
        return lengths[name] = loading.Result() ? loading.Result()->Length() : 0;
    };
    for (const SceneMusicOptionsNames& scene : Options().ScenesMusicOptions()) {
        for (const std::string& name : scene.ambientPlaylistOptions.tracks)
            lengthOf(name);
        float total = 0;
        for (const std::string& name : scene.musicPlaylistOptions.tracks)
            total += lengthOf(name);
        // Both bounds are strict: with a battle of 300 s, say, a total of 305 passes, while 300
        // and 310 fail. Other scenes just need more than one track.
        if (NameOf(scene.sceneId).starts_with("scnb"))
            EXPECT_TRUE(total > GameData::BattleDuration && total < GameData::BattleDuration + 10)
                << NameOf(scene.sceneId) << ": " << total;
        else
            EXPECT_GT(scene.musicPlaylistOptions.tracks.size(), 1u) << NameOf(scene.sceneId);
    }
}
