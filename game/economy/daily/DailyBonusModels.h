// The calendar of daily prizes and the player's place in it. The server decides both.
#pragma once

#include <vector>

#include "game/ports/IEntity.h"
#include "game/ui/binding/ModelBase.h"

/// One day of the calendar.
struct DailyBonusModel {
    int Day = 0;
    std::shared_ptr<Entities::IEntity> Entity;
};

class DailyBonusOptionsModel : public ModelBase {
    ENGINE_CLASS(DailyBonusOptionsModel)
public:
    const std::vector<DailyBonusModel>& DailyBonuses() const { return dailyBonuses; }
    void InitializeDailyBonuses(std::vector<DailyBonusModel> days);

private:
    std::vector<DailyBonusModel> dailyBonuses;
};

class DailyBonusProfileDataModel : public ModelBase {
    ENGINE_CLASS(DailyBonusProfileDataModel)
public:
    int CurrentDay() const { return currentDay; }
    int DaysMissed() const { return daysMissed; }
    bool BonusIsAvailable() const { return bonusIsAvailable; }
    bool BonusIsTaken() const { return bonusIsTaken; }
    bool IsVip() const { return isVip; }

    /// Throws an engine::Error for a negative day.
    void InitializeParameters(int day, int missed, bool isAvailable, bool isTaken);
    void UpdateVipStatus(bool vip) { Set(isVip, vip, "IsVip"); }

private:
    int currentDay = 0, daysMissed = 0;
    bool bonusIsAvailable = false, bonusIsTaken = false, isVip = false;
};
