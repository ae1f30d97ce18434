/*
 * Checks how prices are read from the server's JSON and written back, and which icon goes with an
 * amount. The cases are tables of input and result, most of them at the edges where the result
 * changes.
 */
#include <gtest/gtest.h>

#include "engine/base/Json.h"
#include "game/model/Price.h"

using namespace engine;
using VQ::Price;

// The currency may be a name or a number, the value a number or text. An unknown or missing
// currency becomes silver, and an unreadable or missing value becomes 0.
TEST(PriceTest, ParsesServerFormats) {
    const std::pair<const char*, Price> cases[] = {
        {R"({"currency": "gold", "value": "25"})", Price::Gold(25)},
        {R"({"value": 7})", Price::Silver(7)},
        {R"({"currency": 1})", Price::Gold(0)},
        {R"({"currency": 9, "value": 3})", Price::Silver(3)},
        {R"({"currency": "shells", "value": []})", Price::Silver(0)},
        {"null", Price::Silver(0)}};
    for (const auto& [json, price] : cases)
        EXPECT_EQ(Price::FromDictionary(ParseJson(json)), price) << json;
    // The value is written as text, a form that the first case above reads back.
    EXPECT_EQ(WriteJson(Price::Gold(25).ToDictionary()), R"({"currency":"Gold","value":"25"})");
    EXPECT_EQ(Price::Gold(25).ToString(), "(currency: Gold, value = 25)");
}

// An upper bound still belongs to the lower icon: 5 gold is "gold_0" and 6 is "gold_1", 1000
// silver is "silver_0" and 1001 is "silver_1". From 26 gold or 5001 silver on the icon is the last
// one, and even the smallest int stays at the first.
TEST(PriceTest, IconDependsOnTheAmount) {
    const std::pair<Price, const char*> cases[] = {{Price::Gold(0), "gold_0"},
                                                   {Price::Gold(5), "gold_0"},
                                                   {Price::Gold(std::numeric_limits<int>::min()), "gold_0"},
                                                   {Price::Gold(6), "gold_1"},
                                                   {Price::Gold(25), "gold_4"},
                                                   {Price::Gold(26), "gold_5"},
                                                   {Price::Gold(1000), "gold_5"},
                                                   {Price::Silver(1000), "silver_0"},
                                                   {Price::Silver(1001), "silver_1"},
                                                   {Price::Silver(5000), "silver_4"},
                                                   {Price::Silver(5001), "silver_5"}};
    for (const auto& [price, picture] : cases)
        EXPECT_EQ(price.GetBankSpriteByPriceRange(), picture);
}
