// GameData: loading the catalogue. Invalid records are logged and skipped.
#include <algorithm>

#include "engine/base/Culture.h"
#include "engine/base/Log.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/BodykitData.h"
#include "game/model/catalogue/MapInfo.h"
#include "game/model/catalogue/ModuleData.h"
#include "game/ports/IMatchmakerSettings.h"
#include "game/util/CollectionExtensions.h"
#include "game/util/JsonPrefs.h"

using namespace engine;
using CollectionExtensions::TablesIn;

namespace {

/// Removes a list from the catalogue and returns it; logs an error and returns null when it is missing.
Value TakeList(Value& vehiclesData, std::string_view key, std::string_view name) {
    const Value list = vehiclesData[key];
    if (!vehiclesData.Remove(key))
        LogError("No {0} info presented in data received from server!", name);
    else if (!list.IsList())
        LogError("Invalid {0} info format in server data", name);
    // A missing key and a value of the wrong type both come back as none, so callers need a single
    // IsNone test to keep what they had. The key is gone from vehiclesData either way.
    return list.IsList() ? list : Value();
}

// Builds each record from its own table and files it under the id it reports. The try sits inside
// the loop so that one bad record costs itself and not the whole list. Exceptions other than Error
// pass through to LoadServerOptions, which gives up the section but still reads the others.
template <class T>
GameData::Records<T> ReadRecords(const Value& list, IProfile& profile) {
    GameData::Records<T> records;
    for (const Value& entry : TablesIn(list, "the catalogue")) {
        try {
            const auto record = std::make_shared<T>(JsonPrefs(entry), profile);
            records.Set(record->Id(), record);
        } catch (const Error& error) {
            LogError("A record of the catalogue is left out: {0}: {1}", error.what(), ToText(entry));
        }
    }
    return records;
}

// The offers come from the options, not from the catalogue, and are matched by id, so the records
// must be filled first. An offer without an id looks up -1, and one whose id matches no record is
// dropped without a log.
template <class T>
void ReadDiscounts(const JsonPrefs& options, std::string_view path, GameData::Records<T>& records) {
    const Value offers = options.ValueObjectList(path);
    for (const Value& offer : offers.Items()) {
        const JsonPrefs entry(offer);
        if (auto* record = records.Find(entry.ValueInt("id", -1)))
            (*record)->SetDiscount(DiscountInfo(entry));
    }
}

// The result shares its records with the map, so a discount set on one shows in both. The stable
// sort keeps the server's order among equal positions: ids 7, 8, 9 at positions 2, 1, 2 come out
// as 8, 7, 9.
template <class T>
GameData::Sorted<T> SortByPosition(const GameData::Records<T>& records) {
    GameData::Sorted<T> sorted;
    for (const auto& [id, record] : records)
        sorted.push_back(record);
    std::stable_sort(sorted.begin(), sorted.end(),
                     [](const auto& a, const auto& b) { return a->Position() < b->Position(); });
    return sorted;
}

}  // namespace

void GameData::LoadCatalogue(Value vehiclesData, const JsonPrefs& options) {
    LoadVehicleInfos(vehiclesData, options);
    LoadModuleInfos(vehiclesData);
    LoadPatternInfos(vehiclesData, options);
    LoadDecalInfos(vehiclesData, options);
    LoadNonConsumableInfos(vehiclesData);
}

// A missing list leaves the previous vehicles in place. The sorted vector points to the same
// records, so it has to be rebuilt whenever vehicleInfos is replaced; otherwise it would go on
// holding the old ones.
void GameData::LoadVehicleInfos(Value& vehiclesData, const JsonPrefs& options) {
    const Value list = TakeList(vehiclesData, "tanks", "Tanks");
    if (list.IsNone()) return;
    vehicleInfos = ReadRecords<VehicleInfo>(list, *profile);
    ReadDiscounts(options, "DiscountOfferItems/TankOffers", vehicleInfos);
    vehiclesSortedByPosition = SortByPosition(vehicleInfos);
}

