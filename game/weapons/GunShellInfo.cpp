/*
 * Looks up the template, item and firing mode of a shell type. The switch is the whole table, and
 * ToString prints a row of it for logs.
 */
#include "game/weapons/GunShellInfo.h"

#include "engine/base/Format.h"

GunShellInfo GunShellInfo::GetShellInfoForType(ShellType type) {
    switch (type) {
        case ShellType::IRCM:
            return {ShellType::IRCM, "Shell_IRCM", "", false, false};
        case ShellType::Missile_SACLOS:
            return {ShellType::Missile_Med, "Shell_SACLOSMissile", "missile", false, false};
        case ShellType::Missile_Med:
            return {ShellType::Missile_Med, "Shell_Missile", "missile", false, false};
        case ShellType::MachineGun:
            return {ShellType::MachineGun, "Shell_MachineGun", "", false, false};
        // Landmine, Missile_ATGW and Grenade_AGS have no case and end here, so the returned type
        // is Usual rather than the one asked for.
        default:
            return {ShellType::Usual, "Shell_1", "", true, true};
    }
}

std::string GunShellInfo::ToString() const {
    return engine::Format("GunShellInfo: T = {0}, IN = {1}, ShPN = {2}, CF = {3}, iP = {4}", type, itemName,
                          shellTemplateName, continuousFire, isPrimary);
}
