/*
 * Checks which line the crew speaks and when. Game events are mapped to a line, and a request for
 * that line is played by the loaded voice pack if priority and interval allow it. The fixture
 * launches the game in a language and waits for the event that ends a loading; entering a battle
 * or applying a changed voice setting causes another loading, which needs a wait of its own. Some
 * checks ask the mapping directly, without playing anything.
 */
#include <map>
#include <set>

#include "engine/content/Template.h"
#include "game/app/Events.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/audio/tests/AudioTest.h"
#include "game/audio/voice/VoiceDispatcher.h"
#include "game/audio/voice/VoiceEventKey.h"
#include "game/audio/voice/VoiceManager.h"
#include "game/audio/voice/VoiceSwitcher.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleControllerVehicles.h"
#include "game/battle/BattleEvents.h"
#include "game/model/IProfile.h"
#include "game/vehicle/VehicleController.h"
#include "game/weapons/DamageEvent.h"

using engine::World;
using Line = VoiceEventKey;

class VoiceTest : public AudioTest {
protected:
    void Start(std::string_view language) {
        test.Run(engine::Format("language {0}\nlaunch", language));
        // Subscribed between launch and the end of loading, so that the first event is not missed.
        subscriptions.Add(EventId::VoiceManagerLoaded, {this, &VoiceTest::OnLoaded});
        test.Run("loaded");
        WaitForPack();
    }
    void WaitForPack() {
        // The exchange clears the flag, so one event satisfies one wait. A loading that ended
        // before the call counts as well.
        EXPECT_TRUE(test.Host().RunUntil([&] { return std::exchange(isLoaded, false); }));
    }
    void OnLoaded(EventId, EventInfo*) { isLoaded = true; }
    static void Say(Line line) { Dispatcher::Send(EventId::VoiceRequired, VoiceEvent{line}); }

    bool isLoaded = false;
    Dispatcher::Subscriptions subscriptions;
};

// Rebuilds the payload from the event's fields and asks VoiceLineFor directly, so nothing is sent
// or played.
template <class Event>
Line LineFor(EventId id, Event event, int myPlayerId) {
    typename Event::Payload info(event.Fields());
    return VoiceLineFor(id, &info, myPlayerId);
}

TEST_F(VoiceTest, LinesRespectPriorityAndInterval) {
    Start("Russian");
    Say(Line::AfterBattleStatistic);
    EXPECT_TRUE(IsPlaying("AfterBattleStatistic"));
    Say(Line::NotEnoughFuel);
    EXPECT_FALSE(IsPlaying("AfterBattleStatistic")) << "a higher priority cuts it off";
    Say(Line::CurrentQuests);
    EXPECT_FALSE(IsPlaying("CurrentQuests")) << "a lower priority is dropped";
    EXPECT_TRUE(IsPlaying("NotEnoughFuel"));

    Wait(4);
    Say(Line::NotEnoughFuel);
    EXPECT_FALSE(IsPlaying("NotEnoughFuel"));
    // The same line is refused 4 s after it was played and allowed after 5.1 s. The refused
    // request does not start the interval again, or 1.1 s would be too short.
    Wait(1.1);
    Say(Line::NotEnoughFuel);
    EXPECT_TRUE(IsPlaying("NotEnoughFuel"));

    VoiceClip clip;
    clip.triesLimit = 3;
    // With a limit of 3 the answers repeat after three tries: allowed, refused, allowed.
    for (const bool isAllowed : {true, false, true, true, false, true})
        EXPECT_EQ(clip.CheckPlaybackAvailability(), isAllowed);
}

TEST_F(VoiceTest, OnlyAlliesCallsArePassedOnAndOnlyHitsOnEnemiesArePraised) {
    Start("English");
    test.Run("mode Team\ninclude parts/enter-battle");
    // The battle brings a pack of its own, and lines are expected from that one.
    WaitForPack();
    ASSERT_TRUE(test.Host().RunUntil([] { return BattleController::vehicles->GetAllVehiclesCount() > 4; }));
    std::map<bool, const VehicleController*> others;  // by whether they are allies
    for (const auto& vehicle : BattleController::vehicles->GetAllVehicles()) {
        // Keeps one vehicle of each side, the last one found; a missing side makes the lookups
        // below throw.
        if (!vehicle->IsMain()) others[vehicle->IsMainsFriend()] = vehicle.Get();
    }
    Wait(5);
    const auto call = [](const VehicleController& sender) {
        Dispatcher::Send(EventId::BattleChatCommand, ChatCommandEvent{sender.PlayerId(), 2});
        return IsPlaying("ChatOthersHelpMe");
    };
    // The refused sender comes first: once the line plays, it would still be heard at the next
    // check. The hits below are ordered the same way.
    EXPECT_FALSE(call(*others.at(false)));
    EXPECT_TRUE(call(*others.at(true)));

    // Lets the chat line end, so that it cannot hold back the praise.
    Wait(5);
    const int me = BattleController::MyPlayerId();
    const auto hit = [me](int victimId) {
        Dispatcher::Send(EventId::VehicleDamageApplied, DamageAppliedEvent{{victimId, 10, me}});
        return IsPlaying("GoodShot");
    };
    EXPECT_FALSE(hit(me)) << "by his own mine";
    EXPECT_FALSE(hit(others.at(true)->PlayerId()));
    EXPECT_TRUE(hit(others.at(false)->PlayerId()));
    // Asked of the mapping alone, as the praise from the hit above is still playing.
    const DamageReport burst{others.at(false)->PlayerId(), 10, me, GunShellInfo::ShellType::MachineGun};
    EXPECT_EQ(LineFor(EventId::VehicleDamageApplied, burst, me), Line::GoodShotMachineGun);
    for (const auto& [isAlly, victim] : others)
        EXPECT_EQ(LineFor(EventId::VehicleKilled, KillEvent{victim->PlayerId(), me}, me),
                  isAlly ? Line::None : Line::EnemyKilled);
}

