#pragma once

#include <map>

#include "engine/base/OrderedMap.h"
#include "game/progression/leaderboards/ScoresPage.h"

class AdvancedScrollRect;
class FriendsScoresPage;
class HangarController;
class LabelLocalizationAgent;
class PanelSwitch;
class ScoresManager;
class UIFrame;
namespace Http {
class IManager;
}

/// The leaderboard window. It shows one page at a time, chosen by an area and a time switch, and counts down to the end of
/// the weekly tournament. Its pages are built while it is closed.
class ScoresController : public engine::Component {
    ENGINE_CLASS(ScoresController)
public:
    using TemplateRef = std::shared_ptr<engine::Template>;
    /// By time key, then area key; a row is null on a page that the player is not on.
    using OwnRows =
        engine::OrderedMap<std::string, engine::OrderedMap<std::string, engine::Handle<ScoresItem>>>;
    struct PageKeys {
        std::string time, area;  // either may be empty
    };

    static constexpr const char* REGKEY_SCORES_BOX_STATE = "ScoresBoxState";
    inline static engine::Handle<ScoresController> Instance;

    /// Opens or closes the window.
    void SetActive(bool en);

    /// Builds the pages from the server's "stats", one row per frame, then sends ScoresHighlightedItemsReady.
    engine::Routine ScoresReceived(engine::Value data);
    /// They couldn't be had; until then the window says that they are loading.
    void ScoresFailed();
    bool IsScoresReceived() const { return isScoresReceived; }
    /// By time key, then area key. With leagues, each "leaderBoard" is a table of lists by league.
    const engine::Value& ScoresData() const { return scoresData; }
    const OwnRows& HighlightedItemByAreaByTime() const { return highlightedItemByAreaByTime; }
    /// His clan's board; else the first one on which he has somebody to catch up with.
    PageKeys GetPreferredScoresPage() const;
    void UpdatePlayer(const VQ::Models::Player& player);

    /// The weekly prizes of the shown area; by default those of the player's league.
    void ShowWeeklyAwardsInfoPage(std::optional<League> league);
    void ShowOwnWeeklyAwards();
    void OpenLinkAccountPage();

    ::FriendsScoresPage* FriendsScoresPage() const;
    const TemplateRef& PlayerItemTemplate() const { return playerItemTemplate; }
    const TemplateRef& ClanItemTemplate() const { return clanItemTemplate; }
    const TemplateRef& CreateClanItemTemplate() const { return createClanItemTemplate; }

protected:
    void OnCreate() override;
    void OnEnable() override { ShowCurrentPage(); }

private:
    engine::Routine UpdatePage(std::string timeKey, std::string placeKey, engine::Value areaDict);
    ScoresPage& EmptyPage(const std::string& timeKey, const std::string& placeKey);
    ScoresPage* FindPage(std::string_view timeKey, std::string_view placeKey) const;
    ScoresItem* OwnRow(std::string_view timeKey, std::string_view placeKey) const;
    void HideUnusedTabs();
    void PanelChanged(int, const std::string&) {
        ShowCurrentPage();
        ScoresWeeklyBonus();
    }
    void ShowCurrentPage();
    void AfterHangarInit(EventId, EventInfo*);
    void ScoresWeeklyBonus(EventId = {}, EventInfo* = nullptr);
    void RequestTournamentEnd();
    void UpdateVisibility(EventId = {}, EventInfo* = nullptr);

    TemplateRef scoresPagePlayersTemplate, scoresPageClanTemplate;
    TemplateRef playerItemTemplate, clanItemTemplate, createClanItemTemplate, scoresItemLeagueHeader;
    engine::Handle<AdvancedScrollRect> scrollRect;
    engine::Handle<PanelSwitch> topSwitcher, leftSwitcher;  // areas, times
    engine::Handle<::FriendsScoresPage> friendsScores;
    engine::Handle<ScoresMenuBehaviour> playerMenuBehaviour, clanMenuBehaviour;
    engine::Handle<engine::SceneObject> box;  // the boards, or in their place:
    engine::Handle<LabelLocalizationAgent> noDataHint;
    engine::Handle<engine::Label> leagueLabel, timerLabel;
    int minPlaceForNextPanelSwitch = 5;  // the last place that counts as the top

    std::map<std::string, engine::Handle<ScoresPage>, std::less<>> m_pages;  // by "time_area"
    engine::Handle<ScoresPage> m_currentPage;
    engine::Value scoresData;
    OwnRows highlightedItemByAreaByTime;
    bool isScoresReceived = false, isTournamentEndRequested = false;

    IProfile* profile = nullptr;
    HangarController* hangarController = nullptr;
    Leagues* leagues = nullptr;
    ScoresPage::Factory* scoresPageFactory = nullptr;
    ScoresManager* scoresManager = nullptr;
    Http::IManager* http = nullptr;
    UIFrame* uiFrame = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
