/*
 * Turns the quest models into bindable values and forwards claims to the controller. The steps
 * registered under ENGINE_MEMBERS say which model change or event recomputes which value; the
 * Update methods then read the models afresh and publish through Set. QuestsViewModel holds a
 * QuestsItemViewModel for each quest and replaces them all when the list changes, while a row
 * follows its own quest. The badge depends on both the waiting rewards and HasNewQuests, so
 * UpdateQuestsItems refreshes it last.
 */
#include "game/progression/quests/QuestsViewModel.h"

#include "game/app/Clock.h"
#include "game/app/EventId.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/progression/quests/AnalyticsData.h"
#include "game/progression/quests/IQuestsController.h"

namespace {

std::shared_ptr<ReceivedAwardViewModel> AwardOf(const VQ::Price& price) {
    return std::make_shared<ReceivedAwardViewModel>(
        SpriteEntity{AtlasId::Bank, price.GetBankSpriteByPriceRange()}, price.LocalizedValue());
}

}  // namespace

ENGINE_MEMBERS(QuestsItemViewModel, ViewModelBase) {
    using Self = QuestsItemViewModel;
    members.Property("QuestStatus", &Self::QuestStatus);
    members.Property("QuestDescription", &Self::QuestDescription);
    members.Property("QuestReward", &Self::QuestReward);
    members.Property("ProgressValue", &Self::ProgressValue);
    members.Property("ProgressText", &Self::ProgressText);
    members.Property("QuestAward", &Self::QuestAward);
    members.Operation("ReceiveQuestReward", &Self::ReceiveQuestReward);
    members.Event("OnQuestRewardReceived", &Self::OnQuestRewardReceived);
    members.Source("quest", &Self::quest);
    // Language and VIP status are not part of the quest, yet the texts and the price depend on
    // them.
    members.Step("UpdateElements", &Self::UpdateElements)
        .OnAnyChange()
        .OnEvent({EventId::OnLanguageChange, EventId::VipStatusUpdated});
}

void QuestsItemViewModel::UpdateElements() {
    using enum ::QuestStatus;
    const int amount = quest->TaskAmount();
    Set(questDescription, quest->Description(), "QuestDescription");
    Set(questReward, quest->Reward().For(profile.IsPlayerVIP()), "QuestReward");
    // An amount of 0 counts as full, which also avoids the division; 2 of 5 gives 0.4.
    Set(progressValue, amount > 0 ? quest->Progress() / static_cast<float>(amount) : 1, "ProgressValue");
    // Progress is cut to a whole number and capped at the amount: 2.9 of 5 reads "2 / 5", and 7 of
    // 5 reads "5 / 5".
    Set(progressText,
        engine::Format("{0} / {1}", std::min(static_cast<int>(quest->Progress()), amount), amount),
        "ProgressText");
    // The order matters: a collected reward stays RewardReceived after the day ends, while a
    // completed quest whose reward was not collected turns Expired.
    Set(questStatus,
        quest->IsRewardReceived() ? RewardReceived
        : quest->IsExpired()      ? Expired
        : quest->IsComplete()     ? Completed
                                  : InProgress,
        "QuestStatus");
}

void QuestsItemViewModel::ReceiveQuestReward() {
    // Published before the request, so that the award is there when OnQuestRewardReceived fires.
    Set(questAward, AwardOf(questReward), "QuestAward");
    questsController.ReceiveQuestReward(quest->SlotId(), [self = engine::Handle(this)] {
        if (self) self->OnQuestRewardReceived();
    });
}

ENGINE_MEMBERS(QuestsViewModel, ViewModelBase) {
    using Self = QuestsViewModel;
    members.Property("QuestItems", &Self::QuestItems);
    members.Property("AllQuestStatus", &Self::AllQuestStatus);
    members.Property("AllQuestsReward", &Self::AllQuestsReward);
    members.Property("QuestAward", &Self::QuestAward);
    members.Property("AllQuestsTimer", &Self::AllQuestsTimer);
    members.Property("CompletedQuestsCount", &Self::CompletedQuestsCount);
    members.Property("IsQuestsWatched", &Self::IsQuestsWatched);
    members.Operation("OnQuestWatched", &Self::OnQuestWatched);
    members.Operation("OnReceiveAllQuestsReward", &Self::OnReceiveAllQuestsReward);
    members.Event("OnQuestRewardReceived", &Self::OnQuestRewardReceived);
    members.Source("questsOptionsModel", &Self::questsOptionsModel);
    members.Source("questsProfileDataModel", &Self::questsProfileDataModel);

    constexpr EventId kStart = EventId::AfterHangarInit;
    members.Step("UpdateAllQuestsReward", &Self::UpdateAllQuestsReward)
        .OnAnyChange<QuestsOptionsModel>()
        .OnEvent({kStart});
    members.Step("UpdateAllQuestStatus", &Self::UpdateAllQuestStatus)
        .OnAnyChange<QuestsProfileDataModel>()
        .OnEvent({kStart});
    // Needs no start event of its own, because UpdateQuestsItems calls it at the start.
    members.Step("UpdateCompletedQuestsString", &Self::UpdateCompletedQuestsString)
        .OnAnyChange<QuestsProfileDataModel>();
    // Among model changes only a new list rebuilds the rows; progress within a quest reaches its
    // row through the row's own source.
    members.Step("UpdateQuestsItems", &Self::UpdateQuestsItems)
        .OnChange<QuestsProfileDataModel>({"Quests"})
        .OnEvent({kStart});
    members.Step("UpdateQuestsTimer", &Self::UpdateQuestsTimer)
        .OnAnyChange()
        .OnEvent({kStart, EventId::TimerTick});
}