void GameData::LoadModuleInfos(Value& vehiclesData) {
    const Value list = TakeList(vehiclesData, "modules", "Module");
    if (list.IsNone()) return;
    // The first element is one table that describes all module types, with a section for each type
    // beside the two number lists.
    const Value& description = list[0];
    const auto isComplete = [&description](ModuleType type) {
        return description[ModuleKey(type, "Info")].IsTable();
    };
    try {
        if (!std::all_of(std::begin(MODULE_TYPES), std::end(MODULE_TYPES), isComplete) ||
            !description["speedupPrices"].IsList() || !description["inventionTime"].IsList())
            throw Error("a section is missing");
        auto prices = ReadNumbers(description["speedupPrices"]);
        auto times = ReadNumbers(description["inventionTime"]);
        decltype(moduleInfos) infos;
        for (const ModuleType type : MODULE_TYPES)
            infos.Set(type, std::make_shared<ModuleData>(
                                JsonPrefs(Value(description[ModuleKey(type, "Info")])), *profile));
        // The globals change only after every part has been read, so an Error above leaves the old
        // prices, times and modules together rather than a mix of old and new.
        moduleSpeedupPrices = std::move(prices);
        moduleInventionTimes = std::move(times);
        moduleInfos = std::move(infos);
    } catch (const Error& error) {
        LogError("Invalid Module info format in server data: {0}", error.what());
    }
}

void GameData::LoadPatternInfos(Value& vehiclesData, const JsonPrefs& options) {
    const Value list = TakeList(vehiclesData, "patterns", "patterns");
    if (list.IsNone()) return;
    patternInfos = ReadRecords<PatternData>(list, *profile);
    ReadDiscounts(options, "DiscountOfferItems/PatternOffers", patternInfos);
    constexpr Game rocketTitles = Game::Fenlow | Game::Trandel | Game::Skellan | Game::Rotmire;
    // The pattern stores a fraction and the gain is in percent, so 0.05 becomes 5. Without the
    // free pattern the gain keeps its earlier value, which is 0 at startup.
    if (const auto* free = patternInfos.Find(CurGameFreeVehicleCamoId()))
        FreeVehicleCamoGain = 100 * (IsGame(rocketTitles) ? (*free)->RocketDamage() : (*free)->Damage());
    else
        LogWarning("patternInfos doesn't contain free camo ID {0}", CurGameFreeVehicleCamoId());
}

void GameData::LoadDecalInfos(Value& vehiclesData, const JsonPrefs& options) {
    const Value list = TakeList(vehiclesData, "decals", "decals");
    if (list.IsNone()) return;
    decalInfos = ReadRecords<DecalData>(list, *profile);
    ReadDiscounts(options, "DiscountOfferItems/DecalOffers", decalInfos);
    decalsSortedByPosition = SortByPosition(decalInfos);
}

void GameData::LoadNonConsumableInfos(Value& vehiclesData) {
    // This section is optional, so its absence is tested before TakeList, which would log it as an
    // error.
    if (!vehiclesData.Has("nonConsumables")) return;
    const Value list = TakeList(vehiclesData, "nonConsumables", "nonConsumables");
    if (list.IsNone()) return;
    nonConsumableInfos.Clear();
    for (const Value& entry : TablesIn(list, "nonConsumables")) {
        const NonConsumableInfo info(entry);
        // The first of two entries with the same id wins.
        if (nonConsumableInfos.Has(info.id))
            LogError("There are two battle items with the id {0}", info.id);
        else
            nonConsumableInfos.Set(info.id, info);
    }
    nonConsumableInfo = NonConsumableInfo::FromList(list);
}

void GameData::LoadSpecialCountries(const Value& countries) {
    if (countries.IsNone()) {
        LogError("Special countries list is null");
        return;
    }
    Value codes = Value::List();
    for (const Value& country : countries.Items()) {
        // Lowercasing in the invariant culture gives the same codes whatever the device's
        // language: "DE" becomes "de".
        if (country.IsText())
            codes.Add(Culture::Invariant().Lower(country.ToText()));
        else
            LogError("A special country is not a string: {0}", ToText(country));
    }
    matchmakerSettings->SetSpecialCountries(codes);
}

void GameData::UpdateAvailableMaps() {
    availableMapsDic.Clear();
    for (const auto& [id, map] : allMapsDic) {
        if (id != MapId::random_map && map->isEnabled && map->IsAvailableByLevel())
            availableMapsDic.Set(id, map);
    }
}
