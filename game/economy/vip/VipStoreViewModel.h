// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// The VIP store as its page shows it.
class VipStoreViewModel {};
