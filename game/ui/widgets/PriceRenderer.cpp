/*
 * Shows a price as text beside one coin image that serves both currencies. The template's sprite
 * and colour are saved before the first change, because a gold price overwrites them and a later
 * silver price needs them back.
 */
#include "game/ui/widgets/PriceRenderer.h"

using VQ::PriceCurrency;

ENGINE_MEMBERS(PriceRenderer, engine::Component) {
    members.Required("imgCurrency", &PriceRenderer::imgCurrency);
    members.Required("lblPrice", &PriceRenderer::lblPrice);
    members.Field("gold", &PriceRenderer::gold);
    members.Field("goldColor", &PriceRenderer::goldColor);
}

void PriceRenderer::OnCreate() {
    // A price may have come before, and a gold coin with it.
    if (!silver) LoadSilver();
}

void PriceRenderer::LoadSilver() {
    silver = Coin{imgCurrency->GetSprite(), imgCurrency->GetColor()};
}

void PriceRenderer::SetPrice(const VQ::Price& value) {
    price = value;
    UpdateElements();
}

void PriceRenderer::UpdateElements() {
    if (!silver) LoadSilver();
    if (price.Currency == PriceCurrency::Gold) {
        // Without a gold sprite the current one stays and only the colour tells the coins apart.
        if (gold) imgCurrency->SetSprite(gold);
        imgCurrency->SetColor(goldColor);
    } else if (price.Currency == PriceCurrency::Silver) {
        imgCurrency->SetSprite(silver->sprite);
        imgCurrency->SetColor(silver->color);
    }
    lblPrice->SetText(price.LocalizedValue());
}
