/*
 * Turns the server's vehicle section into the shared tables of GameData. Load takes one list after
 * another out of the section, builds typed records from it and replaces the matching table.
 * Discounts come last because they are attached to records that must exist by then. A list that is
 * missing or malformed leaves its earlier table in place. ApplyDiscounts works only on the tables
 * in GameData, so it can run again with newer offers without another load.
 */
#include "game/model/catalogue/CatalogueLoader.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/BodykitData.h"
#include "game/model/catalogue/ModuleData.h"
#include "game/util/CollectionExtensions.h"
#include "game/util/JsonPrefs.h"

using namespace engine;
using CollectionExtensions::TablesIn;

namespace {

/// Removes a list from the catalogue and returns it; logs an error and returns null when it is missing.
Value TakeList(Value& vehiclesData, std::string_view key, std::string_view name) {
    // Fetched before the removal below, because the key can't be looked up afterwards.
    const Value list = vehiclesData[key];
    if (!vehiclesData.Remove(key))
        LogError("No {0} info presented in data received from server!", name);
    else if (!list.IsList())
        LogError("Invalid {0} info format in server data", name);
    // An entry of another type is removed too but comes back as null, so callers need only the
    // IsNone check. An empty list passes: for vehicles it leads to an empty table.
    return list.IsList() ? list : Value();
}

// Keys the records by their own Id. T must be constructible from JsonPrefs and the profile, and
// may throw Error to reject an entry.
template <class T>
GameData::Records<T> ReadRecords(const Value& list, IProfile& profile) {
    GameData::Records<T> records;
    for (const Value& entry : TablesIn(list, "the catalogue")) {
        // The try is inside the loop so that a throwing constructor, such as that of a vehicle
        // without a name, costs one record and not the whole list.
        try {
            const auto record = std::make_shared<T>(JsonPrefs(entry), profile);
            records.Set(record->Id(), record);
        } catch (const Error& error) {
            LogError("A record of the catalogue is left out: {0}: {1}", error.what(), ToText(entry));
        }
    }
    return records;
}

template <class T>
void ReadDiscounts(const JsonPrefs& options, std::string_view path, GameData::Records<T>& records) {
    // Cleared first, since a discount that is no longer offered would otherwise stay on its
    // record.
    for (const auto& [id, record] : records)
        record->SetDiscount({});
    const Value offers = options.ValueObjectList(path);
    for (const Value& offer : offers.Items()) {
        const JsonPrefs entry(offer);
        // An offer for an unknown id is ignored. With two offers for one id, the later one wins.
        if (auto* record = records.Find(entry.ValueInt("id", -1)))
            (*record)->SetDiscount(DiscountInfo(entry));
    }
}

// The result points to the same record objects as the table, so a discount set through the table
// shows here too. It has to be rebuilt whenever the table is replaced, or it would go on holding
// the old records.
template <class T>
GameData::Sorted<T> SortByPosition(const GameData::Records<T>& records) {
    GameData::Sorted<T> sorted;
    for (const auto& [id, record] : records)
        sorted.push_back(record);
    // A stable sort keeps records of equal position in the table's order.
    std::stable_sort(sorted.begin(), sorted.end(),
                     [](const auto& a, const auto& b) { return a->Position() < b->Position(); });
    return sorted;
}

}  // namespace

void CatalogueLoader::Load() {
    LoadVehicleInfos();
    LoadModuleInfos();
    LoadPatternInfos();
    LoadDecalInfos();
    LoadNonConsumableInfos();
    ApplyDiscounts(options);
}

void CatalogueLoader::ApplyDiscounts(const JsonPrefs& data) {
    ReadDiscounts(data, "DiscountOfferItems/TankOffers", GameData::vehicleInfos);
    ReadDiscounts(data, "DiscountOfferItems/PatternOffers", GameData::patternInfos);
    ReadDiscounts(data, "DiscountOfferItems/DecalOffers", GameData::decalInfos);
}

