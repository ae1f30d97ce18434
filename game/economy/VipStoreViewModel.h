#pragma once

/// The VIP store as its page shows it.
class VipStoreViewModel {};
