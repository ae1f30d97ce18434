/*
 * Checks that JSON text becomes values and text again with the order of members and the exact
 * numbers kept, and that bad input ends in an error naming file, line and column. Refusals go
 * through ParseError, which turns the thrown message into text, so that matchers can check its
 * position and wording. The last test sends randomly damaged text through reading and writing
 * together.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <random>

#include "engine/base/Json.h"
#include "engine/base/Object.h"
#include "engine/base/tests/ErrorOf.h"

using engine::ParseJson;
using engine::Value;
using engine::WriteJson;

namespace {

// A text that parses gives "no error", so checks for the file name also fail when bad input is
// accepted.
std::string ParseError(std::string_view text) {
    return ErrorOf([&] { ParseJson(text, "options.json"); });
}

}  // namespace

TEST(Json, KeepsTheOrderOfMembersAndTheKindsOfNumbers) {
    const Value value =
        ParseJson(R"( {"z": 12, "a": [1.0, -3e2, true, null], "text": "\u0416\ud83d\ude00/\n"} )");
    EXPECT_EQ(value.KeyAt(0), "z");
    EXPECT_EQ(value["z"].As<std::int64_t>(), 12);
    EXPECT_EQ(value["a"][0].As<double>(), 1);
    EXPECT_EQ(value["a"][1].As<double>(), -300);
    EXPECT_TRUE(value["a"][2].As<bool>());
    EXPECT_TRUE(value["a"][3].IsNone());
    EXPECT_EQ(value["text"].ToText(), "Ж😀/\n");
    // An escaped zero is part of the text and does not end it: a, the zero and b make 3.
    EXPECT_EQ(ParseJson("\"a\\u0000b\"").ToText().size(), 3u);
}

TEST(Json, ReadsNumbersAtTheirLimits) {
    EXPECT_EQ(ParseJson("-9223372036854775808").As<std::int64_t>(), INT64_MIN);
    // One more than the largest int64, so it is read as a double instead of overflowing.
    EXPECT_EQ(ParseJson("9223372036854775808").As<double>(), 9223372036854775808.0);
    // Numbers too small for a double become 0, while those too big are errors.
    EXPECT_EQ(ParseJson("1e-999").As<double>(), 0);
    EXPECT_EQ(ParseJson("4.9e-324").As<double>(), 4.9e-324);
    EXPECT_THAT(ParseError("1e999"), testing::HasSubstr("too big"));
    // The exponent alone would fit, but the largest double is about 1.8e308, so this is refused
    // too, in other words than 1e999.
    EXPECT_THAT(ParseError("9e308"), testing::HasSubstr("too large"));
}

TEST(Json, ADuplicateKeyKeepsTheFirstPositionAndTheLastValue) {
    EXPECT_EQ(WriteJson(ParseJson(R"({"a":1,"b":2,"a":3})")), R"({"a":3,"b":2})");
}

TEST(Json, NamesFileLineAndColumnOfAnError) {
    EXPECT_THAT(ParseError("{\n  \"Ж\": tru\n}"), testing::StartsWith("options.json:2:11: "));
    EXPECT_THAT(ParseError("{\"a\": 1 \"b\": 2}"), testing::StartsWith("options.json:1:9: Missing a comma"));
    // The column is that of the first character that cannot belong here, counted from 1: the
    // second closing bracket is the 4th.
    EXPECT_THAT(ParseError("[1]]"), testing::StartsWith("options.json:1:4: "));
    EXPECT_THAT(ParseError("[\n1,\n\"ab\xff\"]"), testing::StartsWith("options.json:3:4: "));
    // The length 7 keeps what follows the zero byte; without it the string would end after [1] and
    // parse.
    EXPECT_THAT(ParseError(std::string("[1]\0[2]", 7)), testing::StartsWith("options.json:1:4: "));
    for (const char* text :
         {"", " ", "[1,]", "{\"a\"}", "\"open", "'a'", "01", "1.", "-", "\"\\ud800\"", "\"\\udc00\"",
          "{\"\\udc00\":1}", "\"a\nb\"", "nul", "NaN", "[1", "{\"a\":1,}", "// a\n1"})
        EXPECT_THAT(ParseError(text), testing::StartsWith("options.json:")) << text;
    // The lists are never closed either, so the wording proves that the depth limit stops the
    // reader before the end of the text does.
    EXPECT_THAT(ParseError(std::string(100000, '[')), testing::HasSubstr("too deeply"));
}

TEST(Json, WritesShortestExactNumbersAndLeavesSlashes) {
    // 0.1f has to be written as a float, since its shortest form as a double would be
    // 0.10000000149011612. JSON has no infinity, so INFINITY becomes null.
    const Value value = Value::Table({{"path", "/battle/end\"\\\x01\n"},
                                      {"numbers", Value::List({0.1, 0.1f, 5.0, 1e300, 123456789.0, 1.5e-7,
                                                               -0.0, std::int64_t(7), INFINITY})},
                                      {"empty", Value::List({Value::List(), Value::Table()})}});
    EXPECT_EQ(
        WriteJson(value),
        R"({"path":"/battle/end\"\\\u0001\n","numbers":[0.1,0.1,5,1e+300,123456789,1.5e-07,-0,7,null],"empty":[[],{}]})");
    EXPECT_EQ(WriteJson(ParseJson(R"({"a":[1,{}],"b":{"c":2}})"), engine::JsonStyle::Indented), R"({
  "a": [
    1,
    {}
  ],
  "b": {
    "c": 2
  }
})");
    // A list that contains itself would be written without end, so the writer has to throw.
    Value loop = Value::List();
    loop.Add(loop);
    EXPECT_THROW(WriteJson(loop), engine::Error);
    // Undoes the cycle before the value goes out of scope.
    loop.Clear();
}

// Whatever arrives, reading ends with a value or an error.
TEST(Json, SurvivesDamagedTexts) {
    const std::string whole =
        R"({"tanks":[{"id":1,"name":"Т-34","price":{"currency":"Gold","value":"25"},"gain":[0.5,-1.5e3]},{"id":2,"hidden":true,"text":"a\u00e9\n\"b\""}],"none":null})";
    // The fixed seed repeats the same damage in each run, so that a failure can be found again.
    std::mt19937 random(7);
    int read = 0, refused = 0;
    for (int round = 0; round < 10000; ++round) {
        std::string text = whole;
        for (unsigned changes = 1 + random() % 4; changes > 0; --changes) {
            const std::size_t place = random() % text.size();
            switch (random() % 4) {
                case 0:
                    text[place] = static_cast<char>(random());
                    break;
                case 1:
                    text.erase(place, 1 + random() % 8);
                    break;
                case 2:
                    text.insert(place, text.substr(random() % text.size(), random() % 20));
                    break;
                default:
                    text[place] = "{}[]\",:\\0.e-"[random() % 12];
            }
            // The next change takes a remainder by the size, which must not be 0.
            if (text.empty()) text = " ";
        }
        try {
            const Value value = ParseJson(text);
            // The first writing may change the kind of a number, as 5.0 is written as 5, so the
            // check is that a second round of writing and reading changes nothing more.
            EXPECT_EQ(ParseJson(WriteJson(value)), ParseJson(WriteJson(ParseJson(WriteJson(value)))));
            ++read;
        } catch (const engine::Error&) {
            ++refused;
        }
    }
    // Both outcomes have to occur often, or the loop would exercise only one of them.
    EXPECT_GT(read, 50);
    EXPECT_GT(refused, 50);
}
