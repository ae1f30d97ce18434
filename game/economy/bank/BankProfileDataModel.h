// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// What the profile says about the bank.
class BankProfileDataModel {};