TEST_F(VoiceTest, LoadingIsAnnouncedWithoutAPackToo) {
    // There is no pack for this language, yet Start waits for the loaded event, so it has to be
    // sent here too.
    Start("German");
    EXPECT_FALSE(VoiceSwitcher::IsCurrentLanguageAvailable());
    EXPECT_FALSE(World::Current().Find<VoiceManager>());
}

TEST_F(VoiceTest, DisablingTheVoiceRemovesThePack) {
    Start("English");
    EXPECT_TRUE(World::Current().Find<VoiceManager>());
    test.Host().Get<IProfile>().Settings().voiceDisabled = true;
    // The changed setting takes effect on this event, and removing the pack must report back like
    // a loading does, or the wait below would fail.
    Dispatcher::Send(EventId::SettingsSubmited);
    WaitForPack();
    EXPECT_FALSE(World::Current().Find<VoiceManager>());
}

TEST_F(VoiceTest, TheCrewFallsSilentInTheBattleInWhichItIsMuted) {
    Start("English");
    test.Run("include parts/enter-battle");
    WaitForPack();
    // The same taps switch the voice off in the first round and on again in the second.
    for (const bool speaks : {false, true}) {
        test.Run("press O\ntap BattleSettings/Voice\ntap BattleSettings/Apply");
        WaitForPack();
        EXPECT_EQ(World::Current().Find<VoiceManager>() != nullptr, speaks);
    }
    test.Run("press O\ntap BattleSettings/Invert\ntap BattleSettings/Apply");
    EXPECT_FALSE(VoiceSwitcher::IsLoading()) << "nothing else interrupts it";
}

TEST_F(VoiceTest, TheCommanderReportsTheResult) {
    // A battle of 20 s ends by itself within the 30 s that the script allows.
    test.Run("data options GameData/battleDuration 20\nstart\ninclude parts/enter-battle");
    test.Run("wait BattleEnd/End within 30\ntap BattleEnd/End\nwait window = AfterBattleStatistic");
    // The line may start a little after the window opens, so the game runs on until it is heard.
    EXPECT_TRUE(test.Host().RunUntil([] { return IsPlaying("AfterBattleStatistic"); }));
}

TEST_F(VoiceTest, BothLanguagesSpeakTheSameLines) {
    Start("English");
    const auto linesOf = [&](const std::string& name) {
        const auto loading =
            AssetBundles::AssetBundleManager::LoadGameAssetAsync<engine::Template>("voices", name);
        EXPECT_TRUE(test.Host().RunUntil([&] { return loading.IsDone(); }));
        std::set<Line> lines;
        for (const VoiceClip& clip : loading.Result()->Get<VoiceManager>()->locales.at(0).clips) {
            for (const auto& sound : clip.variantSounds) {
                EXPECT_GT(sound->Length(), 0.25f) << name << ": " << sound->Name();
                // A key is counted once it has a sound, so a clip without variants shows up as a
                // difference between the languages, while the number of variants does not.
                lines.insert(clip.eventKey);
            }
        }
        return lines;
    };
    for (const std::string kind : {"Hangar", "Battle", "BattleTutorial"})
        EXPECT_EQ(linesOf("VoiceManager" + kind + "VL2_English"),
                  linesOf("VoiceManager" + kind + "VL2_Russian"))
            << kind;
}

TEST(VoiceLines, FollowTheEventsThatConcernThePlayer) {
    // Whose event it is decides: the same command or pickup gives another line, or none, when it
    // comes from the other player.
    constexpr int me = 1, other = 2;
    const auto line = [](EventId id, auto event) { return LineFor(id, event, me); };
    EXPECT_EQ(line(EventId::BattleChatCommand, ChatCommandEvent{me, 2}), Line::ChatMyHelpMe);
    EXPECT_EQ(line(EventId::BattleChatCommand, ChatCommandEvent{other, 5}), Line::ChatOthersThanks);
    EXPECT_EQ(line(EventId::BattleChatCommand, ChatCommandEvent{other, 6}), Line::None);
    EXPECT_EQ(line(EventId::ItemTaken, ItemTakenEvent{BonusType::Health, 1, me}), Line::PickedUpBonusArmor);
    EXPECT_EQ(line(EventId::ItemTaken, ItemTakenEvent{BonusType::Health, 1, other}), Line::None);
    EXPECT_EQ(line(EventId::ItemTaken, ItemTakenEvent{BonusType::Boost, 1, me}), Line::None);
    // The player is victim and killer at once here, and the loss of his own tank wins over the
    // praise for a kill.
    EXPECT_EQ(line(EventId::VehicleKilled, KillEvent{me, me}), Line::MyTankDestroyed);
    EXPECT_EQ(line(EventId::VehicleDamageApplied, DamageReport{me, 10, other}), Line::None);
}