void CatalogueLoader::LoadVehicleInfos() {
    const Value list = TakeList(vehiclesData, "tanks", "Tanks");
    if (list.IsNone()) return;
    GameData::vehicleInfos = ReadRecords<VehicleInfo>(list, profile);
    GameData::vehiclesSortedByPosition = SortByPosition(GameData::vehicleInfos);
}

// All or nothing, unlike the lists of records: one bad section rejects the whole module data. The
// first element of the list is a table that holds every section.
void CatalogueLoader::LoadModuleInfos() {
    const Value list = TakeList(vehiclesData, "modules", "Module");
    if (list.IsNone()) return;
    const Value& description = list[0];
    const auto isComplete = [&description](ModuleType type) {
        return description[ModuleKey(type, "Info")].IsTable();
    };
    try {
        if (!std::all_of(std::begin(kModuleTypes), std::end(kModuleTypes), isComplete) ||
            !description["speedupPrices"].IsList() || !description["inventionTime"].IsList())
            throw Error("a section is missing");
        auto prices = ReadNumbers(description["speedupPrices"]);
        auto times = ReadNumbers(description["inventionTime"]);
        decltype(GameData::moduleInfos) infos;
        for (const ModuleType type : kModuleTypes)
            infos.Set(type, std::make_shared<ModuleData>(
                                JsonPrefs(Value(description[ModuleKey(type, "Info")])), profile));
        // Published only after everything has parsed. An exception above, for example from a price
        // that is not a number, leaves all three tables as they were.
        GameData::moduleSpeedupPrices = std::move(prices);
        GameData::moduleInventionTimes = std::move(times);
        GameData::moduleInfos = std::move(infos);
    } catch (const Error& error) {
        LogError("Invalid Module info format in server data: {0}", error.what());
    }
}

void CatalogueLoader::LoadPatternInfos() {
    const Value list = TakeList(vehiclesData, "patterns", "patterns");
    if (list.IsNone()) return;
    LogInfo("ImportComponentsPatternData");
    GameData::patternInfos = ReadRecords<PatternData>(list, profile);
    constexpr Game rocketTitles = Game::Fenlow | Game::Trandel | Game::Skellan | Game::Rotmire;
    // The gain is stored as a percentage: a record with 0.05 gives 5. The titles above take it
    // from the rocket damage, the others from the damage. When the camouflage is absent, the
    // earlier gain stays.
    if (const auto* free = GameData::patternInfos.Find(GameData::CurGameFreeVehicleCamoId()))
        GameData::FreeVehicleCamoGain =
            100 * (GameData::IsGame(rocketTitles) ? (*free)->RocketDamage() : (*free)->Damage());
    else
        LogWarning("patternInfos doesn't contain free camo ID {0}", GameData::CurGameFreeVehicleCamoId());
}

void CatalogueLoader::LoadDecalInfos() {
    const Value list = TakeList(vehiclesData, "decals", "decals");
    if (list.IsNone()) return;
    LogInfo("ImportComponentsDecalData");
    GameData::decalInfos = ReadRecords<DecalData>(list, profile);
    GameData::decalsSortedByPosition = SortByPosition(GameData::decalInfos);
}

void CatalogueLoader::LoadNonConsumableInfos() {
    // This section is optional, so its absence is tested here, before TakeList would log it as an
    // error.
    if (!vehiclesData.Has("nonConsumables")) return;
    const Value list = TakeList(vehiclesData, "nonConsumables", "nonConsumables");
    if (list.IsNone()) return;
    GameData::nonConsumableInfos.Clear();
    for (const Value& entry : TablesIn(list, "nonConsumables")) {
        const NonConsumableInfo info(entry);
        // The first entry with an id is kept. Entries that lack an id all read as 0, so the second
        // of those is reported here as well.
        if (GameData::nonConsumableInfos.Has(info.id))
            LogError("There are two battle items with the id {0}", info.id);
        else
            GameData::nonConsumableInfos.Set(info.id, info);
    }
    GameData::nonConsumableInfo = NonConsumableInfo::FromList(list);
}
