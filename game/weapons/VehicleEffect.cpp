/*
 * Describes a timed change to one vehicle parameter, or a repair of its armour. An effect is built
 * from a data entry, from plain values or from a network record. ApplyToVehicle works out the new
 * value from the vehicle's spawn record, and SetParameter stores and publishes it. Undoing writes
 * the spawn value back, so an effect need not remember what it replaced. Serialize and Deserialize
 * share a list in which position alone tells the values apart.
 */
#include "game/weapons/VehicleEffect.h"

#include "engine/base/Log.h"
#include "engine/rooms/RoomClient.h"
#include "game/consumables/IConsumableInfoModel.h"
#include "game/model/GameData.h"
#include "game/ports/IConsumablesModel.h"
#include "game/ui/localization/Localizer.h"
#include "game/util/CollectionExtensions.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;
using CollectionExtensions::ExtractOrDefault;
using ParameterType = VehicleEffect::ParameterType;

namespace {

constexpr float kDefaultDuration = 10;

template <class E>
E ReadEnum(const Value& value) {
    return static_cast<E>(value.As<int>());
}

std::string_view LabelKey(ParameterType type) {
    switch (type) {
        case ParameterType::Armor:
            return "BaseArmor";
        case ParameterType::Attack:
            return "BaseAttack";
        case ParameterType::Speed:
            return "BaseSpeed";
        case ParameterType::RoF:
            return "BaseROF";
        case ParameterType::TakenDamageRatio:
            return "lblGivenDamage";
        default:
            // The remaining types use their enum name as the key.
            return NameOf(type);
    }
}

/// Does nothing for armour, which is no parameter but what hits have left of it.
void SetParameter(VehicleController& vehicle, ParameterType type, float value) {
    using V = VehicleController;
    using Sync = V::SyncProperty;
    const auto set = [&]<class T>(T current, void (V::*setter)(T), Sync property) {
        // Whole-number parameters drop the fraction before the comparison, so 49.9 is stored and
        // published as 49.
        const T changed =
            std::is_integral_v<T> ? static_cast<T>(TruncateToInt(value)) : static_cast<T>(value);
        // Saves a network update when nothing changes, which is common when RestoreParameters goes
        // through the whole list.
        if (changed == current) return;
        (vehicle.*setter)(changed);
        vehicle.PublishProperty(property, changed);
    };
    switch (type) {
        case ParameterType::MaxArmor:
            return set(vehicle.MaxArmor(), &V::SetMaxArmor, Sync::MaxArmor);
        case ParameterType::Attack:
            return set(vehicle.Attack(), &V::SetAttack, Sync::Attack);
        case ParameterType::Speed:
            return set(vehicle.MaxSpeedPure(), &V::SetMaxSpeedPure, Sync::Speed);
        case ParameterType::RoF:
            return set(vehicle.ROF(), &V::SetROF, Sync::RoF);
        case ParameterType::Regeneration:
            return set(vehicle.Regeneration(), &V::SetRegeneration, Sync::Regeneration);
        case ParameterType::IRCMRoF:
            return set(vehicle.IRCMROF(), &V::SetIRCMROF, Sync::IRCMRof);
        case ParameterType::TakenDamageRatio:
            return set(vehicle.TakenDamageRatio(), &V::SetTakenDamageRatio, Sync::DamageRatio);
        case ParameterType::Shield:
            return set(vehicle.Shield(), &V::SetShield, Sync::Shield);
        // None and RocketAttack have nothing to set here either, so callers may pass any type.
        case ParameterType::None:
        case ParameterType::Armor:
        case ParameterType::RocketAttack:
            return;
    }
}

}  // namespace

VehicleEffect::VehicleEffect(int id, ParameterType type, ModifierType modType, float modifierValue,
                             float duration, double startTime, BonusType source, IEIcon icon,
                             int consumableId)
    : id(id < 1 ? GetNewId() : id),
      type(type),
      modType(modType),
      modifierValue(modifierValue),
      duration(duration),
      startTime(startTime),
      endTime(startTime + duration),
      source(source),
      icon(icon),
      consumableId(consumableId) {}

