/*
 * Exercises Value as a number, text, list, table and object holder. The tests separate exact
 * access (As, which throws on another type) from lenient conversion (ToInt and the like, which
 * clamp or fall back), and shared handles from deep copies. The last one copies a single Value
 * from two threads at once.
 */
#include <cmath>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <thread>

#include "engine/base/Object.h"
#include "engine/base/Value.h"

using engine::Value;

TEST(Value, KeepsItsExactTypeAndConvertsWhenAsked) {
    EXPECT_EQ(Value(std::uint8_t{7}).GetKind(), Value::Kind::Byte);
    EXPECT_EQ(Value(7).As<std::int32_t>(), 7);
    EXPECT_THROW(Value(7).As<std::int64_t>(), engine::Error);
    EXPECT_EQ(Value(0.1f).As<float>(), 0.1f);
    EXPECT_EQ(Value(engine::Vector3{1, 2, 3}).As<engine::Vector3>(), (engine::Vector3{1, 2, 3}));
    EXPECT_EQ(Value(-2.9).ToInt(), -2);
    // Numbers out of range clamp to the nearest limit, and NaN becomes 0. The fallback argument is
    // for values that aren't numbers, such as the text "7" below.
    EXPECT_EQ(Value(1e300).ToInt(), INT32_MAX);
    EXPECT_EQ(Value(1e300).ToLong(), INT64_MAX);
    EXPECT_EQ(Value(NAN).ToLong(5), 0);
    EXPECT_EQ(Value(INT64_MIN).ToInt(), INT32_MIN);
    EXPECT_EQ(Value("7").ToInt(5), 5);
    EXPECT_EQ(Value("text").ToText(), "text");
    EXPECT_EQ(Value(false).ToBool(true), false);
    EXPECT_FALSE(Value(1) == Value(std::int64_t{1}));
}

TEST(Value, SharesItsListsAndTablesButNotCopies) {
    Value table = Value::Table({{"a", 1}, {"b", Value::List({1, 2})}});
    // `same` is another handle to one table. Copy also duplicates nested lists, so the 3 added
    // below shows up in `same` but not in `copy`.
    const Value same = table, copy = table.Copy();
    EXPECT_EQ(copy, table);

    Value list = table["b"];
    list.Add(3);
    EXPECT_EQ(same["b"].Size(), 3u);
    EXPECT_EQ(copy["b"].Size(), 2u);
    // A missing key gives None, and indexing None gives None again, so a chain of lookups needs no
    // checks between its steps.
    EXPECT_TRUE(table["nothing"]["deeper"][7].IsNone());
    EXPECT_THROW(list.Set("key", 1), engine::Error);
    // The list has three items by now, so index 3 is just past the end; SetAt doesn't append.
    EXPECT_THROW(list.SetAt(3, 1), engine::Error);
    EXPECT_THROW(table.Add(1), engine::Error);
}

TEST(Value, FindsKeysInTablesOfEverySizeInTheirOrder) {
    Value table = Value::Table();
    for (int i = 0; i < 5000; ++i)
        table.Set("key" + std::to_string(i), i);
    for (int i = 0; i < 5000; i += 100) {
        EXPECT_TRUE(table.Remove("key" + std::to_string(i)));
        EXPECT_FALSE(table.Remove("key" + std::to_string(i)));
    }
    table.Set("key1", -1);
    EXPECT_EQ(table.Size(), 4950u);
    EXPECT_EQ(table.KeyAt(0), "key1");
    EXPECT_EQ(table["key1"].ToInt(), -1);
    EXPECT_EQ(table["key4999"].ToInt(), 4999);
    EXPECT_FALSE(table.Has("key4900"));
    // key0 was removed and key1 now holds -1 in its old first place, so the values after it must
    // rise from 2.
    int last = 1;
    for (const auto& [key, value] : table.Members().subspan(1)) {
        EXPECT_GT(value.ToInt(), last);
        last = value.ToInt();
    }
    table.Clear();
    EXPECT_FALSE(table.Has("key1"));
}

TEST(Value, HoldsObjectsByTheirClass) {
    const auto object = std::make_shared<std::string>("tank");
    const Value value = object;
    EXPECT_EQ(value.AsObject<std::string>(), object);
    EXPECT_THROW(value.AsObject<int>(), engine::Error);
    EXPECT_TRUE(Value(std::shared_ptr<int>()).IsNone());
    EXPECT_EQ(object.use_count(), 2);
}

TEST(Value, MayBeSharedBetweenThreads) {
    const Value text = std::string(100, 'x');
    const auto copyOften = [&] {
        for (int i = 0; i < 20000; ++i) {
            const Value copy = text;
            ASSERT_EQ(copy.ToText().size(), 100u);
        }
    };
    // Both threads copy and destroy the same Value. The join must come before `text` and the
    // lambda go out of scope, as the thread uses them by reference.
    std::thread other(copyOften);
    copyOften();
    other.join();
}
