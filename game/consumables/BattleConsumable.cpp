/*
 * Decides whether a vehicle may use a consumable and carries the use out. Use checks everything
 * first, then restarts the reload, books a player's unit, applies the effects, spawns the item if
 * there is a template, and announces the use. Effects on the vehicle itself are applied directly,
 * while those for a target are sent as requests. Players draw on the shared battle inventory; bots
 * bypass it.
 */
#include "game/consumables/BattleConsumable.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/rooms/RoomClient.h"
#include "engine/scene/World.h"
#include "game/app/Events.h"
#include "game/audio/AudioDispatcher.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleControllerVehicles.h"
#include "game/battle/BattleEvents.h"
#include "game/battle/network/InstantiationData.h"
#include "game/battle/network/SpawnEvents.h"
#include "game/consumables/IConsumableInfoModel.h"
#include "game/server/BattleServer.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;

// The reload starts at creation and lasts for the first delay, so a new consumable is not ready
// until that has passed.
BattleConsumable::BattleConsumable(VehicleController& owner, const IConsumableInfoModel& info,
                                   BattleServer& battleServer, AudioDispatcher& audioDispatcher)
    : owner(owner),
      info(info),
      reload{World::Current().Time(), World::Current().Time() + info.FirstDelay()},
      battleServer(battleServer),
      audioDispatcher(audioDispatcher) {}

int BattleConsumable::Amount() const {
    const int* count = BattleController::battleInventory.Find(info.Id());
    return count ? *count : 0;
}

bool BattleConsumable::ReadyForUse() const {
    return World::Current().Time() >= reload.end;
}

float BattleConsumable::ReloadProgress() const {
    // Also guards the division: a reload of zero length has start equal to end and is ready at
    // once. Otherwise 12 seconds into a 30 second reload gives 0.4.
    if (ReadyForUse()) return 1;
    const double passed = World::Current().Time() - reload.start;
    return static_cast<float>(passed / (reload.end - reload.start));
}

std::string_view BattleConsumable::ReasonAgainstUse() const {
    constexpr std::string_view kNone;
    if (info.IsSuperWeapon() || info.TargetType() != ConsumableTargetType::None) {
        const VehicleController* target = owner.Target();
        // A super weapon accepts whichever target is in sight. For the others friendship must
        // match the target type: with type Enemy the right side is false, so a friend is refused.
        const bool isWanted =
            target && (info.IsSuperWeapon() || BattleController::vehicles->AreFriends(owner, *target) ==
                                                   (info.TargetType() == ConsumableTargetType::Friend));
        return isWanted ? kNone : "lblNoTargetInSight";
    }
    if (info.IsHealthKit()) return owner.Armor() == owner.MaxArmor() ? "lblNothingToRepair" : kNone;
    // A second effect on the same parameter only prolongs the first one.
    const auto isActive = [&](const VehicleEffect& effect) {
        return std::ranges::any_of(owner.Effects().Items(), [&](const auto& active) {
            return active.second->Type() == effect.Type();
        });
    };
    // Refused only when every effect is already running; one new effect is enough to allow it. The
    // empty list is tested first because all_of is true for it, which would refuse consumables
    // that only spawn an item.
    return !info.Effects().empty() && std::ranges::all_of(info.Effects(), isActive) ? "lblAlreadyActive"
                                                                                    : kNone;
}

bool BattleConsumable::Use() {
    // Amount reads the player's inventory, so it says nothing about a bot's stock.
    const bool isInStock = owner.IsBot() || Amount() > 0;
    if (!owner.IsMine() || !RoomClient::Current().IsInRoom() || !isInStock || !ReadyForUse() ||
        !CanBeUsed()) {
        OnUseFailed();
        return false;
    }
    // The new reload and the lowered count must be in place before OnUseSuccess, whose listeners
    // read both to refresh the button.
    reload = {World::Current().Time(), World::Current().Time() + info.ReloadTime()};
    if (!owner.IsBot()) {
        battleServer.UseConsumable(info.Id());
        if (!info.IsSuperWeapon()) --BattleController::battleInventory[info.Id()];
        OnUseSuccess();
    }
    ApplyEffects();
    if (!info.TemplateName().empty())
        SpawnItem(owner.GetConsumableInstantiatePosition(info.TemplateName()), owner.GetObject().Rotation());
    Dispatcher::Send(EventId::ConsumableUsed, ConsumableUsedEvent{owner.PlayerId(), info.Id()},
                     Dispatcher::ToAll);
    // An interface sound: the master's player is not to hear it for every bot.
    if (!owner.IsBot()) audioDispatcher.PlayClip(UIBattleSoundEnum::Consumable, std::to_string(info.Id()));
    return true;
}

void BattleConsumable::ApplyEffects() {
    for (const VehicleEffect& effect : info.Effects()) {
        if (info.TargetType() == ConsumableTargetType::None) {
            owner.ApplyEffect(effect);
            continue;
        }
        // Use has already refused a consumable that needs a target when there is none, so the
        // pointer is set here.
        const VehicleController& target = *owner.Target();
        Dispatcher::Send(EventId::VehicleEffectRequest, EffectEvent{target.PlayerId(), effect.Serialize()},
                         target.IsBot() ? Dispatcher::ToMaster : Dispatcher::ToSpecific, target.PlayerId());
    }
}

Value BattleConsumable::ItemPayload() const {
    // Tested before the target type, so a super weapon carries its target and aim point whatever
    // that type is.
    if (info.IsSuperWeapon()) {
        return InstantiationDataSuperWeapon::Create(owner.PlayerId(), info.Id(), owner.TargetId(),
                                                    owner.AimPointLocalToTarget())
            .GetObjectArray();
    }
    if (info.TargetType() == ConsumableTargetType::Enemy) {
        return InstantiationDataConsumableWeapon::Create(owner.PlayerId(), info.Id(), owner.TargetId(),
                                                         owner.AimPointLocalToTarget())
            .GetObjectArray();
    }
    return InstantiationDataConsumable::Create(owner.PlayerId(), info.Id()).GetObjectArray();
}

void BattleConsumable::SpawnItem(Vector3 position, Quaternion rotation) const {
    RoomClient& room = RoomClient::Current();
    const std::string& templateName = info.TemplateName();
    // Only these two templates are raised as kept; the rest reach just the clients present at the
    // time.
    const bool isKeptForLaterJoiners = templateName == "Landmine" || templateName == "Shield";
    BattleItemSpawnEvent{.viewId = owner.IsBot() ? room.AllocateRoomViewId() : room.AllocateViewId(),
                         .templateName = templateName,
                         .position = position,
                         .rotation = rotation,
                         .data = ItemPayload()}
        .Raise(isKeptForLaterJoiners);
}
