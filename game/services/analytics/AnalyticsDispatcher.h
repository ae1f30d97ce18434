#pragma once

#include <map>
#include <optional>
#include <vector>

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/model/records/BattleLessons.h"
#include "game/services/analytics/AnalyticsParameters.h"

class IBattleController;
class IProfile;
class ISceneLauncher;
namespace Http {
class IManager;
}

/// Translates event bus events into analytics events.
class AnalyticsDispatcher : public engine::Component {
    ENGINE_CLASS(AnalyticsDispatcher)
public:
    /// An event that one action opens and a later one completes.
    struct EventChain {
        AnalyticsEnums::Category key;
        std::vector<engine::Value> args;
    };

    /// A chain that is already open keeps its first values.
    static void StartEventChain(AnalyticsEnums::Category key, std::vector<engine::Value> args);
    static void BreakEventChain(AnalyticsEnums::Category key) { events.erase(key); }
    /// Nothing happens when none is open.
    static void TryFinalizeEventChain(AnalyticsEnums::Category key);
    inline static engine::Event<const EventChain&> EventChainCompleted;

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    using Category = AnalyticsEnums::Category;
    using Action = AnalyticsEnums::Action;
    using Subject = AnalyticsEnums::Subject;
    using SubjectId = AnalyticsEventParameters::Id;

    void OnEvent(EventId id, EventInfo* info);
    void OnEventChainCompleted(const EventChain& chain);

    // The event formats. The player's level is the value of the first, and the label of the next two.
    void LogProgress(Category category, Action action, Subject subject, SubjectId id) const;
    void LogAction(Category category, Action action) const;
    void LogSubject(Category category, Subject subject, SubjectId id) const;
    void LogBattleLeft(Action action) const;
    void LogConsumableUsed(int consumableId) const;
    void LogBodykitBought(Category category, Subject subject, int id) const;

    inline static std::map<Category, EventChain> events;
    IProfile* profile = nullptr;
    IBattleController* battle = nullptr;
    ISceneLauncher* sceneLauncher = nullptr;
    Http::IManager* http = nullptr;
    std::optional<BattleLessons> lesson;  // the latest that has begun
    Dispatcher::Subscriptions subscriptions;
};
