/*
 * Keeps one vehicle's upgrade state, converts it to and from the server's dictionary, and answers
 * questions about the delivery of a module. The remaining time is always moduleReadyTime minus the
 * current time stamp, and the waiting checks, progress, price and timer text build on it, so their
 * answers change as the clock runs without a field being written. Nothing here resets
 * awaitedModule when the time is up, which is why the waiting checks test the time as well.
 * Vehicle limits, delivery times and kits come from GameData, which must be loaded before they are
 * asked for.
 */
#include "game/model/profile/VehicleUpgrades.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Log.h"
#include "game/app/Clock.h"
#include "game/model/GameData.h"
#include "game/util/CollectionExtensions.h"

using namespace engine;
using CollectionExtensions::ExtractOrDefault;

VehicleUpgrades::VehicleUpgrades(int vehicleId)
    : vehicleId(vehicleId),
      moduleLevels{{ModuleType::Reloader, 0},
                   {ModuleType::Armor, 0},
                   {ModuleType::Cannon, 0},
                   {ModuleType::Engine, 0},
                   {ModuleType::Tracks, 0}} {}

VehicleUpgrades VehicleUpgrades::GetFullModuleUpgrades(int vehicleId) {
    VehicleUpgrades full(vehicleId);
    // At throws for a vehicle that isn't in the catalogue, whereas IsModuleUpgradedMaximally uses
    // Find and copes with one.
    const auto& info = GameData::vehicleInfos.At(vehicleId);
    for (const ModuleType type : kModuleTypes)
        full.SetModuleLevel(type, info->ModuleUpgradesMaxLevel(type));
    return full;
}

namespace {

ModuleType ParseModule(std::string_view name, bool ignoreCase) {
    // A value that parses but has no name becomes None as well, so ParseModules doesn't store a
    // level under it.
    const auto type = ParseEnum<ModuleType>(name, ignoreCase);
    return type && !NameOf(*type).empty() ? *type : ModuleType::None;
}

}  // namespace

VehicleUpgrades VehicleUpgrades::FromDictionary(const Value& dict) {
    VehicleUpgrades stored(ExtractOrDefault<int>(dict, "tankId"));
    stored.battlesCount = ExtractOrDefault<int>(dict, "battlesCount");
    // Case matters here, unlike for the keys in ParseModules: a name in another case gives None,
    // which means that nothing is awaited.
    stored.awaitedModule = ParseModule(ExtractOrDefault(dict, "awaitedModule", "None"), false);
    stored.moduleReadyTime = ExtractOrDefault<double>(dict, "moduleReadyTime");
    stored.camouflageId = ExtractOrDefault<int>(dict, "camouflageId");
    stored.decalId = ExtractOrDefault<int>(dict, "decalId");
    for (const Value& item : dict["ownedCamouflages"].Items()) {
        const auto camouflage = PurchasedPattern::FromDictionary(item);
        stored.ownedCamouflages.Set(camouflage.id, camouflage);
    }
    for (const Value& item : dict["ownedDecals"].Items()) {
        const PurchasedDecal decal(PurchasedPattern::FromDictionary(item));
        stored.ownedDecals.Set(decal.id, decal);
    }
    // Replaces the five zero entries made by the constructor. A module that the stored table lacks
    // then has no entry: GetModuleLevel still reads it as 0, but ToDictionary leaves it out.
    stored.moduleLevels = ParseModules(dict["moduleLevels"]);
    return stored;
}

VehicleUpgrades::Levels VehicleUpgrades::ParseModules(const Value& dict) {
    Levels levels;
    for (const auto& [key, value] : dict.Members()) {
        const ModuleType type = ParseModule(key, true);
        const auto level = ConvertTo<int>(value);
        // A bad entry is logged and skipped, and the rest of the table is still read.
        if (type != ModuleType::None && level)
            levels.Set(type, *level);
        else
            LogWarning("Can't parse module level: {0} - {1}", key, ToText(value));
    }
    return levels;
}

namespace {

template <class Owned>
Value ToList(const Owned& owned) {
    Value list = Value::List();
    for (const auto& [id, kit] : owned)
        list.Add(kit.ToDictionary());
    return list;
}

}  // namespace

Value VehicleUpgrades::ToDictionary() const {
    Value levels = Value::Table();
    for (const auto& [type, level] : moduleLevels)
        levels.Set(NameOf(type), level);
    // The kit ids go through their getters, so one without an owned kit is written as 0. The ready
    // time is written as it is stored, without the offset that ModuleReadyTime adds.
    return Value::Table({{"tankId", vehicleId},
                         {"awaitedModule", NameOf(awaitedModule)},
                         {"moduleReadyTime", moduleReadyTime},
                         {"camouflageId", CamouflageId()},
                         {"decalId", DecalId()},
                         {"battlesCount", battlesCount},
                         {"ownedCamouflages", ToList(ownedCamouflages)},
                         {"ownedDecals", ToList(ownedDecals)},
                         {"moduleLevels", levels}});
}

