/*
 * Keeps the profile's achievements in step with the statistics and with the platform's game
 * service. When the hangar is ready, the list is first corrected from the facts; then the player
 * is signed in, his experience is sent and the service's achievements are loaded. What the service
 * has as completed is marked true and the rest is reported, and the profile is saved to the server
 * after the last answer. Callbacks that need the component hold a handle to it and check that
 * before use.
 */
#include "game/progression/achievements/Achievements.h"

#include "engine/base/Log.h"
#include "engine/services/Container.h"
#include "engine/system/Settings.h"
#include "game/battle/score/BattleStatisticsManager.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/progression/achievements/AchievementRules.h"
#include "game/util/MiscTools.h"

using engine::Value;
using AchievementId = AchievementsIds::Id;

namespace {

bool IsDevelopment() {
    return engine::Setting("development", 0) != 0;
}

void LogLoaded(const std::vector<IPlatformGameService::Achievement>& loaded) {
    std::string text =
        engine::Format("Got {0} achievements from {1}", loaded.size(), AchievementsIds::CurrentPlayService());
    for (const auto& achievement : loaded)
        text += engine::Format("\n{0} {1} {2} {3}", achievement.storeCode, achievement.percentCompleted,
                               achievement.IsCompleted(), achievement.lastReportedDate);
    engine::LogInfo("{0}", text);
}

// Copies the names out, so that callers can change the saved achievements while they go through
// the list.
std::vector<std::string> NamesIn(const Value& saved) {
    std::vector<std::string> names;
    for (const auto& [name, isConfirmed] : saved.Members())
        names.push_back(name);
    return names;
}

}  // namespace

ENGINE_MEMBERS(Achievements, engine::Component) {
    members.Service(&Achievements::container);
    members.Service(&Achievements::gameData);
    members.Service(&Achievements::profile);
}

void Achievements::OnCreate() {
    Instance = this;
    subscriptions.Add(EventId::AfterHangarInit, {this, &Achievements::AfterHangarInit});
}

// On a disabled platform the component stays but goes quiet: no hangar event reaches it, and with
// Instance null Service() gives null to its callers.
void Achievements::OnStart() {
    if (AchievementsIds::CurrentPlayService() != AchievementsIds::PlayServiceType::Disabled) return;
    Dispatcher::Send(EventId::GameCenterDisabled, EventInfo_SimpleEvent());
    subscriptions.Clear();  // it stays, since the statistics window holds it
    Instance = nullptr;
}

/// Null without a local user. It is asked for late: the stand-in is one of the hangar's windows.
IPlatformGameService* Achievements::Service() const {
    IPlatformGameService* service = Instance ? container->Find<IPlatformGameService>() : nullptr;
    if (service && service->HasLocalUser()) return service;
    engine::LogError("Achievements are disabled: the game service has no local user");
    return nullptr;
}

// The check must come first: ProcessLoadedAchievements only updates names that are already
// recorded, and only recorded ones get reported.
void Achievements::AfterHangarInit(EventId, EventInfo*) {
    CheckForCompletedAchievements();
    AuthenticateIfNeeded();
}

void Achievements::CheckForCompletedAchievements() {
    const auto& lastBattle = BattleStatisticsManager::BattleStats();
    const AchievementFacts facts{profile->Level(), profile->DaysInARow(),
                                 BattleStatisticsManager::OverallBattleStats(),
                                 lastBattle.At("ProperEndBattle") == 1 &&
                                     BattleStatisticsManager::isRoomFull && lastBattle.At("Deaths") == 0};
    Value saved = profile->SavedAchievements();
    for (const std::string& name : NamesIn(saved)) {
        AchievementId id;
        // A name that the enum does not know is dropped too; it is parsed first because the second
        // test needs the id.
        if (!MiscTools::TryParseToEnum(name, id) || IsAchievementLost(id, facts)) saved.Remove(name);
    }
    for (const AchievementId id : EarnedAchievements(facts)) {
        // Only new ones are set, or a confirmed true would fall back to false.
        if (!saved.Has(engine::NameOf(id))) saved.Set(engine::NameOf(id), false);
    }
}

