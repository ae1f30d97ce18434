#pragma once

/// What the profile says about the bank.
class BankProfileDataModel {};
