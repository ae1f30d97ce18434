#pragma once

#include <cstdint>

#include "game/model/Price.h"
#include "game/ui/binding/ModelBase.h"

// clang-format off
ENGINE_ENUM(QuestAction,
    EarnFuel, EarnReloadSpeedBooster, EarnSpeedBooster, EarnAttackBooster, EarnHeal, EarnMine, Move, Fly, Pass, Play,
    PlayDeathmatch, PlayTeam, PlayShotless, PlayMoveless, Win, PlayNeverDie, Shoot, Hit, Die, Kill, Revenge,
    EarnSilver, EarnExperience, Prolong, BuyFuel, BuyModule, BuyCamouflage, BuyDecal, UseConsumable)
// clang-format on

struct QuestReward {
    const VQ::Price& For(bool isVip) const { return isVip ? Vip : Base; }

    VQ::Price Base, Vip;
};

/// One daily quest. The server counts its progress and grants its reward.
class QuestModel : public ModelBase {
public:
    /// From an entry of "tasks". `slotId` is its position there.
    QuestModel(const engine::Value& task, int slotId);

    QuestAction Action() const { return action; }
    const QuestReward& Reward() const { return reward; }
    int TaskAmount() const { return taskAmount; }
    std::int64_t ExpirationTime() const { return expirationTime; }  // in seconds since 1970
    int SlotId() const { return slotId; }
    float Progress() const { return progress; }
    void SetProgress(float value) { Set(progress, value, "Progress"); }
    bool IsRewardReceived() const { return isRewardReceived; }
    void SetIsRewardReceived(bool value) { Set(isRewardReceived, value, "IsRewardReceived"); }

    bool IsComplete() const { return progress >= static_cast<float>(taskAmount); }
    bool IsExpired() const;
    bool IsClaimable() const { return IsComplete() && !IsExpired() && !isRewardReceived; }
    /// In the player's language.
    std::string Description() const;

    /// The same task on the same day, whatever its progress.
    bool Equals(const QuestModel& other) const;
    /// Stored in the preferences, so it must not change.
    std::int32_t GetHashCode() const;

private:
    QuestAction action = QuestAction::EarnFuel;
    QuestReward reward;
    float progress = 0;
    int taskAmount = 0;
    std::int64_t expirationTime = 0;
    bool isRewardReceived = true;  // a quest that does not say is not offered
    int slotId;
};
