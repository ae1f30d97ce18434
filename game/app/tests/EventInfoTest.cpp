/*
 * Pins down the bytes of event payloads, which all players must agree on: the class that belongs
 * to an id, the order of the fields and the byte order of each number. ExpectBytes writes a
 * payload, reads it back through CommonDeserialize and writes it again. The other tests cover
 * lists of mixed values, events with named fields that travel as one of these payloads, and input
 * that must be refused.
 */
#include <gmock/gmock.h>

#include "engine/base/Log.h"
#include "engine/base/Object.h"
#include "game/app/EventInfo.h"
#include "game/battle/BattleEvents.h"
#include "game/weapons/DamageEvent.h"

using engine::Value;
using engine::Vector3;
using testing::ElementsAreArray;

namespace {

// Takes plain numbers and characters, so expected bytes can be written in decimal; each must fit
// in 0 to 255.
std::vector<std::byte> Bytes(std::initializer_list<int> numbers) {
    std::vector<std::byte> bytes;
    for (const int number : numbers)
        bytes.push_back(static_cast<std::byte>(number));
    return bytes;
}

/// A payload, the first id of its range, and how it crosses the network.
template <class Info>
void ExpectBytes(int id, const Info& info, std::initializer_list<int> numbers) {
    // Names the payload in a failure, as many checks share these lines.
    SCOPED_TRACE(info.ToString());
    EXPECT_EQ(info.Serialize(), Bytes(numbers));

    // Four bytes of filler stand before the payload, to show that reading starts at the given
    // offset.
    auto envelope = Bytes({9, 9, 9, 9});
    const auto payload = info.Serialize();
    envelope.insert(envelope.end(), payload.begin(), payload.end());
    const auto read = EventInfo::CommonDeserialize(static_cast<EventId>(id), envelope, 4);
    ASSERT_NE(dynamic_cast<Info*>(read.get()), nullptr);
    EXPECT_EQ(read->Serialize(), payload);
    // An empty payload can't be cut short; removing a byte would only take one of the filler.
    if (payload.empty()) return;
    envelope.pop_back();
    // A payload that lacks its last byte must give null, not a partly filled object.
    EXPECT_EQ(EventInfo::CommonDeserialize(static_cast<EventId>(id), envelope, 4), nullptr);
}

TEST(EventInfoTest, MatchesTheWireFormat) {
    const Vector3 up(0, 1, 0);
    ExpectBytes(10, EventInfo_SimpleEvent(), {});
    ExpectBytes(-1, EventInfo_I(1), {1, 0, 0, 0});
    // A negative number is in two's complement with the low byte first: -2 is 254, 255, 255, 255.
    // Likewise 258 below is 2 + 1 * 256, so it starts 2, 1.
    ExpectBytes(9, EventInfo_I(-2), {254, 255, 255, 255});
    ExpectBytes(100, EventInfo_I(258), {2, 1, 0, 0});
    // Here the high byte comes first. The order depends on the payload class, so it can't be
    // changed in one place for all.
    ExpectBytes(200, EventInfo_II(1, 2), {0, 0, 0, 1, 0, 0, 0, 2});
    // The float 1 is 0x3F800000, which gives 0, 0, 128, 63 with the low byte first.
    ExpectBytes(300, EventInfo_IIV(1, 2, up),
                {1, 0, 0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 128, 63, 0, 0, 0, 0});
    ExpectBytes(400, EventInfo_IV(1, up), {1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 128, 63, 0, 0, 0, 0});
    ExpectBytes(500, EventInfo_III(1, 2, 3), {0, 0, 0, 1, 0, 0, 0, 2, 0, 0, 0, 3});
    ExpectBytes(600, EventInfo_IIIV(1, 2, 3, up),
                {1, 0, 0, 0, 2, 0, 0, 0, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 128, 63, 0, 0, 0, 0});
    // The length comes first, in four bytes, and no zero ends the text.
    ExpectBytes(700, EventInfo_S("abc"), {3, 0, 0, 0, 'a', 'b', 'c'});
    ExpectBytes(701, EventInfo_S(""), {0, 0, 0, 0});
    ExpectBytes(800, EventInfo_IIII(1, 2, 3, 4), {0, 0, 0, 1, 0, 0, 0, 2, 0, 0, 0, 3, 0, 0, 0, 4});
    ExpectBytes(900, EventInfo_B(true), {1});
    // Mixes both orders: the integers have the high byte first, the double the low one.
    ExpectBytes(1000, EventInfo_IID(1, 2, 1.0), {0, 0, 0, 1, 0, 0, 0, 2, 0, 0, 0, 0, 0, 0, 240, 63});
    // The bool takes four bytes here, but a single one in EventInfo_IIB below.
    ExpectBytes(1100, EventInfo_IB(1, true), {0, 0, 0, 1, 0, 0, 0, 1});
    ExpectBytes(1300, EventInfo_IIIIV(1, 2, 3, 4, up),
                {1, 0, 0, 0, 2, 0, 0, 0, 3, 0, 0, 0, 4, 0, 0, 0, 0, 0, 0, 0, 0, 0, 128, 63, 0, 0, 0, 0});
    ExpectBytes(1400, EventInfo_BIIII(true, 1, 2, 3, 4),
                {1, 0, 0, 0, 1, 0, 0, 0, 2, 0, 0, 0, 3, 0, 0, 0, 4, 0, 0, 0});
    ExpectBytes(1700, EventInfo_IIB(1, 2, true), {0, 0, 0, 1, 0, 0, 0, 2, 1});
}

TEST(EventInfoTest, NonZeroReadsAsTrue) {
    EXPECT_TRUE(EventInfo::CommonDeserialize(EventId::NowImMaster, Bytes({2}), 0)->As<SwitchEvent>().isOn);
}

TEST(EventInfoTest, ListsOfValuesKeepTheirTypes) {
    const EventInfo_U sent({Value(7), Value(1.5f), Value("text"), Value::List({true})});
    for (const EventId id : {EventId::ShellHit, EventId::VehicleEffectRequest}) {
        const auto received = EventInfo::CommonDeserialize(id, sent.Serialize(), 0);
        ASSERT_NE(received, nullptr);
        EXPECT_THAT(received->As<EventInfo_U>().objects, ElementsAreArray(sent.objects));
    }
    // Four objects have the indices 0 to 3, so 4 is the first that throws.
    EXPECT_THROW(EventInfo_U(sent).Item(4), engine::Error);
    EXPECT_THROW(EventInfo_I(1).As<EventInfo_II>(), engine::Error);
}

TEST(EventInfoTest, NamedFieldsTravelInTheirOrder) {
    const auto send = [](EventId id, auto event) {
        // Fields() gives the constructor arguments of the payload class, so the order of the
        // fields decides the order of the bytes.
        const typename decltype(event)::Payload sent(event.Fields());
        return EventInfo::CommonDeserialize(id, sent.Serialize(), 0);
    };
    const auto kill = send(EventId::VehicleKilled, KillEvent{1, 2, GunShellInfo::ShellType::MachineGun});
    // Victim or killer can't be told apart by the bytes, only by place: 1, 2, and then 7 for the
    // shell type.
    EXPECT_EQ(kill->Serialize(), Bytes({0, 0, 0, 1, 0, 0, 0, 2, 0, 0, 0, 7}));
    EXPECT_EQ(kill->As<KillEvent>().killerId, 2);
    EXPECT_EQ(kill->As<KillEvent>().shellType, GunShellInfo::ShellType::MachineGun);
    EXPECT_THROW(kill->As<PlayerEvent>(), engine::Error);

    const auto hit = send(EventId::ShellHit, DamageEvent{.damage = 9, .hits = 3, .position = {1, 2, 3}});
    EXPECT_EQ(hit->As<EventInfo_U>().objects.size(), 6u);
    EXPECT_EQ(hit->As<DamageEvent>().position, Vector3(1, 2, 3));
    // The same six values can also be read as another event type.
    EXPECT_EQ(hit->As<DamageReport>().damage, 9);
}

TEST(EventInfoTest, InvalidPayloadsDeserializeToNull) {
    // The refusals below are expected, so their messages are kept off the console until the end.
    engine::SetLogToConsole(false);
    const auto read = [](int id, std::initializer_list<int> bytes) {
        return EventInfo::CommonDeserialize(static_cast<EventId>(id), Bytes(bytes), 0);
    };
    // Four bytes would be enough for an integer, but this id has no payload to read.
    EXPECT_EQ(read(1800, {1, 0, 0, 0}), nullptr);
    EXPECT_EQ(read(700, {255, 255, 255, 255, 'a'}), nullptr);  // a text that is longer than its event
    EXPECT_EQ(read(700, {2, 0, 0, 0, 'a'}), nullptr);
    EXPECT_EQ(read(700, {1, 0, 0, 0, 255}), nullptr);  // no UTF-8
    // A place that is no number.
    EXPECT_EQ(read(400, {1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 192, 127, 0, 0, 0, 0}), nullptr);
    // Bytes 240, 127 at the end make the double infinite, which is refused just like a number that
    // isn't one.
    EXPECT_EQ(read(1000, {0, 0, 0, 1, 0, 0, 0, 2, 0, 0, 0, 0, 0, 0, 240, 127}), nullptr);
    EXPECT_EQ(read(1500, {}), nullptr);
    EXPECT_EQ(read(1500, {1, 1}), nullptr);  // a value that is no list
    // The single reader throws, where CommonDeserialize gives null for the same kind of input.
    EXPECT_THROW(EventInfo::DeserializeVector3(Bytes({0, 0, 192, 127, 0, 0, 0, 0, 0, 0, 0, 0}), 0),
                 engine::Error);
    engine::SetLogToConsole(true);
}

}  // namespace
