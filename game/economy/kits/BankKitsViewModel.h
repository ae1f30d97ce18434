// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// The bank's kits as their page shows them.
class BankKitsViewModel {};
