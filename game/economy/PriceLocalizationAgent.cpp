/*
 * Turns a product id into a price text: it looks the product up in the bank's catalog and formats
 * its cost in its own currency.
 */
#include "game/economy/PriceLocalizationAgent.h"

#include "game/ports/IBankModel.h"
#include "game/util/ValueExtensions.h"

std::string PriceLocalizationAgent::GetLocalizedString(std::string_view itemId) const {
    const auto* product = bankModel.ProductCatalog().Find(itemId);
    if (!product) return "";
    return DecimalExtensions::FormatCurrency((*product)->CostForPlayer, (*product)->Currency);
}
