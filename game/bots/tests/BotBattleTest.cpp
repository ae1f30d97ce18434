// Bots in the real game.
#include <gmock/gmock.h>

#include "engine/graphics/Renderer.h"
#include "engine/physics/Collider.h"
#include "engine/rooms/RoomClient.h"
#include "engine/scene/World.h"
#include "game/app/Events.h"
#include "game/app/tests/EventLog.h"
#include "game/battle/BattleController.h"
#include "game/battle/bonuses/BonusDispatcher.h"
#include "game/battle/bonuses/BonusItem.h"
#include "game/battle/network/SpawnEvents.h"
#include "game/bots/BotDispatcher.h"
#include "game/bots/BotNameRotation.h"
#include "game/bots/BotPathView.h"
#include "game/bots/ai/BotAI.h"
#include "game/bots/vehicles/TankBotControllerVL.h"
#include "game/playtest/Playtest.h"
#include "game/vehicle/VehicleController.h"

namespace {

const BattleControllerVehicles::List& Bots() {
    return BattleController::vehicles->GetBotVehicles();
}

/// High above the map, where nothing is in the way, and no bot finds a path.
void AddPlatform() {
    // The box is 10 high around y = 295, so its top is at 300. The tests put tanks at 301, just
    // above it.
    engine::SceneObject& floor = engine::SceneObject::Create("Floor");
    floor.SetLayer(engine::LayerByName("Terrain"));
    floor.SetPosition({0, 295, 0});
    floor.Add<engine::BoxCollider>().SetSize({2000, 10, 2000});
}

TEST(BotBattle, TheRoomIsKeptFullOfBotsWithNamesOfTheirOwn) {
    playtest::Playtest test;
    // The options come before the start, so that the battle begins with them. Ten vehicles are the
    // player and nine bots.
    test.Run(
        "data options BotSettings/targetBot/strength 50\n"
        "data options MatchmakerSettings/rules/0/fighterBotBeforeLastRoomChance 0\n"
        "start\ninclude parts/enter-battle\nwait battle:vehicles = 10");
    std::set<std::string> names;
    BotNames taken;
    for (const auto& bot : Bots()) {
        names.insert(bot->data.playerName);
        taken.push_back({bot->data.playerName, "xx"});
        EXPECT_TRUE(BotDispatcher::IsPlayerBot(bot->PlayerId()));
        const VehicleInfo::Parameters& full = bot->VehicleInfo().baseParams;
        // A strength of 50 means half the base value; the 1 allows for rounding.
        EXPECT_NEAR(bot->MaxArmor(), full[VehicleInfo::VehicleParameter::Armor] / 2, 1);
        EXPECT_NEAR(bot->Attack(), full[VehicleInfo::VehicleParameter::Damage] / 2, 1);
    }
    EXPECT_EQ(names.size(), 9u);
    // With the names of all nine taken, the call must come back empty-handed.
    EXPECT_FALSE(GetName(taken, true)) << "and it doesn't search for ever";

    test.Run("draw-bots on\nwait 0.1");
    const auto* const view = engine::World::Current().Find<BotPathView>();
    ASSERT_NE(view, nullptr);
    // Each path on show must have something to draw, so an empty mesh fails the test.
    for (const auto* lines : view->GetObject().GetAllInChildren<engine::MeshRenderer>())
        EXPECT_GT(lines->SharedMesh()->VertexCount(), 0u);
    test.Run("draw-bots off\nwait 0.1");
    EXPECT_EQ(engine::World::Current().Find<BotPathView>(), nullptr);

    // A copy, as the room's own list changes when bots go. The entries of destroyed bots turn
    // null, which is what the count below relies on.
    const BattleControllerVehicles::List before = Bots();
    BotDispatcher::Instance->RemoveUnnecessaryBots(3);
    test.Run("wait 10");
    EXPECT_EQ(std::ranges::count_if(before, [](const auto& bot) { return !bot; }), 3)
        << "three different ones";
    // By now the room has filled the three places again.
    EXPECT_EQ(Bots().size(), 9u);
}

/// The player and a single bot.
struct BotDuel : testing::Test {
    VehicleController& EnterBattle() {
        test.Run(
            "data options BotSettings/minBotCount 1\ndata options BotSettings/maxBotCount 1\n"
            "data options BotSettings/agressorBot/consumables [{\"id\": 9, \"chance\": 1}]\n"
            "data options BotSettings/agressorBot/periodOfUse 1\n"
            "data options BotSettings/agressorBot/strength 100\n"
            "start\ninclude parts/enter-battle\nwait 3");
        return *BattleController::MyVehicle();
    }

