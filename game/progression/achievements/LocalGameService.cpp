/*
 * Acts as the platform's game service on the device itself: scores, achievement progress and event
 * counts are numbers in the preferences. Reports go through Raise, which does not let a smaller
 * value replace a stored one, and they are answered before the call returns. The achievements
 * window is built from the same stored values.
 */
#include "game/progression/achievements/LocalGameService.h"

#include <algorithm>

#include "engine/interface/Label.h"
#include "engine/services/Container.h"
#include "engine/system/Preferences.h"
#include "game/model/IProfile.h"
#include "game/progression/achievements/AchievementRules.h"
#include "game/progression/leaderboards/ScoresController.h"
#include "game/ui/windows/UIFrame.h"
#include "game/ui/windows/UIScreenController.h"

using engine::Preferences;
using AchievementId = AchievementsIds::Id;

ENGINE_MEMBERS(LocalGameService, engine::Component) {
    members.Required("earnedRow", &LocalGameService::earnedRow);
    members.Required("openRow", &LocalGameService::openRow);
    members.Required("list", &LocalGameService::list);
    members.Required("lblCount", &LocalGameService::lblCount);
    members.Service(&LocalGameService::container);
    members.Service(&LocalGameService::profile);
    members.Service(&LocalGameService::uiFrame);
}

// The profile's id is part of the key, so several players on one device keep separate results.
std::string LocalGameService::KeyOf(const std::string& code) const {
    return engine::Format("GameService/{0}/{1}", profile->ID(), code);
}
int LocalGameService::StoredValue(const std::string& code) const {
    return Preferences::Current().GetInt(KeyOf(code));
}
void LocalGameService::Raise(const std::string& code, std::int64_t value) {
    if (value > StoredValue(code))
        Preferences::Current().SetInt(KeyOf(code), static_cast<std::int32_t>(value));
}
bool LocalGameService::IsEarned(AchievementId id) const {
    return StoredValue(AchievementsIds::GetAchievementIdFromDataDic(id)) >= 100;
}

void LocalGameService::ReportScore(std::int64_t score, const std::string& leaderboardId, Result callback) {
    Raise(leaderboardId, score);
    // The callback must not be empty, since calling an empty std::function throws.
    callback(true);
}

void LocalGameService::IncrementEvent(const std::string& eventId, std::int64_t steps) {
    // Added in 64 bits and capped at INT32_MAX, because the stored value is an int: 100 and 50
    // more give 150.
    Raise(eventId, std::min<std::int64_t>(StoredValue(eventId) + steps, INT32_MAX));
}

void LocalGameService::ReportProgress(const std::string& storeCode, double percent, Result callback) {
    // The cast cuts off fractions, so 99.9 is stored as 99 and does not count as earned.
    Raise(storeCode, static_cast<std::int64_t>(percent));
    callback(true);
}

void LocalGameService::LoadAchievements(std::function<void(const std::vector<Achievement>&)> callback) {
    std::vector<Achievement> achievements;
    for (const AchievementId id : AchievementsIds::All()) {
        const std::string code = AchievementsIds::GetAchievementIdFromDataDic(id);
        achievements.push_back({code, static_cast<double>(StoredValue(code))});
    }
    callback(achievements);
}

void LocalGameService::ShowAchievementsUI() {
    std::vector<AchievementId> ids = AchievementsIds::All();
    // The many levels last.
    std::ranges::stable_partition(ids, [](AchievementId id) { return id > AchievementId::ReachedLevel36; });
    // Being stable, this keeps the levels last within both halves: earned ones come first, then
    // the open ones, which it returns. With 51 ids and 46 of them open, the label reads 5 / 51.
    const auto open = std::ranges::stable_partition(ids, [this](AchievementId id) { return IsEarned(id); });
    lblCount->SetText(engine::Format("{0} / {1}", ids.size() - open.size(), ids.size()));
    // Rows from an earlier opening would otherwise remain in the list.
    list->DestroyChildren();
    for (const AchievementId id : ids)
        container->Create(IsEarned(id) ? *earnedRow : *openRow, list.Get())
            .GetInChildren<engine::Label>(true)
            ->SetText(DescribeAchievement(id));
    // The window is on this same object, so the component needs a WindowController beside it.
    const WindowController& window = *GetObject().Get<WindowController>();
    uiFrame->OpenWindow(window.ScreenId(), window.GetScreenProperties());
}

void LocalGameService::ShowLeaderboardUI() {
    if (ScoresController::Instance) ScoresController::Instance->SetActive(true);
}
