#pragma once

/// The bonus for the next purchase as its window shows it.
class BonusForPurchaseViewModel {};
