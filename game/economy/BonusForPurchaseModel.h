#pragma once

/// The bonus for the next purchase.
class BonusForPurchaseModel {};
