/*
 * Turns the first opened hangar into a one-time push registration, and later pauses of the
 * application into local reminders. The hangar event creates the pusher and registers with the
 * client; a successful registration clears old reminders, tags the device and unlocks scheduling.
 * From then on OnPause schedules what is due and takes it back on resume, with isScheduled keeping
 * the two in balance. Where no client is bound, nothing subscribes and both paths end at once.
 */
#include "game/services/push/PushNotifications.h"

#include "engine/base/Log.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/model/profile/VehicleUpgrades.h"
#include "game/ports/IHangarController.h"
#include "game/services/push/PushClient.h"
#include "game/services/push/PushwooshRequestManager.h"

ENGINE_MEMBERS(PushNotifications, engine::Component) {
    members.Required("pwRequestManager", &PushNotifications::pwRequestManager);
    members.OptionalService(&PushNotifications::client);
    members.Service(&PushNotifications::profile);
    members.Service(&PushNotifications::hangar);
}

// --- Registration

void PushNotifications::OnCreate() {
    if (client) subscriptions.Add(EventId::AfterHangarInit, {this, &PushNotifications::OnHangarInit});
}

void PushNotifications::OnHangarInit(EventId, EventInfo*) {
    // When another component already holds the registration, this one gets no pusher, so its
    // pauses only write to the log.
    if (Instance) return;
    Instance = this;
    subscriptions.Clear();
    // The pusher must exist before Register, because the success callback removes old reminders
    // through it.
    localPusher = std::make_unique<AndroidPusher>(*client);
    client->Register(
        GameData::pushwooshAppCode, GameData::pushwooshFCMSenderId,
        [self = Instance](std::string_view) {
            if (self) self->OnPushwooshInitialized();
        },
        [](std::string_view error) {
            engine::LogError("OnFailedToRegisteredForPushNotifications! {0}", error);
        });
}

void PushNotifications::OnPushwooshInitialized() {
    // exchange sets the flag and returns its old value: false on the first call, true on a
    // repeated one, which must not tag the device again.
    if (std::exchange(isPushWooshInitialized, true))
        return engine::LogError("OnPushwooshInitialized. Ignore Second Initialization");
    RemoveLocalNotification();
    engine::LogInfo("HWID: {0}", client->HardwareId());
    pwRequestManager->SetTagsAsync(client->HardwareId());
}

// --- Reminders

void PushNotifications::OnPause(bool paused) {
    paused ? ScheduleLocalNotifications() : RemoveLocalNotification();
}

void PushNotifications::ScheduleLocalNotifications() {
    if (!client) return;
    if (!hangar->IsInitialized() || !isPushWooshInitialized || isScheduled) {
        // No error: every pause in a battle comes here.
        return engine::LogInfo(
            "HangarController.Instance = {0}, HangarController.Instance.IsInitialized = {1}, "
            "IsScheduled = {2}, IsPushWooshInitialized = {3}",
            hangar->IsOpen() ? "HangarController" : "",
            hangar->IsOpen() ? engine::Format("{0}", hangar->IsInitialized()) : "NULL", isScheduled,
            isPushWooshInitialized);
    }
    // Set even when no reminder is due, so a second call before the removal adds nothing.
    isScheduled = true;
    localPusher->RemovingOldNotifications();
    localPusher->SchedulingLocalNotifications(DueReminders());
    engine::LogInfo("On pushes scheduled");
}

void PushNotifications::RemoveLocalNotification() {
    if (!localPusher) return;
    localPusher->RemovingOldNotifications();
    isScheduled = false;
}

Reminders PushNotifications::DueReminders() const {
    Reminders due;
    if (profile->IsPushForUpgrade()) due.moduleDelivered = ModuleUpgradeRemain();
    if (profile->IsPushForFuel() && !profile->IsFullTank())
        due.fuelRefilled = GameData::RefillSecondsRemainingFull();
    if (profile->IsPushForDailyBonus())
        due.dailyBonus =
            static_cast<int>(profile->NextDayServerTime() - GameData::CorrectedCurrentTimeStamp());
    return due;
}

/// Of the first module to arrive; -1 when no vehicle awaits one.
int PushNotifications::ModuleUpgradeRemain() const {
    std::optional<int> first;
    for (const auto& [id, vehicle] : profile->VehicleUpgrades()) {
        if (!vehicle->IsWaitingForAnyModule()) continue;
        const int seconds = vehicle->ModuleDeliveryRemainingTimeInSecondsCeilingInt();
        // The first candidate is compared with itself. Remaining times of 90, 40 and 60 give 90,
        // 40, 40.
        first = std::min(first.value_or(seconds), seconds);
    }
    if (first) engine::LogInfo("moduleUpgradeRemain: {0}", *first);
    return first.value_or(-1);
}
