#pragma once

#include "engine/base/ActionList.h"
#include "engine/base/Observable.h"
#include "game/economy/daily/DailyBonusModels.h"
#include "game/economy/rewards/EntityViewModel.h"
#include "game/ui/binding/ReceivedAwardViewModel.h"

class IDailyBonusCalendarController;
class IProfile;

namespace DailyBonus {
/// Missed days are shown as the calendar's last ones: they are the prizes that can't be reached any more.
ENGINE_ENUM(State, Past = 0, Today = 1, Future = 2, Missed = 3, Available = 4)
}  // namespace DailyBonus

/// One cell of the calendar.
class DailyBonusItemViewModel : public ViewModelBase {
    ENGINE_CLASS(DailyBonusItemViewModel)
public:
    DailyBonusItemViewModel(const DailyBonusModel& model, int dayCount, DailyBonusProfileDataModel& progress);

    const ::EntityViewModel& EntityViewModel() const { return prize; }
    std::string Day() const { return std::to_string(day); }
    DailyBonus::State State() const { return state; }
    /// True for the past days, and for today once its prize has been claimed.
    bool IsTaken() const { return isTaken; }
    bool IsVip() const { return isVip; }

protected:
    void Initializing() override { prize.Initialize(); }
    void Disposing() override { prize.Dispose(); }

private:
    void UpdateElements();
    DailyBonus::State CurrentState() const;

    const int day, dayCount;
    DailyBonusProfileDataModel* profileDataModel;
    ::EntityViewModel prize;
    DailyBonus::State state = DailyBonus::State::Future;
    bool isTaken = false, isVip = false;
};

class DailyBonusCalendarViewModel : public ViewModelBase {
    ENGINE_CLASS(DailyBonusCalendarViewModel)
public:
    using Items = engine::ObservableList<std::shared_ptr<DailyBonusItemViewModel>>;

    DailyBonusCalendarViewModel(DailyBonusOptionsModel& optionsModel,
                                DailyBonusProfileDataModel& profileDataModel,
                                IDailyBonusCalendarController& controller, IProfile& profile);

    const Items& DailyBonusItems() const { return items; }
    bool IsAwardAvailable() const { return isAwardAvailable; }
    /// The prize that was last claimed; empty before that.
    const ReceivedAwardViewModel& DailyBonusAward() const { return award; }

    /// Does nothing when the calendar lacks the current day.
    void ReceiveDailyBonus();
    engine::ActionList<> OnDailyBonusRewardReceived;

private:
    void UpdateDailyBonuses();
    void UpdateAwardAvailability();

    DailyBonusOptionsModel* optionsModel;
    DailyBonusProfileDataModel* profileDataModel;
    IDailyBonusCalendarController& controller;
    IProfile& profile;
    Items items;
    ReceivedAwardViewModel award{{}, {}};
    bool isAwardAvailable = false;
};
