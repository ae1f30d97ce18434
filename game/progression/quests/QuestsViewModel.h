// The daily quests as their window and the main menu's badge show them.
#pragma once

#include "game/progression/quests/QuestsOptionsModel.h"
#include "game/progression/quests/QuestsProfileDataModel.h"
#include "game/ui/binding/ReceivedAwardViewModel.h"

class IProfile;
class IQuestsController;

// Used for a row and for the reward for all quests, though each checks the cases in its own order.
// QuestsItemViewModel has a method of the same name, which hides the type there, hence the :: in
// front.
ENGINE_ENUM(QuestStatus, InProgress = 0, Completed = 1, RewardReceived = 2, Expired = 3)

/// One row.
class QuestsItemViewModel : public ViewModelBase {
    ENGINE_CLASS(QuestsItemViewModel)
public:
    QuestsItemViewModel(std::shared_ptr<QuestModel> quest, IProfile& profile,
                        IQuestsController& questsController)
        : quest(std::move(quest)), profile(profile), questsController(questsController) {}

    ::QuestStatus QuestStatus() const { return questStatus; }
    const std::string& QuestDescription() const { return questDescription; }
    const VQ::Price& QuestReward() const { return questReward; }
    float ProgressValue() const { return progressValue; }
    /// "2 / 5"
    const std::string& ProgressText() const { return progressText; }
    // Null until ReceiveQuestReward has been called.
    const std::shared_ptr<ReceivedAwardViewModel>& QuestAward() const { return questAward; }

    void ReceiveQuestReward();
    // Raised from the controller's callback, by which time QuestAward is set.
    engine::Event<> OnQuestRewardReceived;

protected:
    // Fills the row before it enters the list, instead of waiting for the first change.
    void Initializing() override { UpdateElements(); }

private:
    void UpdateElements();

    // Shared with the model's list, so the quest stays alive for this row even after the list is
    // replaced.
    std::shared_ptr<QuestModel> quest;
    IProfile& profile;
    IQuestsController& questsController;
    ::QuestStatus questStatus = ::QuestStatus::InProgress;
    std::string questDescription, progressText;
    // The price for the player's VIP status at the last update; ReceiveQuestReward builds the
    // award from it.
    VQ::Price questReward;
    float progressValue = 0;
    std::shared_ptr<ReceivedAwardViewModel> questAward;
};

// Combines the rows, the reward for all quests, the timer and the badge. The models, the
// controller and the profile are not owned and must outlive it.
class QuestsViewModel : public ViewModelBase {
    ENGINE_CLASS(QuestsViewModel)
public:
    QuestsViewModel(QuestsOptionsModel& questsOptionsModel, QuestsProfileDataModel& questsProfileDataModel,
                    IQuestsController& questsController, IProfile& profile)
        : questsOptionsModel(&questsOptionsModel),
          questsProfileDataModel(&questsProfileDataModel),
          questsController(questsController),
          profile(profile) {}

    const ViewModelList& QuestItems() const { return questItems; }
    /// Of the reward for all quests.
    QuestStatus AllQuestStatus() const { return allQuestStatus; }
    const VQ::Price& AllQuestsReward() const { return allQuestsReward; }
    const std::shared_ptr<ReceivedAwardViewModel>& QuestAward() const { return questAward; }
    /// Until the next day.
    const std::string& AllQuestsTimer() const { return allQuestsTimer; }
    /// The badge: the number of rewards that wait, else "!" for quests that were not seen yet, else nothing.
    const std::string& CompletedQuestsCount() const { return completedQuestsCount; }
    // Turns false again with each rebuild of the rows.
    bool IsQuestsWatched() const { return isQuestsWatched; }

    /// The window shows the quests.
    void OnQuestWatched();
    void OnReceiveAllQuestsReward();
    engine::Event<> OnQuestRewardReceived;

    // Static, so that QuestsPage shares the countdown without creating a view model.
    static std::string TimeUntilNextDay(const IProfile& profile);

protected:
    void Initializing() override;
    void Disposing() override;

private:
    void OnQuestCompleted();
    void UpdateAllQuestsReward();
    void UpdateAllQuestStatus();
    void UpdateCompletedQuestsString();
    void UpdateQuestsItems();
    void UpdateQuestsTimer();

    QuestsOptionsModel* questsOptionsModel;
    QuestsProfileDataModel* questsProfileDataModel;
    IQuestsController& questsController;
    IProfile& profile;
    // UpdateQuestsItems initializes each row; it has to be disposed when it is replaced or when
    // this view model is.
    ViewModelList questItems;
    QuestStatus allQuestStatus = QuestStatus::InProgress;
    VQ::Price allQuestsReward;
    std::shared_ptr<ReceivedAwardViewModel> questAward;
    std::string allQuestsTimer, completedQuestsCount;
    // HasNewQuests is not a bound property: it is recomputed with the rows and shows only through
    // completedQuestsCount.
    bool isQuestsWatched = false, HasNewQuests = false;
};
