/*
 * Plays sounds through the audio dispatcher of a running game and checks which sources sound
 * afterwards, how many slots exist and what outlasts a scene load. These tests start the game with
 * a script and then alternate requests with waits, because gates and cleanup depend on elapsed
 * time. The last two tests need no game: they fill a sound table and the data of a kit by hand and
 * check the fallback and the narrowing.
 */
#include "engine/graphics/Camera.h"
#include "game/audio/SoundEnums.h"
#include "game/audio/SoundTables.h"
#include "game/audio/events/SoundEvents.h"
#include "game/audio/tests/AudioTest.h"
#include "game/ports/ISceneLauncher.h"
#include "game/settings/Settings.h"

using namespace engine;

namespace {

void RequestHangarSound(UIHangarSoundEnum sound, bool keepAlive = false) {
    Dispatcher::Send(EventId::HangarSoundRequired, HangarSoundEvent{sound, keepAlive});
}

std::size_t SlotCount() {
    const auto sources = World::Current().FindAll<SoundSource>();
    return std::count_if(sources.begin(), sources.end(),
                         [](auto* source) { return source->GetObject().Name().starts_with("AudioSource_"); });
}

}  // namespace

TEST_F(AudioTest, GatesDropRepeatsAndDistantSounds) {
    test.Run("start\nwait 1");
    RequestHangarSound(UIHangarSoundEnum::Award);
    Wait(0.1);
    RequestHangarSound(UIHangarSoundEnum::MoneySpend);
    EXPECT_TRUE(IsPlaying("Reward"));
    EXPECT_FALSE(IsPlaying("Coins"));
    Wait(0.15);
    // This request comes 0.25 s after the award and plays, while the same one at 0.1 s was dropped
    // although it asked for a different sound than the award.
    RequestHangarSound(UIHangarSoundEnum::MoneySpend);
    EXPECT_TRUE(IsPlaying("Coins"));

    const Vector3 camera = Camera::Main()->GetObject().Position();
    const auto hit = Clip("hit"), shot = Clip("shot");
    const auto play = [&](const auto& clip, AudioChannel channel, float distance, float volume = 1) {
        Audio().PlayClipAtPosition(clip, channel, camera + Vector3{distance, 0, 0}, volume);
    };
    // No time passes between these calls, so position alone tells the hits apart: 0 plays, 1 is
    // dropped as too close to it, 30 plays, 200 is out of hearing and 0 plays again, which makes
    // three.
    play(hit, AudioChannel::Hit, 0);
    play(hit, AudioChannel::Hit, 1);
    EXPECT_EQ(Playing("hit").size(), 1u) << "one tank is hit twice";
    play(hit, AudioChannel::Hit, 30);
    EXPECT_EQ(Playing("hit").size(), 2u) << "another tank is hit";
    play(hit, AudioChannel::Hit, 200);  // nobody hears that one, so it must not silence the next
    play(hit, AudioChannel::Hit, 0);
    EXPECT_EQ(Playing("hit").size(), 3u);
    play(shot, AudioChannel::Shot, 10);
    play(shot, AudioChannel::Shot, 0);
    EXPECT_EQ(Playing("shot").size(), 2u) << "the own gun is never silent";

    // 161 and 159 bracket the hearing limit of the shots; the battle UI channel has no such limit,
    // so 999 still plays.
    play(Clip("far"), AudioChannel::Shot, 161);
    play(Clip("near"), AudioChannel::Shot, 159, 0.5f);
    play(Clip("exempt"), AudioChannel::BattleUI, 999);
    EXPECT_FALSE(IsPlaying("far"));
    EXPECT_TRUE(IsPlaying("exempt"));
    ASSERT_TRUE(IsPlaying("near"));
    // Both clips use the shot channel, so the volumes differ just by the 0.5 passed in. The
    // distance of 159 does not show in the source's volume.
    EXPECT_FLOAT_EQ(Playing("near")[0]->volume, Playing("shot")[0]->volume / 2);
}

TEST_F(AudioTest, SlotsAreReusedAndCleaned) {
    test.Run("start\nwait 1");
    SceneObject& wreck = SceneObject::Create("wreck");
    Audio().PlayClipAtPosition(Clip("attached"), AudioChannel::Hit, wreck);
    wreck.SetActive(false);
    // Counted while the slot hangs below the inactive wreck, so the expected rise by one is that
    // slot being found again.
    const std::size_t slots = SlotCount();
    EXPECT_TRUE(Audio().PlayClipWithMixer(Clip("next"), AudioChannel::Hit))
        << "stuck below an inactive object";
    EXPECT_EQ(SlotCount(), slots + 1) << "the same slot, back below the dispatcher";

    // The burst clips last 1 s. At 31 s their slots have been idle for about 30 s and the one used
    // by the recent clip for about 15 s, so one slot is left.
    for (int i = 0; i < 8; ++i)
        Audio().PlayClipWithMixer(Clip("burst"), AudioChannel::Shot);
    Wait(15);
    Audio().PlayClipWithMixer(Clip("recent"), AudioChannel::Shot);
    Wait(16);
    EXPECT_EQ(SlotCount(), 1u);
}

