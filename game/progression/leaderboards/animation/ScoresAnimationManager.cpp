#include "game/progression/leaderboards/animation/ScoresAnimationManager.h"

#include "game/battle/score/BattleStatisticsManager.h"
#include "game/hangar/HangarController.h"
#include "game/model/IProfile.h"
#include "game/progression/leaderboards/ScoresController.h"
#include "game/social/friends/FriendsManager.h"
#include "game/social/friends/FriendsScoresPage.h"
#include "game/ui/windows/UIFrame.h"

ENGINE_MEMBERS(Vequor::Scores::Animation::ScoresAnimationManager, engine::Component) {
    members.Required("scoresAnimationController", &ScoresAnimationManager::scoresAnimationController);
    members.Field("debug", &ScoresAnimationManager::debug);
    members.Service(&ScoresAnimationManager::profile);
    members.Service(&ScoresAnimationManager::uiFrame);
}

namespace Vequor::Scores::Animation {
namespace {

constexpr float kQueueDelaySeconds = 0.5f;  // lets the battle's results queue first

}  // namespace

ScoresAnimationManager::Snapshot ScoresAnimationManager::remembered;

void ScoresAnimationManager::OnCreate() {
    Instance = this;
    subscriptions.Add(EventId::ScoresHighlightedItemsReady,
                      {this, &ScoresAnimationManager::OnScoresHighlightedItemsReady});
    subscriptions.Add(EventId::FriendsScoresHighlightedItemsReady,
                      {this, &ScoresAnimationManager::OnFriendsScoresHighlightedItemReady});
}

void ScoresAnimationManager::OnScoresHighlightedItemsReady(EventId, EventInfo*) {
    scoresHighlightedItemsReady = true;
    CheckBothReady();
}

void ScoresAnimationManager::OnFriendsScoresHighlightedItemReady(EventId, EventInfo*) {
    friendsScoresHighlightedItemReady = true;
    CheckBothReady();
}

void ScoresAnimationManager::CheckBothReady() {
    if (!scoresHighlightedItemsReady || !friendsScoresHighlightedItemReady || !ScoresController::Instance)
        return;
    const ScoresController& window = *ScoresController::Instance;
    Snapshot current;
    std::vector<LeaderboardDelta> deltas;
    const auto compare = [&](const std::string& time, const std::string& area, const ScoresItem* row) {
        if (!row) return;
        const LeaderboardItem now = current[{time, area}] = {row->Place(), row->Score().value_or(0)};
        const auto before = remembered.find({time, area});
        if (before == remembered.end()) return;
        LeaderboardDelta& delta = deltas.emplace_back(LeaderboardDelta{time, area, before->second, now});
        delta.animation = AnimationFor(delta);
    };
    for (const auto& [time, areas] : window.HighlightedItemByAreaByTime()) {
        for (const auto& [area, row] : areas)
            compare(time, area, row.Get());
    }
    compare("", "friends", window.FriendsScoresPage()->HighlightedItem());
    remembered = std::move(current);
    if (HangarController::FirstEnter || deltaToShow) return;

    const ScoresController::PageKeys preferred = window.GetPreferredScoresPage();
    deltas = GetDeltasToShow(std::move(deltas), preferred.time, preferred.area);
    if (deltas.empty()) return;
    deltaToShow = deltas.front();
    if (BattleStatisticsManager::BattleStats().At("ConnectionFailed") != 1)
        CallLater({this, &ScoresAnimationManager::Activated}, kQueueDelaySeconds);
}

/// A row can only be shown overtaking others when there are rows below it. The lists of leagues count as empty.
Animation ScoresAnimationManager::AnimationFor(const LeaderboardDelta& delta) const {
    const engine::Value rows =
        delta.time.empty() ? FriendsManager::FriendsScoresData()
                           : ScoresController::Instance->ScoresData()[delta.time][delta.area]["leaderBoard"];
    const int ownId = delta.area == "clans" && profile->Clan() ? profile->Clan()->Id : profile->ID();
    return rows.Items().empty() || rows.Items().back()["id"].ToInt() == ownId ? Animation::TransitionNumbers
                                                                              : Animation::ChangePlace;
}

void ScoresAnimationManager::Activated() {
    if (deltaToShow) uiFrame->EnqueueWindow(scoresAnimationController);
}

}  // namespace Vequor::Scores::Animation
