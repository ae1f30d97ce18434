// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// The running flash sale.
class FlashSaleModel {};