void QuestsViewModel::Initializing() {
    questsController.QuestStatusChanged.Add(this, &QuestsViewModel::OnQuestCompleted);
    questsController.LoadQuestHashes();
}

void QuestsViewModel::Disposing() {
    // Takes back what Initializing added, so that the controller does not call into a disposed
    // view model.
    questsController.QuestStatusChanged.Remove(this, &QuestsViewModel::OnQuestCompleted);
    for (const auto& item : questItems)
        item->Dispose();
}

// A quest that changes in place replaces nothing in the day's model, whose changes drive the
// steps, so the two values that depend on the quests' state are recomputed here.
void QuestsViewModel::OnQuestCompleted() {
    UpdateAllQuestStatus();
    UpdateCompletedQuestsString();
}

void QuestsViewModel::UpdateAllQuestsReward() {
    Set(allQuestsReward, questsOptionsModel->Reward(), "AllQuestsReward");
}

void QuestsViewModel::UpdateAllQuestStatus() {
    using enum QuestStatus;
    const QuestsProfileDataModel& day = *questsProfileDataModel;
    // Unlike in a row, Expired comes first here: once the day is over, even a collected reward
    // reads Expired.
    Set(allQuestStatus,
        day.IsExpired()                       ? Expired
        : day.IsRewardForAllQuestsReceived()  ? RewardReceived
        : day.IsRewardForAllQuestsClaimable() ? Completed
                                              : InProgress,
        "AllQuestStatus");
}

void QuestsViewModel::UpdateCompletedQuestsString() {
    const int waiting = questsProfileDataModel->ClaimableRewards();
    // Waiting rewards hide the mark: 2 waiting together with unseen quests gives "2", not "!".
    Set(completedQuestsCount,
        waiting > 0                        ? std::to_string(waiting)
        : HasNewQuests && !isQuestsWatched ? "!"
                                           : "",
        "CompletedQuestsCount");
}

void QuestsViewModel::UpdateQuestsItems() {
    ViewModelList items;
    for (const auto& quest : questsProfileDataModel->Quests())
        items.emplace_back(std::make_shared<QuestsItemViewModel>(quest, profile, questsController))
            ->Initialize();
    const ViewModelList dropped = questItems;  // alive until the rows have let go of them
    Set(questItems, std::move(items), "QuestItems");
    for (const auto& item : dropped)
        item->Dispose();

    // Both flags must be settled before the badge is computed below; each rebuild starts
    // unwatched.
    Set(isQuestsWatched, false, "IsQuestsWatched");
    HasNewQuests = questsController.GetNewQuestsNumber(*questsProfileDataModel) > 0;
    UpdateCompletedQuestsString();
}

std::string QuestsViewModel::TimeUntilNextDay(const IProfile& profile) {
    auto seconds =
        static_cast<std::int64_t>(profile.NextDayServerTime() - GameData::CorrectedCurrentTimeStamp());
    // The remainder keeps the sign of the dividend, so adding a day wraps a time already past:
    // with 86400 seconds to a day, -10 becomes 86390 and -90000 becomes 82800.
    if (seconds < 0) seconds = seconds % Clock::DAY_SECONDS + Clock::DAY_SECONDS;
    return Clock::GetTimerString(seconds, false);
}

void QuestsViewModel::UpdateQuestsTimer() {
    Set(allQuestsTimer, TimeUntilNextDay(profile), "AllQuestsTimer");
}

void QuestsViewModel::OnQuestWatched() {
    // Runs on each call; what follows the check runs once for each rebuild of the rows.
    AnalyticsData::QuestsSync(*questsProfileDataModel, profile);
    if (isQuestsWatched) return;
    // HasNewQuests keeps its value; this flag alone silences the "!" until the rows are rebuilt.
    Set(isQuestsWatched, true, "IsQuestsWatched");
    questsController.SaveQuestHashes();
    UpdateCompletedQuestsString();
}

void QuestsViewModel::OnReceiveAllQuestsReward() {
    Set(questAward, AwardOf(allQuestsReward), "QuestAward");
    questsController.ReceiveQuestReward({}, [self = engine::Handle(this)] {
        if (self) self->OnQuestRewardReceived();
    });
}
