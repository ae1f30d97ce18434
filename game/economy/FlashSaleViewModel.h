#pragma once

/// The flash sale as its window shows it.
class FlashSaleViewModel {};
