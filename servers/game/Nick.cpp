/*
 * Turns a wanted name into two forms, one to show and one to compare, or rejects it. The text is
 * composed first, so that names that look the same give the same key, and is then read character
 * by character into both forms at once. Length is judged by the shown form, rudeness by a further
 * simplified copy of the key that is thrown away afterwards.
 */
#include "servers/game/Nick.h"

#include <algorithm>
#include <unicode/bytestream.h>
#include <unicode/normalizer2.h>
#include <unicode/uchar.h>
#include <unicode/utf8.h>

#include "engine/base/Object.h"
#include "engine/base/Text.h"
#include "game/model/SharedRules.h"

using engine::Value;

namespace {

constexpr std::size_t kMinLength = 3;  // characters

// Checks nothing, so the caller must already have sorted out invalid characters.
void Append(std::string& text, UChar32 c) {
    char bytes[U8_MAX_LENGTH];
    std::size_t count = 0;
    U8_APPEND_UNSAFE(bytes, count, c);
    text.append(bytes, count);
}

/// An accent may be a character of its own or a part of its letter, which looks the same.
std::string Compose(std::string_view text) {
    UErrorCode failure = U_ZERO_ERROR;
    const icu::Normalizer2* const normalizer = icu::Normalizer2::getNFCInstance(failure);
    std::string composed;
    icu::StringByteSink<std::string> sink(&composed);
    // Without an instance there is nothing to call, so a failure skips to the throw below.
    if (U_SUCCESS(failure))
        normalizer->normalizeUTF8(0, {text.data(), static_cast<std::int32_t>(text.size())}, sink, nullptr,
                                  failure);
    if (U_FAILURE(failure)) throw engine::Error("a name can't be normalized");
    return composed;
}

std::optional<Nick> Read(std::string_view wanted) {
    const std::string text = Compose(wanted);
    Nick nick;
    for (std::size_t at = 0; at < text.size();) {
        UChar32 c;
        U8_NEXT(text.data(), at, text.size(), c);
        // Malformed UTF-8 is read as a negative character and rejects the whole name.
        if (c < 0) return {};
        if (u_isUWhiteSpace(c)) {
            // Skips the character in both forms, so they stay in step: "a", tab, space, "b"
            // becomes "a b".
            if (nick.shown.ends_with(' ')) continue;
            c = ' ';
        }
        Append(nick.shown, c);
        Append(nick.key, u_foldCase(c, U_FOLD_CASE_DEFAULT));
    }
    if (!engine::IsPlainText(nick.shown)) return {};
    // Runs are single by now, so at most one space goes from either end.
    return Nick{std::string(engine::Trim(nick.shown)), std::string(engine::Trim(nick.key))};
}

/// Undoes leetspeak and drops punctuation: "5h.1t".
std::string Undisguise(std::string_view key) {
    // Disguises and letters match by position, '0' with 'o' and '$' with 's', so both must stay
    // equally long: "l33t" becomes "leet".
    constexpr std::string_view disguises = "013457@$", letters = "oieastas", punctuation = "._-*'!";
    std::string plain;
    for (const char c : key) {
        if (const std::size_t index = disguises.find(c); index != disguises.npos)
            plain += letters[index];
        else if (punctuation.find(c) == punctuation.npos)
            plain += c;
    }
    return plain;
}

bool IsRude(std::string_view key, const Value& rude) {
    const std::string plain = Undisguise(key);
    // The words point into `plain`, which must outlive them.
    const std::vector<std::string_view> words = engine::Split(plain, ' ');
    const auto isIn = [&plain](const Value& bad) { return plain.find(bad.ToText()) != plain.npos; };
    const auto isWord = [&words](const Value& bad) {
        return std::find(words.begin(), words.end(), bad.ToText()) != words.end();
    };
    return std::ranges::any_of(rude["anywhere"].Items(), isIn) ||
           std::ranges::any_of(rude["words"].Items(), isWord);
}

}  // namespace

std::optional<Nick> ReadNick(std::string_view wanted, const Value& rude) {
    const std::optional<Nick> nick = Read(wanted);
    // A rejected name counts as length 0, so the next line returns before it reads the missing
    // key.
    const std::size_t length = nick ? engine::CountCharacters(nick->shown) : 0;
    if (length < kMinLength || length > SharedRules::kMaxNameLength || IsRude(nick->key, rude)) return {};
    return nick;
}
