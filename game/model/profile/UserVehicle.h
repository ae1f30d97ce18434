#pragma once

#include <memory>

#include "game/model/profile/VehicleUpgrades.h"

/// A catalogue vehicle with its owner's upgrades applied. The id must exist in the catalogue.
class UserVehicle {
public:
    using Parameters = VehicleInfo::Parameters;

    /// Without upgrades it has its stock parameters.
    explicit UserVehicle(int id, std::shared_ptr<VehicleUpgrades> upgrades = nullptr);

    const VehicleInfo& Info() const;  // throws when it is not in the catalogue
    int GetModuleLevel(ModuleType type) const { return Upgrades->GetModuleLevel(type); }

    /// The current parameters: base values plus modules, camouflage and decal.
    Parameters GetRealParameters(bool ignoreCamo = false, bool ignoreDecal = false,
                                 bool ignoreModule = false) const;
    /// With one module at another level, without camouflage and decal.
    Parameters GetParameters(ModuleType type, int level) const;
    /// With another camouflage or decal.
    Parameters GetParametersWithBodykit(int bodyKitId, ShopItemType itemType) const;
    /// Adds or subtracts the bonus of that module level. Reads only the catalogue, so any thread may call it.
    void ApplyModule(Parameters& changed, ModuleType type, int level, bool positive) const;
    /// Adds the bonus of a camouflage or decal; null adds nothing.
    void ApplyBodykitEffect(Parameters& changed, const BodykitData* kit) const;

    // --- When it was made
    float Armor() const { return parameters[VehicleInfo::VehicleParameter::Armor]; }
    float Damage() const { return parameters[VehicleInfo::VehicleParameter::Damage]; }
    float RocketDamage() const { return parameters[VehicleInfo::VehicleParameter::RocketDamage]; }
    float Speed() const { return parameters[VehicleInfo::VehicleParameter::Speed]; }
    float RoF() const { return parameters[VehicleInfo::VehicleParameter::RoF]; }
    float IRCMRoF() const { return parameters[VehicleInfo::VehicleParameter::IRCMRoF]; }

    friend bool operator==(const UserVehicle& a, const UserVehicle& b) { return a.Id == b.Id; }

    int Id;
    std::shared_ptr<VehicleUpgrades> Upgrades;
    Parameters parameters;  // computed at construction
};
