// What a vehicle does each frame, and what it picks up: input, bonuses, effects and the odometer.
#include "engine/physics/RigidBody.h"
#include "engine/rooms/RoomClient.h"
#include "engine/services/Container.h"
#include "game/battle/BattleController.h"
#include "game/battle/score/ScoreCounter.h"
#include "game/consumables/BattleConsumable.h"
#include "game/consumables/IConsumableInfoModel.h"
#include "game/hud/BattleGUI.h"
#include "game/hud/notices/Notifier.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/IConsumableInventoryPanelModel.h"
#include "game/ports/ISceneLauncher.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/ui/input/InputWrapper.h"
#include "game/ui/input/KeymapActions.h"
#include "game/vehicle/VehicleController.h"
#include "game/vehicle/turret/ITurretController.h"

using namespace engine;

namespace {

// Runs a vehicle's frame, reads the controls and applies what the vehicle picks up. OnFrame moves
// a copy or aims an own vehicle, updates the weapons, and goes on to the turret, trigger and
// consumable keys only for the main vehicle. Bonuses are gated by IsMine and IsMain, so copies of
// a vehicle do not collect them again. Effects travel as events sent to all: ApplyEffect and
// CancelEffectsEndingBy only announce a change, while EffectItself adds or removes the table entry
// and alters the vehicle.
float CachedAxis(CachedValueFrame<float>& cache, const ActionName& action) {
    return cache.IsUpdated() ? cache.LastValue : cache.GetUpdatedValue(InputWrapper::GetAxis(action));
}

}  // namespace

void VehicleController::OnFrame() {
    if (!isInitialized) return;
    const bool isMain = IsMain();
    // Once the battle has been told to end, the rest of the frame is skipped, so no shot or
    // consumable follows.
    if (isMain && EndBattleIfInactive()) return;

    // A bot aims, and its copy moves, when its AI says so.
    if (!IsMine()) {
        if (!isBot) MoveClone();
    } else if (isAvailable) {
        if (!isBot) Aiming();
        UpdateEffects();
    }
    // This check has to come after MoveClone, which takes a copy's availability from the stream.
    // If it came first, a copy that was once unavailable would never become available again this
    // way.
    if (!isAvailable) return;
    UpdateWeapons();
    if (!isMain) return;

    if (turretController) turretController->RotateTurret();
    // PrimaryFire is tried only when the trigger asks for it, and a burst starts only if that shot
    // reports success.
    if (IsRequirePrimaryFire() && PrimaryFire()) StartBurst();
    ReadConsumableKeys();
}

// Adds up frame time and returns true only in the call that ends the battle. Time spent in the
// battle tutorial does not count, and the limit has to be exceeded, not just reached.
bool VehicleController::EndBattleIfInactive() {
    if (!profile->IsBattleTutorial()) inactivityTime += World::Current().DeltaTime();
    if (inactivityTime <= GameData::maxInactivityTime || !BattleController::PlayerInBattle()) return false;
    BattleController::EndBattle(BattleController::EndBattleCause::Inactivity);
    return true;
}

// Adds the straight line covered since the last call, scaled by the ratio: 3 units at a ratio of
// 0.5 would add 1.5. The stored position must be set beforehand, as InitializeVehicle does, or the
// first call would count a distance never driven.
void VehicleController::StoreVehiclePosition() {
    const Vector3 position = GetObject().Position();
    if (position != storedVehiclePosition)
        odometer += Distance(storedVehiclePosition, rb->Position()) * GameData::odometerRatio;
    storedVehiclePosition = position;
}

// --- Input

float VehicleController::XAxisControl() const {
    // The cache is a mutable member, which lets a const getter refresh it. The three getters below
    // work the same way, each with its own cache and action.
    return CachedAxis(cachedXAxisControl, KeymapActions::TURN_LEFT_RIGHT);
}

float VehicleController::YAxisControl() const {
    return CachedAxis(cachedYAxisControl, KeymapActions::MOVE_FORWARD_BACKWARD);
}

float VehicleController::XAxisAltControl() const {
    return CachedAxis(cachedXAxisAltControl, KeymapActions::STRAFE_LEFT_RIGHT);
}