// Missing keys fall back to harmless values: an entry without a parameter gets None, which
// SetParameter ignores, and one without a duration lasts 10 seconds. No start time is read, so it
// has to be set before Remain means anything.
VehicleEffect::VehicleEffect(const Value& entry, BonusType source, int consumableId)
    : type(ExtractOrDefault(entry, "parameter", ParameterType::None)),
      modType(ExtractOrDefault(entry, "modifier", ModifierType::Sum)),
      modifierValue(ExtractOrDefault(entry, "value", 0.0f)),
      duration(ExtractOrDefault(entry, "duration", kDefaultDuration)),
      source(source),
      consumableId(consumableId) {}

// Returns a copy of the first match in the catalogue's order, even if other consumables have
// effects of the same type. Empty when there is no game data or no match.
std::optional<VehicleEffect> VehicleEffect::TryGetEffectByType(ParameterType type) {
    if (!GameData::Instance) return std::nullopt;
    for (const auto& [consumableId, consumable] : GameData::Instance->ConsumablesModel().InfoModels()) {
        for (const VehicleEffect& effect : consumable->Effects()) {
            if (effect.type != type) continue;
            return VehicleEffect(effect.id, type, effect.modType, effect.modifierValue, effect.duration,
                                 effect.startTime, effect.source, effect.icon, effect.consumableId);
        }
    }
    return std::nullopt;
}

ParameterType VehicleEffect::ConvertToParameterType(PowerParameterType type) {
    switch (type) {
        case PowerParameterType::None:
            return ParameterType::None;
        case PowerParameterType::Armor:
            return ParameterType::Armor;
        case PowerParameterType::Damage:
            return ParameterType::Attack;
        case PowerParameterType::RoF:
            return ParameterType::RoF;
        case PowerParameterType::Speed:
            return ParameterType::Speed;
        case PowerParameterType::RocketDamage:
            return ParameterType::RocketAttack;
        case PowerParameterType::IRCMRoF:
            return ParameterType::IRCMRoF;
        default:
            LogError("Cannot convert {0} to any VehicleEffect.ParameterType", type);
            // With None as the result, an unknown type changes no parameter.
            return ParameterType::None;
    }
}

std::string VehicleEffect::IconName() const {
    const auto* consumable =
        GameData::Instance ? GameData::Instance->ConsumablesModel().InfoModels().Find(consumableId) : nullptr;
    const std::string iconName(consumable ? (*consumable)->Icon() : "");
    // The consumable's own icon wins; the effect's icon is used when the consumable is unknown or
    // names none.
    return iconName.empty() ? std::string(NameOf(icon)) : iconName;
}

// --- Time

void VehicleEffect::SetDuration(float seconds) {
    duration = seconds;
    // The end time is stored, so both setters have to recompute it.
    endTime = startTime + duration;
}

void VehicleEffect::SetStartTime(double time) {
    startTime = time;
    endTime = startTime + duration;
}

float VehicleEffect::Remain() const {
    // An effect that starts at 100 and lasts 10 has 6 seconds left at 104, and 0 rather than a
    // negative number at 115.
    return static_cast<float>(std::max(0.0, endTime - RoomClient::Current().NetworkTime()));
}

// --- Applying and undoing

float VehicleEffect::GetAffectedValue(float value) const {
    // For a value of 200 and a modifier of 1.5, Sum gives 201.5, Product 300 and Fixed 1.5.
    switch (modType) {
        case ModifierType::Sum:
            return value + modifierValue;
        case ModifierType::Product:
            return value * modifierValue;
        case ModifierType::Fixed:
            break;
    }
    return modifierValue;
}

