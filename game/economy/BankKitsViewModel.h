#pragma once

/// The bank's kits as their page shows them.
class BankKitsViewModel {};
