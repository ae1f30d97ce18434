/*
 * Builds the display text of a price once, in the constructor, so a later change of Value or
 * Currency does not reach PriceString.
 */
#include "game/socialnet/SocialPrice.h"

#include "engine/base/Culture.h"
#include "engine/base/Format.h"

SocialPrice::SocialPrice(float value, SocialCurrency currency) : Value(value), Currency(currency) {
    // Indexed by the enum's number, so the order here must follow SocialCurrency.
    static constexpr const char* kWords[] = {"мэйликов", "ОК", "голосов", "$"};
    const char* const pattern = currency == SocialCurrency::Dollar ? "{1}{0}" : "{0} {1}";
    PriceString =
        engine::Format(engine::Culture::Device(), pattern, {value, kWords[static_cast<int>(currency)]});
}
