#pragma once

#include <string>

#include "game/model/records/BankRecords.h"

class IBankModel;
class IProfile;
namespace Bank {
class BankProfileDataModel;
}

/// How long a VIP product lasts for this player now.
struct VipDuration {
    VipDuration(const VequorProduct& product, const IBankModel& bankModel,
                const Bank::BankProfileDataModel& limits, const IProfile& profile);

    int regularDays;
    std::string text;
    std::string oldText;  // the regular duration while an offer or a renewal gives another one, else empty
    bool endsWithOffers = false;  // a running offer names the product
};
