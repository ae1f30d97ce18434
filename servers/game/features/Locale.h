// A player's language and country.
#pragma once

#include <string>

class Call;
class Player;

/// Of the language that he plays in: "en", "ru".
std::string LanguageCode(const Call& call, const Player& player);
/// His country's name in the reader's language.
std::string CountryName(Call& call, const Player& player, const Player& reader);
