#include "game/economy/vip/VIPManager.h"

#include "game/app/Clock.h"
#include "game/app/Events.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/IHangarController.h"
#include "game/ui/widgets/Countdown.h"

ENGINE_MEMBERS(VIPManager, engine::Component) {
    members.Service(&VIPManager::profile);
}

void VIPManager::OnCreate() {
    for (const EventId id : {EventId::VipStatusUpdated, EventId::ProfileInfoLoadedFromServer})
        subscriptions.Add(id, {this, &VIPManager::OnVipStatusUpdated});
    Dispatcher::Send(EventId::VipStatusUpdated, SwitchEvent{profile->IsPlayerVIP()});
}

void VIPManager::OnVipStatusUpdated(EventId id, EventInfo*) {
    const std::int64_t left = SecondsUntil(profile->VIPExpirationDate());
    if (left <= 0) return;
    expirationTime = left;
    if (id == EventId::VipStatusUpdated) UpdateVipStatus(profile->IsPlayerVIP());
    if (IHangarController::FirstEnter) profile->SetLastSessionVipStatus(profile->IsPlayerVIP());
}

void VIPManager::UpdateVipStatus(bool isVip) {
    if (isVip) {
        if (!isTimerTicking) EvaluateExpirationTime();
        return;
    }
    // The vehicle with the extra tank keeps it for its owner.
    if (profile->VehicleUpgrades().Has(GameData::EXTRA_FUEL_VEHICLE_ID))
        profile->SetMaxFuel(GameData::MAX_GAME_FUEL_AMOUNT);
    else if (profile->MaxFuel() == GameData::MAX_GAME_FUEL_AMOUNT)
        profile->SetMaxFuel(GameData::STANDART_FUEL_CAN_AMOUNT);
}

void VIPManager::EvaluateExpirationTime() {
    isTimerTicking = expirationTime > 0;
    if (!isTimerTicking) {
        profile->SetIsPlayerVIP(false);
        return UpdateVipStatus(false);
    }
    expirationString = Clock::GetTimerString(--expirationTime, false);
    CallLater({this, &VIPManager::EvaluateExpirationTime}, 1);
}
