// What players of a battle send each other, byte for byte, and over a real room service.
#include <gmock/gmock.h>

#include "engine/base/Bytes.h"
#include "engine/base/tests/LogRecorder.h"
#include "engine/rooms/Encoding.h"
#include "engine/rooms/TestRooms.h"
#include "game/battle/bonuses/BonusInfo.h"
#include "game/battle/connection/PlayerDisconnectInfo.h"
#include "game/battle/matchmaking/RoomCountryInfo.h"
#include "game/model/GameData.h"
#include "game/start/Application.h"
#include "game/vehicle/TankData.h"

using Disconnect::PlayerDisconnectInfo;
using engine::RoomClient;
using engine::Value;
using Matchmaking::RoomCountryInfo;

namespace {

using Bytes = std::vector<std::byte>;

/// From hexadecimal digits and, in quotes, texts: "00 00 00 02 'hi'".
Bytes Parse(std::string_view text) {
    // Outside quotes a byte is two hex digits and spaces are skipped; inside quotes each
    // character, spaces included, becomes its own byte. Quotes just switch between the two ways,
    // so "02 'hi'" gives 02 68 69. The i++ in the hex branch steps over the second digit, and the
    // loop steps over the first.
    Bytes bytes;
    bool isText = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '\'')
            isText = !isText;
        else if (isText)
            bytes.push_back(static_cast<std::byte>(text[i]));
        else if (text[i] != ' ')
            bytes.push_back(static_cast<std::byte>(std::stoi(std::string(text.substr(i++, 2)), nullptr, 16)));
    }
    return bytes;
}

// The parameters are picked so that rounding and sign show in the bytes: 258.9 armour must go out
// as 258 (0x102), -0.5 damage as 0 and 3.5 rocket damage as 3, while speed and rates of fire stay
// floats.
TankData Tank() {
    VehicleInfo::Parameters hangar;
    hangar[VehicleInfo::VehicleParameter::Armor] = 258.9f;
    hangar[VehicleInfo::VehicleParameter::Damage] = -0.5f;
    hangar[VehicleInfo::VehicleParameter::RocketDamage] = 3.5f;
    hangar[VehicleInfo::VehicleParameter::Speed] = 50;
    hangar[VehicleInfo::VehicleParameter::RoF] = 1.5f;
    hangar[VehicleInfo::VehicleParameter::IRCMRoF] = 2;
    TankData tank("Ян", 7, "ru", true, SocialPlatform::Vkontakte, "id9", hangar, 11, 12, 1, false, 1001, true,
                  "Elk", -4, 5, 0.5f);
    // A negative id shows that the sign survives, as FFFFFFFE. Current armour is set apart from
    // the full 258, so that swapping the two would be noticed.
    tank.playerId = -2;
    tank.armor = 100;
    return tank;
}
// Numbers and text lengths take four bytes each, high byte first, and texts are UTF-8: the two
// Cyrillic letters count as length 4. The record has 108 bytes. The offsets damaged further down
// are counted here: name length at 8, name at 12, speed at 38, network at 54. A field that is
// added or moved shifts them.
constexpr std::string_view kTank =
    "FFFFFFFE 00000007 00000004 D0AF D0BD 00000002 'ru'"  // player, level, name, country
    "00000102 00000064 00000000 00000003"                 // armour in full and now, attack, rockets
    "42480000 3FC00000 40000000"                          // speed and rates of fire
    "00000001 00000002 FFFFFFFC 00000005 3F000000"        // newbie, network, regeneration, shield, damage
    "00000003 'id9' 0000000B 00000001 0000000C"           // who he is there, camouflage, team, decal
    "00000000 000003E9 00000001 00000003 'Elk'";          // flag, profile, VIP, clan

template <class Record>
void ExpectBytes(const Record& record, std::string_view expected) {
    // Records are compared through their bytes. The second check reads the expected bytes and
    // writes them again, so a field that Deserialize drops or misplaces shows up even when
    // Serialize is right.
    const Bytes bytes = Parse(expected);
    EXPECT_EQ(Record::Serialize(record), bytes) << expected;
    EXPECT_EQ(Record::Serialize(*Record::Deserialize(bytes)), bytes) << expected;
}

