// What the events of a battle carry (see also game/app/Events.h and game/weapons/DamageEvent.h).
#pragma once

#include "game/app/Events.h"
#include "game/weapons/GunShellInfo.h"

/// VehicleKilled
struct KillEvent {
    // Both ids are plain ints, so swapping them here or in Fields would compile unnoticed and turn
    // the killer into the victim.
    int victimId = 0, killerId = 0;
    GunShellInfo::ShellType shellType = GunShellInfo::ShellType::Usual;

    using Payload = EventInfo_III;
    // The tuple holds references to the members, not copies: writing through it changes the event,
    // and it must not outlive the event.
    auto Fields() { return std::tie(victimId, killerId, shellType); }
};

/// MyVehicleShots, WeaponOverheated, WeaponReloaded
struct WeaponEvent {
    GunShellInfo::ShellType shellType = GunShellInfo::ShellType::Usual;

    using Payload = EventInfo_I;
    auto Fields() { return std::tie(shellType); }
};

/// StartBurstFire, VehicleShotMissed
struct ShotEvent {
    int shooterId = 0;
    GunShellInfo::ShellType shellType = GunShellInfo::ShellType::Usual;

    using Payload = EventInfo_II;
    // Several events here share this payload type, so the payload alone doesn't tell which struct
    // was sent.
    auto Fields() { return std::tie(shooterId, shellType); }
};

/// TargetAimed: whether the shooter now aims at the target, or no longer.
struct TargetEvent {
    int shooterId = 0, targetId = 0;
    bool isAimed = false;

    using Payload = EventInfo_IIB;
    // Example: shooter 3, target 7 and true mean that player 3 now aims at player 7; the same ids
    // with false end that.
    auto Fields() { return std::tie(shooterId, targetId, isAimed); }
};

/// SACLOSAimed, TargetLockChanged, SuperWeaponAimed
struct LockEvent {
    int playerId = 0;
    bool isLocked = false;

    using Payload = EventInfo_IB;
    auto Fields() { return std::tie(playerId, isLocked); }
};

/// VehicleHealthChanged
struct ArmorEvent {
    int playerId = 0;
    // The armor value itself, with no previous value beside it; a listener that needs the
    // difference must remember the last one.
    int armor = 0;

    using Payload = EventInfo_II;
    auto Fields() { return std::tie(playerId, armor); }
};

/// VehicleAvailabilityChanged
struct AvailabilityEvent {
    int playerId = 0;
    bool isAvailable = false;

    using Payload = EventInfo_II;
    auto Fields() { return std::tie(playerId, isAvailable); }
};

/// VehicleEffectRequest, VehicleEffectApply
struct EffectEvent {
    int playerId = 0;
    engine::Value effect;  // VehicleEffect::Serialize

    using Payload = EventInfo_U;
    auto Fields() { return std::tie(playerId, effect); }
};

/// VehicleEffectCancelled
struct EffectCancelledEvent {
    int playerId = 0;
    // In contrast to EffectEvent, no serialized effect comes along, so a listener has to know the
    // effect by this id.
    int effectId = 0;

    using Payload = EventInfo_II;
    auto Fields() { return std::tie(playerId, effectId); }
};

/// TryingTakeItem
struct TakeAttemptEvent {
    int bonusId = 0;
    int takerId = 0;

    using Payload = EventInfo_II;
    // The bonus comes before the player here, unlike the events above that lead with a player id.
    auto Fields() { return std::tie(bonusId, takerId); }
};

/// BonusDestroyed
struct BonusDestroyedEvent {
    BonusType type = BonusType::None;
    int bonusId = 0;

    using Payload = EventInfo_II;
    // The type leads and the id follows, so code that reads by position can't treat this like
    // TakeAttemptEvent.
    auto Fields() { return std::tie(type, bonusId); }
};

/// TakeYourTeamId
struct TeamEvent {
    int teamId = 0;

    using Payload = EventInfo_I;
    auto Fields() { return std::tie(teamId); }
};

/// BattleChatCommand
struct ChatCommandEvent {
    int senderId = 0;
    int messageId = 0;  // BattleChatCommands::MessageId, unchecked

    using Payload = EventInfo_U;
    // The sender travels with the message, so a receiver needn't find it out by other means.
    auto Fields() { return std::tie(senderId, messageId); }
};
