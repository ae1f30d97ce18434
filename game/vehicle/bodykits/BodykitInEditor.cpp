/*
 * Turns one catalogue entry into a keyed table and back, and registers its fields with the engine.
 * ToDictionary and LoadFromDictionary use the same keys, so what one writes the other can read.
 * The gains run through one shared table of names in all three places, while the prices travel as
 * a list of their own.
 */
#include "game/vehicle/bodykits/BodykitInEditor.h"

#include "game/model/catalogue/BodykitData.h"
#include "game/util/JsonPrefs.h"

using engine::Value;

namespace {

// Pairs each key with a pointer to its member, so that registering, writing and reading can't
// drift apart. A further gain needs a row here as well as its field; renaming a key changes it in
// all three.
constexpr std::pair<std::string_view, float BodykitInEditor::*> kGains[] = {
    {"damageGain", &BodykitInEditor::damageGain},   {"rocketDamageGain", &BodykitInEditor::rocketDamageGain},
    {"armorGain", &BodykitInEditor::armorGain},     {"rofGain", &BodykitInEditor::rofGain},
    {"ircmRofGain", &BodykitInEditor::ircmRofGain}, {"speedGain", &BodykitInEditor::speedGain}};

}  // namespace

ENGINE_MEMBERS(BodykitInEditor, engine::Component) {
    members.Field("id", &BodykitInEditor::id);
    // The registered names of the two flags differ from their keys in the dictionary, "hidden" and
    // "vip".
    members.Field("isHidden", &BodykitInEditor::isHidden);
    members.Field("isVip", &BodykitInEditor::isVip);
    members.Field("availabilityLevel", &BodykitInEditor::availabilityLevel);
    members.Field("position", &BodykitInEditor::position);
    members.Field("lifetime", &BodykitInEditor::lifetime);
    for (const auto& [name, gain] : kGains)
        members.Field(name, gain);
}

Value BodykitInEditor::ToDictionary() const {
    Value dict = Value::Table({{"id", id},
                               {"hidden", isHidden},
                               {"vip", isVip},
                               {"availabilityLevel", availabilityLevel},
                               {"position", position},
                               {"lifetime", lifetime}});
    for (const auto& [name, gain] : kGains)
        dict.Set(name, this->*gain);
    Value prices = Value::List();
    for (const VQ::Price& price : pricesToGroups)
        prices.Add(price.ToDictionary());
    dict.Set("pricesToGroups", prices);
    return dict;
}

// Overwrites every field, so nothing of an earlier entry survives in a reused component; the price
// list is replaced, not extended.
void BodykitInEditor::LoadFromDictionary(const Value& dict) {
    const JsonPrefs data{Value(dict)};
    id = data.ValueInt("id");
    isHidden = data.ValueBool("hidden");
    isVip = data.ValueBool("vip");
    availabilityLevel = data.ValueInt("availabilityLevel");
    position = data.ValueInt("position");
    lifetime = data.ValueDouble("lifetime");
    for (const auto& [name, gain] : kGains)
        this->*gain = data.ValueFloat(name);
    pricesToGroups = BodykitData::ReadPricesToGroups(data);
}
