#pragma once

#include <memory>
#include <vector>

#include "game/model/catalogue/VehicleInfo.h"

/// A camouflage or decal that was rented for one vehicle.
class PurchasedPattern {
public:
    /// A rental that starts now and lasts that many hours.
    PurchasedPattern(int id, double lifetime);
    static PurchasedPattern FromDictionary(const engine::Value& dict);
    engine::Value ToDictionary() const;

    float RemainingTimeInSecondsFloat() const;
    bool IsDead() const { return RemainingTimeInSecondsFloat() <= 0; }
    /// The expiry time, in whole seconds since 1970.
    std::int64_t CorrectedDeathTimeLong() const;

    int id;
    double lifetime;   // in hours
    double deathTime;  // by GameData::CurrentTimeStamp
};
class PurchasedDecal : public PurchasedPattern {
public:
    using PurchasedPattern::PurchasedPattern;
    explicit PurchasedDecal(PurchasedPattern stored) : PurchasedPattern(stored) {}
};

/// A camouflage or decal in the catalogue. It adds a percentage to the base parameters of the vehicle that wears it.
class BodykitData : public EntityData {
public:
    BodykitData(const JsonPrefs& data, IProfile& profile);

    static std::vector<VQ::Price> ReadPricesToGroups(const JsonPrefs& data);

    /// It depends on the group of the installed vehicle.
    std::optional<VQ::Price> Price() const override;
    /// For a vehicle of that group, counted from 1; the plain price for a group that has none.
    std::optional<VQ::Price> GetPrice(int vehicleGroup) const;

    /// "07": its icon's name.
    std::string IdString() const;
    /// A line for each gain: "+5% armour".
    std::string GetBonusesText() const;
    std::string FullLifetimeString() const;

    /// The installed vehicle's rental of this kit; null when it has none.
    const PurchasedPattern* Rental() const;
    /// The remaining part of that rental, from 1 down to 0; 0 and an empty string without a rental.
    float Progress() const;
    std::string RemainingLifetimeString() const;

    float Damage() const { return parameters[VehicleInfo::VehicleParameter::Damage]; }
    float RocketDamage() const { return parameters[VehicleInfo::VehicleParameter::RocketDamage]; }

    double lifetime;                        // of a rental, in hours
    std::vector<VQ::Price> pricesToGroups;  // the first one is of group 1
    VehicleInfo::Parameters parameters;     // 0.05 adds 5 % of the base value
};

class PatternData : public BodykitData {
public:
    using BodykitData::BodykitData;
    ShopItemType Type() const override { return ShopItemType::Pattern; }
    PurchasedPattern ToPurchased() const { return {Id(), lifetime}; }
    bool IsForHalloween() const;
};
class DecalData : public BodykitData {
public:
    using BodykitData::BodykitData;
    ShopItemType Type() const override { return ShopItemType::Decal; }
    PurchasedDecal ToPurchased() const { return {Id(), lifetime}; }
    bool IsForVictoryDay() const;
};