int VehicleUpgrades::GetModuleLevel(ModuleType type) const {
    // None has no level, so AwaitedModuleLevel gives 0 when nothing is awaited.
    const int* level = type == ModuleType::None ? nullptr : moduleLevels.Find(type);
    return level ? *level : 0;
}
bool VehicleUpgrades::IsModuleUpgradedMaximally(ModuleType type) const {
    const auto* info = GameData::vehicleInfos.Find(vehicleId);
    // An unknown vehicle counts as fully upgraded, so no upgrades are offered for it.
    return !info || GetModuleLevel(type) >= (*info)->ModuleUpgradesMaxLevel(type);
}
bool VehicleUpgrades::IsAnyModuleCanBePurchasedOrDelivered() const {
    return std::any_of(std::begin(kModuleTypes), std::end(kModuleTypes),
                       [this](ModuleType type) { return !IsModuleUpgradedMaximally(type); });
}

bool VehicleUpgrades::IsWaitingForAnyModule() const {
    return awaitedModule != ModuleType::None && ModuleDeliveryRemainingTimeInSecondsFloat() > 0;
}
bool VehicleUpgrades::IsWaitingForNeededModule(ModuleType type) const {
    return type == awaitedModule && ModuleDeliveryRemainingTimeInSecondsFloat() > 0;
}
double VehicleUpgrades::ModuleReadyTime() const {
    // A time within a millionth of a second of 0 means that none was ordered. It must stay 0,
    // since adding the offset would make it look like a real date.
    return std::abs(moduleReadyTime) <= 0.000001 ? 0 : moduleReadyTime + GameData::TIME_BUGFIX_1970_SECONDS;
}
std::int64_t VehicleUpgrades::ModuleReadyTimeCeiling() const {
    return Value(std::ceil(ModuleReadyTime())).ToLong();
}
float VehicleUpgrades::ModuleDeliveryRemainingTimeInSecondsFloat() const {
    // Subtracts before narrowing to float. Floats near 1.5 billion are 128 apart, so narrowing
    // time stamps of that size first could put the result off by a minute or more.
    return static_cast<float>(moduleReadyTime - GameData::CurrentTimeStamp());
}
int VehicleUpgrades::ModuleDeliveryRemainingTimeInSecondsCeilingInt() const {
    return Value(std::ceil(ModuleDeliveryRemainingTimeInSecondsFloat())).ToInt();
}
float VehicleUpgrades::ModuleDeliveryRemainingTimeInMinutes() const {
    return ModuleDeliveryRemainingTimeInSecondsFloat() / 60;
}
float VehicleUpgrades::AwaitedModuleDeliveryProgress() const {
    // The times are indexed by the level the module has now, before the delivery. With 60 minutes
    // listed and 15 left the result is 0.25. A negative level turns into a huge index here and
    // fails the size check below.
    const auto level = static_cast<std::size_t>(AwaitedModuleLevel());
    const auto& minutes = GameData::moduleInventionTimes;
    return level < minutes.size() && minutes[level] > 0
               ? ModuleDeliveryRemainingTimeInMinutes() / minutes[level]
               : 0;
}
VQ::Price VehicleUpgrades::GetQuickDeliveryPrice() const {
    if (!IsWaitingForAnyModule()) return VQ::Price::Gold(0);
    float minutes = ModuleDeliveryRemainingTimeInMinutes();
    // With a clock that is a little behind, a new delivery would seem longer than it is, and so belong to the next tier.
    const auto level = static_cast<std::size_t>(AwaitedModuleLevel());
    const auto& longest = GameData::moduleInventionTimes;
    // With 60 minutes listed for this level, a measured 60.4 is priced as 60. A level outside the
    // table leaves the minutes as measured.
    if (level < longest.size()) minutes = std::min(minutes, longest[level]);
    return VQ::Price::Gold(GameData::GetQuickDeliveryPrice(minutes));
}
std::string VehicleUpgrades::GetRemainingTimeString() const {
    if (!IsWaitingForAnyModule()) return "";
    // Rounding up shows 1 during the last fraction of a second, not 0 while the module is still on
    // its way.
    return Clock::GetTimerString(ModuleDeliveryRemainingTimeInSecondsCeilingInt(), false);
}

namespace {

/// Adds a rental if there is none yet; ids that are not in the catalogue are ignored.
template <class Owned, class Infos>
void Rent(int id, Owned& owned, const Infos& infos) {
    // An id of 0 or less takes the kit off and rents nothing. An existing rental is kept as it is,
    // not replaced by a new one.
    const auto* info = id > 0 && !owned.Has(id) ? infos.Find(id) : nullptr;
    if (info) owned.Set(id, (*info)->ToPurchased());
}

}  // namespace

void VehicleUpgrades::SetCamouflageById(int id) {
    // The id is stored even if the catalogue lacks it; CamouflageId then gives 0, because no
    // rental was added.
    camouflageId = id;
    Rent(id, ownedCamouflages, GameData::patternInfos);
}
void VehicleUpgrades::SetDecalById(int id) {
    decalId = id;
    Rent(id, ownedDecals, GameData::decalInfos);
}
const PurchasedPattern* VehicleUpgrades::GetPurchasedBodykit(ShopItemType type, int id) const {
    if (type == ShopItemType::Pattern) return ownedCamouflages.Find(id);
    if (type == ShopItemType::Decal) return ownedDecals.Find(id);
    return nullptr;
}