float VehicleController::YAxisAltControl() const {
    return CachedAxis(cachedYAxisAltControl, KeymapActions::TURN_UP_DOWN);
}

bool VehicleController::FireButtonPressed() const {
    // Continuous fire asks whether the button is held; otherwise only the moment of pressing
    // counts, so a held button does not fire again.
    const bool pressed = continuousFire ? InputWrapper::GetButton(KeymapActions::FIRE_PRIMARY)
                                        : InputWrapper::GetButtonDown(KeymapActions::FIRE_PRIMARY);
    return pressed ||
           (profile->FireOnDoubleTap() && InputWrapper::GetButtonDoubleDown(KeymapActions::SINGLE_TAP));
}

// An open window blocks the player's trigger but not a bot's. Firing also stays off until
// InitializeVehicle has set primaryFireIsOn.
bool VehicleController::IsRequirePrimaryFire() const {
    return primaryFireIsOn && FireButtonPressed() && (isBot || !BattleGUI::IsWindowOnScreen());
}

void VehicleController::ReadConsumableKeys() {
    int slot = 0;
    for (const ActionName* key : {&KeymapActions::USE_CONSUMABLE_1, &KeymapActions::USE_CONSUMABLE_2,
                                  &KeymapActions::USE_CONSUMABLE_3}) {
        // At most one consumable is used per call, and the lower slot wins. With the second and
        // third keys pressed together, slot 1 is used and the third key is ignored.
        if (InputWrapper::GetButtonDown(*key)) {
            UseConsumableOrSuperWeaponByIndex(slot);
            return;
        }
        ++slot;
    }
    if (!InputWrapper::GetButtonDown(KeymapActions::USE_SUPER_WEAPON)) return;
    // The tutorial's weapon stands in no slot.
    if (BattleConsumable* lent = SuperWeaponBattleConsumable(); lent && IsAvailable()) {
        lent->Use();
        return;
    }
    const auto& ids = inventoryPanelModel->ItemsIds();
    // An id in the panel may have no consumable behind it, since InitConsumables leaves out ids
    // that the catalogue lacks; hence the null check.
    const auto weapon = std::ranges::find_if(ids, [this](int id) {
        const BattleConsumable* carried = GetConsumable(id);
        return carried && carried->info.IsSuperWeapon();
    });
    // The distance from the start is the slot number: if the super weapon is the third id, the
    // index is 2.
    if (weapon != ids.end()) UseConsumableOrSuperWeaponByIndex(static_cast<int>(weapon - ids.begin()));
}

bool VehicleController::UseConsumableOrSuperWeaponByIndex(int index) {
    // Marked before the lookup, so the key press counts even when nothing can be used.
    MarkActivity();
    BattleConsumable* const consumable = GetConsumable(inventoryPanelModel->ItemsIds().at(index));
    return consumable && consumable->Use();
}

// --- Pick-ups

void VehicleController::TakeBonus(BonusType type, int amount) {
    if (!IsMine()) return;
    switch (type) {
        case BonusType::Silver:
            TakeSilverBonus(amount);
            break;
        case BonusType::Gold:
            TakeGoldBonus(amount);
            break;
        case BonusType::Experience:
            TakeExperienceBonus(amount);
            break;
        case BonusType::Fuel:
            TakeFuelBonus();
            break;
        case BonusType::Health:
            TakeHealthBonus();
            break;
        default:  // the others come as effects
            break;
    }
    // A bot has already had its experience or health by now; only the analytics and the notice are
    // kept for the player.
    if (isBot) return;

    using namespace AnalyticsEnums;
    AnalyticsEventParameters event;
    event.SetCategory(Category::PickedUpBonus)
        .SetAction(Subject::MapName, scope->Get<ISceneLauncher>().CurrentMap().value_or(MapId{}))
        .SetValue(profile->Level());
    // One event object is logged twice. Only the label changes in between, so both entries carry
    // the same map and level.
    AnalyticsWrapper::LogEvent(event.SetLabel(Subject::BonusType, type));
    AnalyticsWrapper::LogEvent(event.SetLabel(Subject::VehicleID, profile->InstalledVehicle()));
    notifier->ShowBonus(type, amount);
}

