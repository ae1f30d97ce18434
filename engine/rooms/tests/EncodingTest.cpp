/*
 * Checks that a Value survives the way into bytes and back, and that both directions refuse what
 * they can't carry. One table holding many kinds of values goes through DecodeValue, SkipValue and
 * ReadMembers, which have to agree on where a value ends. Other tests patch single bytes of a
 * correct encoding, so they depend on its layout: the type comes first, then the content, with the
 * lowest byte of a number in front.
 */
#include <gmock/gmock.h>

#include "engine/base/Bytes.h"
#include "engine/rooms/Encoding.h"

namespace engine {
namespace {

using testing::HasSubstr;
using testing::ThrowsMessage;

struct Crew {
    int size = 0;
};

void RegisterCrew() {
    // The reader gives null for a negative size while the writer accepts it, so a test can send an
    // object that its own reader turns down.
    RegisterObjectType<Crew>(
        'C',
        [](const Crew& crew) {
            ByteWriter out;
            out.Add(crew.size);
            return out.bytes;
        },
        [](std::span<const std::byte> bytes) {
            const int size = ByteReader(bytes).Read<int>();
            return size < 0 ? nullptr : std::make_shared<Crew>(size);
        });
}

// Equality has to notice a changed type or lost precision: 0.1f and 0.1 are different numbers, and
// 1 << 40 doesn't fit into 32 bits.
const Value kEverything = Value::Table({
    {"none", {}},
    {"bool", true},
    {"byte", std::uint8_t{200}},
    {"int", -5},
    {"long", std::int64_t{1} << 40},
    {"float", 0.1f},
    {"double", 0.1},
    {"text", "Müller 坦克"},
    {"place", Vector3{1, 2, 3}},
    {"point", Vector2{4, 5}},
    {"turn", Quaternion::Euler({0, 90, 0})},
    {"list", Value::List({1, "one", Value::List({1.5, Value::Table()})})},
});

TEST(Encoding, RoundTripsEveryValueWithItsExactType) {
    EXPECT_EQ(DecodeValue(EncodeValue(kEverything)), kEverything);

    const std::vector<std::byte> bytes = EncodeValue(kEverything);
    ByteReader passing(bytes);
    // Has to pass over exactly the bytes that were written; one left over would shift whatever is
    // read next.
    SkipValue(passing);
    EXPECT_EQ(passing.Remaining(), 0u);

    Value rebuilt = Value::Table();
    // Hands out the still encoded bytes of one member at a time. DecodeValue refuses surplus
    // bytes, so this also proves that the slices end in the right place.
    ReadMembers(bytes, [&](std::string_view key, std::span<const std::byte> value) {
        rebuilt.Set(key, DecodeValue(value));
    });
    EXPECT_EQ(rebuilt, kEverything);
}

TEST(Encoding, SendsObjectsOfRegisteredClasses) {
    RegisterCrew();
    const Value sent = Value::List({std::make_shared<Crew>(4), std::make_shared<Crew>(-1)});
    const Value received = DecodeValue(EncodeValue(sent));
    EXPECT_EQ(received[0].AsObject<Crew>()->size, 4);
    EXPECT_TRUE(received[1].IsNone()) << "its reader gave nothing";

    std::vector<std::byte> unknown = EncodeValue(std::make_shared<Crew>(4));
    // Byte 0 is the type and byte 1 the code of the class. An unknown code decodes to none,
    // whereas encoding an unregistered class throws.
    unknown[1] = std::byte{'?'};
    EXPECT_TRUE(DecodeValue(unknown).IsNone());
    EXPECT_THAT([] { EncodeValue(std::make_shared<std::string>("plain")); },
                ThrowsMessage<Error>(HasSubstr("has no code")));
}

TEST(Encoding, RefusesDamagedBytes) {
    // 100,000 lists, each announcing one item that is the next list. The depth has to be refused
    // before the missing end is noticed.
    ByteWriter deep;
    for (int i = 0; i < 100'000; ++i) {
        deep.Add(static_cast<std::uint8_t>(Value::Kind::List));
        deep.Add(std::uint32_t{1});
    }
    std::vector<std::byte> longer = EncodeValue(5);
    longer.push_back({});
    // The count fills bytes 1 to 4, so changing byte 4 turns 1 into 0x7f000001, more than two
    // billion items.
    std::vector<std::byte> huge = EncodeValue(Value::List({1}));
    huge[4] = std::byte{0x7f};  // so many items are not there
    std::vector<std::byte> text = EncodeValue("a");
    text.back() = std::byte{0xff};
    const struct {
        std::vector<std::byte> bytes;
        const char* fault;
    } cases[] = {
        {{}, "ends too early"},   {deep.bytes, "too deep"}, {longer, "followed by more"},
        {huge, "ends too early"}, {text, "no UTF-8"},       {{std::byte{99}}, "unknown type"},
    };
    for (const auto& [bytes, fault] : cases)
        EXPECT_THAT([&] { DecodeValue(bytes); }, ThrowsMessage<Error>(HasSubstr(fault)));
}

TEST(Encoding, RefusesNumbersThatOverflowInPhysics) {
    // Some of these are finite: 3e38 still fits a float, but its square doesn't. A quaternion of
    // zeros has no length by which it could be normalized.
    const Value refused[] = {NAN,
                             -INFINITY,
                             3e38f,
                             1e300,
                             Vector3{0, -3e38f, 0},
                             Vector3{0, 0, NAN},
                             Vector2{1e10f, 0},
                             Quaternion{0, 0, 0, 0},
                             Quaternion{3e38f, 3e38f, 0, 0}};
    for (const Value& value : refused)
        EXPECT_THROW(EncodeValue(value), Error) << value.ToText();

    // 1.0f is 0x3f800000. With 0x7e as its highest byte it becomes about 8.5e37, which is finite
    // but too large. EncodeValue wouldn't produce it, hence the patch; SkipValue must refuse it
    // just as decoding does.
    std::vector<std::byte> far = EncodeValue(1.0f);
    far[4] = std::byte{0x7e};
    EXPECT_THROW(DecodeValue(far), Error);
    ByteReader passing(far);
    EXPECT_THROW(SkipValue(passing), Error);
}

}  // namespace
}  // namespace engine
