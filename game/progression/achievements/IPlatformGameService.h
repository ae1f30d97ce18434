#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

/// The platform's service for achievements and a high score. Callbacks run on the main thread, perhaps inside the call.
class IPlatformGameService {
public:
    using Result = std::function<void(bool isSuccess)>;
    struct Achievement {
        std::string storeCode;
        double percentCompleted = 0;
        std::string lastReportedDate = {};  // as the service writes it; empty when it keeps none
        bool IsCompleted() const { return percentCompleted >= 100; }
    };

    virtual ~IPlatformGameService() = default;

    /// False when the device has no account at all.
    virtual bool HasLocalUser() const = 0;
    virtual bool IsSignedIn() const = 0;
    /// By which the game server can know the player; empty when the account is only on this device.
    virtual std::string AccountId() const = 0;
    virtual void SignIn(Result callback) = 0;

    virtual void ReportScore(std::int64_t score, const std::string& leaderboardId, Result callback) = 0;
    virtual void ReportProgress(const std::string& storeCode, double percent, Result callback) = 0;
    virtual void LoadAchievements(std::function<void(const std::vector<Achievement>&)> callback) = 0;

    virtual void IncrementEvent(const std::string& eventId, std::int64_t steps) = 0;
    virtual void ShowAchievementsUI() = 0;
    virtual void ShowLeaderboardUI() = 0;
};
