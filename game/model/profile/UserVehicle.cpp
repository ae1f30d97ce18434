/*
 * Works out a vehicle's parameters by adding the gains of its modules, camouflage and decal to the
 * catalogue's base values. Each gain depends only on the catalogue and not on the running total,
 * so one can be left out or exchanged without touching the others. The constructor stores one such
 * result, while the other methods compute theirs from the current Upgrades, so a later change to
 * that shared object doesn't reach the stored parameters.
 */
#include "game/model/profile/UserVehicle.h"

#include "engine/base/Log.h"
#include "game/model/GameData.h"
#include "game/model/catalogue/ModuleData.h"

using VehicleParameter = VehicleInfo::VehicleParameter;

namespace {

/// Null when the catalogue has no such id.
const BodykitData* FindBodykit(ShopItemType type, int id) {
    const auto find = [id](const auto& kits) -> const BodykitData* {
        const auto* kit = kits.Find(id);
        return kit ? kit->get() : nullptr;
    };
    if (type == ShopItemType::Pattern) return find(GameData::patternInfos);
    return type == ShopItemType::Decal ? find(GameData::decalInfos) : nullptr;
}

}  // namespace

UserVehicle::UserVehicle(int id, std::shared_ptr<VehicleUpgrades> upgrades)
    : Id(id),
      Upgrades(upgrades ? std::move(upgrades) : std::make_shared<VehicleUpgrades>(id)),
      parameters(GetRealParameters()) {}

const VehicleInfo& UserVehicle::Info() const {
    return *GameData::vehicleInfos.At(Id);
}

UserVehicle::Parameters UserVehicle::GetRealParameters(bool ignoreCamo, bool ignoreDecal,
                                                       bool ignoreModule) const {
    Parameters real = Info().baseParams;
    if (!ignoreModule) {
        for (const ModuleType type : kModuleTypes)
            ApplyModule(real, type, GetModuleLevel(type), true);
    }
    if (!ignoreCamo) ApplyBodykitEffect(real, FindBodykit(ShopItemType::Pattern, Upgrades->CamouflageId()));
    if (!ignoreDecal) ApplyBodykitEffect(real, FindBodykit(ShopItemType::Decal, Upgrades->DecalId()));
    return real;
}

UserVehicle::Parameters UserVehicle::GetParameters(ModuleType type, int level) const {
    Parameters changed = GetRealParameters(true, true);
    // The total already holds this module at its current level, so that gain comes off first. With
    // a base of 100 and gains of 10 and 25 for levels 1 and 2, going from 1 to 2 runs 110, 100,
    // 125.
    ApplyModule(changed, type, GetModuleLevel(type), false);
    ApplyModule(changed, type, level, true);
    return changed;
}

UserVehicle::Parameters UserVehicle::GetParametersWithBodykit(int bodyKitId, ShopItemType itemType) const {
    // Leaves out only the kind of kit being replaced; the other kind and the modules still count.
    Parameters changed =
        GetRealParameters(itemType == ShopItemType::Pattern, itemType == ShopItemType::Decal);
    ApplyBodykitEffect(changed, FindBodykit(itemType, bodyKitId));
    return changed;
}

void UserVehicle::ApplyModule(Parameters& changed, ModuleType type, int level, bool positive) const {
    const auto* kind = GameData::moduleInfos.Find(type);
    const auto steps = Info().ModuleUpgrades(type);
    const auto wanted = static_cast<std::size_t>(std::max(level, 0));
    if (wanted > steps.size())
        engine::LogError("{0} moduleUpgrades[{1}].Count {2} is less than {3}", Info().vehicleName, type,
                         steps.size(), level);
    if (wanted == 0 || steps.empty() || !kind) return;

    // Level 1 is at index 0. Only this one step is applied, so its gain must be the total over
    // stock. A level beyond the list uses the last step: 7 of 5 reads index 4.
    const auto& step = steps[std::min(wanted, steps.size()) - 1];
    const float sign = positive ? 1 : -1;
    const auto add = [&](VehicleParameter parameter, float gain) {
        if (parameter != VehicleParameter::None) changed[parameter] += sign * gain;
    };
    add((*kind)->primaryParameter, step.primaryGain);
    add((*kind)->secondaryParameter, step.secondaryGain);
}

void UserVehicle::ApplyBodykitEffect(Parameters& changed, const BodykitData* kit) const {
    if (!kit) return;
    // The bonus is a fraction of the base value, so it doesn't compound with modules: 0.1 on a
    // base of 200 adds 20, even if modules have raised the value to 250.
    const Parameters& base = Info().baseParams;
    for (const VehicleParameter parameter : VehicleInfo::kAllParameters)
        changed[parameter] += kit->parameters[parameter] * base[parameter];
}
