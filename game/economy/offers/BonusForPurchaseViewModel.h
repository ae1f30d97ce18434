// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// The bonus for the next purchase as its window shows it.
class BonusForPurchaseViewModel {};
