/*
 * Turns one table of the server's catalogue into an immutable consumable model. The plain fields
 * and the price are read into a record first, with the nested "item" table going through
 * LoadConsumableItemModelFromData. The effects follow, because each is built with the record's id
 * and duration. The finished record is then moved into the model together with the player's
 * profile. The parser keeps no state between calls.
 */
#include "game/consumables/ConsumableDataParser.h"

#include "game/consumables/ConsumableInfoModel.h"
#include "game/util/CollectionExtensions.h"

using CollectionExtensions::ExtractOrDefault;
using engine::Value;

std::shared_ptr<IConsumableInfoModel> ConsumableDataParser::LoadConsumableInfoModelFromData(
    const Value& data, const IProfile& profile) const {
    // Both keys must be present with the right type, even for a consumable that has neither
    // effects nor a battle item. An empty list passes and gives no effects; an empty table passes
    // and gives a disabled item.
    if (!data["effects"].IsList() || !data["item"].IsTable())
        throw engine::Error("it needs a list \"effects\" and a table \"item\"");
    const auto text = [&](std::string_view key) { return ExtractOrDefault(data, key, ""); };
    const auto number = [&](std::string_view key) { return ExtractOrDefault(data, key, 0); };
    const auto flag = [&](std::string_view key) { return ExtractOrDefault(data, key, false); };
    // The default 0 makes number read an int, so these times are whole seconds that only become
    // floats afterwards.
    const auto wholeSeconds = [&](std::string_view key) { return static_cast<float>(number(key)); };

    // Designated initializers have to follow the order in which ConsumableRecord declares its
    // fields, so a new field goes in the same place in both.
    ConsumableRecord record{.id = number("id"),
                            .name = text("name"),
                            .localizationKey = text("localizationKey"),
                            .icon = text("icon"),
                            .templateName = text("prefabName"),
                            .position = number("position"),
                            .availabilityLevel = number("availabilityLevel"),
                            .isHidden = flag("isHidden"),
                            .isVip = flag("isVip"),
                            .isSpecial = flag("isSpecial"),
                            .isSuperWeapon = flag("isSuperWeapon"),
                            .isTutorial = flag("isTutorial"),
                            .price = VQ::Price::FromDictionary(data["price"]),
                            .countToBuy = number("countToBuy"),
                            .maxInBattle = number("maxInBattle"),
                            .lifetime = number("lifetime"),
                            .target = ExtractOrDefault(data, "target", ConsumableTargetType::None),
                            .firstDelay = wholeSeconds("firstDelay"),
                            .reloadTime = wholeSeconds("reloadTime"),
                            .duration = wholeSeconds("duration"),
                            .item = LoadConsumableItemModelFromData(data["item"])};
    // VehicleEffect is built from its entry, while the duration belongs to the whole consumable.
    // It is therefore written into the entry before the effect is constructed: with a duration of
    // 15, every effect is built from an entry that says 15.
    for (Value entry : CollectionExtensions::TablesIn(data["effects"], "effects")) {
        entry.Set("duration", record.duration);
        record.effects.emplace_back(entry, BonusType::Consumable, record.id);
    }
    // The record is moved from here, so nothing may read it afterwards. The model keeps a
    // reference to the profile, not a copy.
    return std::make_shared<ConsumableInfoModel>(std::move(record), profile);
}

ConsumableItemModel ConsumableDataParser::LoadConsumableItemModelFromData(const Value& item) const {
    // A disabled item takes the defaults of ConsumableItemParameters, which differ from those used
    // below: its radius is 0, while an enabled item without "radius" gets -1.
    if (!ExtractOrDefault(item, "enabled", false)) return ConsumableItemModel();
    const auto number = [&](std::string_view key) { return ExtractOrDefault(item, key, -1.0f); };
    return ConsumableItemModel(
        {.range = number("range"),
         .radius = number("radius"),
         .activationRadius = number("activationRadius"),
         .activationTime = number("activationTime"),
         .interceptionProbability = number("interceptionProbability"),
         .flightDistance = number("flightDistance"),
         .flightSpeed = number("flightSpeed"),
         .captureTime = number("captureTime"),
         .powerContext = ExtractOrDefault(item, "context", DamageCalcContext::None),
         .powerParameter = ExtractOrDefault(item, "parameter", VehicleEffect::ParameterType::None),
         .powerModifier = ExtractOrDefault(item, "modifier", VehicleEffect::ModifierType::Sum),
         .powerValue = number("value")});
}
