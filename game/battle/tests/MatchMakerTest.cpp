// The choice of a room, from made-up lobby lists in the real hangar.
#include <gtest/gtest.h>
#include <set>

#include "engine/rooms/RoomClient.h"
#include "game/battle/connection/RoomInfoManager.h"
#include "game/battle/matchmaking/MatchMaker.h"
#include "game/playtest/Playtest.h"
#include "game/ports/IRealtimeConnectionService.h"
#include "game/start/Application.h"

using namespace engine;
using GameMode = GameData::GameMode;
using Matchmaking::RoomCountryInfo;

namespace {

constexpr int kMap = 1401, kSandbox = MatchMaker::SANDBOX_MATCHMAKING_GROUP;

// Without changes this is a room that the player may enter: open, with ten places and the options
// that the match maker itself would give a new one. Each change replaces one property, so a test
// can make a room unfit in a single respect.
RoomInfo Listed(std::string name, int players, const Value& changes = {}) {
    RoomInfo room{.name = std::move(name), .isOpen = true, .playerCount = players, .maxPlayers = 10};
    room.properties = MatchMaker::NewRoomOptions(kMap, kSandbox, GameData::Mode()).properties;
    for (const auto& [key, value] : changes.Members())
        room.properties.Set(key, value);
    return room;
}

// The room property with each side's country and number of players, the first side first.
Value Teams(RoomCountryInfo first, RoomCountryInfo second) {
    return Value::Table({{"cntr", RoomCountryInfo::ToValue({first, second})}});
}

class MatchMakerTest : public testing::Test {
protected:
    // The setup runs before the start, so that its data options are in force when the game loads.
    // The match maker is made last, when a first room list has arrived.
    void EnterLobby(std::string_view setup = "") {
        test.Run(setup);
        test.Run("data options BotSettings/minBotCount 3\nstart");
        test.Host().Get<IRealtimeConnectionService>().ConnectToRealtime();
        ASSERT_TRUE(test.Host().RunUntil([&] { return Rooms().IsReceivedRoomListUpdate(); }));
        matchMaker = test.Host().Game().Services().Make<MatchMaker>();
    }
    RoomInfoManager& Rooms() { return test.Host().Get<RoomInfoManager>(); }

    /// The chosen room and the number of vehicles shown for it.
    std::pair<std::string, int> Choose(std::vector<RoomInfo> rooms, int vehicleGroup = 1) {
        // The disconnect comes before the new list, so that rooms from an earlier call are not
        // offered beside it.
        Rooms().OnDisconnected({});
        Rooms().OnRoomList(rooms);
        matchMaker->UpdateMatchMakingGroup(vehicleGroup, true);
        int count = 0;
        std::string name = matchMaker->SelectNewRoom(kMap, false, count);
        return {name, count};
    }

    playtest::Playtest test;
    std::unique_ptr<MatchMaker> matchMaker;
};

TEST_F(MatchMakerTest, TakesTheLeastBusyRoomThatFits) {
    EnterLobby();
    using Choice = std::pair<std::string, int>;
    // "b" and "c" tie at two players, and the one listed first is taken.
    EXPECT_EQ(Choose({Listed("a", 4), Listed("b", 2), Listed("c", 2)}), Choice("b", 2));
    // Five players, four bots and a reserved place fill all ten places, yet the number shown stops
    // at nine.
    EXPECT_EQ(Choose({Listed("a", 5, Value::Table({{"rp", 1}, {"bcn", 4}}))}), Choice("a", 9))
        << "never shown full";

    RoomInfo closed = Listed("closed", 1), removed = Listed("gone", 1);
    closed.isOpen = false;
    removed.isRemoved = true;
    // The malformed room is reported as an error, which is expected here.
    test.Host().AllowError("room has invalid parameters");
    // Each room fails for one reason. Seven players and the minimum of three bots make ten, as do
    // five players, two reserved places and three bots. "gone" is first listed as a fitting room
    // and then removed by a later entry of the same name. With nothing left, the name is empty and
    // the count 0.
    EXPECT_EQ(
        Choose({closed, Listed("gone", 1), removed, Listed("full with its bots", 7),
                Listed("full with reserved places", 5, Value::Table({{"rp", 2}})),
                Listed("platoon", 1, Value::Table({{"pl", 5}})),
                Listed("map", 1, Value::Table({{"mp", 1402}})), Listed("mode", 1, Value::Table({{"gm", 2}})),
                Listed("level", 1, Value::Table({{"lv", 1}})),
                Listed("malformed", 1, Value::Table({{"cntr", "x"}}))}),
        Choice("", 0));
    // Going to a named room is less strict than choosing one: another level is accepted, another
    // mode is not.
    EXPECT_EQ(matchMaker->SelectExistingRoom("level"), "level");
    EXPECT_EQ(matchMaker->SelectExistingRoom("mode"), "");
}

TEST_F(MatchMakerTest, InTeamModeGoesWhereHisSideIsWeakest) {
    EnterLobby("level 3\ndata options MatchmakerSettings/specialCountries [\"ua\"]");
    test.Run("mode Team");
    // His side is the one marked "**". It leads by 3 to 1 in the first room and trails by 2 to 4
    // in the second, which therefore wins although it is busier. In the third it already has its
    // five of ten places.
    const std::vector<RoomInfo> rooms = {Listed("ahead", 1, Teams({"**", 3}, {"ua", 1})),
                                         Listed("behind", 5, Teams({"**", 2}, {"ua", 4})),
                                         Listed("his side is full", 1, Teams({"**", 5}, {"ua", 1}))};
    EXPECT_EQ(Choose(rooms).first, "behind");
    EXPECT_EQ(Choose({rooms[2]}).first, "");
}

TEST_F(MatchMakerTest, BeyondTheSandboxTheRulesDrawTheLevel) {
    // The second rule must apply, as the first would lead to level 2. From vehicle group 2, the
    // last room is level 1 and the one after the next is level 4, with equal chances.
    EnterLobby(R"(level 9
        data options MatchmakerSettings/rules [{"battlesLimit": 0, "normalRoomChance": 9}, {"battlesLimit": 5, "lastRoomChance": 1, "afterNextRoomChance": 1}])");
    std::vector<RoomInfo> rooms = {Listed("sandbox", 1)};
    for (int level = 1; level <= 5; ++level)
        rooms.push_back(Listed(std::to_string(level), 1, Value::Table({{"lv", level}})));
    std::set<std::string> chosen;
    // With two equally likely levels, fifty draws miss one of them with a chance of 1 in 2 to the
    // power of 49.
    for (int draw = 0; draw < 50; ++draw)
        chosen.insert(Choose(rooms, 2).first);
    EXPECT_EQ(chosen, (std::set<std::string>{"1", "4"}));
}

}  // namespace
