/*
 * Hands a picked-up bonus to the vehicle, the score or the player's profile, depending on its
 * type. TakeBonus does nothing unless this client owns the vehicle, then calls the method for the
 * type. Those methods check IsMain where only the player's own vehicle may gain. Analytics and the
 * notice follow for vehicles that are not bots.
 */
#include "game/vehicle/parts/BonusCollector.h"

#include "game/app/Events.h"
#include "game/battle/score/ScoreCounter.h"
#include "game/hud/notices/Notifier.h"
#include "game/model/IProfile.h"
#include "game/ports/ISceneLauncher.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/vehicle/VehicleController.h"

void BonusCollector::TakeBonus(BonusType type, int amount) {
    // Keeps a bonus from being credited by several clients.
    if (!vehicle.IsMine()) return;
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
    if (vehicle.IsBot()) return;

    using namespace AnalyticsEnums;
    AnalyticsEventParameters event;
    event.SetCategory(Category::PickedUpBonus)
        .SetAction(Subject::MapName, sceneLauncher.CurrentMap().value_or(MapId{}))
        .SetValue(profile.Level());
    // The two events share category, action and value, and differ only in the label, so one object
    // serves both.
    AnalyticsWrapper::LogEvent(event.SetLabel(Subject::BonusType, type));
    AnalyticsWrapper::LogEvent(event.SetLabel(Subject::VehicleID, profile.InstalledVehicle()));
    notifier.ShowBonus(type, amount);
}

void BonusCollector::TakeExperienceBonus(int amount) {
    // The score counts for any vehicle this client owns, bots included; the event is only for the
    // player's main one.
    scoreCounter.ScoreInto(vehicle, amount);
    if (vehicle.IsMain()) Dispatcher::Send(EventId::ExperienceAcquired, AmountEvent{amount});
}

void BonusCollector::TakeGoldBonus(int amount) {
    if (!vehicle.IsMain()) return;
    profile.ReplenishBalance(VQ::Price::Gold(amount));
    Dispatcher::Send(EventId::GoldAcquired, AmountEvent{amount});
}

void BonusCollector::TakeSilverBonus(int amount) {
    if (!vehicle.IsMain()) return;
    profile.ReplenishBalance(VQ::Price::Silver(amount));
    Dispatcher::Send(EventId::SilverAcquired, AmountEvent{amount});
}

void BonusCollector::TakeHealthBonus() {
    vehicle.SetArmor(vehicle.MaxArmor());
    // SetArmor is followed by a sync, as in DamageReceiver, to publish the new value.
    vehicle.SyncArmorProperty();
}

void BonusCollector::TakeFuelBonus() {
    // The amount passed to TakeBonus is not used here: each pickup counts as one unit of fuel.
    if (vehicle.IsMain()) Dispatcher::Send(EventId::FuelAcquired, AmountEvent{1});
}
