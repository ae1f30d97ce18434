/*
 * Turns identifier-style names into display text by looking at the case of neighbouring letters.
 * Only ASCII letters count, whatever the locale.
 */
#include "game/util/EnumExtensions.h"

namespace EnumExtensions {
namespace {

bool IsUpper(char letter) {
    return letter >= 'A' && letter <= 'Z';
}
bool IsLower(char letter) {
    return letter >= 'a' && letter <= 'z';
}
bool IsLetter(char letter) {
    return IsUpper(letter) || IsLower(letter);
}

}  // namespace

std::string ToFriendlyString(std::string_view name) {
    std::string words;
    for (std::size_t i = 0; i < name.size(); ++i) {
        const char letter = name[i], before = i > 0 ? name[i - 1] : ' ';
        const bool beginsWord = IsUpper(letter) && i + 1 < name.size() && IsLower(name[i + 1]);
        if (i > 0 && ((IsUpper(before) && beginsWord) || (!IsUpper(before) && IsUpper(letter)) ||
                      (IsLetter(before) && !IsLetter(letter))))
            words += ' ';
        words += letter;
    }
    return words;
}

std::string ToAbbreviationString(std::string_view name) {
    // The first character is kept even if it is not a capital; an empty name gives an empty
    // result.
    std::string initials(name.substr(0, 1));
    for (const char letter : name.substr(initials.size())) {
        if (IsUpper(letter)) initials += letter;
    }
    return initials;
}

}  // namespace EnumExtensions
