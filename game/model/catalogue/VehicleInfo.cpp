/*
 * Reads a vehicle's base parameters and module upgrades and derives the names of its assets. The
 * constructor fills everything from the data, while ownership is looked up in the profile on each
 * call. Asset names start with the two-digit id, and their form depends on the game title.
 */
#include "game/model/catalogue/VehicleInfo.h"

#include <algorithm>
#include <array>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/util/CollectionExtensions.h"
#include "game/util/JsonPrefs.h"
#include "game/util/MiscTools.h"

using namespace engine;
using CollectionExtensions::ExtractOrDefault;

// Reads the same two keys that ToDictionary writes; change them together.
VehicleInfo::ModuleUpgrade VehicleInfo::ModuleUpgrade::FromDictionary(const Value& dict) {
    return {ExtractOrDefault<float>(dict, "primaryGain"), ExtractOrDefault<float>(dict, "secondaryGain")};
}
Value VehicleInfo::ModuleUpgrade::ToDictionary() const {
    return Value::Table({{"primaryGain", primaryGain}, {"secondaryGain", secondaryGain}});
}

// Spaces in the name become no-break spaces, which keeps it on one line in texts. The sprite and
// legacy template names contain the name in this form too.
VehicleInfo::VehicleInfo(const JsonPrefs& data, IProfile& profile)
    : EntityData(data, profile),
      vehicleName(ReplaceAll(data.ValueString("tankName"), " ", "\u00A0")),
      vehicleGroup(data.ValueInt("tankGroup")),
      isIgnoringCritHits(data.ValueInt("ignoringCritHits") > 0),
      tankType(MiscTools::GetParsedEnumValue(data.ValueString("tankType"), TankType::Light, false, true)) {
    // ReadRecords catches this and leaves the vehicle out of the catalogue.
    if (vehicleName.empty()) throw Error(Format("vehicle {0} has no name", Id()));

    baseParams[VehicleParameter::Armor] = data.ValueFloat("baseArmor");
    baseParams[VehicleParameter::Damage] = data.ValueFloat("baseDamage");
    baseParams[VehicleParameter::RocketDamage] = data.ValueFloat("baseRocketDamage");
    baseParams[VehicleParameter::Speed] = data.ValueFloat("baseSpeed");
    baseParams[VehicleParameter::RoF] = data.ValueFloat("baseROF");
    baseParams[VehicleParameter::IRCMRoF] = data.ValueFloat("baseIrcmRof");

    for (const ModuleType type : kModuleTypes) {
        // Creates the entry even when the data has no upgrades, so each type in kModuleTypes has a
        // list, possibly empty. The steps keep the order of the data.
        std::vector<ModuleUpgrade>& steps = moduleUpgrades[type];
        const Value list = data.ValueObjectList(ModuleKey(type, "Upgrades"));
        for (const Value& step : list.Items())
            steps.push_back(ModuleUpgrade::FromDictionary(step));
    }
}

bool VehicleInfo::IsPurchased() const {
    return profile.VehicleUpgrades().Has(Id());
}
bool VehicleInfo::LockCondition() const {
    // A vehicle that the player already owns is never locked, even if its required level is above
    // the player's.
    return EntityData::LockCondition() && !IsPurchased();
}

// The span points into this record and must not outlive it. A type without an entry, such as None,
// gives an empty span.
std::span<const VehicleInfo::ModuleUpgrade> VehicleInfo::ModuleUpgrades(ModuleType type) const {
    const auto* steps = moduleUpgrades.Find(type);
    return steps ? std::span<const ModuleUpgrade>(*steps) : std::span<const ModuleUpgrade>();
}

std::string VehicleInfo::HangarShopItemSprite() const {
    // Id 7 with the name "Fox" gives "07_Fox". All vehicles that are coming soon share one sprite.
    return IsComingSoon() ? "unavailable" : Format("{0:D2}_{1}", Id(), vehicleName);
}
std::string VehicleInfo::TemplateName() const {
    return Format("{0:D2}_{1}", Id(), GameData::InterfaceShortName());
}

// True for the titles whose templates follow the scheme of id, interface name and suffix; the
// others still use legacy names.
bool VehicleInfo::UseProperTemplateName(Game title) {
    using enum Game;
    return std::ranges::any_of(std::array{Pelmora, Velloa, Durnik, Fenlow, Quastel, Merrowin, Velloa2},
                               [title](Game renamed) { return GameData::IsGame(title, renamed); });
}

// For id 7 and the suffix "bot", a title with proper names gets "07_", the interface's short name
// and "_bot", while a legacy title gets just "07". Other legacy names are made of the id, vehicle
// type and vehicle name, with a prefix for one title. The warning gives the proper name to look
// for.
std::string VehicleInfo::TemplateNameFor(std::string_view suffix, Game title) const {
    const std::string proper = Format("{0}_{1}", TemplateName(), suffix);
    if (UseProperTemplateName(title)) return proper;
    LogWarning("A legacy template name is used; the proper one is {0}", proper);
    if (suffix == "bot") return Format("{0:D2}", Id());
    return Format("{0}{1:D2}_{2}_{3}", GameData::IsGame(title, Game::Lorvex) ? "LX_" : "", Id(),
                  GameData::CurrentVehicleTypeString(), vehicleName);
}

std::string VehicleInfo::TemplateNameFor(std::string_view suffix) const {
    return TemplateNameFor(suffix, GameData::CurrentGame);
}

// Both kinds of damage share one key, as do both rates of fire. A parameter without a text gives
// an empty string.
std::string VehicleInfo::GetParameterLocKey(VehicleParameter parameter) {
    switch (parameter) {
        case VehicleParameter::Armor:
            return "ForArmorGain";
        case VehicleParameter::Damage:
        case VehicleParameter::RocketDamage:
            return "ForDamageGain";
        case VehicleParameter::Speed:
            return "ForSpeedGain";
        case VehicleParameter::RoF:
        case VehicleParameter::IRCMRoF:
            return "ForROFGain";
        default:
            return "";
    }
}
