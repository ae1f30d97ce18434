#include "game/model/catalogue/BodykitData.h"

#include <cmath>

#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/util/CollectionExtensions.h"
#include "game/util/JsonPrefs.h"

using namespace engine;
using CollectionExtensions::ExtractOrDefault;
using VehicleParameter = VehicleInfo::VehicleParameter;

PurchasedPattern::PurchasedPattern(int id, double lifetime)
    : id(id), lifetime(lifetime), deathTime(GameData::CurrentTimeStamp() + lifetime * 3600) {}

PurchasedPattern PurchasedPattern::FromDictionary(const Value& dict) {
    PurchasedPattern stored(ExtractOrDefault<int>(dict, "id"), ExtractOrDefault<double>(dict, "lifetime"));
    stored.deathTime = ExtractOrDefault<double>(dict, "deathTime");
    return stored;
}
Value PurchasedPattern::ToDictionary() const {
    return Value::Table({{"id", id}, {"lifetime", lifetime}, {"deathTime", deathTime}});
}

float PurchasedPattern::RemainingTimeInSecondsFloat() const {
    return static_cast<float>(deathTime - GameData::CurrentTimeStamp());
}
std::int64_t PurchasedPattern::CorrectedDeathTimeLong() const {
    return Value(std::ceil(deathTime + GameData::TIME_BUGFIX_1970_SECONDS)).ToLong();
}

BodykitData::BodykitData(const JsonPrefs& data, IProfile& profile)
    : EntityData(data, profile), lifetime(data.ValueDouble("lifetime")) {
    parameters[VehicleParameter::Armor] = data.ValueFloat("armorGain");
    parameters[VehicleParameter::Damage] = data.ValueFloat("damageGain");
    parameters[VehicleParameter::RocketDamage] = data.ValueFloat("rocketDamageGain");
    parameters[VehicleParameter::Speed] = data.ValueFloat("speedGain");
    parameters[VehicleParameter::RoF] = data.ValueFloat("rofGain");
    parameters[VehicleParameter::IRCMRoF] = data.ValueFloat("ircmRofGain");

    const Value prices = data.ValueObjectList("pricesToGroups");
    for (const Value& price : prices.Items())
        pricesToGroups.push_back(VQ::Price::FromDictionary(price));
}

std::optional<VQ::Price> BodykitData::Price() const {
    const auto installed = profile.InstalledVehicleInfo();
    if (!installed) return VQ::Price::Gold(0);
    const auto group = static_cast<std::size_t>(installed->vehicleGroup - 1);
    if (group >= pricesToGroups.size()) return EntityData::Price();
    return pricesToGroups[group];
}