TEST(RoomRecords, MatchTheWireFormat) {
    ExpectBytes(Tank(), kTank);
    // An empty record keeps its 24 four-byte fields, four of them text lengths of zero: 108 bytes
    // less the 12 of text in kTank makes 96.
    EXPECT_EQ(TankData::Serialize({}), Bytes(96));
    // The time is a double with its low byte first (1.5 is 3FF8000000000000), unlike the integers
    // around it. Without a point index the record ends after the owner, at 16 bytes.
    ExpectBytes(BonusInfo{.amount = 50, .appearanceTime = 1.5, .ownerId = 3},
                "00000032 000000000000F83F 00000003");
    // A point index that is set adds four bytes at the end, here 258 as 00000102.
    ExpectBytes(BonusInfo{.amount = 1, .appearanceTime = 1.5, .pointIndex = 258, .ownerId = 0},
                "00000001 000000000000F83F 00000000 00000102");
    ExpectBytes(PlayerDisconnectInfo{.InnerId = 1001, .ReconnectTill = 50, .TeamId = 1},
                "000003E9 42480000 00000001");
    // The number has its high byte first, but the length of the name its low byte first: 2 is
    // 02000000.
    ExpectBytes(RoomCountryInfo("**", 3), "00000003 02000000 '**'");
    // An empty name still fills its two bytes with zeros, so the length says 0 while two bytes
    // follow.
    ExpectBytes(RoomCountryInfo(RoomCountryInfo(), -1), "FFFFFFFF 00000000 0000");
    // The name has room for two bytes; a longer one must throw instead of being cut.
    EXPECT_THROW(RoomCountryInfo::Serialize({"rus", 1}), engine::Error);
}

TEST(RoomRecords, TankDataUsesTheReceiversRules) {
    // The ratio is a static shared with the other tests, so the old value is put back at the end.
    // EXPECT rather than ASSERT lets the test get that far after a failure. The sent speed of 50
    // over a ratio of 20 gives 2.5.
    const float before = std::exchange(GameData::speedRatio, 20.0f);
    EXPECT_EQ(TankData::Deserialize(Parse(kTank))->maxSpeed, 2.5f);
    GameData::speedRatio = before;
}

TEST(RoomRecords, PowerUsesFullArmourAndKnownSpeed) {
    using enum VehicleEffect::ParameterType;
    // Armor gives the full 258 and not the current 100, and Speed gives the hangar's 50. Attack
    // and RocketAttack show the cut-off values 0 and 3 that are also sent.
    const std::pair<VehicleEffect::ParameterType, float> expected[] = {
        {None, 0},   {Armor, 258},       {MaxArmor, 258},   {Attack, 0},  {Speed, 50},
        {RoF, 1.5f}, {Regeneration, -4}, {RocketAttack, 3}, {IRCMRoF, 2}, {TakenDamageRatio, 0.5f},
        {Shield, 5}};
    for (const auto& [parameter, value] : expected)
        EXPECT_EQ(Tank().GetParameterForCalc(parameter), value) << engine::NameOf(parameter);
}

class SentRecords : public testing::Test {
protected:
    /// As it arrives from a player who sends these bytes under that code.
    static Value Receive(char code, const Bytes& bytes) {
        // The envelope is written by hand: the kind of value, the record's code, then its bytes.
        // This way damaged records that Serialize would never produce can reach the decoder.
        engine::ByteWriter out;
        out.Add(static_cast<std::uint8_t>(Value::Kind::Object));
        out.Add(code);
        out.AddList(bytes);
        return engine::DecodeValue(out.bytes);
    }

    Application game;
};

