/*
 * Turns the country code kept in a player's state into a display name through ICU, written in the
 * language of the reader, whose code comes from the catalogue by LanguageIndex.
 */
#include "servers/game/features/Locale.h"

#include <unicode/uloc.h>
#include <unicode/ustring.h>

#include "servers/game/Requests.h"

std::string LanguageCode(const Call& call, const Player& player) {
    return std::string(call.catalogue.PasswordPage(player["LanguageIndex"].ToLong())["code"].ToText());
}

std::string CountryName(Call& call, const Player& player, const Player& reader) {
    const std::string code(player.State("country").ToText());
    const std::string locale = "_" + (code.empty() ? "001" : code);  // 001 is the world
    const std::string language = LanguageCode(call, reader);
    UChar wide[64];
    char name[256];
    UErrorCode error = U_ZERO_ERROR;
    int length = uloc_getDisplayCountry(locale.c_str(), language.c_str(), wide, std::size(wide), &error);
    // ICU calls do nothing once error holds a failure, so the single check below covers both.
    u_strToUTF8(name, std::size(name), &length, wide, length, &error);
    return U_SUCCESS(error) ? std::string(name, static_cast<std::size_t>(length)) : code;
}
