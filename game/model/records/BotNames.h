#pragma once

#include <string>
#include <vector>

/// What bots are called in a battle; the server tells it at the battle's start.
struct BotName {
    std::string name, countryCode;  // the code in lower case
};
using BotNames = std::vector<BotName>;
