/*
 * Shows the daily bonus calendar: one cell per day, whether an award is waiting, and the award
 * being claimed. A change in the options rebuilds the cells, while a change in the player's
 * progress only makes the existing cells recompute their state. A claim prepares the award's
 * picture and text first, then asks the controller, and raises OnDailyBonusRewardReceived once the
 * controller reports success.
 */
#include "game/economy/daily/DailyBonusCalendarViewModel.h"

#include <algorithm>

#include "game/app/EventId.h"
#include "game/economy/daily/IDailyBonusCalendarController.h"
#include "game/model/IProfile.h"
#include "game/ui/localization/Localizer.h"

ENGINE_MEMBERS(DailyBonusItemViewModel, ViewModelBase) {
    members.Property("EntityViewModel", &DailyBonusItemViewModel::EntityViewModel);
    members.Property("Day", &DailyBonusItemViewModel::Day);
    members.Property("State", &DailyBonusItemViewModel::State);
    members.Property("IsTaken", &DailyBonusItemViewModel::IsTaken);
    members.Property("IsVip", &DailyBonusItemViewModel::IsVip);
    members.Source("profileDataModel", &DailyBonusItemViewModel::profileDataModel);
    // A cell's state depends on several values of the progress model, so any change there
    // recomputes them all.
    members.Step("UpdateElements", &DailyBonusItemViewModel::UpdateElements).OnAnyChange();
}

ENGINE_MEMBERS(DailyBonusCalendarViewModel, ViewModelBase) {
    members.Property("DailyBonusItems", &DailyBonusCalendarViewModel::DailyBonusItems);
    members.Property("IsAwardAvailable", &DailyBonusCalendarViewModel::IsAwardAvailable);
    members.Property("DailyBonusAward", &DailyBonusCalendarViewModel::DailyBonusAward);
    members.Operation("ReceiveDailyBonus", &DailyBonusCalendarViewModel::ReceiveDailyBonus);
    members.Event("OnDailyBonusRewardReceived", &DailyBonusCalendarViewModel::OnDailyBonusRewardReceived);
    members.Source("optionsModel", &DailyBonusCalendarViewModel::optionsModel);
    members.Source("profileDataModel", &DailyBonusCalendarViewModel::profileDataModel);
    // Progress is left out on purpose of this list of triggers: the cells follow it themselves and
    // need no rebuilding.
    members.Step("UpdateDailyBonuses", &DailyBonusCalendarViewModel::UpdateDailyBonuses)
        .OnChange({"DailyBonuses"})
        .OnEvent({EventId::AfterHangarInit});
    members.Step("UpdateAwardAvailability", &DailyBonusCalendarViewModel::UpdateAwardAvailability)
        .OnChange({"BonusIsAvailable"})
        .OnEvent({EventId::AfterHangarInit});
}

// --- A day

DailyBonusItemViewModel::DailyBonusItemViewModel(const DailyBonusModel& model, int dayCount,
                                                 DailyBonusProfileDataModel& progress)
    : day(model.Day), dayCount(dayCount), profileDataModel(&progress), prize(model.Entity) {
    // Gives the cell its values at construction, without waiting for the first change of the
    // model.
    UpdateElements();
}

void DailyBonusItemViewModel::UpdateElements() {
    Set(isVip, profileDataModel->IsVip(), "IsVip");
    Set(state, CurrentState(), "State");
    using enum DailyBonus::State;
    // Relies on the state set just before, so the order matters. A past day counts as taken; the
    // current day does so only once its bonus is taken, and never while it is still Available.
    Set(isTaken, state == Past || (state == Today && profileDataModel->BonusIsTaken()), "IsTaken");
}

DailyBonus::State DailyBonusItemViewModel::CurrentState() const {
    using enum DailyBonus::State;
    if (day < profileDataModel->CurrentDay()) return Past;
    if (day == profileDataModel->CurrentDay())
        return profileDataModel->BonusIsAvailable() ? Available : Today;
    // Missed days are taken off the end of the calendar. With 30 days, 4 missed and day 10
    // current, the limit is 26: days 11 to 26 are Future and 27 to 30 Missed. With none missed,
    // the limit is 30 and no day up to it is Missed.
    return day > std::int64_t{dayCount} - profileDataModel->DaysMissed() ? Missed : Future;
}

// --- The calendar

DailyBonusCalendarViewModel::DailyBonusCalendarViewModel(DailyBonusOptionsModel& optionsModel,
                                                         DailyBonusProfileDataModel& profileDataModel,
                                                         IDailyBonusCalendarController& controller,
                                                         IProfile& profile)
    : optionsModel(&optionsModel),
      profileDataModel(&profileDataModel),
      controller(controller),
      profile(profile) {}

void DailyBonusCalendarViewModel::UpdateDailyBonuses() {
    items.Clear();
    const auto& days = optionsModel->DailyBonuses();
    for (const DailyBonusModel& day : days) {
        // Each cell gets the length of the whole list, which it needs to tell Missed from Future.
        const auto item =
            std::make_shared<DailyBonusItemViewModel>(day, static_cast<int>(days.size()), *profileDataModel);
        item->Initialize();
        items.Add(item);
    }
}

void DailyBonusCalendarViewModel::UpdateAwardAvailability() {
    Set(isAwardAvailable, profileDataModel->BonusIsAvailable(), "IsAwardAvailable");
}

void DailyBonusCalendarViewModel::ReceiveDailyBonus() {
    const auto& days = optionsModel->DailyBonuses();
    // Searches by the day's number, so the list's order and any gaps in it do not matter.
    const auto today = std::ranges::find(days, profileDataModel->CurrentDay(), &DailyBonusModel::Day);
    // When the current day is not in the list, no request is sent and the previous award stays.
    if (today == days.end()) return;
    // The award is filled in before the request, so it is complete when the event fires, even if
    // the options change in between.
    award.SetAwardSprite(today->Entity->Sprite());
    award.SetAwardText(profile.IsPlayerVIP() ? today->Entity->VipText() : today->Entity->Text());
    award.SetHeader(Localizer::GetText(ReceivedAwardViewModel::RECEIVED_LOC_KEY));
    // The calendar may be closed before the answer comes, so the callback holds a handle and
    // raises the event only if the view model still exists.
    controller.ReceiveDailyBonus([self = engine::Handle(this)] {
        if (self) self->OnDailyBonusRewardReceived();
    });
}
