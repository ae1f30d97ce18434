#pragma once

#include <memory>

#include "game/model/profile/VehicleUpgrades.h"

/// A vehicle as its owner drives it: the catalogue's with his upgrades. Its id must stand in the catalogue.
class UserVehicle {
public:
    using Parameters = VehicleInfo::Parameters;

    /// Without upgrades it is as it was bought.
    explicit UserVehicle(int id, std::shared_ptr<VehicleUpgrades> upgrades = nullptr);

    const VehicleInfo& Info() const;  // throws when the catalogue has lost it
    int GetModuleLevel(ModuleType type) const { return Upgrades->GetModuleLevel(type); }

    /// As it drives now: base values, modules, camouflage and decal.
    Parameters GetRealParameters(bool ignoreCamo = false, bool ignoreDecal = false,
                                 bool ignoreModule = false) const;
    /// With one module at another level, without camouflage and decal.
    Parameters GetParameters(ModuleType type, int level) const;
    /// With another camouflage or decal.
    Parameters GetParametersWithBodykit(int bodyKitId, ShopItemType itemType) const;
    /// Adds what that level of a module gives, or takes it off. Reads only the catalogue, so any thread may call it.
    void ApplyModule(Parameters& changed, ModuleType type, int level, bool positive) const;
    /// Adds what a camouflage or decal gives; null gives nothing.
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
    Parameters parameters;  // as they were when it was made
};