void VehicleController::TakeExperienceBonus(int amount) {
    if (!IsMine()) return;
    scoreCounter->ScoreInto(*this, amount);
    // An own bot scores as well, but only the main vehicle's gain is announced.
    if (IsMain()) Dispatcher::Send(EventId::ExperienceAcquired, EventInfo_I(amount));
}

void VehicleController::TakeGoldBonus(int amount) {
    // The balance belongs to the local profile, so gold taken by an own bot must not be paid into
    // it. Silver follows the same rule.
    if (!IsMain()) return;
    profile->ReplenishBalance(VQ::Price::Gold(amount));
    Dispatcher::Send(EventId::GoldAcquired, EventInfo_I(amount));
}

void VehicleController::TakeSilverBonus(int amount) {
    if (!IsMain()) return;
    profile->ReplenishBalance(VQ::Price::Silver(amount));
    Dispatcher::Send(EventId::SilverAcquired, EventInfo_I(amount));
}

void VehicleController::TakeHealthBonus() {
    if (!IsMine()) return;
    // Armour goes straight to its maximum, however little is missing, and is synchronised
    // afterwards so that the new value is the one sent.
    SetArmor(MaxArmor());
    SyncArmorProperty();
}

void VehicleController::TakeFuelBonus() {
    if (IsMain()) Dispatcher::Send(EventId::FuelAcquired, EventInfo_I(1));
}

// --- Effects

void VehicleController::ApplyEffect(const VehicleEffect& effect) {
    if (!IsMine()) return;
    Dispatcher::Send(EventId::VehicleEffectApply, EventInfo_U({data.playerId, effect.Serialize()}),
                     Dispatcher::ToAll);
}

// Returns true only if the effect was newly applied and has to be undone later. An effect of a
// type already in the table is not applied twice: the kept one, under its old id, takes the new
// end time. If it ended at 40 and the new one ends at 55, it now ends at 55.
bool VehicleController::FixateEffect(const std::shared_ptr<VehicleEffect>& effect) {
    for (const auto& [effectId, kept] : effects) {
        if (kept->Type() != effect->Type()) continue;
        kept->SetEndTime(effect->EndTime());
        return false;
    }
    EffectItself(effect, false);
    return effect->MustBeReturned();
}

void VehicleController::TakeEffectAway(int effectId) {
    // A copy of the pointer, since the effect leaves the table before it is undone.
    if (const auto* kept = effects.Find(effectId)) EffectItself(std::shared_ptr(*kept), true);
}

// Effects that need no undoing never enter the table, so they cannot be found by type or
// cancelled.
void VehicleController::EffectItself(const std::shared_ptr<VehicleEffect>& effect, bool inverted) {
    if (inverted) {
        effects.Remove(effect->Id());
    } else if (effect->MustBeReturned()) {
        // Thrown before the vehicle is touched. Overwriting the entry would lose the only record
        // from which the earlier effect can be undone.
        if (effects.Has(effect->Id()))
            throw Error(Format("{0} has an effect {1} already", Label(), effect->Id()));
        effects.Set(effect->Id(), effect);
    }
    effect->ApplyToVehicle(*this, inverted);
}

void VehicleController::UpdateEffects() {
    if (!effects.IsEmpty()) CancelEffectsEndingBy(RoomClient::Current().NetworkTime());
}

void VehicleController::CancelAllEffects() {
    // Infinity is not below any end time, so even an effect that is itself set to end at infinity
    // is cancelled.
    CancelEffectsEndingBy(INFINITY);
}

void VehicleController::CancelEffectsEndingBy(double time) {
    std::vector<int> effectsToCancel;  // first collected: each event takes its effect out of the table
    for (const auto& [effectId, effect] : effects) {
        // An effect that ends exactly at the given time counts as over.
        if (effect->EndTime() <= time) effectsToCancel.push_back(effectId);
    }
    for (const int effectId : effectsToCancel)
        Dispatcher::Send(EventId::VehicleEffectCancelled, EventInfo_II(data.playerId, effectId),
                         Dispatcher::ToAll);
}
