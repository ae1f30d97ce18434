/*
 * Holds the calendar and the player's progress, and raises a property change for each new
 * calendar.
 */
#include "game/economy/daily/DailyBonusModels.h"

ENGINE_MEMBERS(DailyBonusOptionsModel, ModelBase) {}
ENGINE_MEMBERS(DailyBonusProfileDataModel, ModelBase) {}

void DailyBonusOptionsModel::InitializeDailyBonuses(std::vector<DailyBonusModel> days) {
    dailyBonuses = std::move(days);
    OnPropertyChanged("DailyBonuses");
}

void DailyBonusProfileDataModel::InitializeParameters(int day, int missed, bool isAvailable, bool isTaken) {
    // Checked before the first Set, so a negative day leaves the old progress whole; 0 is
    // accepted.
    if (day < 0) throw engine::Error("DaysInARow value is less than 0");
    Set(currentDay, day, "CurrentDay");
    Set(daysMissed, missed, "DaysMissed");
    Set(bonusIsAvailable, isAvailable, "BonusIsAvailable");
    Set(bonusIsTaken, isTaken, "BonusIsTaken");
}
