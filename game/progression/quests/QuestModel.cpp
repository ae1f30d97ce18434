/*
 * A quest is read from its server entry once, with distances converted on the way in, so that its
 * comparison, hash and description all use the converted amount.
 */
#include "game/progression/quests/QuestModel.h"

#include "game/model/GameData.h"
#include "game/ui/localization/Localizer.h"
#include "game/util/CollectionExtensions.h"

using CollectionExtensions::Extract;

namespace {

constexpr int kMoveScale = 1000;  // the server counts metres, the player reads kilometres

}  // namespace

QuestModel::QuestModel(const engine::Value& task, int slotId)
    : reward{VQ::Price::FromDictionary(task["reward"]["base"]),
             VQ::Price::FromDictionary(task["reward"]["vip"])},
      slotId(slotId) {
    Extract(task, "action", action);
    Extract(task, "expirationTime", expirationTime);
    Extract(task, "isRewardReceived", isRewardReceived);
    Extract(task, "amount", taskAmount);
    Extract(task, "progress", progress);
    if (action != QuestAction::Move) return;
    // The amount is an integer and loses its fraction, while the progress keeps it: 5500 becomes
    // 5, and 2750 becomes 2.75.
    taskAmount /= kMoveScale;
    progress /= kMoveScale;
}

bool QuestModel::IsExpired() const {
    // The quest counts as expired from the very second of its expiration time.
    return GameData::CorrectedCurrentTimeStamp() >= static_cast<double>(expirationTime);
}

std::string QuestModel::Description() const {
    return Localizer::GetText(engine::Format("qst{0}", engine::NameOf(action)), taskAmount);
}

bool QuestModel::Equals(const QuestModel& other) const {
    return action == other.action && taskAmount == other.taskAmount && expirationTime == other.expirationTime;
}

std::int32_t QuestModel::GetHashCode() const {
    // Both halves of the time are folded into 32 bits, and the unsigned arithmetic wraps instead
    // of overflowing. Action value 0, amount 3 and time 100 give 99 ^ 100 = 7. The action enters
    // by its number, so reordering QuestAction would change stored hashes.
    const auto time = static_cast<std::uint32_t>(expirationTime ^ (expirationTime >> 32));
    return static_cast<std::int32_t>(
        (((static_cast<std::uint32_t>(action) * 33) ^ static_cast<std::uint32_t>(taskAmount)) * 33) ^ time);
}
