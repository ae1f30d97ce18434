// The adapters for keyed colours and prices, and their options. Without an entry a colour is white and a sprite none.
#pragma once

#include <vector>

#include "engine/graphics/Sprite.h"
#include "game/model/Price.h"
#include "game/ui/binding/adapters/AdapterInfo.h"

/// "KeyToColor"
std::vector<std::unique_ptr<IAdapterInfo>> KeyToColorAdapters();
/// "PriceToSprite", "PriceToColor", "PriceToColorDefined" and "PriceToString"
std::vector<std::unique_ptr<IAdapterInfo>> PriceAdapters();

struct KeyToColorCustomization {
    ENGINE_RECORD(KeyToColorCustomization)
    std::string key;
    engine::Color color;
};

class KeyToColorCustomizableAdapterOptions : public AdapterOptions {
    ENGINE_CLASS(KeyToColorCustomizableAdapterOptions)
public:
    std::vector<KeyToColorCustomization> keyColorCustomizations;
};

struct PriceRendererCustomization {
    ENGINE_RECORD(PriceRendererCustomization)
    VQ::PriceCurrency currencyType = VQ::PriceCurrency::Silver;
    std::shared_ptr<engine::Sprite> currencySprite;
    engine::Color currencyColor;
};

class PriceRendererAdapterOptions : public AdapterOptions {
    ENGINE_CLASS(PriceRendererAdapterOptions)
public:
    std::vector<PriceRendererCustomization> priceRendererCustomizations;
};

struct PriceColor {
    ENGINE_RECORD(PriceColor)
    VQ::PriceCurrency currencyType = VQ::PriceCurrency::Silver;
    engine::Color currencyColor;
};

class PriceToColorCustomizableAdapterOptions : public AdapterOptions {
    ENGINE_CLASS(PriceToColorCustomizableAdapterOptions)
public:
    std::vector<PriceColor> colorOptions;
};