TEST_F(AudioTest, OnlyKeepAliveSoundsSurviveSceneLoadsAndReconnects) {
    test.Run("start\nwait 1");
    Audio().PlayClipWithMixer(Clip("loop"), AudioChannel::BattleUI, true);
    Dispatcher::Send(EventId::BeforeReconnecting);
    // The clip lasts 1 s, so after 0.1 s it cannot have ended by itself.
    Wait(0.1);
    EXPECT_FALSE(IsPlaying("loop")) << "nobody could stop it any more";

    Audio().PlayClipWithMixer(Clip("pooled", 5), AudioChannel::HangarUI);
    Audio().PlayClipWithMixer(Clip("kept", 5), AudioChannel::HangarUI, false, true);
    // A handle can still be asked later whether the source exists, when a plain pointer would
    // dangle.
    const Handle<SoundSource> kept = Playing("kept").at(0);
    test.Host().Get<ISceneLauncher>().GotoLoadingScene();
    // Both clips last 5 s, so what falls silent within 2 s was stopped by the scene load.
    Wait(2);
    EXPECT_FALSE(IsPlaying("pooled"));
    EXPECT_TRUE(IsPlaying("kept"));
    // After 7.2 s the kept clip is over, and its source must be gone too.
    Wait(5.2);
    EXPECT_FALSE(kept);
}

TEST_F(AudioTest, TheFanfareGoesOnWhileTheBattleLoads) {
    test.Run("level 5\nstart\nwait 1\ntap Battle\ntap *scnb_vl2_1/ToBattle\nwait scene = scnb_vl2_1");
    EXPECT_TRUE(IsPlaying("StartBattle"));
}

TEST_F(AudioTest, ButtonsClickAndTheMixerFollowsTheVolume) {
    test.Run("start\nwait 1");
    // A click is short and may be over when the script returns, so the gain is read after each
    // frame while it sounds.
    struct Recorder {
        void OnFrame() {
            for (const SoundSource* source : Playing("Click"))
                gain = source->group->Gain();
        }
        float gain = 0;
    } recorder;
    test.Host().AfterFrame.Add(&recorder, &Recorder::OnFrame);
    test.Host().Get<VQ::Settings>().SetSoundVolume(0.5f);
    test.Run("tap Player\nwait 0.2");
    // The recorder is a local and the host outlives it, so a subscription left behind would call
    // into a dead object.
    test.Host().AfterFrame.Remove(&recorder, &Recorder::OnFrame);
    EXPECT_NEAR(recorder.gain, 0.5f, 1e-4f);
    // The logarithm of 0 is not finite, so silence is mapped to a floor of -80.
    EXPECT_EQ(AudioDispatcher::LinearToDecibel(0), -80);
}

TEST(SoundTables, FallBackToTheDefaultGroup) {
    const auto fallback = std::make_shared<SoundClip>(), repair = std::make_shared<SoundClip>();
    UIBattleSoundData table;
    EXPECT_EQ(table.GetClip(UIBattleSoundEnum::Beep), nullptr);
    table.uiBattleSoundGroups = {{UIBattleSoundEnum::Consumable, repair, false, "3"},
                                 {UIBattleSoundEnum::Default, fallback, true}};
    // The data "3" matches the first group. "7" matches none and Beep has no group at all, so both
    // fall back to the default group, whose loop flag is true.
    EXPECT_EQ(table.GetClipWithData(UIBattleSoundEnum::Consumable, "3"), repair);
    EXPECT_EQ(table.GetClipWithData(UIBattleSoundEnum::Consumable, "7"), fallback);
    EXPECT_TRUE(table.GetLoop(UIBattleSoundEnum::Beep));
    EXPECT_FALSE(table.GetLoop(UIBattleSoundEnum::Consumable));
}

TEST(SoundEventsKit, NarrowsByTheSelectionOfItsData) {
    using Selection = SoundEventsSelectionEnum;
    using Vequor::ObjectEnum;
    SoundEventsKit kit;
    kit.soundEvents = std::make_shared<SoundEventsData>();
    auto& items = kit.soundEvents->soundEventsItems;
    items.resize(3);
    // The query below asks for Big, Vehicle_25 and distance 50. Item 0 is simply the first, item 1
    // alone has the vehicle's flag, and item 2 alone is Big.
    items[0].soundRanges = {{SoundRangeEnum::Distance, {0, 10}}};
    items[1].soundRanges = {{SoundRangeEnum::Distance, {10, 50}}};
    items[1].objectTypes = ObjectEnum::Vehicle_02 | ObjectEnum::Vehicle_25;
    items[2].soundRanges = items[1].soundRanges;
    items[2].soundEventsType = SoundEventsEnum::Big;
    EXPECT_THROW(kit.Auto(), Error) << "before Reset the list is empty";

    // By distance, item 0 ends at 10, while items 1 and 2 both reach 50, the upper bound included.
    // Item 2 still drops out, because the kit's own event size is Default and the Big passed to
    // Auto does not change it.
    for (const auto& [selection, expected] : {std::pair{Selection::Default, 0},
                                              {Selection::EventType, 2},
                                              {Selection::ObjectType, 1},
                                              {Selection::Distance, 1}}) {
        kit.soundEvents->selectionType = selection;
        EXPECT_THAT(kit.Reset().Auto(SoundEventsEnum::Big, ObjectEnum::Vehicle_25, 50).ListEvents(),
                    testing::ElementsAre(&items[expected]))
            << NameOf(selection);
    }
}
