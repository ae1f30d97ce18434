/*
 * Answers questions about a consumable from its immutable record: what kind it is, whom it
 * affects, what it costs and how it is described. Nothing is cached. Price and VIP access ask the
 * profile at each call, and the texts are put together from the localizer at each call.
 */
#include "game/consumables/ConsumableInfoModel.h"

#include "engine/base/Format.h"
#include "game/model/IProfile.h"
#include "game/model/catalogue/ConsumableKitsInfoModel.h"
#include "game/ui/localization/Localizer.h"

using Parameter = VehicleEffect::ParameterType;

// The size is tested first, so front() is never called on an empty list. Armor together with a
// second effect doesn't count as a health kit.
bool IConsumableInfoModel::IsHealthKit() const {
    return record.effects.size() == 1 && record.effects.front().Type() == Parameter::Armor;
}

// The first match wins when several effects share the parameter. The pointer leads into the
// record, so it is valid only as long as this model lives.
const VehicleEffect* IConsumableInfoModel::FindTargetedEffect(Parameter parameter) const {
    if (record.target == ConsumableTargetType::None) return nullptr;
    const auto found = std::ranges::find(record.effects, parameter, &VehicleEffect::Type);
    return found == record.effects.end() ? nullptr : &*found;
}

// The template name has to match exactly; any other gives None, whatever IsSuperWeapon says. The
// leading :: is needed because the method's name hides the enum's.
SuperWeaponType IConsumableInfoModel::SuperWeaponType() const {
    if (record.templateName == "Missile") return ::SuperWeaponType::ATGW;
    if (record.templateName == "GrenadeLauncher") return ::SuperWeaponType::AGS;
    if (record.templateName == "MachineGun") return ::SuperWeaponType::MachineGun;
    return ::SuperWeaponType::None;
}

ConsumableInfoModel::ConsumableInfoModel(ConsumableRecord record, const IProfile& profile)
    : IConsumableInfoModel(std::move(record)), profile(profile) {}

VQ::Price ConsumableInfoModel::Price() const {
    return WithPriceMultiplier(record.price, profile);
}

bool ConsumableInfoModel::IsEnabledByVipStatus() const {
    return !record.isVip || profile.IsPlayerVIP();
}

// Only the first '&' separates: "Kit&+&x" gives "Kit" and "+&x". Without one, the whole input is
// the key.
ConsumableInfoModel::SplitKey ConsumableInfoModel::LocalizationSplitString(std::string_view input) {
    const std::size_t separator = input.find('&');
    if (separator == input.npos) return {std::string(input), ""};
    return {std::string(input.substr(0, separator)), std::string(input.substr(separator + 1))};
}

std::string ConsumableInfoModel::EffectsText() const {
    std::string text;
    for (const VehicleEffect& effect : record.effects)
        text += (text.empty() ? "" : "\n") + effect.BonusString();
    return text;
}

std::string ConsumableInfoModel::LocalizedDescription() const {
    auto [key, suffix] = LocalizationSplitString(record.localizationKey);
    // Without a key the text is looked up by id, such as "ConsumableName_7" for id 7. If that is
    // missing too, the server's name is returned as it is, without the suffix.
    if (key.empty()) {
        key = engine::Format("ConsumableName_{0}", record.id);
        if (!Localizer::HasText(key)) return record.name;
    }
    return Localizer::GetText(key, EffectsText()) + suffix;
}

// The power parameter of the battle item decides. None, which is also what a consumable without an
// item has, lists the effects instead. The minus for armor is part of the format and not of the
// value.
std::string ConsumableInfoModel::LocalizedBonus() const {
    switch (Item().PowerParameter()) {
        case Parameter::None:
            return EffectsText();
        case Parameter::Armor:
            return engine::Format("{0}: -{1:0%}", Localizer::GetText("BaseArmor"), Item().PowerValue());
        case Parameter::Attack:
            return engine::Format("{0}: {1:0%}", Localizer::GetText("BaseAttack"), Item().PowerValue());
        default:
            return "";
    }
}
