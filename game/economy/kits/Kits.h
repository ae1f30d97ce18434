// Kits are bundles that the server offers a player for a limited time, in the profile's section "Kits":
//
//     {"Newbie": {"vequor.gold_kit": {"needToShow": true, "itemId": "...", "availableFrom": ..., ...}}, "Pro": {...}}
//
// These are the objects that the profile keeps of them; the bank's cards have models of their own.
#pragma once

#include <map>

#include "game/model/Price.h"
#include "game/model/records/BankKits.h"

class BodykitData;
class VehicleInfo;

namespace BankKits {

ENGINE_ENUM(Content, Vehicle = 0, Decal = 1, Pattern = 2)

class KitData : public Kit {
public:
    KitData(Type level, std::string_view key, const engine::Value& entry);
    const std::string& ID() const override { return id; }
    bool IsAvailableNow() const;

    const Type Level;
    const std::string KitEntity;  // its key: "vequor.gold_kit"
    const bool NeedToShow;
    const std::int64_t AvailableFrom, AvailableTo;  // in seconds since 1970; the second is outside

private:
    const std::string id;  // of the product that sells it
};

class VIPKit : public KitData {
public:
    using KitData::KitData;
};

class CurrencyKit : public KitData {
public:
    CurrencyKit(Type level, std::string_view key, const engine::Value& entry, VQ::PriceCurrency currency);

    const VQ::PriceCurrency Currency;
    const int DisplayedAmount, DailyReward, Duration;
};

class VehicleKit : public KitData {
public:
    VehicleKit(Type level, std::string_view key, const engine::Value& entry);
    /// The catalogue id of that part of it.
    std::optional<int> Find(Content part) const;

    // --- The catalogue's records of its parts; null for a part that it lacks. An unknown paint id is logged.
    const VehicleInfo* Vehicle() const;
    const BodykitData* Camouflage() const;
    const BodykitData* Decal() const;

private:
    std::map<Content, int> content;
};

/// Knows which kinds each level has. An entry that lacks a key of its kind gives no kit.
class Factory : public IFactory {
public:
    std::shared_ptr<Kit> Get(Type level, std::string_view key, const engine::Value& entry) override;
};

}  // namespace BankKits
