/*
 * Checks how loose data becomes typed values: table members read by key, texts cut from a byte
 * stream, enumeration names turned into words and back, and lists shuffled, picked from and
 * shortened. A LogRecorder, where present, shows which failures are reported and which stay
 * silent. The random tests draw from the shared generator, so it is seeded before the first draw.
 */
#include <gmock/gmock.h>

#include "engine/base/Json.h"
#include "engine/base/tests/LogRecorder.h"
#include "game/model/Price.h"
#include "game/util/CollectionExtensions.h"
#include "game/util/EnumExtensions.h"

using namespace engine;
using namespace CollectionExtensions;
using testing::ElementsAre;
using testing::HasSubstr;
using VQ::PriceCurrency;

namespace {

// The values are single bits, so a set such as Amazon | Xiaomi (1 | 2 = 3) can be told from each
// member.
ENGINE_ENUM(Store, None = 0, Amazon = 1, Xiaomi = 2, PlayNeverDie = 4)

std::vector<std::byte> Bytes(std::initializer_list<int> numbers) {
    // Taking int lets a test mix numbers and letters in one list; std::byte converts from neither
    // by itself.
    std::vector<std::byte> bytes;
    for (const int number : numbers)
        bytes.push_back(static_cast<std::byte>(number));
    return bytes;
}

}  // namespace

TEST(Extract, ReadsMembersAsTheWantedType) {
    const Value table = ParseJson(
        R"({"n": 7, "s": "7", "r": 2.5, "l": [1], "null": null, "big": 5000000000, "minus": -1, "t": {}})");
    const LogRecorder log;
    // Starts at a value that no member holds, so a read that changes nothing would be noticed.
    int number = 9;
    EXPECT_TRUE(Extract(table, "n", number) && number == 7);
    EXPECT_TRUE(Extract(table, "s", number) && number == 7);
    EXPECT_TRUE(Extract(table, "r", number) && number == 2);
    EXPECT_EQ(ExtractOrDefault<std::int64_t>(table, "big"), 5000000000);
    EXPECT_EQ(ExtractOrDefault(table, "n", "x"), "7");
    // A null member counts as present: as text it becomes empty and the default "x" is not used.
    EXPECT_EQ(ExtractOrDefault(table, "null", "x"), "");
    EXPECT_EQ(ExtractOrDefault(table, "missing", 5), 5);
    EXPECT_EQ(ExtractOrDefault(table, "l", 5), 5);
    // -1 has no unsigned form, so the default comes back instead of a huge wrapped number.
    EXPECT_EQ(ExtractOrDefault(table, "minus", std::uint64_t(5)), 5u);
    EXPECT_TRUE(ExtractOrDefault(table, "l", Value::Table()).IsTable()) << "a list is no table";
    EXPECT_EQ(ExtractOrDefault(table, "l", Value::List()).Size(), 1u);
    EXPECT_TRUE(ExtractOrDefault<Value>(table, "t").IsTable());
    // Must stand before the failing Extract calls: up to here even the reads that fell back to a
    // default have logged nothing.
    EXPECT_EQ(log.Text(), "");

    for (const char* key : {"l", "null", "big", "missing"})
        EXPECT_FALSE(Extract(table, key, number)) << key;
    // Still the 2 read from "r" above, since a failed Extract leaves its target alone.
    EXPECT_EQ(number, 2);
    EXPECT_THAT(log.Text(), HasSubstr("Value with key 'l' is List, int expected."));
    EXPECT_THAT(log.Text(), HasSubstr("No value with key 'missing'"));
}

TEST(Extract, ReadsEnumerationsByNameNumberOrAsASet) {
    const Value table =
        ParseJson(R"({"a": "gold", "b": 1, "c": "copper", "s": "amazon, Xiaomi", "null": null})");
    const LogRecorder log;
    EXPECT_EQ(ExtractOrDefault<PriceCurrency>(table, "a"), PriceCurrency::Gold);
    EXPECT_EQ(ExtractOrDefault<PriceCurrency>(table, "b"), PriceCurrency::Gold);
    // The names are split at the comma, and neither the lower case of "amazon" nor the space
    // matters.
    EXPECT_EQ(ExtractOrDefault<Store>(table, "s"), Store::Amazon | Store::Xiaomi);
    auto currency = PriceCurrency::Gold;
    EXPECT_FALSE(Extract(table, "c", currency));
    EXPECT_FALSE(Extract(table, "null", currency));
    // Both failed reads keep the old value and, unlike failed reads of an int, log nothing.
    EXPECT_EQ(currency, PriceCurrency::Gold);
    EXPECT_EQ(log.Text(), "");
}