TEST_F(SentRecords, InvalidRecordsAreRejectedWithOneWarning) {
    struct Case {
        char code;
        const char* what;
        Bytes bytes;
    };
    // These records differ from a valid one in a single respect. F87F at the end of the time makes
    // it a NaN, 7F800000 is infinity, and FF can't occur in UTF-8 text.
    std::vector<Case> cases = {
        {'B', "without an owner", Parse("00000032 000000000000F83F")},
        {'B', "with half a point", Parse("00000032 000000000000F83F 00000003 0000")},
        {'B', "followed by more", Parse("00000032 000000000000F83F 00000003 00000001 00")},
        {'B', "at no time", Parse("00000032 000000000000F87F 00000003")},
        {'D', "without a team", Parse("000003E9 42480000")},
        {'D', "followed by more", Parse("000003E9 42480000 00000001 00")},
        {'D', "for ever", Parse("000003E9 7F800000 00000001")},
        {'R', "with a long name", Parse("00000003 03000000 'rus'")},
        {'R', "with a name that isn't there", Parse("00000003 03000000 'ru'")},
        {'R', "with a negative length", Parse("00000003 FFFFFFFF 'ru'")},
        {'R', "that is no text", Parse("00000003 02000000 'r' FF")},
        {'R', "too short", Parse("00000003 02000000 'r'")},
    };
    const Bytes whole = Parse(kTank);
    // Each proper prefix, from 0 to 107 bytes, is a case, so the cut falls once at every field
    // boundary and inside every field.
    for (std::size_t length = 0; length < whole.size(); ++length)
        cases.push_back(
            {'T', "cut off", {whole.begin(), whole.begin() + static_cast<std::ptrdiff_t>(length)}});
    // Overwrites bytes in a copy of the valid record without changing its length, so the fault is
    // in the value and not in the size.
    const auto damaged = [&](const char* what, std::size_t at, std::string_view bytes) {
        cases.push_back({'T', what, whole});
        const Bytes other = Parse(bytes);
        std::copy(other.begin(), other.end(), cases.back().bytes.begin() + static_cast<std::ptrdiff_t>(at));
    };
    damaged("whose name is longer than the record", 8, "7FFFFFFF");
    damaged("whose name has a negative length", 8, "FFFFFFFF");
    // Length 3 ends the name in the middle of its second letter and would shift the fields after
    // it by one byte.
    damaged("whose name is one byte short", 8, "00000003");
    damaged("whose name is no text", 12, "FF");
    damaged("whose speed is none", 38, "7FC00000");
    damaged("of an unknown network", 54, "00000009");
    cases.push_back({'T', "followed by more", whole});
    cases.back().bytes.push_back({});

    engine::SetLogToConsole(false);
    for (const Case& sent : cases) {
        SCOPED_TRACE(
            engine::Format("'{0}' {1}, {2} bytes", std::string(1, sent.code), sent.what, sent.bytes.size()));
        // A new recorder for each case, so that the count below belongs to this record alone.
        engine::LogRecorder log;
        EXPECT_TRUE(Receive(sent.code, sent.bytes).IsNone());
        EXPECT_EQ(log.Lines().size(), 1u);
    }
    engine::SetLogToConsole(true);
    // The undamaged record is accepted through the same path; otherwise the rejections above could
    // come from a wrong envelope.
    EXPECT_TRUE(Receive('T', whole).HoldsObject<TankData>());
}

TEST_F(SentRecords, ReachTheOtherPlayersOfARoom) {
    engine::TestRooms rooms;
    RoomClient& me = RoomClient::Current();
    RoomClient other;
    rooms.Prepare(me, "1001");
    rooms.Prepare(other, "1002");
    // One client finishes before the next begins, since the room must exist before the other can
    // join it.
    for (RoomClient* client : {&me, &other}) {
        client->Connect();
        ASSERT_TRUE(rooms.RunUntil([&] { return client->IsConnectedAndReady(); }));
        client == &me ? client->CreateRoom({.name = "field"}) : client->JoinRoom("field");
        ASSERT_TRUE(rooms.RunUntil([&] { return client->IsInRoom(); }));
    }
    const int number = me.LocalPlayer()->number;
    me.SetPlayerProperties(Value::Table({{"tank", Value(std::make_shared<TankData>(Tank()))}}));
    // Looks the player up again at each call, because the property arrives some time after it was
    // set.
    const auto received = [&] { return other.CurrentRoom()->Player(number)->properties["tank"]; };
    ASSERT_TRUE(rooms.RunUntil([&] { return received().HoldsObject<TankData>(); }));
    const auto tank = received().AsObject<TankData>();
    EXPECT_EQ(TankData::Serialize(*tank), Parse(kTank));
    EXPECT_EQ(tank->playerName, "Ян");
    // The receiver has scaled the speed of 50 by its own ratio, yet writing the record again gave
    // the original bytes.
    EXPECT_EQ(tank->maxSpeed, 5);
}

}  // namespace
