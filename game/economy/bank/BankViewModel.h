// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// The bank as its window shows it.
class BankViewModel {};
