#pragma once

#include <vector>

#include "game/model/catalogue/VehicleInfo.h"

/// Throws for an item that is not a number.
std::vector<float> ReadNumbers(const engine::Value& list);

/// A kind of module. Its levels cost the same for every vehicle.
class ModuleData : public EntityData {
public:
    ModuleData(const JsonPrefs& data, IProfile& profile);

    ShopItemType Type() const override { return ShopItemType::Module; }

    int GetPriceVal(int level) const;  // 0 for a level that the catalogue has no price for
    VQ::Price GetPrice(int level) const { return VQ::Price::Silver(GetPriceVal(level)); }
    /// Of the next level for the installed vehicle.
    VQ::Price GetPriceForNextUpgrade() const;
    engine::Value ToDictionary() const;

    ModuleType type;
    VehicleInfo::VehicleParameter primaryParameter, secondaryParameter;
    float priceRatio;
    std::vector<float> prices;  // by level
};
