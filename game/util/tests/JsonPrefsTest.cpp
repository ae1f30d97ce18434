/*
 * Checks how JsonPrefs reads a JSON tree: conversion to the wanted type or a default, paths
 * through tables and lists, groups that shift where paths start, and prices. Groups work as a
 * stack, so their test depends on each call before it. A reader built from a Value shares its
 * lists with the owner, whereas one built from text parses its own tree. Invalid text leaves a
 * reader that still answers with defaults.
 */
#include <gmock/gmock.h>

#include "engine/base/Json.h"
#include "engine/base/tests/LogRecorder.h"
#include "game/util/JsonPrefs.h"

using namespace engine;
using testing::ElementsAre;

namespace {

// The value is inserted as raw JSON, so a text needs its own quotes.
JsonPrefs Of(std::string_view value) {
    return JsonPrefs(R"({"a":)" + std::string(value) + "}");
}

}  // namespace

TEST(JsonPrefs, ReadsValuesAsTheWantedTypeOrGivesTheDefault) {
    struct Case {
        const char* json;
        bool flag;  // what the default true, 5, 5 and "d" become
        int whole;
        double real;
        const char* text;
    };
    // A null gives the type's zero value, not the default. Halves go to the even neighbour: 2.5
    // gives 2 and 3.5 gives 4. The range is checked after rounding, so 2147483647.4 still fits an
    // int while 2147483648 gives the default. Texts are stricter: "7.0" is no int. For a double, a
    // comma between digits is skipped, so "1,5" is 15, but a leading one is the decimal point, so
    // ",5" is 0.5.
    const Case cases[] = {
        {"null", false, 0, 0, ""},
        {"true", true, 1, 1, "True"},
        {"false", false, 0, 0, "False"},
        {"7", true, 7, 7, "7"},
        {"2.5", true, 2, 2.5, "2.5"},
        {"3.5", true, 4, 3.5, "3.5"},
        {"-2.5", true, -2, -2.5, "-2.5"},
        {"1e15", true, 5, 1e15, "1E+15"},
        {"0.00001", true, 0, 0.00001, "1E-05"},
        {"2147483648", true, 5, 2147483648.0, "2147483648"},
        {"2147483647.4", true, 2147483647, 2147483647.4, "2147483647.4"},
        {R"(" 7 ")", true, 7, 7, " 7 "},
        {R"("7.0")", true, 5, 7, "7.0"},
        {R"("1,5")", true, 5, 15, "1,5"},
        {R"(",5")", true, 5, 0.5, ",5"},
        {R"("1.5e3")", true, 5, 1500, "1.5e3"},
        {R"(" FALSE ")", false, 5, 5, " FALSE "},
        {R"("x")", true, 5, 5, "x"},
        {R"("")", true, 5, 5, ""},
        {"[1]", true, 5, 5, "[1]"},
    };
    for (const Case& each : cases) {
        // Names the JSON in a failure message, as all cases share the same four checks.
        SCOPED_TRACE(each.json);
        const JsonPrefs prefs = Of(each.json);
        EXPECT_EQ(prefs.ValueBool("a", true), each.flag);
        EXPECT_EQ(prefs.ValueInt("a", 5), each.whole);
        EXPECT_DOUBLE_EQ(prefs.ValueDouble("a", 5), each.real);
        EXPECT_EQ(prefs.ValueString("a", "d"), each.text);
    }
    EXPECT_EQ(Of("2147483648").ValueLong("a"), 2147483648);
    // This is 2^63, one more than the largest long.
    EXPECT_EQ(Of("9223372036854775808.0").ValueLong("a", 5), 5);
    EXPECT_EQ(Of("\",5\"").ValueFloat("a", 5), 5) << "only doubles take a decimal comma";
    // A float ends near 3.4e38, so the value would become infinite; the default is given instead.
    EXPECT_EQ(Of("1e39").ValueFloat("a", 5), 5) << "no speed is endless";
    EXPECT_EQ(Of("1").ValueString("b", "d"), "d");
}

TEST(JsonPrefs, FollowsPathsThroughTablesAndLists) {
    const JsonPrefs prefs(R"({"list": [10, {"b": 20}], "none": null, " a": 1})");
    EXPECT_EQ(prefs.ValueInt("list/1/b"), 20);
    // Empty parts of a path are skipped, so extra slashes do no harm.
    EXPECT_EQ(prefs.ValueInt("/list//0/"), 10);
    EXPECT_EQ(prefs.ValueInt(" a"), 1);
    // Covers indices out of range or not numeric, steps into a number or a null, and keys that
    // differ in case or by a space.
    for (const char* nowhere : {"list/2", "list/-1", "list/x", "list/0/b", "List", "none/a", "a"})
        EXPECT_FALSE(prefs.Contains(nowhere)) << nowhere;
    EXPECT_TRUE(prefs.Contains("none"));
    // A null is found and returned as it is; the default is for missing keys.
    EXPECT_TRUE(prefs.Value("none", 3).IsNone());
    // A path of slashes alone names the current place, here the root with its three members.
    EXPECT_EQ(prefs.Value("/").Size(), 3u);

    const LogRecorder log;
    EXPECT_EQ(prefs.ValueInt("", 4), 4);
    EXPECT_EQ(log.Text(), "JsonPrefs: Can't read empty or null key!\n");
}

