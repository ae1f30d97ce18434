// A player's language and country.
#pragma once

#include <string>
#include <string_view>

class Player;

/// Of the language that he has chosen, or else that of his game: "en", "ru".
std::string_view LanguageCode(const Player& player);
/// The first of a browser's languages that the game has. `accepted` is "de-AT,de;q=0.9,en;q=0.8".
std::string_view LanguageOfBrowser(std::string_view accepted);
/// His country's name in the reader's language.
std::string CountryName(const Player& player, const Player& reader);
