#pragma once

#include <memory>
#include <vector>

#include "game/progression/quests/QuestModel.h"

/// The day's quests. Progress changes the quests in place; another day replaces the list.
class QuestsProfileDataModel : public ModelBase {
public:
    using List = std::vector<std::shared_ptr<QuestModel>>;

    /// By slot; empty until the profile has brought some.
    const List& Quests() const { return quests; }
    std::int64_t ExpirationTime() const { return expirationTime; }
    bool IsRewardForAllQuestsReceived() const { return isRewardForAllQuestsReceived; }
    void SetIsRewardForAllQuestsReceived(bool value) {
        Set(isRewardForAllQuestsReceived, value, "IsRewardForAllQuestsReceived");
    }
    void InitializeParameters(std::int64_t newExpirationTime, bool isReceived, List newQuests);

    bool IsExpired() const;
    bool IsRewardForAllQuestsClaimable() const;
    /// Those of the quests, and the one for all of them.
    int ClaimableRewards() const;

private:
    std::int64_t expirationTime = 0;
    bool isRewardForAllQuestsReceived = false;
    List quests;
};
