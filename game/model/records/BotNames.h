#pragma once

#include <string>
#include <vector>

/// A bot's name, sent by the server at battle start.
struct BotName {
    std::string name, countryCode;  // the code in lower case
};
using BotNames = std::vector<BotName>;
