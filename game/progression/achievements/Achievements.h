#pragma once

#include <set>

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/progression/achievements/IPlatformGameService.h"

class GameData;
class IProfile;
namespace engine {
class Container;
}

/// Once per hangar start it records the achievements that the player has earned in his profile, as false, and reports them
/// and his experience to the platform's game service. A confirmed one becomes true.
class Achievements : public engine::Component {
    ENGINE_CLASS(Achievements)
public:
    /// None on a platform without a game service.
    inline static engine::Handle<Achievements> Instance;

    /// Does nothing, and never calls back, in development and before the battle tutorial is over.
    void AuthenticateIfNeeded(IPlatformGameService::Result callback = {});
    /// Null, with a logged error, when it has no local user.
    IPlatformGameService* Service() const;
    void ShowMyAchievements();
    void ShowMyLeaderboard();

protected:
    void OnCreate() override;
    void OnStart() override;

private:
    void AfterHangarInit(EventId, EventInfo*);
    void CheckForCompletedAchievements();
    void OnSuccessfullAuthentication();
    void ProcessLoadedAchievements(const std::vector<IPlatformGameService::Achievement>& loaded);
    engine::Routine ReportAllAchievements();
    void ReportAchievement(const std::string& name);
    void ShowScreen(void (IPlatformGameService::*show)(), const char* failureText);

    std::set<std::string> achievementsToReport;  // waiting for the service's response
    engine::Container* container = nullptr;
    GameData* gameData = nullptr;
    IProfile* profile = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
