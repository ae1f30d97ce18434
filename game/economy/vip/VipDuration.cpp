/*
 * Chooses the duration text for a VIP product: a running offer comes before a renewal, and a
 * renewal counts for a player who is already VIP.
 */
#include "game/economy/vip/VipDuration.h"

#include <algorithm>

#include "game/app/Clock.h"
#include "game/economy/bank/BankModel.h"
#include "game/model/IProfile.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/widgets/Countdown.h"

VipDuration::VipDuration(const VequorProduct& product, const IBankModel& bankModel,
                         const Bank::BankProfileDataModel& limits, const IProfile& profile)
    : regularDays(product.VIPSeconds / Clock::DAY_SECONDS),
      text(Localizer::GetText(engine::Format("lblVipOfferTime{0}", regularDays))) {
    const auto offer = std::ranges::find(bankModel.VipOffers(), product.ID, &VIPOffer::ID);
    const auto renewal = std::ranges::find(bankModel.VipRenewals(), product.ID, &VIPRenewal::ID);
    // Set before the limit is checked, so callers learn of a running offer even when its discount
    // no longer applies.
    endsWithOffers = offer != bankModel.VipOffers().end() && SecondsUntil(bankModel.OffersEndTime()) > 0;
    if (limits.IsVipDiscountLimitReached()) return;

    std::int64_t days = regularDays;
    // An offer adds days, while a renewal replaces them: 7 regular days with a DurationDiff of 3
    // make 10, and oldText then keeps the text for 7.
    if (endsWithOffers)
        days += offer->DurationDiff;
    else if (profile.IsPlayerVIP() && renewal != bankModel.VipRenewals().end())
        days = renewal->NewDurationInSeconds / Clock::DAY_SECONDS;
    if (days != regularDays) oldText = std::exchange(text, Localizer::GetText("lblVipOfferDays", days));
}
