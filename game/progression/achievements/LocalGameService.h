#pragma once

#include "engine/content/Template.h"
#include "game/progression/achievements/AchievementsIds.h"
#include "game/progression/achievements/IPlatformGameService.h"

class IProfile;
class UIFrame;
namespace engine {
class Container;
class Label;
}  // namespace engine

/// Stands in for the platform's game service: it keeps each player's achievements and high score in the preferences, and shows
/// them in the window that it stands on. Its leaderboard is the game's own.
class LocalGameService : public engine::Component, public IPlatformGameService {
    ENGINE_CLASS(LocalGameService)
public:
    bool HasLocalUser() const override { return true; }
    bool IsSignedIn() const override { return isSignedIn; }
    std::string AccountId() const override { return {}; }
    void SignIn(Result callback) override { callback(isSignedIn = true); }
    void ReportScore(std::int64_t score, const std::string& leaderboardId, Result callback) override;
    void ReportProgress(const std::string& storeCode, double percent, Result callback) override;
    void LoadAchievements(std::function<void(const std::vector<Achievement>&)> callback) override;
    void IncrementEvent(const std::string& eventId, std::int64_t steps) override;
    void ShowAchievementsUI() override;
    void ShowLeaderboardUI() override;

private:
    /// For the current player: several may use the device.
    std::string KeyOf(const std::string& code) const;
    int StoredValue(const std::string& code) const;
    /// Scores and progress only grow.
    void Raise(const std::string& code, std::int64_t value);
    bool IsEarned(AchievementsIds::Id id) const;

    inline static bool isSignedIn = false;  // for the whole run

    std::shared_ptr<engine::Template> earnedRow, openRow;
    engine::Handle<engine::SceneObject> list;
    engine::Handle<engine::Label> lblCount;
    engine::Container* container = nullptr;
    IProfile* profile = nullptr;
    UIFrame* uiFrame = nullptr;
};
