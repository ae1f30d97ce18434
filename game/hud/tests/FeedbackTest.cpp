// What the HUD tells of hits, kills, effects and messages.
#include "engine/graphics/Camera.h"
#include "engine/interface/UIImage.h"
#include "engine/interface/UIRect.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/rooms/RoomClient.h"
#include "game/app/tests/EventLog.h"
#include "game/audio/SoundEnums.h"
#include "game/battle/BattleEvents.h"
#include "game/hud/chat/BattleChatCommands.h"
#include "game/hud/damage/AttackDirectionIndicator.h"
#include "game/hud/damage/CameraCrack.h"
#include "game/hud/indicators/TankIndicator.h"
#include "game/hud/indicators/TankIndicators.h"
#include "game/hud/minimap/Minimap.h"
#include "game/hud/minimap/MinimapTankIcon.h"
#include "game/hud/notices/IEPanel.h"
#include "game/hud/tests/HudTest.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/SplashScreen.h"
#include "game/weapons/DamageEvent.h"

namespace {

using engine::Vector3;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

struct FeedbackTest : HudTest {
    static void SendDamage(const VehicleController& victim, int damage, const VehicleController& attacker) {
        Dispatcher::Send(EventId::VehicleDamageApplied,
                         DamageAppliedEvent{{victim.PlayerId(), damage, attacker.PlayerId()}});
    }
    static void SetOwnArmor(int percent) {
        Me().SetArmor(Me().MaxArmor() * percent / 100);
        Dispatcher::Send(EventId::VehicleHealthChanged, ArmorEvent{Me().PlayerId(), Me().Armor()});
    }
    static void PlaceAheadOfCamera(VehicleController& vehicle, float metres) {
        const engine::SceneObject& camera = engine::Camera::Main()->GetObject();
        vehicle.GetObject().SetPosition(camera.Position() + camera.Forward() * metres);
    }
    static std::shared_ptr<VehicleEffect> Effect(VehicleEffect::ParameterType type, float seconds) {
        return std::make_shared<VehicleEffect>(0, type, VehicleEffect::ModifierType::Product, 2, seconds,
                                               engine::RoomClient::Current().NetworkTime(), BonusType::None,
                                               IEIcon::bonus_attack, 0);
    }
};

TEST_F(FeedbackTest, IndicatorsShowOnlyOwnHitsOnVisibleVehicles) {
    EnterBattle();
    PlaceAheadOfCamera(Bot(0), 25);
    PlaceAheadOfCamera(Bot(1), -25);
    test.Run("wait 0.1");
    auto& indicators = Find<TankIndicators>();
    EXPECT_TRUE(indicators.TryGetIndicator(Bot(0).PlayerId()));
    EXPECT_FALSE(indicators.TryGetIndicator(Bot(1).PlayerId())) << "behind the camera";
    EXPECT_FALSE(indicators.TryGetIndicator(Me().PlayerId()));

    SendDamage(Bot(0), 11, Bot(2));
    SendDamage(Bot(1), 22, Me());
    EXPECT_THAT(Texts("TankIndicators/Damage"), IsEmpty());
    SendDamage(Bot(0), 33, Me());
    test.Run("wait 0.7");
    SendDamage(Bot(0), 44, Me());
    test.Run("wait 0.7");
    EXPECT_THAT(Texts("TankIndicators/Damage"), ElementsAre("44")) << "a second hit restarts the time";
    test.Run("wait 0.5\nexpect no TankIndicators/Damage");
}

TEST_F(FeedbackTest, SceneryHidesTheNamePlatesBehindIt) {
    EnterBattle();
    const engine::SceneObject& camera = engine::Camera::Main()->GetObject();
    const Vector3 aside = camera.Position() + camera.Forward() * 25 + camera.Right() * 10;  // of the gun
    const auto plates = [&] {
        for (int i = 0; i < 20; ++i) {
            Bot(0).GetObject().SetPosition(aside);
            test.Run("wait 0.02");
        }
        return Texts("TankIndicators/Plate/Name");
    };
    EXPECT_THAT(plates(), Contains(Bot(0).data.playerName));
    EXPECT_TRUE(Find<TankIndicators>().AddIndicator(Bot(0)).Hidden())
        << "it flashes up before it has found its tank";

    engine::SceneObject& wall = engine::SceneObject::Create("Wall");
    wall.SetLayer(engine::LayerByName("Terrain"));
    wall.SetPosition(Lerp(camera.Position(), aside, 0.6f));
    auto& box = wall.Add<engine::BoxCollider>();
    box.SetSize({10, 20, 10});
    EXPECT_THAT(plates(), Not(Contains(Bot(0).data.playerName)));

    // The camera stays behind a wall at the tank's back, which dissolves.
    const engine::SceneObject& turret = *Me().Turret();
    wall.SetPose(turret.Position() - turret.Forward() * 4, turret.Rotation());
    box.SetSize({20, 20, 1});
    test.Run("wait 0.5");
    ASSERT_LT(Dot(camera.Position() - wall.Position(), turret.Forward()), 0);
    EXPECT_THAT(plates(), Contains(Bot(0).data.playerName));
}

TEST_F(FeedbackTest, NamePlatesOfTanksBehindEachOtherDontOverlap) {
    EnterBattle();
    const engine::SceneObject& camera = engine::Camera::Main()->GetObject();
    const Vector3 aside = camera.Position() + camera.Forward() * 25 + camera.Right() * 10;
    for (int i = 0; i < 3; ++i) {
        Bot(i).Rb().SetKinematic(true);
        Bot(i).GetObject().SetPosition(aside + camera.Forward() * (4.f * static_cast<float>(i)));
    }
    test.Run("wait 2");  // until they have found their places
    std::vector<engine::Rect> plates;
    for (const engine::SceneObject* plate : playtest::FindElements("TankIndicators/Plate"))
        plates.push_back(engine::UIRect::Of(*plate)->ScreenRect());
    ASSERT_GE(plates.size(), 3u);
    for (std::size_t i = 0; i < plates.size(); ++i) {
        for (std::size_t k = 0; k < i; ++k) {
            const engine::Rect overlap = Intersection(plates[i], plates[k]);
            EXPECT_LT(std::min(overlap.width, overlap.height), 0.5f);
        }
    }
}

TEST_F(FeedbackTest, TheOwnFirstHitEndsTheAdvice) {
    EnterBattle();
    auto& loading = test.Host().Get<SplashScreen>();
    loading.SetActive(true, "advice");
    loading.SetActive(false);
    SendDamage(Bot(0), 11, Bot(1));
    EXPECT_EQ(loading.Advice(), "advice");
    SendDamage(Bot(0), 11, Me());
    EXPECT_EQ(loading.Advice(), "") << "it lies over the damage";
}

TEST_F(FeedbackTest, ArrowsAndMinimapPointAtTheAttackerUntilTheRespawn) {
    EnterBattle();
    Dispatcher::Send(EventId::VehicleTakesDamage, DamageEvent{Me().PlayerId(), 1, Me().PlayerId()});
    test.Run("wait 0.1\nexpect no AttackArrow\nexpect no Map/Attacker");  // it was the player's own mine
    Dispatcher::Send(EventId::VehicleTakesDamage, DamageEvent{Bot(0).PlayerId(), 1, Bot(1).PlayerId()});
    test.Run("wait 0.1\nexpect no Map/Attacker");  // somebody else was hit
    const engine::SceneObject& turret = *Me().Turret();
    Bot(0).GetObject().SetPosition(turret.Position() + turret.Right() * 60);
    test.Run(
        "hit 10\nhit 10\nexpect count:AttackArrow = 2\nexpect count:Map/Attacker = 1\nexpect DamageTint");
    EXPECT_GT(playtest::FindElements("AttackArrow").front()->Up().x, 0.95f);
    const auto damages = playtest::FindElements("AttackArrow/Damage");
    ASSERT_EQ(damages.size(), 2u);
    EXPECT_GT(Distance(damages[0]->Position(), damages[1]->Position()), 40) << "both can be read";

    const int botId = Bot(0).PlayerId();
    Dispatcher::Send(EventId::VehicleAvailabilityChanged, AvailabilityEvent{botId, false});
    EXPECT_FALSE(Find<Minimap>().IsVisible(botId));
    Dispatcher::Send(EventId::VehicleAvailabilityChanged, AvailabilityEvent{botId, true});
    EXPECT_TRUE(Find<Minimap>().IsVisible(botId));
    test.Run(R"(
        expect no Map/Attacker
        hit 100
        wait no GunSight within 0.1
        wait AfterDeath/Respawn
        tap AfterDeath/Respawn
        wait GunSight within 1
        expect no AttackArrow
    )");
}

TEST_F(FeedbackTest, TheOwnArrowOnTheMinimapTurnsWithTheTank) {
    EnterBattle();
    const engine::SceneObject& turret = *playtest::FindElements("Map/MinimapTurret").at(0);
    for (const float yaw : {30, 120}) {
        Me().MakeRespawn(Me().GetObject().Position(), engine::Quaternion::Euler(0, yaw, 0), false);
        test.Run("wait 0.1");
        const auto pointsAlong = [](const engine::SceneObject& icon, const engine::SceneObject& part) {
            const Vector3 up = icon.Up(), forward = part.Forward();
            return Dot(up, Vector3{forward.x, forward.z, 0}) > 0.95f;
        };
        EXPECT_TRUE(pointsAlong(*turret.Parent(), Me().GetObject())) << yaw;
        EXPECT_TRUE(pointsAlong(turret, *Me().Turret())) << yaw;
    }
}

TEST_F(FeedbackTest, ColoursTellFriendsFromEnemies) {
    EnterBattle("", "Team");
    const auto isFriendly = [](engine::Color color) { return color.b > color.r; };
    int friends = 0;
    for (const auto& bot : BattleController::vehicles->GetBotVehicles()) {
        const bool isFriend = bot->data.teamId == Me().data.teamId;
        friends += isFriend;
        const TankIndicator& indicator = Find<TankIndicators>().AddIndicator(*bot);
        for (const char* part : {"Plate/Name", "Plate/Health/Bar/Fill", "Mark"})
            EXPECT_EQ(isFriendly(indicator.GetObject().Find(part)->Get<engine::Graphic>()->GetColor()),
                      isFriend)
                << part;
        for (const auto* icon : engine::World::Current().FindAll<MinimapTankIcon>(true)) {
            if (icon->Follows(*bot))
                EXPECT_EQ(isFriendly(icon->GetObject().Get<engine::UIImage>()->GetColor()), isFriend);
        }
    }
    EXPECT_EQ(friends, 4);
}

TEST_F(FeedbackTest, TheGlassCracksBelowFortyPercentAndFadesAboveIt) {
    EnterBattle();
    const auto& crack = Find<CameraCrack>();
    test.Run("hit 55");
    EXPECT_FALSE(crack.IsPlaying());
    test.Run("hit 10");
    EXPECT_TRUE(crack.IsPlaying());
    SetOwnArmor(39);
    test.Run("wait 1.5");
    EXPECT_TRUE(crack.IsPlaying());

    SetOwnArmor(45);
    test.Run("wait 0.5\nhit 10\nwait 1.5");
    EXPECT_TRUE(crack.IsPlaying()) << "a hit during the fade brings it back";
    SetOwnArmor(45);
    test.Run("wait 1.2");
    EXPECT_FALSE(crack.IsPlaying());
    test.Run("hit 10\nhit 100");
    EXPECT_FALSE(crack.IsPlaying());
}

TEST_F(FeedbackTest, TheGlassIsWholeWhenTheCameraLeavesTheVehicleAtTheEnd) {
    EnterBattle();
    test.Run("hit 65");
    EXPECT_TRUE(Find<CameraCrack>().IsPlaying());
    BattleController::EndBattle(BattleController::EndBattleCause::Timeouted);
    EXPECT_FALSE(Find<CameraCrack>().IsPlaying());
}

TEST_F(FeedbackTest, ANoticeReplacesTheLastOneAndGivesWayToTheTable) {
    EnterBattle();
    auto& notifier = Find<Notifier>();
    notifier.ShowBonus(BonusType::Silver, 1500);
    EXPECT_THAT(Texts("Notifier/Text"), ElementsAre(testing::MatchesRegex("Silver.1,500")));
    test.Run("wait 2.1");  // it has begun to fade
    notifier.ShowBonus(BonusType::Health, 0);
    test.Run("wait 1.9\nexpect text:Notifier/Text = @lblNoticeHealth\nwait no Notifier within 1");

    notifier.ShowBonus(BonusType::Gold, 1);
    test.Run("press Tab\nexpect no Notifier");
    notifier.ShowBonus(BonusType::Gold, 1);
    test.Run("expect no Notifier");
}

TEST_F(FeedbackTest, AnEndingEffectDoesNotTakeTheNextOnesCellWithIt) {
    using enum VehicleEffect::ParameterType;
    EnterBattle();
    IEPanel& panel = *IEPanel::Instance;
    panel.AddCell(Effect(Attack, 2.9f));
    EXPECT_THAT(Texts("Effects/Seconds"), ElementsAre("2"));
    test.Run("wait no EffectCell within 3");
    panel.AddCell(Effect(Speed, 30.5f));
    panel.RemoveCell(static_cast<int>(Attack));
    EXPECT_THAT(Texts("Effects/Seconds"), ElementsAre("30"));
}

TEST_F(FeedbackTest, TheLatestMessagesAreListedInTheirOrder) {
    EnterBattle("data options GameData/battleChatPanelItemsMaxCount 3");
    for (const int id : {0, 1, 2, 3, 4}) {
        Dispatcher::Send(EventId::BattleChatCommand, ChatCommandEvent{Me().PlayerId(), id});
        test.Run("wait 0.1");
    }
    const auto text = [](int id) { return Localizer::GetText(engine::Format("battleChatCommand_{0}", id)); };
    EXPECT_THAT(Texts("ChatLine/Message"), ElementsAre(text(2), text(3), text(4)));
}

TEST_F(FeedbackTest, QuickChatIsRateLimitedAndDropsIdsThatAreNoCommands) {
    EnterBattle();
    test.Run(R"(
        press T
        expect no Feed/Lines
        press F3
        expect text:ChatLine/Message = @battleChatCommand_2
        press T
        expect no ChatCommands
        wait no ChatLine within 12
        wait 5
        press T
        expect ChatCommands
        press Tab
        expect no ChatCommands
        press Tab
    )");
    for (const int id : {-1, 6, 7})
        Dispatcher::Send(EventId::BattleChatCommand, ChatCommandEvent{Bot(0).PlayerId(), id});
    test.Run("expect Feed/Lines\nexpect no ChatLine");
}

TEST_F(FeedbackTest, TheEndOfTheBattleCanBePutOffAndIsCountedDown) {
    EnterBattle(
        "player Gold 5\ndata options GameData/battleDuration 30\ndata options GameData/prolongTimeAddition "
        "15");
    test.Host().Get<IProfile>().DoubleExpVehicles().clear();  // such a battle can't be prolonged
    EventLog<BattleSoundEvent> sounds(EventId::BattleSoundRequired);
    test.Run(R"(
        expect no Prolong
        wait Prolong within 15
        expect text:Timer = "00:20"
        press P
        expect gold = 5
        wait 0.6
        press P
        expect gold = 2
        wait text:Timer = "00:33" within 3
        wait text:Timer = "00:15" within 20
        expect no Prolong
        wait BattleEnd/End
    )");
    EXPECT_EQ(std::ranges::count(sounds.events, UIBattleSoundEnum::Beep, &BattleSoundEvent::sound),
              5 + 2 * 5);
}

}  // namespace
