/*
 * Reads a kind of module with its price list and works out what an upgrade costs. The stored
 * prices are base values by level; GetPriceVal multiplies them by the ratio, and the other price
 * methods go through it.
 */
#include "game/model/catalogue/ModuleData.h"

#include "engine/base/Format.h"
#include "game/model/IProfile.h"
#include "game/model/profile/VehicleUpgrades.h"
#include "game/util/Conversion.h"
#include "game/util/JsonPrefs.h"
#include "game/util/MiscTools.h"

using namespace engine;
using VehicleParameter = VehicleInfo::VehicleParameter;

namespace {

template <class E>
E ReadName(const JsonPrefs& data, std::string_view key) {
    return MiscTools::GetParsedEnumValue(data.ValueString(key), E::None, true, true);
}

}  // namespace

std::vector<float> ReadNumbers(const Value& list) {
    std::vector<float> numbers;
    for (const Value& item : list.Items()) {
        const auto number = ConvertTo<float>(item);
        // Throws instead of skipping the item, because the index is the level: a gap would shift
        // the later prices down by one.
        if (!number) throw Error("a list of numbers holds " + ToText(item));
        numbers.push_back(*number);
    }
    return numbers;
}

ModuleData::ModuleData(const JsonPrefs& data, IProfile& profile)
    : EntityData(data, profile),
      type(ReadName<ModuleType>(data, "type")),
      primaryParameter(ReadName<VehicleParameter>(data, "primaryParameter")),
      secondaryParameter(ReadName<VehicleParameter>(data, "secondaryParameter")),
      priceRatio(data.ValueFloat("priceRatio")),
      prices(ReadNumbers(data.ValueObjectList("prices"))) {}

int ModuleData::GetPriceVal(int level) const {
    // Covers the step past the last level too: with 5 prices, level 5 costs 0.
    if (level < 0 || level >= static_cast<int>(prices.size())) return 0;
    return Value(prices[static_cast<std::size_t>(level)] * priceRatio).ToInt();
}
VQ::Price ModuleData::GetPriceForNextUpgrade() const {
    const auto installed = profile.InstalledVehicleUpgrades();
    // No installed vehicle counts as level -1, so the price shown is that of level 0. The cast of
    // the size to int below matters: compared as unsigned, -1 would be larger than any size.
    const int level = installed ? installed->GetModuleLevel(type) : -1;
    return level < static_cast<int>(prices.size()) ? GetPrice(level + 1) : VQ::Price::Silver(0);
}

Value ModuleData::ToDictionary() const {
    Value list = Value::List();
    for (const float price : prices)
        list.Add(price);
    // The ratio is written as text with two decimals, 1.5 as "1.50", while the prices remain
    // numbers.
    return Value::Table({{"type", NameOf(type)},
                         {"primaryParameter", NameOf(primaryParameter)},
                         {"secondaryParameter", NameOf(secondaryParameter)},
                         {"priceRatio", Format("{0:0.00}", priceRatio)},
                         {"prices", list}});
}
