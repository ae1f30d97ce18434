#pragma once

#include <string>

#include "game/model/Price.h"

/// What a bought kit gave, until the player has seen it.
class KitAwardData {
public:
    std::string ID;
    VQ::Price Price;
};