    // The order of these members matters: EnterBattle runs while `own` is initialised and needs
    // `test`, and `bot` exists only once the battle has begun.
    playtest::Playtest test;
    VehicleController& own = EnterBattle();
    VehicleController& bot = *Bots().at(0);
};

TEST_F(BotDuel, ABotSparesItsCountrymanUntilHeAttacksAndThenForgivesHim) {
    bot.data.country = own.data.country;
    // Its routines would choose targets themselves and disturb the checks.
    bot.BotAI()->StopBotAIRoutines();
    BotBehaviour& behaviour = bot.BotAI()->CurrentBehaviour();
    EXPECT_TRUE(behaviour.CheckIfBro(own));

    behaviour.OnDamage(own.PlayerId());
    test.Run("wait 30\npress W");
    // Hits at 0 and 30 s, checks at 60 and 71 s. He is still an enemy at 60 because the second hit
    // has moved the time of forgiveness, and it has passed at 71.
    behaviour.OnDamage(own.PlayerId());
    test.Run("wait 30");
    EXPECT_FALSE(behaviour.CheckIfBro(own)) << "the second hit counts";
    // Set shortly before he is forgiven, to show that forgiveness also drops him as the target.
    bot.BotAI()->SetTarget(&own);
    test.Run("wait 11");
    EXPECT_TRUE(behaviour.CheckIfBro(own));
    EXPECT_EQ(bot.BotAI()->Target(), nullptr);
}

TEST_F(BotDuel, OnlyAnotherTargetIsAnnounced) {
    BotAI& ai = *bot.BotAI();
    // Starts from no target, so that the first hit is sure to name a new one.
    ai.SetTarget(nullptr);
    struct {
        void Add(VehicleController* target) { targets.push_back(target); }
        std::vector<VehicleController*> targets;
    } announced;
    ai.TargetChanged.Add(&announced, &decltype(announced)::Add);

    bot.OnCritHit(own);
    bot.OnCritHit(own);
    ai.SetTarget(nullptr);
    // Two hits by the same attacker make one announcement, and clearing the target makes the
    // second.
    EXPECT_THAT(announced.targets, testing::ElementsAre(&own, nullptr));
    // `announced` dies with this function, before the bot does, so it must not stay subscribed.
    ai.TargetChanged.Remove(&announced, &decltype(announced)::Add);
}

TEST_F(BotDuel, ItsGunFollowsOnlyWhomItSeesAndItsTargetEndsWithHisDeath) {
    AddPlatform();
    // The player has to survive the measurements.
    bot.SetPrimaryFireIsOn(false);
    bot.Rb().SetKinematic(true);  // it drives nowhere
    own.MakeRespawn({0, 301, 40}, {}, true);
    const auto degreesOffFrom = [this](float x) {
        bot.MakeRespawn({x, 301, 0}, {}, true);
        bot.BotAI()->SetTarget(nullptr);  // it forgets where he was
        bot.BotAI()->SetTarget(&own);
        test.Run("wait 3");
        // The angle between the gun and the line to the player, whatever way the hull faces.
        return engine::Angle(bot.Turret()->Forward(),
                             own.GetObject().Position() - bot.GetObject().Position());
    };
    EXPECT_LT(degreesOffFrom(30), 5);
    engine::SceneObject& wall = engine::SceneObject::Create("Wall");
    wall.SetLayer(engine::LayerByName("Terrain"));
    // Halfway between the bot at z = 0 and the player at z = 40, and wide enough to hide him from
    // either side.
    wall.SetPosition({0, 302, 20});
    wall.Add<engine::BoxCollider>().SetSize({200, 10, 1});
    // From x = -30 the player is about 37 degrees off the z axis (30 aside, 40 ahead), so a gun
    // that just points along z is beyond the limit of 30.
    EXPECT_GT(degreesOffFrom(-30), 30);
    // Gone at once, so that the next measurement has a clear view again.
    wall.DestroyNow();
    EXPECT_LT(degreesOffFrom(30), 5);

    test.Run("hit 100\nwait 0.2");
    EXPECT_EQ(bot.BotAI()->Target(), nullptr);
}

TEST_F(BotDuel, AtTenFramesASecondItsGunIsStillOnWhoeverPassesBy) {
    AddPlatform();
    bot.SetPrimaryFireIsOn(false);
    bot.MakeRespawn({0, 301, 0}, {}, true);
    own.MakeRespawn({0, 301, 60}, {}, true);
    // Neither may fall or drive: the test alone moves the player.
    for (VehicleController* vehicle : {&own, &bot})
        vehicle->Rb().SetKinematic(true);
    bot.BotAI()->SetTarget(&own);
    // Time to turn the gun to him before the frames are counted.
    test.Run("wait 3");
    constexpr int kFrames = 20;
    int aimed = 0;
    for (int frame = 0; frame < kFrames; ++frame) {
        // 3 degrees per step of 0.1 s, on a circle of 60 around the bot: a good 3 metres per
        // frame, up to 57 degrees in the end.
        const float degrees = 3.0f * static_cast<float>(frame);
        own.GetObject().SetPosition(engine::Quaternion::Euler(0, degrees, 0) * engine::Vector3(0, 301, 60));
        engine::World::Current().Step(0.1);
        aimed += bot.BotAI()->BotTargetAimed();
    }
    // Two frames may miss, for instance while the gun picks up the movement.
    EXPECT_GE(aimed, kFrames - 2);
}

TEST_F(BotDuel, ABotThatTurnsLeftAndRightOnOneSpotBreaksOut) {
    bot.SetPrimaryFireIsOn(false);
    // Its attacker is always behind it, so it never gets to drive.
    for (int hit = 0; hit < 30; ++hit) {
        const engine::SceneObject& tank = bot.GetObject();
        // 25 behind and a little above the ground. SteerTowards answers a point behind with a turn
        // and no throttle, and each hit plans a new path, 30 times in 21 s.
        own.MakeRespawn(tank.Position() - tank.Forward() * 25 + engine::Vector3::Up() * 3, {}, true);
        bot.OnCritHit(own);
        test.Run("wait 0.7");
    }
    // Below the 8 s after which CheckingIfStuck would respawn the tank, so it has to get away by
    // its own driving.
    test.Run("expect battle:longest_stuck_s < 7");
}

TEST_F(BotDuel, ABotTurnsBackForAPickUp) {
    // Remembered before it drives on for a second, so that the pick-up appears at a place it has
    // left.
    const engine::Vector3 passed = bot.GetObject().Position();
    test.Run("wait 1");
    engine::RoomClient& room = engine::RoomClient::Current();
    BonusSpawnEvent{.viewId = room.AllocateRoomViewId(),
                    .templateName = "Bonus_Silver",
                    .position = passed,
                    .info = std::make_shared<BonusInfo>()}
        .Raise();
    engine::Handle<BonusItem> item;
    // The item doesn't have to exist right after the event, so the test looks for it by its type
    // for up to 3 s.
    ASSERT_TRUE(test.Host().RunUntil(
        [&] {
            for (const auto& each : BonusDispatcher::Instance->BonusItems())
                if (each->Type() == BonusType::Silver) item = each;
            return !item.IsUnset();
        },
        3));
    test.Run("wait 0.1");
    bot.BotAI()->StartBotAIRoutines();  // it looks around at once
    // The handle is checked first, because a pick-up that is already destroyed can't be asked
    // whether it is taken.
    EXPECT_TRUE(test.Host().RunUntil([&] { return !item || item->IsTaken(); }, 60));
}

TEST_F(BotDuel, AnAgressorFightsWithItsUpgradesAndItsSuperWeapon) {
    using enum VehicleInfo::VehicleParameter;
    // With one kind to choose from, the replacement for the removed bot is sure to be an agressor.
    BotDispatcher::botTypePriorities = {{BotBehaviours::Agressor, 1}};
    BotDispatcher::Instance->RemoveBot(bot, false);
    test.Run("wait 12");  // a super weapon's first delay
    // Fetched anew: the fixture's `bot` refers to the vehicle just removed and must not be used
    // from here on.
    auto& agressor = dynamic_cast<TankBotControllerVL&>(*Bots().at(0));
    const VehicleInfo::Parameters& base = agressor.VehicleInfo().baseParams;
    // At a strength of 100 the bot has the plain base values, so anything above them comes from
    // upgrades.
    EXPECT_GT(agressor.Attack(), base[Damage]);
    EXPECT_GT(agressor.MaxSpeedPure(), base[Speed]);

    AddPlatform();
    // Subscribed before the first attempt, so that no use is missed.
    EventLog<ConsumableUsedEvent> uses(EventId::ConsumableUsed);
    // The player has to outlive up to eight attempts.
    own.SetTakenDamageRatio(0);
    // Some draw only what they can't use here; then the next one has his turn.
    for (int attempt = 0; attempt < 8; ++attempt) {
        ASSERT_FALSE(Bots().empty());
        auto& fighter = dynamic_cast<TankBotControllerVL&>(*Bots().at(0));
        own.MakeRespawn({0, 301, 0}, {}, true);
        fighter.MakeRespawn({0, 301, 30}, {}, true);
        fighter.SetArmor(100);  // so that a repair kit is of use
        fighter.TryToUseConsumable();
        test.Run("wait 10");
        if (!uses.events.empty()) break;
        // The fighter may have gone during the wait, hence the check. Removing it brings in
        // another bot with its own draw.
        if (!Bots().empty()) BotDispatcher::Instance->RemoveBot(*Bots().at(0), false);
        test.Run("wait 12");
    }
    EXPECT_FALSE(uses.events.empty());
}

TEST(BotBattle, InTeamBattlesBotsHuntPlayersAndBots) {
    playtest::Playtest test;
    test.Run("start\nmode Team\ninclude parts/enter-battle\nwait battle:vehicles = 10");
    for (const auto& bot : Bots()) {
        const VehicleController* closest = bot->BotAI()->GetClosestEnemyVehicle();
        ASSERT_NE(closest, nullptr);
        EXPECT_NE(closest->data.teamId, bot->data.teamId);
    }
}

TEST(BotBattle, BotsDriveOffFromTheirSpawnPoints) {
    playtest::Playtest test;
    test.Run("start\ninclude parts/enter-battle");
    std::map<int, double> firstSeen;
    std::set<int> backing;
    // The condition is never met, so this runs for the full 20 s and merely looks at the bots
    // along the way.
    test.Host().RunUntil(
        [&] {
            for (const auto& bot : Bots()) {
                // try_emplace keeps the first time for a bot seen before, so `since` is when it
                // appeared.
                const double since = firstSeen.try_emplace(bot->PlayerId(), test.Time()).first->second;
                if (bot->BotAI() && bot->BotAI()->CurrentState() == BotState::Stuck &&
                    test.Time() < since + 3)
                    backing.insert(bot->PlayerId());
            }
            return false;
        },
        20);
    // Counts ids, so it also shows that no bot was replaced meanwhile.
    EXPECT_EQ(firstSeen.size(), 9u);
    EXPECT_LE(backing.size(), 1u) << "one may have been pushed into a corner";
}

TEST(BotBattle, ATrappedBotIsRescuedButNotHealed) {
    using namespace engine;
    playtest::Playtest test;
    test.Run(
        "data options BotSettings/minBotCount 1\ndata options BotSettings/maxBotCount 1\n"
        "start\ninclude parts/enter-battle\nwait 3");
    VehicleController& bot = *Bots().at(0);
    // An odd value to recognise later: a respawn that heals would change it.
    bot.SetArmor(100);
    const Vector3 trap = bot.GetObject().Position();
    for (const Vector3 side : {Vector3{1, 0, 0}, Vector3{-1, 0, 0}, Vector3{0, 0, 1}, Vector3{0, 0, -1}}) {
        SceneObject& wall = SceneObject::Create("Wall");
        wall.SetLayer(LayerByName("Terrain"));
        // Centres 8 away with a half width of 5 leave the inner faces 3 from the middle, a pocket
        // of 6 by 6.
        wall.SetPosition(trap + side * 8);
        wall.Add<BoxCollider>().SetSize({10, 20, 10});
    }
    test.Run("wait 4");
    // Makes sure that the walls hold it; a bot that slipped out would make the rest pointless.
    ASSERT_LT(Distance(bot.GetObject().Position(), trap), 4);
    EventLog<PlayerEvent> respawns(EventId::VehicleRespawned);
    // Its 8 s may begin anew inside the trap, when it shuffles out of the spot that it had before.
    const auto isRescued = [&] {
        return std::ranges::count(respawns.events, bot.PlayerId(), &PlayerEvent::playerId) > 0;
    };
    // Twice the 8 s, which leaves time for one new start of the count.
    EXPECT_TRUE(test.Host().RunUntil(isRescued, 16));
    EXPECT_EQ(bot.Armor(), 100);
}

}  // namespace
