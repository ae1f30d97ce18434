/*
 * Pins down the text helpers at their edges: multi-byte characters, hidden or malformed bytes,
 * empty input, the limits of 64-bit integers, and the padding of Base64. Each test calls the
 * helpers directly and shares no state with the others.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/Text.h"

using namespace engine;

TEST(Text, CountsAndCutsWholeCharacters) {
    // The characters take 1, 2, 3, 4 and 1 bytes. A limit of 5 bytes therefore ends after 3,
    // because the euro sign would need 6.
    const std::string_view text = "aЖ€😀b";
    EXPECT_EQ(CountCharacters(text), 5u);
    EXPECT_EQ(TruncateToBytes(text, 5), "aЖ");
    EXPECT_EQ(TruncateToBytes(text, 100), text);
    EXPECT_EQ(TruncateToBytes("€", 2), "");
    EXPECT_EQ(TruncateToCharacters(text, 4), "aЖ€😀");
    EXPECT_EQ(TruncateToCharacters(text, 0), "");
}

TEST(Text, PlainTextHidesNothing) {
    for (const char* text : {"", "Red Fox", "Recruit\u00A01", "Лиса, 狐 & 여우"})
        EXPECT_TRUE(IsPlainText(text)) << text;
    // In turn: a line break, a zero-width space, markup, an invalid byte, a leading tab and a
    // right-to-left override.
    for (const char* text : {"Fox\n", "F\u200Box", "<b>Fox", "Fox\xFF", "\tFox", "\u202Exof"})
        EXPECT_FALSE(IsPlainText(text)) << text;
}

TEST(Text, FindsInvalidUtf8) {
    EXPECT_EQ(FindInvalidUtf8("long plain text, Ж€😀, and more"), std::string_view::npos);
    // In turn: a lone continuation byte, a cut-off pair, two overlong forms, a surrogate, a code
    // point above U+10FFFF, a byte that UTF-8 never uses and a cut-off triple. The eight digits in
    // front put each fault at offset 8.
    for (const char* bytes :
         {"\x80", "\xC3", "\xC0\x80", "\xE0\x80\x80", "\xED\xA0\x80", "\xF4\x90\x80\x80", "\xFF", "\xE2\x82"})
        EXPECT_EQ(FindInvalidUtf8("12345678" + std::string(bytes)), 8u);
}

TEST(Text, SplitsAndTrims) {
    EXPECT_THAT(Split("a//b", '/'), testing::ElementsAre("a", "", "b"));
    // Empty text is one empty piece, not zero pieces.
    EXPECT_THAT(Split("", '/'), testing::ElementsAre(""));
    EXPECT_EQ(Trim(" \t a b\r\n"), "a b");
    EXPECT_EQ(Trim(" \n"), "");
    EXPECT_EQ(ReplaceAll("a\\nb\\n", "\\n", "\n"), "a\nb\n");
}

TEST(Text, ParsesIntegersOnly) {
    EXPECT_EQ(ParseInteger(" +7 "), 7);
    EXPECT_EQ(ParseInteger("-9223372036854775808"), INT64_MIN);
    for (const char* text : {"", "7.0", "1,000", "+-7", "9223372036854775808", "7a"})
        EXPECT_FALSE(ParseInteger(text)) << text;
}

TEST(Text, EncodesBase64) {
    const std::string_view samples[][2] = {
        {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"\xff\xfe\x01>", "//4BPg=="}};
    for (const auto& [plain, encoded] : samples) {
        const auto bytes = std::as_bytes(std::span(plain));
        EXPECT_EQ(EncodeBase64(bytes), encoded);
        EXPECT_EQ(DecodeBase64(encoded), std::vector(bytes.begin(), bytes.end()));
    }
    for (const char* text : {"Zg=", "Zg", "Z===", "Z*==", "=Zg="})
        EXPECT_FALSE(DecodeBase64(text)) << text;
}

TEST(Text, MakesNewGuids) {
    const std::string guid = NewGuid();
    EXPECT_THAT(guid,
                testing::MatchesRegex("[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}"));
    EXPECT_NE(guid, NewGuid());
}
