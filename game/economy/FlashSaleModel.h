#pragma once

/// The running flash sale.
class FlashSaleModel {};
