#pragma once

#include <functional>
#include <optional>

#include "engine/base/Delegate.h"

class QuestsProfileDataModel;

/// Fills the quest models from the server's data, and claims rewards.
class IQuestsController {
public:
    static constexpr const char* kClaimPath = "/dailyTasks/receive/reward";

    virtual ~IQuestsController() = default;

    /// Without a slot it claims the reward for all quests. The callback runs only on success, after the models have changed;
    /// a failure is told to the player.
    virtual void ReceiveQuestReward(std::optional<int> slotId, std::function<void()> successCallback) = 0;
    /// The server has reported a known quest as complete.
    engine::Event<> QuestStatusChanged;

    /// The quests that the player had not seen when LoadQuestHashes last ran.
    virtual int GetNewQuestsNumber(const QuestsProfileDataModel& questsProfileDataModel) const = 0;
    /// Stores the current quests as seen.
    virtual void SaveQuestHashes() = 0;
    virtual void LoadQuestHashes() = 0;
};
