#pragma once

#include "game/economy/bank/BankModel.h"

namespace Bank::BankServerDataParser {

/// From the options. A record that can't be used is logged and skipped.
BankData ParseData(const engine::Value& optionsDict);
/// From a whole profile. A limit that it doesn't mention counts as reached.
BankProfileDataModel::Limits ParseProfileData(const engine::Value& profileDict);

}  // namespace Bank::BankServerDataParser
