/*
 * Decides which bus events deserve a word from the commander and passes the chosen line to the
 * VoiceManager, which may still drop it for its own limits. OnStart subscribes one handler to all
 * the events, and the handler leaves the choice to VoiceLineFor. That function keeps no state, but
 * its answer depends on more than its arguments: it also looks up the current battle's vehicles,
 * the readiness of the player's gun and the running title. None means silence throughout.
 */
#include "game/audio/voice/VoiceDispatcher.h"

#include "game/audio/voice/VoiceManager.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleControllerVehicles.h"
#include "game/battle/BattleEvents.h"
#include "game/model/GameData.h"
#include "game/model/records/BonusType.h"
#include "game/vehicle/VehicleController.h"
#include "game/weapons/DamageEvent.h"
#include "game/weapons/Weapon.h"

ENGINE_MEMBERS(VoiceDispatcher, engine::Component) {}

namespace {

using engine::operator|;
using Line = VoiceEventKey;
using ShellType = GunShellInfo::ShellType;

/// The titles whose commander comments on the player's own destruction.
constexpr Game kTitlesWithDeathLine =
    Game::Pelmora | Game::Velloa | Game::Durnik | Game::Quastel | Game::Velloa2 | Game::Pomble | Game::Lorvex;
// Must equal the number of ChatMy lines and of ChatOthers lines, since ChatLine uses it as the
// limit of its offset.
constexpr int kChatCommandCount = 6;

// The line is computed before the condition is tested, so an expression passed here has to cope
// with events that the condition rejects.
Line When(bool condition, Line line) {
    return condition ? line : Line::None;
}

bool IsMachineGun(ShellType shellType) {
    return shellType == ShellType::MachineGun;
}

bool IsMyGunReady() {
    const VehicleController* vehicle = BattleController::MyVehicle();
    return vehicle && vehicle->GetWeapon(ShellType::Usual).IsReady();
}

// An unknown player, or a moment without a vehicle list, counts as not an enemy. A hit or kill
// then earns no praise, while a chat command from such a sender is still spoken.
bool IsEnemy(int playerId) {
    const VehicleController* const vehicle =
        BattleController::vehicles ? BattleController::vehicles->TryGetVehicle(playerId) : nullptr;
    return vehicle && !vehicle->IsMain() && !vehicle->IsMainsFriend();
}

Line BonusLine(BonusType type) {
    switch (type) {
        case BonusType::Silver:
            return Line::PickedUpBonusSilver;
        case BonusType::Gold:
            return Line::PickedUpBonusGold;
        case BonusType::Experience:
            return Line::PickedUpBonusExperience;
        case BonusType::Fuel:
            return Line::PickedUpBonusFuel;
        case BonusType::Reload:
            return Line::PickedUpBonusROF;
        case BonusType::Attack:
            return Line::PickedUpBonusDamage;
        case BonusType::Health:
            return Line::PickedUpBonusArmor;
        default:
            return Line::None;
    }
}

Line ChatLine(int command, bool isMine) {
    // Without this limit an offset would run into unrelated lines: command 6 of the player's own
    // would come out as ChatOthersAttack.
    if (command < 0 || command >= kChatCommandCount) return Line::None;  // the chat panel logs it
    // Both groups list the commands in the same order. Command 2 gives 68 + 2 = 70, ChatMyHelpMe,
    // for the player and 74 + 2 = 76, ChatOthersHelpMe, for somebody else.
    return static_cast<Line>(static_cast<int>(isMine ? Line::ChatMyAttack : Line::ChatOthersAttack) +
                             command);
}

}  // namespace