void VehicleEffect::ApplyToVehicle(VehicleController& vehicle, bool inverted) const {
    if (type != ParameterType::Armor) {
        // Starts from the spawn value, not the current one, so applying an effect twice does not
        // compound it. Effects on the same parameter do not add up either: the last one applied
        // sets the value, and undoing any of them restores the spawn value.
        const float own = vehicle.SpawnRecord().GetParameterForCalc(type);
        return SetParameter(vehicle, type, inverted ? own : GetAffectedValue(own));
    }
    // A repair is a single change, so there is nothing to take back when the effect ends.
    if (inverted) return;
    const auto armor = static_cast<float>(vehicle.Armor()), maxArmor = static_cast<float>(vehicle.MaxArmor());
    // Product repairs by a share of the maximum: with 300 of 1000 armour and a modifier of 0.25,
    // the result is 550. Sum adds the modifier to the current armour, and Fixed replaces it.
    const int repaired =
        TruncateToInt(modType == ModifierType::Product ? armor + std::trunc(GetAffectedValue(maxArmor))
                                                       : GetAffectedValue(armor));
    vehicle.SetArmor(repaired);
    vehicle.PublishProperty(VehicleController::SyncProperty::Health, repaired);
}

void VehicleEffect::RestoreParameters(VehicleController& vehicle) {
    // Goes through all named types, and SetParameter skips those without a setter. Current armour
    // therefore stays as the hits have left it.
    for (const EnumNames::Entry& entry : NamesOf(ParameterType()).Entries()) {
        const auto parameter = static_cast<ParameterType>(entry.value);
        SetParameter(vehicle, parameter, vehicle.SpawnRecord().GetParameterForCalc(parameter));
    }
}

// --- Network

Value VehicleEffect::Serialize() const {
    // Writes a new id and the current network time in place of the effect's own, so the record
    // describes an effect that starts now. The order must match the indices in Deserialize.
    return Value::List({GetNewId(), static_cast<int>(type), static_cast<int>(modType), modifierValue,
                        duration, RoomClient::Current().NetworkTime(), static_cast<int>(source),
                        static_cast<int>(icon), consumableId});
}

std::shared_ptr<VehicleEffect> VehicleEffect::Deserialize(const Value& record) {
    // Uses the constructor with a start time, so the end time comes out of the sender's network
    // time and duration.
    return std::make_shared<VehicleEffect>(
        record[0].As<int>(), ReadEnum<ParameterType>(record[1]), ReadEnum<ModifierType>(record[2]),
        record[3].As<float>(), record[4].As<float>(), record[5].As<double>(), ReadEnum<BonusType>(record[6]),
        ReadEnum<IEIcon>(record[7]), record[8].As<int>());
}

// --- Texts

VehicleEffect::BonusValue VehicleEffect::GetValueForBonusString() const {
    switch (type) {
        case ParameterType::Armor:
            // The armour modifier is itself a share, so 0.25 reads as 25.
            return {GetSignString(modifierValue), TruncateToInt(std::abs(modifierValue) * 100)};
        case ParameterType::Attack:
        case ParameterType::Speed:
        case ParameterType::RoF:
        case ParameterType::TakenDamageRatio:
            // These modifiers are factors around 1, so 1.2 reads as 20 up and 0.8 as 20 down.
            // Rounding matters: 1.15 as a float lies just below its decimal value, and truncation
            // would show 14.
            return {GetSignString(modifierValue - 1), RoundToInt(std::abs(modifierValue - 1) * 100)};
        default:
            return {};
    }
}

std::string VehicleEffect::BonusString() const {
    std::string label = Localizer::GetText(LabelKey(type));
    // Tries the text for the type's own name next, and at last shows that name untranslated, so
    // the label is not left blank.
    if (label.empty()) label = Localizer::GetText(NameOf(type));
    if (label.empty()) label = NameOf(type);
    const BonusValue value = GetValueForBonusString();
    return Format("{0}: {1}{2}{3}", label, value.sign, value.number, value.suffix);
}

std::string VehicleEffect::ToString() const {
    return Format(
        "Effect: type:{0}, modT={1}, modVal={2}, dur={3}, endTime={4}, Source={5}, ConsumableId={6}", type,
        modType, modifierValue, duration, endTime, source, consumableId);
}