TEST(JsonPrefs, ReadsInsideGroupsUntilTheyEnd) {
    JsonPrefs prefs(R"({"a": {"b": {"x": 1, "y": {}, "z": [], "w": null}, "x": 2}, "x": 3, "l": [1, [2]]})");
    // A path opens one group for each part, so "a/b" needs two EndGroup calls; after the first,
    // "a" is still open.
    prefs.BeginGroup("a/b");
    EXPECT_EQ(prefs.Group(), "b");
    EXPECT_EQ(prefs.ValueInt("x"), 1);
    // Tables and lists are groups even when empty; all else, null included, is a key.
    EXPECT_THAT(prefs.ChildGroups(), ElementsAre("y", "z"));
    EXPECT_THAT(prefs.ChildKeys(), ElementsAre("x", "w"));
    EXPECT_THAT(prefs.ToString(), testing::StartsWith(R"({"a":{"b":)")) << "the whole tree";
    prefs.EndGroup();
    EXPECT_EQ(prefs.Group(), "a");
    EXPECT_EQ(prefs.ValueInt("x"), 2);
    // A missing group can be opened too. Reads in it find nothing and do not fall back to the x of
    // "a", and it has to be ended like the others.
    prefs.BeginGroup("missing");
    EXPECT_FALSE(prefs.Contains("/"));
    EXPECT_EQ(prefs.ValueInt("x", 9), 9);
    prefs.EndGroup();
    prefs.EndGroup();
    prefs.EndGroup();  // one too many
    EXPECT_EQ(prefs.ValueInt("x"), 3);
    // In a list the positions serve as names.
    prefs.BeginGroup("l");
    EXPECT_THAT(prefs.ChildGroups(), ElementsAre("1"));
    EXPECT_THAT(prefs.ChildKeys(), ElementsAre("0"));
}

TEST(JsonPrefs, SharesListsAndTablesWithTheirOwner) {
    Value tree = ParseJson(R"({"list": [1], "text": "t"})");
    const JsonPrefs prefs(tree);
    // The list is not copied: the added element shows up in the owner's tree.
    prefs.ValueObjectList("list").Add(2);
    EXPECT_EQ(tree["list"].Size(), 2u);
    // A member of the wrong kind gives an empty list or table, unless a default is passed as
    // below.
    EXPECT_TRUE(prefs.ValueObjectList("text").IsList());
    EXPECT_TRUE(prefs.ValueObjectDict("list").IsTable());
    EXPECT_EQ(prefs.ValueObjectDict("list", 5), Value(5));
    EXPECT_TRUE(JsonPrefs(Value(5)).GetDataAsDictionary().IsNone());
}

TEST(JsonPrefs, ReadsPrices) {
    const auto read = [](std::string_view json) { return Of(json).ValuePrice("a"); };
    const auto price = read(R"({"currency": "gold", "value": "30"})");
    ASSERT_TRUE(price);
    EXPECT_EQ(price->Value, 30);
    EXPECT_EQ(price->Currency, VQ::PriceCurrency::Gold);
    // The currency may be a number as well as a name, and the amount above may be a text.
    EXPECT_EQ(read(R"({"currency": 1, "value": 3})")->Currency, VQ::PriceCurrency::Gold);
    EXPECT_FALSE(read(R"({"value": 30})"));
    EXPECT_FALSE(read("30"));
    // A missing currency gives no price, but an unknown name throws, so callers must expect both.
    EXPECT_THROW(read(R"({"currency": "copper", "value": 30})"), Error);
}

TEST(JsonPrefs, ReportsInvalidJsonWithoutLoggingIt) {
    const LogRecorder log;
    // The text breaks off after a member, so parsing fails although "token" was complete. The log
    // must report that without quoting the content.
    const JsonPrefs prefs(std::string_view(R"({"token": "secret", )"));
    EXPECT_EQ(prefs.ValueString("token", "none"), "none");
    EXPECT_THAT(log.Text(), testing::HasSubstr("Can't deserialize"));
    EXPECT_THAT(log.Text(), testing::HasSubstr("is null"));
    EXPECT_THAT(log.Text(), testing::Not(testing::HasSubstr("secret")));
}