void Achievements::AuthenticateIfNeeded(IPlatformGameService::Result callback) {
    if (IsDevelopment())
        return engine::LogWarning("Signing in to the game service is disabled in development");
    if (!profile->IsBattleTutorialCompleted()) return;
    IPlatformGameService* service = Service();
    // A player who is already signed in skips SignIn but still has his score and achievements
    // sent; without a service the callback gets false.
    if (!service || service->IsSignedIn()) {
        if (service) OnSuccessfullAuthentication();
        if (callback) callback(service != nullptr);
        return;
    }

    service->SignIn([self = engine::Handle(this), callback](bool isSuccess) {
        // The caller learns the result even when the component is gone or the player has left the
        // hangar; only the follow-up work needs both.
        if (callback) callback(isSuccess);
        if (!self || !self->gameData->IsHangarScene())
            return engine::LogInfo("Ignore social authenticating, bacause we are not in hangar.");
        isSuccess ? self->OnSuccessfullAuthentication()
                  : engine::LogInfo("Achievments.AuthenticateIfNeeded(). Auth FAILED !!!");
    });
}

void Achievements::OnSuccessfullAuthentication() {
    const std::string leaderboard = AchievementsIds::GetLeaderboardId();
    Service()->ReportScore(profile->Experience(), leaderboard, [leaderboard](bool isSuccess) {
        engine::LogInfo("Reporting Scores to leaderboard {0}. Result: {1}", leaderboard, isSuccess);
    });
    Service()->LoadAchievements([self = engine::Handle(this)](const auto& loaded) {
        if (self) self->ProcessLoadedAchievements(loaded);
    });
}

void Achievements::ProcessLoadedAchievements(const std::vector<IPlatformGameService::Achievement>& loaded) {
    Value saved = profile->SavedAchievements();
    for (const auto& achievement : loaded) {
        const std::optional<AchievementId> id =
            AchievementsIds::GetAchievementIdFromStoreId(achievement.storeCode);
        // The service's answer counts in both directions: a recorded true becomes false when the
        // service has it incomplete, and is then reported again. Achievements that the profile
        // lacks are not added.
        if (id && saved.Has(engine::NameOf(*id))) saved.Set(engine::NameOf(*id), achievement.IsCompleted());
    }
    // Comes after the loop, because the routine skips what is already true.
    StartRoutine(ReportAllAchievements());
    if (IsDevelopment()) LogLoaded(loaded);
}

engine::Routine Achievements::ReportAllAchievements() {
    achievementsToReport.clear();
    bool hasReported = false;
    for (const std::string& name : NamesIn(profile->SavedAchievements())) {
        if (profile->SavedAchievements()[name].ToBool()) continue;
        ReportAchievement(name);
        hasReported = true;
    }
    // One save covers all reports, so the routine waits until the answers have emptied the set.
    // With nothing to report it ends at once and saves nothing.
    while (!achievementsToReport.empty()) {
        if (IsDevelopment()) engine::LogInfo("Waiting for achievements to save");
        co_await engine::NextFrame();
    }
    if (hasReported) profile->SaveToServer();
}

void Achievements::ReportAchievement(const std::string& name) {
    const std::optional<AchievementId> id = AchievementsIds::GetAchieveIdFromEnumString(name);
    if (!id) return;
    // Must come before ReportProgress, whose callback may run inside the call: inserted
    // afterwards, the name would not be erased and ReportAllAchievements would keep waiting.
    achievementsToReport.insert(name);
    const std::string storeCode = AchievementsIds::GetAchievementIdFromDataDic(*id);
    if (IsDevelopment()) engine::LogInfo("Start to report achievement {0}, storeCode = {1}", name, storeCode);
    Service()->ReportProgress(storeCode, 100, [self = engine::Handle(this), name](bool isSuccess) {
        if (!self) return;
        // After a failure the entry stays false, so it can be reported again after a later load;
        // the name is erased either way to end the wait.
        if (isSuccess) self->profile->SavedAchievements().Set(name, true);
        self->achievementsToReport.erase(name);
        if (IsDevelopment() && self->gameData->IsHangarScene())
            engine::LogInfo("ReportAchievement {0}. Result: {1}", name, isSuccess);
    });
}

void Achievements::ShowMyAchievements() {
    ShowScreen(&IPlatformGameService::ShowAchievementsUI, "Can't ShowMyAchievments! Auth failed!");
}

void Achievements::ShowMyLeaderboard() {
    ShowScreen(&IPlatformGameService::ShowLeaderboardUI, "Can't ShowMyLeaderboard! Auth failed!");
}

// Shows the screen at once when the player is signed in, otherwise after a successful sign-in.
// Where AuthenticateIfNeeded does not call back, no screen opens and failureText is not logged.
void Achievements::ShowScreen(void (IPlatformGameService::*show)(), const char* failureText) {
    IPlatformGameService* service = Service();
    if (!service) return;
    if (service->IsSignedIn()) return (service->*show)();
    AuthenticateIfNeeded([self = engine::Handle(this), service, show, failureText](bool isSuccess) {
        if (!isSuccess) return engine::LogError("{0}", failureText);
        if (self) (service->*show)();
    });
}
