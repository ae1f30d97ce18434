/*
 * Answers the bank's questions about products without keeping state: what is on sale, which sprite
 * stands for a pack and which amounts its cell shows. The catalogue is read afresh on each call,
 * so a product's activation counts at once.
 */
#include "game/economy/bank/Products.h"

#include <algorithm>

#include "game/app/Clock.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ui/localization/Localizer.h"

namespace Bank {

std::vector<std::shared_ptr<VequorProduct>> ActiveProducts(const IBankModel& bankModel, ProductType type) {
    std::vector<std::shared_ptr<VequorProduct>> products;
    for (const auto& [id, product] : bankModel.ProductCatalog()) {
        if (product->Type == type && product->IsActive) products.push_back(product);
    }
    return products;
}

bool IsOpen(const IBankModel& bankModel) {
    return std::ranges::any_of(bankModel.ProductCatalog(),
                               [](const auto& entry) { return entry.second->IsActive; });
}

bool IsVipObtainable(const IBankModel& bankModel, const IProfile& profile) {
    // A player who is a VIP already passes even when no VIP product is active.
    return profile.IsPlayerVIP() || !ActiveProducts(bankModel, ProductType::Vip).empty();
}

ProductType CategoryOf(VQ::PriceCurrency currency) {
    return currency == VQ::PriceCurrency::Gold ? ProductType::Gold : ProductType::Silver;
}

std::string PackSpriteName(const VequorProduct& product, int index) {
    if (!product.SpriteName.empty()) return product.SpriteName;
    // The clamp lets callers count past the ends: -1 gives sprite 0, and 7 gives sprite 5.
    return engine::Format("{0}_{1}",
                          AmountOf(product).Currency == VQ::PriceCurrency::Gold ? "gold" : "silver",
                          std::clamp(index, 0, CURRENCY_SPRITE_ORDER_LIMIT));
}

std::string VipSpriteName(const VequorProduct& product) {
    if (!product.SpriteName.empty()) return product.SpriteName;
    return engine::Format("vip_{0}", product.VIPSeconds / Clock::DAY_SECONDS);
}

PackAmounts::PackAmounts(const VequorProduct& product, const BankOffer* offer, bool isSaleGoing)
    : current(AmountOf(product)) {
    // The product's own bonus, dropped during a sale. An offer overwrites it below, sale or not.
    std::int64_t extra = isSaleGoing ? 0 : product.BonusPrice.value_or(VQ::Price()).Value;
    if (offer) {
        // For a pack of 1000 with an offer of 1200, old becomes 1000, current 1200 and extra 200.
        // The subtraction is done in 64 bits, so it cannot overflow an int.
        old = std::exchange(current, offer->Price);
        extra = std::int64_t{current.Value} - old->Value;
    }
    // An offer that gives no more than the regular amount gets no sticker.
    if (extra > 0)
        sticker = GameData::GetCultureSpecificFormatOfNumber(engine::Value(extra).ToInt()) + " " +
                  Localizer::GetText("lblFree");
}

}  // namespace Bank
