// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// The shop of consumables as its page shows it.
class ConsumablesViewModel {};
