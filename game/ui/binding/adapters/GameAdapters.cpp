#include "game/ui/binding/adapters/GameAdapters.h"

#include <algorithm>

using engine::Color;
using OptionalPrice = std::optional<VQ::Price>;

ENGINE_MEMBERS(KeyToColorCustomization) {
    members.Field("key", &KeyToColorCustomization::key);
    members.Field("color", &KeyToColorCustomization::color);
}
ENGINE_MEMBERS(KeyToColorCustomizableAdapterOptions, AdapterOptions) {
    members.Field("keyColorCustomizations", &KeyToColorCustomizableAdapterOptions::keyColorCustomizations);
}
ENGINE_MEMBERS(PriceRendererCustomization) {
    members.Field("currencyType", &PriceRendererCustomization::currencyType);
    members.Field("currencySprite", &PriceRendererCustomization::currencySprite);
    members.Field("currencyColor", &PriceRendererCustomization::currencyColor);
}
ENGINE_MEMBERS(PriceRendererAdapterOptions, AdapterOptions) {
    members.Field("priceRendererCustomizations", &PriceRendererAdapterOptions::priceRendererCustomizations);
}
ENGINE_MEMBERS(PriceColor) {
    members.Field("currencyType", &PriceColor::currencyType);
    members.Field("currencyColor", &PriceColor::currencyColor);
}
ENGINE_MEMBERS(PriceToColorCustomizableAdapterOptions, AdapterOptions) {
    members.Field("colorOptions", &PriceToColorCustomizableAdapterOptions::colorOptions);
}

namespace {

/// The first entry for the price's currency; null without one, and without a price.
template <class Entry>
const Entry* EntryFor(const OptionalPrice& price, const std::vector<Entry>& entries) {
    if (!price) return nullptr;
    const auto found = std::ranges::find(entries, price->Currency, &Entry::currencyType);
    return found == entries.end() ? nullptr : &*found;
}

Color KeyToColor(const std::string& key, const KeyToColorCustomizableAdapterOptions& options) {
    const auto& entries = options.keyColorCustomizations;
    const auto found = std::ranges::find(entries, key, &KeyToColorCustomization::key);
    return key.empty() || found == entries.end() ? Color::White() : found->color;
}

std::shared_ptr<engine::Sprite> PriceToSprite(OptionalPrice price,
                                              const PriceRendererAdapterOptions& options) {
    const auto* entry = EntryFor(price, options.priceRendererCustomizations);
    return entry ? entry->currencySprite : nullptr;
}

Color PriceToColor(OptionalPrice price, const PriceRendererAdapterOptions& options) {
    const auto* entry = EntryFor(price, options.priceRendererCustomizations);
    return entry ? entry->currencyColor : Color::White();
}

Color PriceToColorDefined(OptionalPrice price, const PriceToColorCustomizableAdapterOptions& options) {
    const auto* entry = EntryFor(price, options.colorOptions);
    return entry ? entry->currencyColor : Color::White();
}

std::string PriceToString(OptionalPrice price) {
    return price ? price->LocalizedValue() : "";
}

}  // namespace

std::vector<std::unique_ptr<IAdapterInfo>> KeyToColorAdapters() {
    std::vector<std::unique_ptr<IAdapterInfo>> adapters;
    adapters.push_back(MakeAdapter("KeyToColor", &KeyToColor));
    return adapters;
}

std::vector<std::unique_ptr<IAdapterInfo>> PriceAdapters() {
    std::vector<std::unique_ptr<IAdapterInfo>> adapters;
    adapters.push_back(MakeAdapter("PriceToSprite", &PriceToSprite));
    adapters.push_back(MakeAdapter("PriceToColor", &PriceToColor));
    adapters.push_back(MakeAdapter("PriceToColorDefined", &PriceToColorDefined));
    adapters.push_back(MakeAdapter("PriceToString", &PriceToString));
    return adapters;
}
