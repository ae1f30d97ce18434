// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// The kits that the bank offers.
class BankKitsModel {};
