#pragma once

/// The shop of consumables as its page shows it.
class ConsumablesViewModel {};
