#pragma once

/// The bank as its window shows it.
class BankViewModel {};
