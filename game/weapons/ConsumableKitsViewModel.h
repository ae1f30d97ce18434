#pragma once

/// The shop of kits as its page shows it.
class ConsumableKitsViewModel {};
