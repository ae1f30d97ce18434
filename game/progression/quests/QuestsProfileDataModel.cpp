/*
 * Holds one day's quests with their expiry and works out which rewards can be claimed now.
 */
#include "game/progression/quests/QuestsProfileDataModel.h"

#include <algorithm>

#include "game/model/GameData.h"

void QuestsProfileDataModel::InitializeParameters(std::int64_t newExpirationTime, bool isReceived,
                                                  List newQuests) {
    Set(expirationTime, newExpirationTime, "ExpirationTime");
    SetIsRewardForAllQuestsReceived(isReceived);
    quests = std::move(newQuests);
    // The list is assigned without Set, so the notification that makes QuestsViewModel rebuild its
    // rows is sent by hand.
    OnPropertyChanged("Quests");
}

bool QuestsProfileDataModel::IsExpired() const {
    return GameData::CorrectedCurrentTimeStamp() >= static_cast<double>(expirationTime);
}

bool QuestsProfileDataModel::IsRewardForAllQuestsClaimable() const {
    // all_of also holds for an empty list; before the first InitializeParameters it is the
    // expiration time of 0 that keeps this false.
    return !isRewardForAllQuestsReceived && !IsExpired() &&
           std::ranges::all_of(quests, &QuestModel::IsRewardReceived);
}

int QuestsProfileDataModel::ClaimableRewards() const {
    return static_cast<int>(std::ranges::count_if(quests, &QuestModel::IsClaimable)) +
           (IsRewardForAllQuestsClaimable() ? 1 : 0);
}
