/*
 * Chooses a language for a player or a browser, and names a player's country in the language of
 * the reader. Whatever gives no known language ends in English.
 */
#include "servers/game/Locale.h"

#include <algorithm>
#include <unicode/uloc.h>
#include <unicode/ustring.h>

#include "engine/base/Text.h"
#include "servers/game/Requests.h"

namespace {

/// In the order of their numbers in the profile ("LanguageIndex"), from 1.
constexpr std::string_view kLanguages[] = {"ru", "en", "de", "fr", "zh", "it", "es", "ko", "vi", "ja"};
constexpr std::string_view kEnglish = kLanguages[1];

}  // namespace

std::string_view LanguageCode(const Player& player) {
    // The profile comes before the state. A number outside 1 to 10 is passed over; 3 gives "de".
    for (const engine::Value& number : {player["LanguageIndex"], player.State("language")}) {
        if (number.ToLong() >= 1 && number.ToLong() <= std::ssize(kLanguages))
            return kLanguages[number.ToLong() - 1];
    }
    return kEnglish;
}

std::string_view LanguageOfBrowser(std::string_view accepted) {
    for (const std::string_view language : engine::Split(accepted, ',')) {
        // "de-AT" is cut to "de". The order in the header decides; the q weights are not read.
        const auto known = std::ranges::find(kLanguages, engine::Trim(language).substr(0, 2));
        if (known != std::end(kLanguages)) return *known;
    }
    return kEnglish;
}

std::string CountryName(const Player& player, const Player& reader) {
    const std::string code(player.State("country").ToText());
    const std::string locale = "_" + (code.empty() ? "001" : code);  // 001 is the world
    const std::string language(LanguageCode(reader));
    UChar wide[64];
    char name[256];
    UErrorCode error = U_ZERO_ERROR;
    int length = uloc_getDisplayCountry(locale.c_str(), language.c_str(), wide, std::size(wide), &error);
    // ICU functions do nothing when the error is already a failure, so one test below covers both
    // calls.
    u_strToUTF8(name, std::size(name), &length, wide, length, &error);
    return U_SUCCESS(error) ? std::string(name, static_cast<std::size_t>(length)) : code;
}