// The payload is read only in the cases that need it, so the others accept any. A case that names
// a player compares the id with myPlayerId, because the bus also carries what happens to others.
VoiceEventKey VoiceLineFor(EventId id, EventInfo* info, int myPlayerId) {
    switch (id) {
        case EventId::VoiceRequired:
            return info->As<VoiceEvent>().line;

        case EventId::ModuleReceived:
            return Line::ModuleDelivered;
        case EventId::VehicleInstalled:
            return Line::VehicleInstall;
        case EventId::PatternExpired:
            return Line::PatternConsumed;
        case EventId::DecalExpired:
            return Line::DecalConsumed;

        case EventId::WeaponOverheated:
            return Line::WeaponOverheated;
        // This shares its line with EventId::ShellHit below, so both events draw on the same
        // clip's interval and tries in the VoiceManager.
        case EventId::VehicleTakeDamageNeedVoice:
            return Line::ShellHit;
        case EventId::SACLOSLaunchRequired:
            // Only switching on is announced; the matching switch-off gives None.
            return When(info->As<SwitchEvent>().isOn, Line::SACLOSLaunchRequired);
        case EventId::MissileThreat:
            return When(info->As<SwitchEvent>().isOn, Line::MissileThreat);
        case EventId::IRCMLaunchRequired:
            return When(info->As<SwitchEvent>().isOn, Line::IRCMLaunchRequired);
        case EventId::VehicleCrashing:
            return When(info->As<PlayerEvent>().playerId == myPlayerId, Line::Crashing);
        case EventId::VehicleOutOfTime:
            return When(info->As<PlayerEvent>().playerId == myPlayerId, Line::BattleEndTimeouted);
        case EventId::ShellHit:
            return When(info->As<DamageReport>().victimId == myPlayerId, Line::ShellHit);
        case EventId::BattleChatCommand: {
            const auto command = info->As<ChatCommandEvent>();
            // In a deathmatch everybody's calls arrive; the commander passes on only those of allies.
            return When(!IsEnemy(command.senderId),
                        ChatLine(command.messageId, command.senderId == myPlayerId));
        }
        case EventId::VehicleDamageApplied: {
            const auto hit = info->As<DamageReport>();
            // Mines and grenades hurt friends too, and whoever has laid them.
            return When(hit.attackerId == myPlayerId && IsEnemy(hit.victimId),
                        IsMachineGun(hit.shellType) ? Line::GoodShotMachineGun : Line::GoodShot);
        }
        case EventId::SACLOSAimed: {
            const auto aim = info->As<LockEvent>();
            return When(aim.isLocked && aim.playerId == myPlayerId, Line::SACLOSLaunchRequired);
        }
        case EventId::ItemTaken: {
            const auto taken = info->As<ItemTakenEvent>();
            return When(taken.takerId == myPlayerId, BonusLine(taken.type));
        }
        case EventId::TargetAimed: {
            const auto aim = info->As<TargetEvent>();
            // IsMyGunReady comes last, so the vehicle is looked up only for the player's own aim.
            // While the gun reloads, or without a vehicle, nobody asks for a shot.
            return When(!GameData::IsGame(Game::Skellan) && aim.shooterId == myPlayerId && aim.isAimed &&
                            IsMyGunReady(),
                        Line::ShotRequired);
        }
        case EventId::VehicleKilled: {
            const auto kill = info->As<KillEvent>();
            // The player's own death is settled first, so destroying oneself never reaches the
            // praise below. In titles outside the mask it passes in silence.
            if (kill.victimId == myPlayerId)
                return When(GameData::IsGame(kTitlesWithDeathLine), Line::MyTankDestroyed);
            // The victim must still be in the vehicle list at this point, or IsEnemy is false and
            // the kill goes without comment.
            return When(kill.killerId == myPlayerId && IsEnemy(kill.victimId), Line::EnemyKilled);
        }
        case EventId::VehicleShotMissed: {
            const auto miss = info->As<ShotEvent>();
            return When(miss.shooterId == myPlayerId,
                        IsMachineGun(miss.shellType) ? Line::MissedShotMachineGun : Line::MissedShot);
        }
        default:
            return Line::None;
    }
}

void VoiceDispatcher::OnStart() {
    using enum EventId;
    // This list has to match the cases of VoiceLineFor: a case whose event is missing here never
    // runs, and an event without a case only yields None.
    for (const EventId id : {VoiceRequired,
                             ModuleReceived,
                             VehicleInstalled,
                             PatternExpired,
                             DecalExpired,
                             WeaponOverheated,
                             VehicleTakeDamageNeedVoice,
                             SACLOSLaunchRequired,
                             MissileThreat,
                             IRCMLaunchRequired,
                             VehicleCrashing,
                             VehicleOutOfTime,
                             ShellHit,
                             BattleChatCommand,
                             VehicleDamageApplied,
                             SACLOSAimed,
                             ItemTaken,
                             TargetAimed,
                             VehicleKilled,
                             VehicleShotMissed})
        subscriptions.Add(id, {this, &VoiceDispatcher::OnEvent});
}

void VoiceDispatcher::OnEvent(EventId id, EventInfo* info) {
    const VoiceEventKey line = VoiceLineFor(id, info, BattleController::MyPlayerId());
    if (line != VoiceEventKey::None) voiceManager->Play(line);
}
