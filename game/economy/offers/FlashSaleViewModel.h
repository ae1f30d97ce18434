// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// The flash sale as its window shows it.
class FlashSaleViewModel {};
