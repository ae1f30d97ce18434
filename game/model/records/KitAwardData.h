#pragma once

#include <string>

#include "game/model/Price.h"

/// The contents of a purchased kit, kept until the player has seen them.
class KitAwardData {
public:
    std::string ID;
    VQ::Price Price;
};
