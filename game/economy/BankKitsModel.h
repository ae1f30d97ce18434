#pragma once

/// The kits that the bank offers.
class BankKitsModel {};
