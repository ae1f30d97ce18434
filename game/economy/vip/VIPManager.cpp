/*
 * Keeps a one-second countdown to the end of the player's VIP time and clears the status in the
 * profile when it runs out. A VipStatusUpdated event starts it; after that EvaluateExpirationTime
 * schedules itself again until no time is left.
 */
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
    // Sent after subscribing, so that it also reaches this component and can start the countdown.
    Dispatcher::Send(EventId::VipStatusUpdated, SwitchEvent{profile->IsPlayerVIP()});
}

void VIPManager::OnVipStatusUpdated(EventId id, EventInfo*) {
    if (SecondsUntil(profile->VIPExpirationDate()) <= 0) return;
    if (id == EventId::VipStatusUpdated) UpdateVipStatus(profile->IsPlayerVIP());
    if (IHangarController::FirstEnter) profile->SetLastSessionVipStatus(profile->IsPlayerVIP());
}

void VIPManager::UpdateVipStatus(bool isVip) {
    // A second chain of calls would double the ticks.
    if (isVip && !isTimerTicking) EvaluateExpirationTime();
}

void VIPManager::EvaluateExpirationTime() {
    // Worked out from the date each time, so late calls add no drift.
    expirationTime = SecondsUntil(profile->VIPExpirationDate());
    isTimerTicking = expirationTime > 0;
    if (!isTimerTicking) return profile->SetIsPlayerVIP(false);
    expirationString = Clock::GetTimerString(expirationTime, false);
    CallLater({this, &VIPManager::EvaluateExpirationTime}, 1);
}
