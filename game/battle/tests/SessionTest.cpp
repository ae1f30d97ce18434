// The rules of a running battle, on the first map against the real servers.
#include <gtest/gtest.h>
#include <set>

#include "engine/rooms/RoomClient.h"
#include "engine/scene/World.h"
#include "game/app/tests/EventLog.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleEvents.h"
#include "game/battle/bonuses/BonusDispatcher.h"
#include "game/battle/bonuses/BonusItem.h"
#include "game/battle/bonuses/BonusPoints.h"
#include "game/battle/map/SpawnPoints.h"
#include "game/battle/matchmaking/MatchMaker.h"
#include "game/battle/network/InstantiationData.h"
#include "game/battle/network/SpawnEvents.h"
#include "game/battle/prolong/IProlongBattleController.h"
#include "game/battle/score/ScoreCounter.h"
#include "game/bots/BotDispatcher.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/VehicleInfo.h"
#include "game/playtest/Playtest.h"
#include "game/ports/ILocalServers.h"
#include "game/vehicle/VehicleController.h"
#include "game/weapons/DamageEvent.h"

using namespace engine;

namespace {

class SessionTest : public testing::Test {
protected:
    // The setup comes before the start, so that the data options and the profile are in place when
    // the battle is entered. The final wait lets the battle settle.
    void EnterBattle(std::string_view setup, std::string_view mode = "Deathmatch") {
        test.Run(setup);
        test.Run(Format("start\nmode {0}\ninclude parts/enter-battle\nwait 1", mode));
    }
    // Valid just while the own vehicle exists; before the battle is entered this would dereference
    // null.
    static VehicleController& Me() { return *BattleController::MyVehicle(); }
    // Refers to the dispatcher's own list, which changes as pick-ups come and go. Whoever needs an
    // item later must copy its handle.
    static const std::vector<Handle<BonusItem>>& PickUps() { return BonusDispatcher::Instance->BonusItems(); }
    // Puts the tank slightly above the item instead of driving there, then gives the contact half
    // a second to happen.
    void DriveInto(const BonusItem& item) {
        Me().MakeRespawn(item.GetObject().Position() + Vector3::Up() * 0.3f, {}, false);
        test.Run("wait 0.5");
    }

