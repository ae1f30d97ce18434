#pragma once

#include <string>
#include <string_view>

#include "engine/base/Enum.h"

/// Which template a shell type flies, and how the gun fires it.
struct GunShellInfo {
    /// Carried by every projectile, hit report and damage event; an int32 on the network.
    ENGINE_NESTED_ENUM(ShellType, Usual = 0, Missile_Med = 1, Missile_SACLOS = 2, IRCM = 3, Landmine = 4,
                       Missile_ATGW = 5, Grenade_AGS = 6, MachineGun = 7)

    /// Types without a shell of their own get the main gun's.
    static GunShellInfo GetShellInfoForType(ShellType type);

    std::string ToString() const;

    ShellType type = ShellType::Usual;
    std::string_view shellTemplateName;  // also the name of its pool
    std::string_view itemName;           // empty for none
    bool continuousFire = false;         // fires while the button is held
    bool isPrimary = false;
};
