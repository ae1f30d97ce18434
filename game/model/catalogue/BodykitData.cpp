/*
 * Describes the body kits a player can rent for a vehicle: their gains, their price by vehicle
 * group and the time left. BodykitData holds what the server's catalogue says, while
 * PurchasedPattern holds one rental with its end. Rental links the two by looking up this kit
 * among the installed vehicle's upgrades, and the progress and remaining time are worked out from
 * what it finds.
 */
#include "game/model/catalogue/BodykitData.h"

#include <cmath>

#include "game/app/Clock.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/profile/VehicleUpgrades.h"
#include "game/ui/localization/Localizer.h"
#include "game/util/CollectionExtensions.h"
#include "game/util/JsonPrefs.h"

using namespace engine;
using CollectionExtensions::ExtractOrDefault;
using VehicleParameter = VehicleInfo::VehicleParameter;

// The lifetime is in hours and deathTime in seconds: 24 hours end 86400 seconds from now.
PurchasedPattern::PurchasedPattern(int id, double lifetime)
    : id(id), lifetime(lifetime), deathTime(GameData::CurrentTimeStamp() + lifetime * 3600) {}

PurchasedPattern PurchasedPattern::FromDictionary(const Value& dict) {
    PurchasedPattern stored(ExtractOrDefault<int>(dict, "id"), ExtractOrDefault<double>(dict, "lifetime"));
    // The constructor has just set an end counted from now. The stored one must replace it, or a
    // rental would start afresh with each load.
    stored.deathTime = ExtractOrDefault<double>(dict, "deathTime");
    return stored;
}
Value PurchasedPattern::ToDictionary() const {
    return Value::Table({{"id", id}, {"lifetime", lifetime}, {"deathTime", deathTime}});
}

// Subtracts before narrowing to float, since near 1.7 billion a float can only step by 128
// seconds. The result is negative once the rental has ended.
float PurchasedPattern::RemainingTimeInSecondsFloat() const {
    return static_cast<float>(deathTime - GameData::CurrentTimeStamp());
}
std::int64_t PurchasedPattern::CorrectedDeathTimeLong() const {
    // Rounds up, so that a fraction of a second doesn't make the rental end early.
    return Value(std::ceil(deathTime + GameData::TIME_BUGFIX_1970_SECONDS)).ToLong();
}

BodykitData::BodykitData(const JsonPrefs& data, IProfile& profile)
    : EntityData(data, profile),
      lifetime(data.ValueDouble("lifetime")),
      pricesToGroups(ReadPricesToGroups(data)) {
    // Gains are fractions: 0.05 appears as +5% in GetBonusesText.
    parameters[VehicleParameter::Armor] = data.ValueFloat("armorGain");
    parameters[VehicleParameter::Damage] = data.ValueFloat("damageGain");
    parameters[VehicleParameter::RocketDamage] = data.ValueFloat("rocketDamageGain");
    parameters[VehicleParameter::Speed] = data.ValueFloat("speedGain");
    parameters[VehicleParameter::RoF] = data.ValueFloat("rofGain");
    parameters[VehicleParameter::IRCMRoF] = data.ValueFloat("ircmRofGain");
}

// The order matters: the first entry is the price for vehicle group 1, the second for group 2. An
// entry that isn't an object throws and so stops the construction of the kit, because skipping it
// would shift the prices of the groups after it.
std::vector<VQ::Price> BodykitData::ReadPricesToGroups(const JsonPrefs& data) {
    std::vector<VQ::Price> prices;
    const Value list = data.ValueObjectList("pricesToGroups");
    for (const Value& price : list.Items()) {
        if (!price.IsTable()) throw Error("a price of pricesToGroups is not an object");
        prices.push_back(VQ::Price::FromDictionary(price));
    }
    return prices;
}

// The price depends on the installed vehicle's group; without such a vehicle it is 0 gold.
std::optional<VQ::Price> BodykitData::Price() const {
    const auto installed = profile.InstalledVehicleInfo();
    return installed ? GetPrice(installed->vehicleGroup) : VQ::Price::Gold(0);
}

std::optional<VQ::Price> BodykitData::GetPrice(int vehicleGroup) const {
    // Groups count from 1. Group 0 wraps round to a huge index, so the one comparison below
    // catches groups that are too low as well as too high, and both get the general price of
    // EntityData.
    const auto index = static_cast<std::size_t>(vehicleGroup - 1);
    return index < pricesToGroups.size() ? pricesToGroups[index] : EntityData::Price();
}

// Pads to two digits: 7 becomes 07.
std::string BodykitData::IdString() const {
    return Format("{0:D2}", Id());
}

std::string BodykitData::GetBonusesText() const {
    std::string text;
    for (const VehicleParameter parameter : VehicleInfo::kAllParameters) {
        // Lists gains only; a parameter that is unchanged or made worse is left out.
        if (parameters[parameter] <= 0) continue;
        text += Format("{0}+{1}% {2}", text.empty() ? "" : "\n", RoundToInt(parameters[parameter] * 100),
                       Localizer::GetText(VehicleInfo::GetParameterLocKey(parameter)));
    }
    return text;
}

std::string BodykitData::FullLifetimeString() const {
    return Clock::GetTimerString(TruncateToInt(lifetime * Clock::HOUR_SECONDS), false);
}

// Null if no vehicle is installed or if its upgrades hold no rental of this kit, so callers must
// check.
const PurchasedPattern* BodykitData::Rental() const {
    const auto upgrades = profile.InstalledVehicleUpgrades();
    return upgrades ? upgrades->GetPurchasedBodykit(Type(), Id()) : nullptr;
}

// The share of the rental that is left: 0.25 with 6 of 24 hours to go. Without a rental, or with a
// lifetime of zero that can't be divided by, it is 0.
float BodykitData::Progress() const {
    const auto seconds = static_cast<float>(lifetime * Clock::HOUR_SECONDS);
    return Rental() && seconds > 0 ? Rental()->RemainingTimeInSecondsFloat() / seconds : 0;
}

std::string BodykitData::RemainingLifetimeString() const {
    return Rental() ? Clock::GetTimerString(TruncateToInt(Rental()->RemainingTimeInSecondsFloat()), false)
                    : "";
}

// The id counts only in this one game; elsewhere a pattern with the same id is an ordinary one.
bool PatternData::IsForHalloween() const {
    constexpr int HALOWEEN_CAMO_ID_DR = 16;
    return GameData::IsGame(Game::Durnik) && Id() == HALOWEEN_CAMO_ID_DR;
}

// Unlike the Halloween pattern, this decal is recognised in every game, but by 12 in one of them
// and by 11 in the others.
bool DecalData::IsForVictoryDay() const {
    constexpr int VICTORY_DAY_STICKER_ID_DEFAULT = 11, VICTORY_DAY_STICKER_ID_QS = 12;
    return Id() ==
           (GameData::IsGame(Game::Quastel) ? VICTORY_DAY_STICKER_ID_QS : VICTORY_DAY_STICKER_ID_DEFAULT);
}
