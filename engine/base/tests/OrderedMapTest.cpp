/*
 * Checks that the map keeps insertion order and stays searchable through thousands of inserts and
 * removals, and that string keys can be found through views.
 */
#include <gtest/gtest.h>

#include "engine/base/OrderedMap.h"

using engine::OrderedMap;

TEST(OrderedMap, KeepsInsertionOrderAndFindsEveryKey) {
    OrderedMap<int, int> map;
    for (int i = 0; i < 3000; ++i)
        map.Set(i * 1024, i);
    for (int i = 0; i < 3000; i += 3)
        EXPECT_TRUE(map.Remove(i * 1024));
    // Key 1024 survived the removals and keeps its place in front, while 7 is new and goes last:
    // 3000 - 1000 + 1 = 2001.
    map[1024] = -1;
    map[7] = -7;
    EXPECT_EQ(map.Size(), 2001u);
    EXPECT_EQ(map.begin()->second, -1);
    EXPECT_EQ(map.Items().back().first, 7);
    for (int i = 2; i < 3000; ++i)
        EXPECT_EQ(map.Has(i * 1024), i % 3 != 0);
    EXPECT_EQ(map.At(2999 * 1024), 2999);
    EXPECT_THROW(map.At(5), engine::Error);
}

TEST(OrderedMap, LooksUpStringsByView) {
    // The second "tank" replaces the value but not the position.
    OrderedMap<std::string, double> map = {{"tank", 1}, {"gun", 2}, {"tank", 3}};
    EXPECT_EQ(*map.Find(std::string_view("tank!").substr(0, 4)), 3);
    EXPECT_EQ(map.Find("shell"), nullptr);
    EXPECT_EQ(map, (OrderedMap<std::string, double>{{"tank", 3}, {"gun", 2}}));
}