    playtest::Playtest test;
};

TEST_F(SessionTest, ProlongationsCostMoreEachTimeAndOnlyWhatThePlayerHas) {
    // The prices are 5, then 7.5 rounded to 8, then 12. After two purchases 1 of the 14 gold is
    // left, so the third one must change neither the gold nor the time.
    EnterBattle(R"(include parts/no-bots
        player Gold 14
        data options GameData/prolongationPrice 5
        data options GameData/prolongationIncreaseRatio 1.5)");
    auto& prolongation = test.Host().Get<IProlongBattleController>();
    const int before = BattleController::TimeRemaining();
    for (int purchase = 0; purchase < 3; ++purchase)
        prolongation.ProlongGame();
    EXPECT_EQ(test.Host().Get<IProfile>().Gold(), 14 - 5 - 8);
    // The two paid purchases add 120 each. The comparison can be exact because the game doesn't
    // run between the two readings.
    EXPECT_EQ(BattleController::TimeRemaining(), before + 2 * 120);
    EXPECT_EQ(BattleController::Instance->CurrentProlongPrice(), 12);
    // The server's balance is checked separately and later, as it follows the local one with a
    // delay.
    test.Run("wait 21\nexpect server:Gold = 1");
}

// On shared ones he looks for a friend's room that the lobby doesn't list yet: playtests/battle/same-moment.
TEST_F(SessionTest, OnServersOfHisOwnThePlayerWaitsForNobody) {
    // Static, because the container is given the object itself and the host, a member of the
    // fixture, outlives the test's body. Private servers are what this test is about; the other
    // answers just report that they are up.
    static struct : ILocalServers {
        std::string_view Failure() const override { return ""; }
        void Restart() override {}
        bool IsReady() override { return true; }
        bool ArePrivate() const override { return true; }
    } servers;
    // Has to be set before the start, when the bindings are made.
    test.Host().extraBindings = {
        [&](Container& container) { container.Bind<ILocalServers>().Instance(servers); }};
    test.Run("start\ntap Battle");
    // Start and step are both multiples of ten, so every poll lands on a full ten seconds and
    // brings a new room name. The player must get into a room nevertheless, and within the short
    // limit below.
    double time = 2e9;
    const auto hasEntered = [&] {
        // At each full ten seconds, rooms get another name.
        test.Host().Get<GameData>().FollowServerTime(time += 100, 0);
        return RoomClient::Current().IsInRoom();
    };
    EXPECT_TRUE(test.Host().RunUntil(hasEntered, 3));
}

TEST_F(SessionTest, MapPickUpsAppearLateAreTakenOnceAndComeBack) {
    // Far more pick-ups are allowed than the map has points for, and all are health, so that the
    // armour shows whether one was taken.
    EnterBattle(R"(include parts/no-bots
        data options BonusesData/minPlayersForBonusesSpawn 1
        data rewards pickUps {"bonusesInRoom": 99, "bonusRefreshInterval": 14, "healthBonusChance": 1, "fuelBonusChance": 0})");
    test.Run("wait map-pickups = 15");
    std::set<int> points;
    for (const auto& item : PickUps())
        points.insert(item->Info().pointIndex);
    // Fifteen different indices for fifteen items: no two share a point.
    EXPECT_EQ(points.size(), 15u);

    Me().SetArmor(10);
    // A copy of the handle, not a reference into the list. It turns null when the item is
    // destroyed, whereas the front of the list would by then be another item.
    const Handle<BonusItem> item = PickUps().front();
    DriveInto(*item);
    EXPECT_EQ(Me().Armor(), 10) << "it is still announced by its beacon";
    ASSERT_TRUE(test.Host().RunUntil([&] { return !item; }, 11)) << "who waits on the spot gets it";
    EXPECT_EQ(Me().Armor(), Me().MaxArmor());
    // One point is empty after the pick-up and is filled again by the refresh.
    test.Run("expect stat:EarnedHeals = 1\nexpect map-pickups = 14\nwait map-pickups = 15 within 6");
}

TEST_F(SessionTest, AKillScoresOnceAndDropsWhatItsFinderIsPaid) {
    // Without gold, experience and map pick-ups, the one item that can appear is the silver that
    // the destroyed bot drops.
    EnterBattle(R"(data options BonusesData/goldChance 0
        data options BonusesData/goldChanceMin 0
        data options BonusesData/experienceChance 0
        data rewards pickUps/bonusesInRoom 0)");
    test.Run("destroy bot\nwait kills = 1\nwait score > 0");
    // Taken after the score has arrived, so that the later comparison isn't disturbed by the echo
    // of the first kill.
    const int score = Me().Statistics()->score, silver = test.Host().Get<IProfile>().Silver();
    ASSERT_TRUE(test.Host().RunUntil([] { return !PickUps().empty(); }));
    const BonusInfo drop = PickUps().front()->Info();
    EXPECT_GE(drop.amount, 50);

    // The drop's owner is the destroyed bot, so this reports the same kill again. The handler must
    // find the victim dead and stop.
    Dispatcher::Send(EventId::VehicleKilled, KillEvent{drop.ownerId, Me().PlayerId()});
    test.Run("wait 0.5\nexpect kills = 1");
    EXPECT_EQ(PickUps().size(), 1u) << "a kill that is reported twice drops once";
    EXPECT_EQ(Me().Statistics()->score, score);

    // The finder gets exactly the amount that the drop showed, on top of the silver read before.
    DriveInto(*PickUps().front());
    EXPECT_EQ(test.Host().Get<IProfile>().Silver(), silver + drop.amount);
}

// Sends the kills as events instead of shooting, so that victim, killer and order are certain.
TEST_F(SessionTest, AFriendsDeathScoresNothingAndTheOffendersIsARevenge) {
    EnterBattle("", "Team");
    test.Run("wait bots = 9");
    EventLog<PlayerEvent> revenges(EventId::RevengeDone);
    // Looks for a living bot on the wanted side. It throws when there is none, as the test would
    // mean nothing without one.
    const auto findBot = [](bool isFriend) {
        for (const auto& bot : BattleController::vehicles->GetBotVehicles()) {
            if (bot->IsAvailable() && bot->IsMainsFriend() == isFriend) return bot->PlayerId();
        }
        throw Error("nobody is there");
    };
    const int me = Me().PlayerId(), enemy = findBot(false);
    // The order is the test: first he destroys a friend, then the enemy destroys him, then he
    // destroys the enemy. The friend must not count, the own death makes the enemy the offender,
    // and the last event is both the single kill and the revenge. It counts although he is dead,
    // as the attacker just has to be registered.
    for (const auto& [victim, killer] : {std::pair(findBot(true), me), {me, enemy}, {enemy, me}})
        Dispatcher::Send(EventId::VehicleKilled, KillEvent{victim, killer});
    test.Run("wait 0.5\nexpect kills = 1");
    ASSERT_EQ(revenges.events.size(), 1u);
    EXPECT_EQ(revenges.events[0].playerId, enemy);

    const VehicleController& offender = *BattleController::vehicles->TryGetVehicle(enemy);
    // A dead victim is ignored, so the second kill has to wait until the bot is back.
    ASSERT_TRUE(test.Host().RunUntil([&] { return offender.IsAvailable(); }));
    Dispatcher::Send(EventId::VehicleKilled, KillEvent{enemy, me});
    test.Run("wait 0.5\nexpect kills = 2");
    EXPECT_EQ(revenges.events.size(), 1u) << "one death is avenged once";
}

// Properties can arrive before the vehicle they belong to. They are kept for a while and applied
// when it appears, but not if they are too old.
TEST_F(SessionTest, PropertiesWaitAWhileForTheirVehicle) {
    EnterBattle("include parts/no-bots");
    // An id that no vehicle has yet; the view id makes it differ from case to case.
    const int viewId = RoomClient::Current().AllocateRoomViewId(), botId = 900 + viewId;
    // When the vehicle appears, the kills have waited for about five seconds and the shield for
    // two. The limit must lie between the two.
    BattleController::Instance->OnPlayerPropertiesChanged(botId, Value::Table({{"kl", 7}}));
    test.Run("wait 3");
    BattleController::Instance->OnPlayerPropertiesChanged(botId, Value::Table({{"sh", 3}}));
    test.Run("wait 2");

    // Copies the own tank's data and changes the id, so that the new bot is a complete vehicle
    // with an identity of its own.
    const auto data = std::make_shared<TankData>(Me().data);
    data->playerId = botId;
    // The time at which the bot is to be kicked is set far ahead, so that it stays for the test.
    const Value payload =
        InstantiationDataBot::Create(data, BotBehaviours::Target, 1e9, 0, Me().VehicleId()).GetObjectArray();
    const VehicleController& bot = *BattleController::vehicles->VehicleSpawn(
        Me().VehicleInfo().TemplateNameBattle(), Me().GetObject().Position() + Vector3::Right() * 10, {},
        viewId, payload, true);
    test.Run("wait 0.6");
    EXPECT_EQ(bot.Shield(), 3);
    EXPECT_EQ(bot.Statistics()->kills, 0) << "they came too early";
}

// Damage to a vehicle of another client is settled there, and the hit must still appear in the
// statistics of the one who dealt it.
TEST_F(SessionTest, WhatItemsDoToOtherClientsVehiclesCounts) {
    EnterBattle("data options BotSettings/maxBotCount 1");
    test.Run("wait bots = 1\nas ann\ninclude parts/join\nas host\nwait players = 2");
    RoomClient& client = RoomClient::Current();
    // The newest player is last in the list, so this is Ann.
    const int ann = client.CurrentRoom()->players.back()->number;
    // With Ann as master the bot is hers too, and none of the victims but the own tank is left to
    // this client.
    client.SetMaster(ann);
    test.Run("wait master = 0");
    const int bot = BattleController::vehicles->GetBotVehicles().front()->PlayerId();
    using enum GunShellInfo::ShellType;
    // Three ways to reach the owner: the master for the bot, Ann herself for her tank, and a local
    // event for the own one.
    Dispatcher::Send(EventId::VehicleTakesDamage, DamageEvent{bot, 10, Me().PlayerId(), Missile_ATGW},
                     Dispatcher::ToMaster);
    Dispatcher::Send(EventId::VehicleTakesDamage, DamageEvent{ann, 10, Me().PlayerId(), Landmine},
                     Dispatcher::ToSpecific, ann);
    Dispatcher::Send(EventId::VehicleTakesDamage,
                     DamageEvent{Me().PlayerId(), 10, Me().PlayerId(), Landmine});
    // Two mines strike, but the one under the own tank counts as a hit taken, not as a hit scored.
    // So both landmine figures are 1.
    test.Run(
        "wait stat:GivenDamage_ATGW > 0\nwait stat:GivenDamage_Landmine > 0\nexpect stat:Hits_ATGW = 1\n"
        "expect stat:Hits_Landmine = 1\nexpect stat:TakenHits_Landmine = 1");
}

TEST_F(SessionTest, ANameKeepsItsCommasAndCoversNoTable) {
    EnterBattle("include parts/no-bots");
    // Feeds the settings in as if they had come from the network, where a name can be anything.
    const auto publish = [this](const std::string& settings) {
        BattleController::Instance->OnPlayerPropertiesChanged(Me().PlayerId(),
                                                              Value::Table({{"st", settings}}));
        test.Run("wait 0.1");
    };
    // The name itself contains a comma, so the flag must be split off at the last one.
    publish("Max, Moritz, True");
    // An endless name and one with size markup must both be refused. Each also asks for the flag
    // to be shown, so the old name together with the hidden flag proves that the whole setting was
    // dropped.
    publish(std::string(30'000, 'W') + ", False");
    publish("<size=90>Max, False");
    EXPECT_EQ(Me().data.playerName, "Max, Moritz");
    EXPECT_TRUE(Me().data.hideMyFlag);
}

TEST_F(SessionTest, TeamsFillEvenlyAndABotMakesWayForAPlayer) {
    EnterBattle("", "Team");
    // Nine bots and the player make ten, five on each side.
    test.Run("wait bots = 9");
    EXPECT_EQ(MatchMaker::CountTeamMembers(), (std::array{5, 5}));
    const ScoreCounter& scores = test.Host().Get<ScoreCounter>();
    const int before = scores.FriendTeamScore();
    test.Run("destroy bot\nwait score > 0");
    // A lower bound, because the bots on his side may score in the meantime.
    EXPECT_GE(scores.FriendTeamScore(), before + Me().Statistics()->score);
    const auto bots = BattleController::vehicles->GetBotVehicles();
    const auto enemy =
        std::ranges::find_if(bots, [](const auto& bot) { return bot->data.teamId != Me().data.teamId; });
    const int enemiesBefore = scores.EnemyTeamScore();
    // This client is the master and owns the bots; for another client's vehicle the call would do
    // nothing.
    test.Host().Get<ScoreCounter>().ScoreInto(**enemy, 500);
    test.Run("wait 1");
    EXPECT_GE(scores.EnemyTeamScore(), enemiesBefore + 500);

    // With Ann the room stays at ten: one of the nine bots leaves, and the sides must still be
    // even. Both clients then have to show the same table and the same team scores.
    test.Run(
        "as ann\nstart\nmode Team\ninclude parts/enter-battle\nas host\nwait bots = 8\nwait 5\nagree "
        "table\nagree team-scores");
    EXPECT_EQ(MatchMaker::CountTeamMembers(), (std::array{5, 5}));
}

TEST_F(SessionTest, ANewMasterListsTheBotsThatMakeWay) {
    EnterBattle("", "Team");
    test.Run("as ann\nstart\nmode Team\ninclude parts/enter-battle\nas host\nwait bots = 8\nwait 1");
    RoomClient& client = RoomClient::Current();
    // The number of bots as the room's own property has it, which the lobby's room choice relies
    // on.
    EXPECT_EQ(client.CurrentRoom()->properties["bcn"].ToInt(), 8);
    // The property must still be right after the change, when another client has taken over the
    // bots.
    client.SetMaster(client.CurrentRoom()->players.back()->number);
    test.Run("wait master = 0\nwait 1");
    EXPECT_EQ(client.CurrentRoom()->properties["bcn"].ToInt(), 8);
}

TEST_F(SessionTest, ABotsBoostEndsWithItsMasterEvenForWhoDidNotSeeItBegin) {
    EnterBattle("data options BotSettings/maxBotCount 1");
    test.Run("wait bots = 1");
    VehicleController& bot = *BattleController::vehicles->GetBotVehicles().front();
    using enum VehicleEffect::ParameterType;
    // The rate of fire is multiplied by 1.4, which the next check confirms before anybody else
    // joins.
    bot.ApplyEffect(
        {0, RoF, VehicleEffect::ModifierType::Product, 1.4f, 60, 0, BonusType::Consumable, IEIcon::None, 3});
    EXPECT_GT(bot.ROF(), bot.SpawnRecord().rof);
    // Ann joins after the boost has begun, so she must learn of it from the state that she is
    // given and not from the event.
    test.Run("as ann\ninclude parts/join\nagree vehicles\nas host");
    RoomClient& client = RoomClient::Current();
    // With the change of master the boost must end on both sides: the bot is back at the rate it
    // spawned with, and the two clients agree on it.
    client.SetMaster(client.CurrentRoom()->players.back()->number);
    test.Run("wait master = 0\nwait 1\nagree vehicles");
    EXPECT_EQ(bot.ROF(), bot.SpawnRecord().rof);
}

TEST_F(SessionTest, AMasterCountsThePlatoonHoweverHeCame) {
    EnterBattle("include parts/no-bots");
    RoomClient& client = RoomClient::Current();
    // The room names platoon 17 but counts nobody in it, and the player says that he belongs to
    // it. Both are set directly, past the usual way into a platoon room, and the master must
    // correct the count to 1.
    client.SetRoomProperties(Value::Table({{"pl", 17}, {"plc", 0}}));
    client.SetPlayerProperties(Value::Table({{"pl", "[17]"}}));
    test.Run("wait 0.5");
    EXPECT_EQ(client.CurrentRoom()->properties["plc"].ToInt(), 1);
}

TEST_F(SessionTest, ABotThatMakesWayLeavesItsTeamTheScore) {
    EnterBattle("", "Team");
    // A slow line, so that the score below is still travelling when the bot is removed.
    test.Run("wait bots >= 3\nline 200 0");
    ScoreCounter& scores = test.Host().Get<ScoreCounter>();
    // The sum over both sides, since it doesn't matter here which one the bot is on.
    const int before = scores.FriendTeamScore() + scores.EnemyTeamScore();
    VehicleController& bot = *BattleController::vehicles->GetBotVehicles().front();
    scores.ScoreInto(bot, 500);  // its echo is on its way
    // Removal must take the score from what has been written locally. If it waited for the echo,
    // the 500 points would vanish with the bot.
    BotDispatcher::Instance->RemoveBot(bot, false);
    test.Run("wait 1");
    EXPECT_GE(scores.FriendTeamScore() + scores.EnemyTeamScore(), before + 500);
}

TEST_F(SessionTest, ALatecomerFindsNoMineOfABotThatHasLeft) {
    constexpr int kLandmine = 5;
    EnterBattle("data options BotSettings/maxBotCount 1");
    test.Run("wait bots = 1");
    // This client is the master and may remove the bot, which is the owner of the mine below.
    VehicleController& bot = *BattleController::vehicles->GetBotVehicles().front();
    // As a former master has announced it: nothing here but the mine itself knows of it.
    BattleItemSpawnEvent{
        .viewId = RoomClient::Current().AllocateRoomViewId(),
        .templateName = "Landmine",
        .position = Me().GetObject().Position() + Vector3::Up() * 2,
        .data = InstantiationDataConsumable::Create(bot.PlayerId(), kLandmine).GetObjectArray()}
        .Raise(true);
    // The mine must be in place first; otherwise the zero that follows would prove nothing.
    test.Run("wait battle-items = 1");
    BotDispatcher::Instance->RemoveBot(bot, false);
    // The mine has to go here and also from what the room keeps for newcomers, or Ann would still
    // receive it.
    test.Run("wait battle-items = 0\nas ann\ninclude parts/join\nwait 1\nexpect battle-items = 0");
}

TEST_F(SessionTest, ADropThatWasTakenWithoutAMasterIsGrantedByTheNextOne) {
    EnterBattle("include parts/no-bots");
    test.Run("as ann\ninclude parts/join\nas host\nwait players = 2");
    RoomClient& client = RoomClient::Current();
    // Fifteen ahead of the tank, so that nobody takes it before the master is cut off.
    BonusSpawnEvent{.viewId = client.AllocateRoomViewId(),
                    .templateName = "Bonus_Gold",
                    .position = Me().GetObject().Position() + Me().GetObject().Forward() * 15,
                    .info = std::make_shared<BonusInfo>(BonusInfo{.amount = 5})}
        .Raise();
    // Ann becomes master and then loses her line, so the room has a master who can't answer.
    client.SetMaster(client.CurrentRoom()->players.back()->number);
    test.Run("wait master = 0\nwait 0.5\nas ann\nline 0 100\nas host");

    // Starts listening before the tank moves, so an early grant would be noticed.
    EventLog<ItemTakenEvent> taken(EventId::ItemTaken);
    DriveInto(*PickUps().front());
    // The item is marked as taken but nothing has been paid out: it waits for a master's word.
    ASSERT_TRUE(taken.events.empty() && PickUps().front()->IsTaken());
    // When the lost master is replaced by this client, the open claim must be settled once, with
    // the full amount, and the item must disappear.
    test.Run("wait master = 1");
    ASSERT_EQ(taken.events.size(), 1u);
    EXPECT_EQ(taken.events[0].amount, 5);
    EXPECT_TRUE(PickUps().empty());
}

TEST_F(SessionTest, NoBotsMineOrShieldOutlivesItsMasterAsAGhost) {
    EnterBattle("data options BotSettings/maxBotCount 1");
    test.Run("wait bots = 1\nas ann\ninclude parts/join\nas host\nwait players = 2");
    RoomClient& client = RoomClient::Current();
    const int bot = BattleController::vehicles->GetBotVehicles().front()->PlayerId();
    // Places an item in the bot's name above the own tank.
    const auto place = [&](const char* name, int consumable) {
        BattleItemSpawnEvent{.viewId = client.AllocateRoomViewId(),
                             .templateName = name,
                             .position = Me().GetObject().Position() + Vector3::Up() * 2,
                             .data = InstantiationDataConsumable::Create(bot, consumable).GetObjectArray()}
            .Raise(true);
    };
    place("Shield", 6);
    // Leaves the shield about two and a half seconds, enough to outlast the first change of master
    // but not the second.
    test.Run("wait 7.5");  // of ten seconds
    place("Landmine", 5);
    // Ann must have both items before she takes over; otherwise there would be nothing to clean
    // up.
    test.Run("as ann\nwait battle-items = 2\nas host");

    // The server replaces masters without asking them. The new one has not armed the mine.
    client.SetMaster(client.CurrentRoom()->players.back()->number);
    // The mine goes with the old master, and the shield is the one item left.
    test.Run("wait master = 0\nwait battle-items = 1 within 1");

    // The shield's time ends while the master is lost and has no successor yet.
    test.Run(
        "as ann\nline 0 100\nas host\nwait battle-items = 0 within 3\nexpect master = 0\nwait master = 1");
    // Bob comes after all this and must not get either item from what the room has kept.
    test.Run("as bob\ninclude parts/join\nexpect battle-items = 0");
}

TEST_F(SessionTest, EveryKillCountsOnABadLine) {
    constexpr int kKills = 12;
    EnterBattle("include parts/no-bots\ndata options GameData/respawnTime 1");
    // Both ends have delay and loss, and from here on the commands run as Ann, who does the
    // shooting.
    test.Run("line 60 15\nas ann\ninclude parts/join\nline 60 15");
    // Each kill has to arrive before the next one is tried. A lost one would end the wait, so it
    // can't be hidden by its successors. The short respawn time keeps the victim coming back.
    for (int kill = 1; kill <= kKills; ++kill)
        test.Run(Format("destroy player\nwait kills = {0} within 5", kill));
    // The kills were counted at the killer's; the deaths are counted by the victim's own client
    // and must reach the same number.
    test.Run(Format("agree table\nas host\nwait deaths = {0}", kKills));
}

TEST_F(SessionTest, AMasterWithoutALineKillsNobody) {
    EnterBattle("");
    // The master shoots while cut off. The bot must not die on his word alone, so nothing is
    // counted as yet.
    test.Run("wait bots >= 3\nline 0 100\ndestroy bot\nwait 2\nexpect fighting = 1\nexpect kills = 0");
    // No second shot is fired: the kill that was held back counts when the line returns.
    test.Run("line 0 0\nwait kills = 1");
}

TEST_F(SessionTest, SpawnPointsAreReservedAndCatchWhoFallsThroughTheMap) {
    EnterBattle("include parts/no-bots", "Team");
    test.Run("wait 2");
    SpawnPoints& spawnPoints = *SpawnPoints::instance;
    std::set<const SceneObject*> handedOut;
    // One draw fewer than there are points, because the own vehicle occupies one. If a drawn point
    // were not reserved, it could come twice and the set would be smaller.
    for (std::size_t i = 0; i + 1 < spawnPoints.Points()[0].size(); ++i)
        handedOut.insert(&spawnPoints.GetRandomPoint(0));
    EXPECT_EQ(handedOut.size(), spawnPoints.Points()[0].size() - 1)
        << "all but the one under the own vehicle";
    // Being reserved is not the same as being blocked: with no vehicle standing there, the points
    // still pass the check.
    for (const SceneObject* point : handedOut)
        EXPECT_TRUE(SpawnPoints::FastCheckPointAccessibility(*point));

    Me().SetArmor(10);
    // Twelve below the present position is under the ground, so the tank falls until it is caught.
    Me().MakeRespawn(Me().GetObject().Position() - Vector3::Up() * 12, {}, false);
    test.Run("wait 6");
    const Vector3 position = Me().GetObject().Position();
    // Just the height is compared. The low armour set before must remain, as being caught is
    // neither a repair nor a new life.
    EXPECT_NEAR(position.y, SpawnPoints::GetCorrectPosition(Me()).y, 0.5f);
    EXPECT_GT(position.y, -10);
    EXPECT_EQ(Me().Armor(), 10);
}

TEST_F(SessionTest, BattlesOnAMapBeginAtDifferentPoints) {
    // The first battle may begin anywhere, and the other three must then hit the same point: 16 *
    // 16 * 16 = 4,096.
    constexpr int kBattles = 4;  // all at one of the 16 points by chance: once in 4,096 times
    test.Run("include parts/no-bots\nstart\nmode Deathmatch");
    std::set<std::string> spots;
    for (int battle = 0; battle < kBattles; ++battle) {
        // The game is started once and the battles follow each other in it, so anything that stays
        // the same between them would show as a repeated spot.
        test.Run("include parts/enter-battle");
        spots.insert(test.Evaluate("spot"));
        test.Run("include parts/leave-battle");
    }
    EXPECT_GT(spots.size(), 1u);
}

TEST_F(SessionTest, FriendsWhoJoinTogetherBeginApart) {
    constexpr float kTankLength = 7;
    test.Run("include battle/together\nas host");
    const auto& friends = BattleController::vehicles->GetNonBotVehicles();
    // With fewer than two vehicles the loops below would compare nothing and pass.
    ASSERT_GT(friends.size(), 1u);
    for (const auto& vehicle : friends) {
        for (const auto& other : friends) {
            // Compares the centres, which have to be more than a tank's length apart for the tanks
            // not to overlap.
            if (vehicle != other)
                EXPECT_GT(Distance(vehicle->GetObject().Position(), other->GetObject().Position()),
                          kTankLength);
        }
    }
}

TEST_F(SessionTest, WhoIsOnHisWayFindsHisSpawnPointFree) {
    EnterBattle("include parts/no-bots", "Team");
    test.Run("wait 2");
    const int number = Me().PlayerId();
    // With the vehicles gone nothing stands on his point. What keeps it free is that the player is
    // still in the room under his number.
    BattleController::vehicles->Clear();  // as others see him until his vehicle appears
    SpawnPoints& spawnPoints = *SpawnPoints::instance;
    std::set<const SceneObject*> handedOut;
    // Draws all the points but one. The one left over must be the point that his number leads to,
    // or a newcomer could be put where he is about to appear.
    for (std::size_t i = 0; i + 1 < spawnPoints.Points()[0].size(); ++i)
        handedOut.insert(&spawnPoints.GetRandomPoint(0));
    EXPECT_FALSE(handedOut.contains(&spawnPoints.GetFirstPoint(0, number)));
}

}  // namespace
