/*
 * Builds the objects for limited-time bundles from the server's JSON and resolves their contents.
 * Factory::Get checks an entry's keys, picks a class by level and key, and returns null for an
 * entry it can't use. The constructors only copy values out of the entry. A vehicle kit keeps
 * catalogue ids, which are looked up in GameData anew on each request.
 */
#include "game/economy/kits/Kits.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "game/model/GameData.h"
#include "game/model/catalogue/BodykitData.h"
#include "game/ui/widgets/Countdown.h"
#include "game/util/CollectionExtensions.h"

using CollectionExtensions::ExtractOrDefault;
using engine::Value;

namespace BankKits {
namespace {

bool HasAll(const Value& entry, std::initializer_list<std::string_view> keys) {
    return std::ranges::all_of(keys, [&](std::string_view key) { return entry.Has(key); });
}

template <class Catalogue>
const BodykitData* FindBodykit(const Catalogue& catalogue, std::optional<int> id, std::string_view kind) {
    // A part that the kit lacks is normal and stays silent; only an id without a record is logged.
    // The returned pointer is borrowed from the catalogue's smart pointer, so callers must not
    // delete it.
    if (!id) return nullptr;
    if (const auto* record = catalogue.Find(*id)) return record->get();
    engine::LogError("Can't show vehicle_kit's {0}!", kind);
    return nullptr;
}

}  // namespace

KitData::KitData(Type level, std::string_view key, const Value& entry)
    : Level(level),
      KitEntity(key),
      NeedToShow(ExtractOrDefault<bool>(entry, "needToShow")),
      AvailableFrom(ExtractOrDefault<std::int64_t>(entry, "availableFrom")),
      AvailableTo(ExtractOrDefault<std::int64_t>(entry, "availableTo")),
      id(ExtractOrDefault(entry, "itemId", "")) {}

bool KitData::IsAvailableNow() const {
    // The start counts as inside and the end as outside: with 1000 and 1600, the kit is available
    // at 1000 and 1599 but not at 1600.
    return SecondsUntil(AvailableFrom) <= 0 && SecondsUntil(AvailableTo) > 0;
}

CurrencyKit::CurrencyKit(Type level, std::string_view key, const Value& entry, VQ::PriceCurrency currency)
    : KitData(level, key, entry),
      Currency(currency),
      DisplayedAmount(ExtractOrDefault<int>(entry, "displayedAmount")),
      DailyReward(ExtractOrDefault<int>(entry, "dailyReward")),
      Duration(ExtractOrDefault<int>(entry, "duration")) {}

VehicleKit::VehicleKit(Type level, std::string_view key, const Value& entry) : KitData(level, key, entry) {
    for (const Content part : {Content::Vehicle, Content::Decal, Content::Pattern}) {
        const Value& id = entry["content"][engine::NameOf(part)];
        // Goes through text, so that the id may come as a number or a string. A part without a
        // usable id gets no map entry, which lets Find tell "lacks it" from an id of 0.
        if (const auto number = id.IsNone() ? std::nullopt : ConvertTo<int>(ToText(id)))
            content[part] = *number;
    }
}

std::optional<int> VehicleKit::Find(Content part) const {
    const auto found = content.find(part);
    return found == content.end() ? std::nullopt : std::optional(found->second);
}

const VehicleInfo* VehicleKit::Vehicle() const {
    const std::optional<int> vehicleId = Find(Content::Vehicle);
    const auto* record = vehicleId ? GameData::vehicleInfos.Find(*vehicleId) : nullptr;
    return record ? record->get() : nullptr;
}
const BodykitData* VehicleKit::Camouflage() const {
    return FindBodykit(GameData::patternInfos, Find(Content::Pattern), "camo");
}
const BodykitData* VehicleKit::Decal() const {
    return FindBodykit(GameData::decalInfos, Find(Content::Decal), "decal");
}

std::shared_ptr<Kit> Factory::Get(Type level, std::string_view key, const Value& entry) {
    if (!HasAll(entry, {"needToShow", "availableFrom", "availableTo"})) return nullptr;
    const bool isPro = level == Type::Pro;
    // Gold exists at both levels, silver only at Pro. A silver key at another level passes all the
    // branches below and ends as null.
    if (key == "vequor.gold_kit" || (isPro && key == "vequor.silver_kit")) {
        if (!HasAll(entry, {"displayedAmount", "dailyReward", "duration"})) return nullptr;
        // Only the two keys admitted above get here, so whatever isn't gold is silver.
        const auto currency = key == "vequor.gold_kit" ? VQ::PriceCurrency::Gold : VQ::PriceCurrency::Silver;
        return std::make_shared<CurrencyKit>(level, key, entry, currency);
    }
    if (!isPro && key == "vequor.vip_kit") return std::make_shared<VIPKit>(level, key, entry);
    const bool isVehicle = isPro ? key == "vequor.vehicle_next_kit" || key == "vequor.vehicle_after_next_kit"
                                 : key == "vequor.vehicle_kit";
    return isVehicle ? std::make_shared<VehicleKit>(level, key, entry) : nullptr;
}

}  // namespace BankKits
