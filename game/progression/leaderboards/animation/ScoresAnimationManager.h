#pragma once

#include <map>

#include "engine/base/Log.h"
#include "engine/content/Template.h"
#include "game/app/Dispatcher.h"
#include "game/progression/leaderboards/animation/LeaderboardDelta.h"

class IProfile;
class UIFrame;

namespace Vequor::Scores::Animation {

/// Remembers the player's rows from one visit to the hangar to the next. When all pages are rebuilt and he has climbed on
/// one, it queues the window that shows it.
class ScoresAnimationManager : public engine::Component {
    ENGINE_CLASS(ScoresAnimationManager)
public:
    inline static engine::Handle<ScoresAnimationManager> Instance;
    /// Whether diagnostics are logged.
    static bool Dbg() { return Instance && Instance->debug; }
    template <class... Args>
    static void Trace(std::string_view format, const Args&... args) {
        if (Dbg()) engine::LogInfo(format, args...);
    }

    /// At most one for each visit.
    const std::optional<LeaderboardDelta>& DeltaToShow() const { return deltaToShow; }
    /// Queues the window for it.
    void Activated();

protected:
    void OnCreate() override;

private:
    using Snapshot = std::map<std::pair<std::string, std::string>, LeaderboardItem>;  // by time and area

    void OnScoresHighlightedItemsReady(EventId, EventInfo*);
    void OnFriendsScoresHighlightedItemReady(EventId, EventInfo*);
    bool IsOnlyRemembering() const;
    static void SaveOldLeaderboardItemByAreaByTime();
    static void SaveOldFriendsLeaderboardItem();
    std::vector<LeaderboardDelta> LeaderboardDeltas() const;
    void CheckBothReady();
    Animation AnimationFor(const LeaderboardDelta& delta) const;

    // These outlive the hangar scene, until another player has logged in.
    inline static int rememberedPlayer = 0;
    inline static Snapshot oldLeaderboardItemByAreaByTime;
    inline static std::int64_t oldTournamentEnd = 0;  // of the week in which that was taken
    inline static std::optional<LeaderboardItem> oldFriendsLeaderboardItem;

    std::shared_ptr<engine::Template> scoresAnimationController;
    bool debug = false;
    std::optional<LeaderboardDelta> deltaToShow;
    bool scoresHighlightedItemsReady = false, friendsScoresHighlightedItemReady = false;
    IProfile* profile = nullptr;
    UIFrame* uiFrame = nullptr;
    Dispatcher::Subscriptions subscriptions;
};

}  // namespace Vequor::Scores::Animation
