#pragma once

#include "game/economy/bank/BankModel.h"

namespace Bank::BankServerDataParser {

/// From the options. A record that can't be used is logged and skipped.
BankData ParseData(const engine::Value& optionsDict);
/// With the offers of a profile or of its changes in place of the former ones.
BankData WithOffers(BankData bank, const engine::Value& profileDict);
/// From a whole profile. A limit that it doesn't mention counts as reached.
BankProfileDataModel::Limits ParseProfileData(const engine::Value& profileDict);

}  // namespace Bank::BankServerDataParser