TEST(RealtimeTexts, AreReadOneAfterTheOther) {
    // Each text is a four-byte length, highest byte first, followed by that many bytes. The first
    // takes 4 + 2 = 6 bytes, the empty one 4 and the last 5; index moves past each in turn.
    const auto bytes = Bytes({0, 0, 0, 2, 'h', 'i', 0, 0, 0, 0, 0, 0, 0, 1, '!'});
    std::size_t index = 0;
    EXPECT_EQ(StringFromRealtimeBytes(bytes, index), "hi");
    EXPECT_EQ(index, 6u);
    EXPECT_EQ(StringFromRealtimeBytes(bytes, index), "");
    EXPECT_EQ(StringFromRealtimeBytes(bytes, index), "!");
}

TEST(RealtimeTexts, InvalidBytesAreRejected) {
    // In order: no bytes, a cut length, a length of 3 with two bytes left, lengths that are
    // negative or near overflow as signed 32-bit numbers, and a byte that is not valid UTF-8.
    const std::vector<std::byte> cheats[] = {
        {},
        Bytes({0, 0, 1}),
        Bytes({0, 0, 0, 3, 'h', 'i'}),
        Bytes({0xff, 0xff, 0xff, 0xff, 'h'}),
        Bytes({0x7f, 0xff, 0xff, 0xff, 'h'}),
        Bytes({0, 0, 0, 1, 0xff}),
    };
    for (const auto& bytes : cheats) {
        // An index of 100 lies beyond each of these arrays and has to be rejected before anything
        // is read there.
        for (const std::size_t start : {std::size_t(0), std::size_t(100)}) {
            std::size_t index = start;
            EXPECT_THROW(StringFromRealtimeBytes(bytes, index), engine::Error);
        }
    }
}

TEST(EnumWords, ComeFromTheNames) {
    // A new word starts at a capital or a digit, but a run of capitals stays together until its
    // last one begins a word: "UIFrame" gives "UI Frame".
    const std::pair<const char*, const char*> names[] = {{"PlayNeverDie", "Play Never Die"},
                                                         {"UIFrame", "UI Frame"},
                                                         {"Level2", "Level 2"},
                                                         {"gold", "gold"},
                                                         {"Top10VIP", "Top 10 VIP"},
                                                         {"", ""}};
    for (const auto& [name, words] : names)
        EXPECT_EQ(EnumExtensions::ToFriendlyString(std::string_view(name)), words);
    EXPECT_EQ(EnumExtensions::ToAbbreviationString(Store::PlayNeverDie), "PND");
    EXPECT_EQ(EnumExtensions::ToEnum<Store>("xiaomi"), Store::Xiaomi);
    EXPECT_THROW(EnumExtensions::ToEnum<Store>("corner shop"), Error);
}

TEST(Lists, AreShuffledPickedFromAndShortened) {
    Random::Shared().Seed(5);
    std::vector<std::string> list = {"a", "b", "c", "d"};
    // The last element fills the gap, so order is not kept: without "b", "d" moves to index 1.
    // Erasing the last index just drops it.
    ListExtensions::EraseSwap(list, 1);
    EXPECT_THAT(list, ElementsAre("a", "d", "c"));
    ListExtensions::EraseSwap(list, 2);
    EXPECT_THAT(list, ElementsAre("a", "d"));

    std::map<std::vector<int>, int> orders;
    // Three cards have six orders, so 6000 shuffles give about 1000 of each. Chance alone spreads
    // a count by roughly 29, which leaves 150 as a wide margin.
    for (int i = 0; i < 6000; ++i) {
        std::vector<int> cards = {1, 2, 3};
        ListExtensions::Shuffle(cards);
        ++orders[cards];
    }
    EXPECT_EQ(orders.size(), 6u);
    for (const auto& [order, count] : orders)
        EXPECT_NEAR(count, 1000, 150);

    EXPECT_THAT(list, testing::Contains(GetRandomItem(list)));
    // An empty list gives the type's zero value, as do Min and Max without elements below.
    EXPECT_EQ(GetRandomItemOrDefault(std::vector<int>()), 0);
    EXPECT_EQ(SafeLinq::Max(std::vector{3, 7, 7}), 7);
    EXPECT_EQ(SafeLinq::Min(std::vector<int>()), 0);
    EXPECT_EQ(DictionaryExtensions::GetKeyByValue(std::map<int, char>{{1, 'a'}, {2, 'b'}}, 'b'), 2);
}
