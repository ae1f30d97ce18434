// What the bank's pages and cells all need to know about products.
#pragma once

#include "game/ports/IBankModel.h"

class IProfile;

namespace Bank {

constexpr int kDefaultSortPriority = 5;
constexpr int CURRENCY_SPRITE_ORDER_LIMIT = 5;

/// In the catalogue's order.
std::vector<std::shared_ptr<VequorProduct>> ActiveProducts(const IBankModel& bankModel, ProductType type);
/// Whether it sells anything at all.
bool IsOpen(const IBankModel& bankModel);
/// Whether a player can be a VIP: he is one, or the bank sells VIP time. Otherwise nothing should speak of it.
bool IsVipObtainable(const IBankModel& bankModel, const IProfile& profile);
/// The money in a pack; 0 silver for a product that holds none.
inline VQ::Price AmountOf(const VequorProduct& product) {
    return product.Price.value_or(VQ::Price());
}
ProductType CategoryOf(VQ::PriceCurrency currency);

/// The product's own, else "gold_3" with that index, clamped to the sprites that there are.
std::string PackSpriteName(const VequorProduct& product, int index);
/// The product's own, else "vip_30".
std::string VipSpriteName(const VequorProduct& product);

/// What a currency pack's cell says.
struct PackAmounts {
    /// `offer` is null unless it applies now. During a sale, packs without an offer show no sticker.
    PackAmounts(const VequorProduct& product, const BankOffer* offer, bool isSaleGoing);

    VQ::Price current;
    std::optional<VQ::Price> old;  // the regular amount, beside an offer
    std::string sticker;           // "200 free"; empty for none
};

}  // namespace Bank
