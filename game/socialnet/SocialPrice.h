#pragma once

#include <string>

#include "game/ports/ISocialService.h"

/// A price in a network's currency.
struct SocialPrice {
    SocialPrice(float value, SocialCurrency currency);

    float Value;
    SocialCurrency Currency;
    std::string PriceString;  // in the device's culture: "5 голосов", "$0.99"
};

/// An item that is sold through a network.
struct SocialGoods {
    std::string id, name;
    SocialPrice price;
};
