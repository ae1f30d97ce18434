/*
 * Turns the game's reminders into local notifications of the push client, with their texts looked
 * up when they are scheduled.
 */
#include "game/services/push/AndroidPusher.h"

#include "engine/base/Log.h"
#include "game/services/push/PushClient.h"
#include "game/ui/localization/Localizer.h"

void AndroidPusher::SchedulingLocalNotifications(const Reminders& reminders) {
    // For fuel the log tells just whether a reminder is due, not in how many seconds.
    engine::LogInfo(
        "AndroidPusher.SchedulingLocalNotifications(). ModuleUpgradeRemain = {0}, "
        "SendFuelNotification = {1}, DailyBonusRemain = {2}",
        reminders.moduleDelivered, reminders.fuelRefilled > 0, reminders.dailyBonus);
    const auto schedule = [&](std::string_view key, int seconds) {
        // The default of -1 ends here: with moduleDelivered at 600 and the others unset, one
        // notification is scheduled.
        if (seconds > 0) client.ScheduleLocalNotification(Localizer::GetText(key), seconds);
    };
    schedule("lblItemDelivered", reminders.moduleDelivered);
    schedule("lblGasTankRefilled", reminders.fuelRefilled);
    schedule("lblDailyBonusNotification", reminders.dailyBonus);
}

void AndroidPusher::RemovingOldNotifications() {
    client.ClearLocalNotifications();
}
