/*
 * Turns the server's boards into pages and shows the one that the area and time switches point at.
 * ScoresReceived regroups the data if leagues are on, lets UpdatePage fill the pages over many
 * frames, then hides tabs, picks a starting page and sets isScoresReceived, without which
 * ShowCurrentPage does nothing. The player's own rows are kept by time and area, for choosing that
 * page and for the weekly prizes. The friends page stands apart: it belongs to no time and is not
 * in m_pages. ScoresWeeklyBonus redraws the countdown and asks for the next end once the old one
 * has passed.
 */
#include "game/progression/leaderboards/ScoresController.h"

#include <algorithm>

#include "engine/base/Culture.h"
#include "engine/base/Log.h"
#include "engine/interface/Label.h"
#include "engine/system/Preferences.h"
#include "game/app/Clock.h"
#include "game/hangar/HangarController.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/progression/awards/WeeklyAwards.h"
#include "game/progression/leaderboards/ScoresManager.h"
#include "game/progression/leaderboards/ScoresMenuBehaviour.h"
#include "game/screens/PanelSwitch.h"
#include "game/server/IManager.h"
#include "game/social/friends/FriendsScoresPage.h"
#include "game/ui/localization/LabelLocalizationAgent.h"
#include "game/ui/widgets/controls/AdvancedScrollRect.h"
#include "game/ui/windows/MessageBox.h"
#include "game/ui/windows/UIFrame.h"
#include "game/ui/windows/UIScreenController.h"
#include "game/util/JsonPrefs.h"

using engine::Value;

namespace {

constexpr std::string_view kFriends = "friends", kClans = "clans", kWeek = "week";

// "week" and "clans" give "week_clans", the key in m_pages.
std::string PageKey(std::string_view timeKey, std::string_view placeKey) {
    return engine::Format("{0}_{1}", timeKey, placeKey);
}

// Empty when no panel is open; FindPage then finds nothing, unless the area is the friends'.
std::string CurrentKey(PanelSwitch& tabs) {
    return tabs.CurrentPanel() ? tabs.CurrentPanel()->key : "";
}

/// From league, time, area to time, area, with the leagues' lists side by side in "leaderBoard".
Value RegroupByTime(const Value& byLeague) {
    Value result = Value::Table();
    for (const auto& [league, times] : byLeague.Members()) {
        for (const auto& [time, areas] : times.Members()) {
            for (const auto& [area, board] : areas.Members()) {
                // An area without a list is left out. The time's table is made after this check,
                // so no time ends up without areas.
                if (!board["leaderBoard"].IsList()) continue;
                if (!result.Has(time)) result.Set(time, Value::Table());
                // The first league with a list for this area creates the entry and gives it its
                // name; later leagues just add their lists to it.
                if (!result[time].Has(area)) {
                    Value regrouped = Value::Table({{"leaderBoard", Value::Table()}});
                    if (board.Has("name")) regrouped.Set("name", board["name"]);
                    Value(result[time]).Set(area, regrouped);
                }
                Value(result[time][area]["leaderBoard"]).Set(league, board["leaderBoard"]);
            }
        }
    }
    return result;
}

}  // namespace

ENGINE_MEMBERS(ScoresController, engine::Component) {
    members.Required("scoresPagePlayersTemplate", &ScoresController::scoresPagePlayersTemplate);
    members.Required("scoresPageClanTemplate", &ScoresController::scoresPageClanTemplate);
    members.Required("playerItemTemplate", &ScoresController::playerItemTemplate);
    members.Required("clanItemTemplate", &ScoresController::clanItemTemplate);
    members.Required("createClanItemTemplate", &ScoresController::createClanItemTemplate);
    members.Required("scoresItemLeagueHeader", &ScoresController::scoresItemLeagueHeader);
    members.Required("scrollRect", &ScoresController::scrollRect);
    members.Required("topSwitcher", &ScoresController::topSwitcher);
    members.Required("leftSwitcher", &ScoresController::leftSwitcher);
    members.Required("friendsScores", &ScoresController::friendsScores);
    members.Required("playerMenuBehaviour", &ScoresController::playerMenuBehaviour);
    members.Required("clanMenuBehaviour", &ScoresController::clanMenuBehaviour);
    members.Required("box", &ScoresController::box);
    members.Required("noDataHint", &ScoresController::noDataHint);
    members.Required("leagueLabel", &ScoresController::leagueLabel);
    members.Required("timerLabel", &ScoresController::timerLabel);
    members.Field("minPlaceForNextPanelSwitch", &ScoresController::minPlaceForNextPanelSwitch);
    members.Operation("SetActive", &ScoresController::SetActive);
    members.Operation("ShowOwnWeeklyAwards", &ScoresController::ShowOwnWeeklyAwards);
    members.Operation("OpenLinkAccountPage", &ScoresController::OpenLinkAccountPage);
    members.Service(&ScoresController::profile);
    members.Service(&ScoresController::leagues);
    members.Service(&ScoresController::scoresPageFactory);
    members.Service(&ScoresController::scoresManager);
    members.Service(&ScoresController::http);
    members.Service(&ScoresController::uiFrame);
    members.Service(&ScoresController::hangarController);
}

// The friends page gets its row template and menu here because it is part of the window and does
// not come from the page factory.
void ScoresController::OnCreate() {
    Instance = this;
    friendsScores->Init(playerItemTemplate, playerMenuBehaviour.Get());
    topSwitcher->OnPanelChanged.Add(this, &ScoresController::PanelChanged);
    leftSwitcher->OnPanelChanged.Add(this, &ScoresController::PanelChanged);
    subscriptions.Add(EventId::AfterHangarInit, {this, &ScoresController::AfterHangarInit});
    subscriptions.Add(EventId::MessageBoxChangeVisibility, {this, &ScoresController::UpdateVisibility});
    // No scores are there yet, so this hides the box and shows the hint.
    UpdateVisibility();
}

// The countdown starts ticking after the hangar is ready. A language change needs a redraw too, as
// the league's name and the timer are texts.
void ScoresController::AfterHangarInit(EventId, EventInfo*) {
    subscriptions.Add(EventId::TimerTick, {this, &ScoresController::ScoresWeeklyBonus});
    subscriptions.Add(EventId::OnLanguageChange, {this, &ScoresController::ScoresWeeklyBonus});
}

FriendsScoresPage* ScoresController::FriendsScoresPage() const {
    return friendsScores.Get();
}

// Opening and closing go through the window system instead of switching the object directly. If
// the window is already in the wanted state nothing is opened or closed, but the state is still
// stored.
void ScoresController::SetActive(bool en) {
    WindowController& window = *GetObject().Get<WindowController>();
    if (en != GetObject().IsActive())
        en ? uiFrame->OpenWindow(window.ScreenId(), window.GetScreenProperties()) : window.UI_Close();
    engine::Preferences::Current().SetInt(REGKEY_SCORES_BOX_STATE, en ? 1 : 0);
}

// A message box hides the boards but does not bring back the hint, so with scores received and a
// message box open neither is shown.
void ScoresController::UpdateVisibility(EventId, EventInfo*) {
    box->SetActive(isScoresReceived && !MessageBox::IsShown());
    noDataHint->GetObject().SetActive(!isScoresReceived);
}

// The friends page needs its own call, since m_pages does not hold it.
void ScoresController::UpdatePlayer(const VQ::Models::Player& player) {
    for (const auto& [key, page] : m_pages)
        page->UpdatePlayer(player);
    friendsScores->UpdatePlayer(player);
}

// --- Building the pages

void ScoresController::ScoresFailed() {
    // Only the hint's text changes; isScoresReceived stays as it was, and with it what is visible.
    noDataHint->SetKey("NoData");
}

// The data is taken by value, so it stays alive in the coroutine across the frames it waits for.
engine::Routine ScoresController::ScoresReceived(Value data) {
    if (Leagues::Enabled) data = RegroupByTime(data);
    // Stored after regrouping, so ScoresData has time keys at the top with leagues and without.
    scoresData = data;
    // Rows of the last load must not be found while the pages are emptied and filled again.
    highlightedItemByAreaByTime.Clear();
    for (const auto& [timeKey, areas] : data.Members()) {
        for (const auto& [placeKey, area] : areas.Members()) {
            // One bad area ends the whole build: no event is sent, no tab is switched and
            // isScoresReceived keeps its value.
            if (!area.IsTable()) {
                engine::LogError("Data is null");
                co_return;
            }
            co_await UpdatePage(timeKey, placeKey, area);
            co_await engine::NextFrame();
        }
    }
    // Needs all pages, because a tab is judged by whether a page can be found for it. It also has
    // to come before the preferred page is chosen, which skips hidden tabs.
    HideUnusedTabs();
    Dispatcher::Send(EventId::ScoresHighlightedItemsReady);

    const PageKeys preferred = GetPreferredScoresPage();
    // An empty key means that the switch stays where it is. On the first load, changes of panel
    // made here show nothing yet, as isScoresReceived is still false; hence the call of
    // ShowCurrentPage below.
    leftSwitcher->SwitchTo(preferred.time.empty() ? CurrentKey(*leftSwitcher) : preferred.time);
    topSwitcher->SwitchTo(preferred.area.empty() ? CurrentKey(*topSwitcher) : preferred.area);
    isScoresReceived = true;
    UpdateVisibility();
    ShowCurrentPage();
    // Draws the timer and league at once instead of at the next tick.
    ScoresWeeklyBonus();
}

// Fills one page, pausing a frame after each row, so 100 rows take at least 100 frames. The keys
// are taken by value because the coroutine uses them after those pauses.
engine::Routine ScoresController::UpdatePage(std::string timeKey, std::string placeKey, Value areaDict) {
    // Those of the world and of the clans are named after no place.
    if (const std::string place = JsonPrefs(areaDict).ValueString("name", "Unknown"); !place.empty())
        topSwitcher->SetSecondLabelForKey(placeKey, place);
    // Emptied before the board is checked: if the board is unusable, the page remains, without old
    // rows.
    ScoresPage& page = EmptyPage(timeKey, placeKey);
    // The null entry tells that the area has a page even if filling it stops early.
    // GetPreferredScoresPage counts such an area as one where the player has yet to climb.
    highlightedItemByAreaByTime[timeKey][placeKey] = nullptr;
    const Value& board = areaDict["leaderBoard"];
    // With leagues the board is a table of lists, as built by RegroupByTime; without them it has
    // to be a list itself.
    if (board.IsNone() || (!Leagues::Enabled && !board.IsList())) {
        engine::LogError("Can't get leaderboard for {0} - {1}", timeKey, placeKey);
        co_return;
    }

    std::vector<std::pair<League, Value>> lists;
    if (!Leagues::Enabled) lists.emplace_back(League::None, board);
    // This order, not that of the data, decides how the leagues follow each other on the page.
    // Leagues without a key in the board are passed over.
    for (const League league : {League::Gold, League::Silver, League::Bronze, League::None}) {
        if (const std::string key = VQ::Models::WireKey(league); board.Has(key))
            lists.emplace_back(league, board[key]);
    }
    if (lists.empty()) engine::LogError("No leagues leaderboards for {0} - {1}", timeKey, placeKey);

    for (const auto& [league, rows] : lists) {
        // With leagues an empty list ends the filling, and the own row stays null. Without them it
        // is allowed and adds no rows.
        if (Leagues::Enabled && rows.Items().empty()) {
            engine::LogError("Can't get {0} league leaderboard for {1} - {2}", engine::NameOf(league),
                             timeKey, placeKey);
            co_return;
        }
        // The header goes in before the rows of its league. The cast throws if the template is not
        // a league header.
        if (Leagues::Enabled)
            dynamic_cast<ScoresItemLeagueHeader&>(page.AddRow(*scoresItemLeagueHeader)).Init(league, *this);
        for (const Value& row : rows.Items()) {
            page.AddItem(row);
            co_await engine::NextFrame();
        }
    }
    // Replaces the null set above, now that all rows are in.
    highlightedItemByAreaByTime[timeKey][placeKey] = page.Reposition();
}

// A page is reused on later loads, so pointers to it stay valid while its rows are replaced. The
// friends' key is answered by FindPage and creates nothing.
ScoresPage& ScoresController::EmptyPage(const std::string& timeKey, const std::string& placeKey) {
    if (ScoresPage* page = FindPage(timeKey, placeKey)) {
        page->Clear();
        return *page;
    }
    const bool isClans = placeKey == kClans;
    const std::string key = PageKey(timeKey, placeKey);
    // The clans' area differs in page, row and menu; all other areas share those of the players.
    ScoresPage& page = scoresPageFactory->Create(
        key, isClans ? *scoresPageClanTemplate : *scoresPagePlayersTemplate,
        isClans ? clanItemTemplate : playerItemTemplate,
        (isClans ? clanMenuBehaviour : playerMenuBehaviour).Get(), scrollRect->Viewport()->GetObject());
    page.PlaceKey = placeKey;
    // Pages start hidden, as ShowCurrentPage switches on just the chosen one.
    page.GetObject().SetActive(false);
    m_pages[key] = &page;
    return page;
}

// Null if no page was built for the pair. The friends page is returned whatever the time key is,
// even an empty one.
ScoresPage* ScoresController::FindPage(std::string_view timeKey, std::string_view placeKey) const {
    if (placeKey == kFriends) return friendsScores.Get();
    const auto found = m_pages.find(PageKey(timeKey, placeKey));
    return found == m_pages.end() ? nullptr : found->second.Get();
}

// Null for an unknown time or area as well as for a board without the player. Find is used so that
// asking adds no entries.
ScoresItem* ScoresController::OwnRow(std::string_view timeKey, std::string_view placeKey) const {
    const auto* areas = highlightedItemByAreaByTime.Find(timeKey);
    const auto* row = areas ? areas->Find(placeKey) : nullptr;
    return row ? row->Get() : nullptr;
}

/// Hides the areas without data, and the way to the weekly prizes on those without prizes.
void ScoresController::HideUnusedTabs() {
    for (PanelSwitch::PanelOpts& tab : topSwitcher->panels) {
        // One page at any time is enough to keep the tab. The friends page is found for all times,
        // so its tab stays.
        const bool hasPage = std::ranges::any_of(
            leftSwitcher->panels, [&](const auto& time) { return FindPage(time.key, tab.key); });
        const bool isUnknownPlace =
            (tab.key == "city" || tab.key == "region") && tab.secondLabel == "UNKNOWN";
        if (!hasPage || isUnknownPlace) topSwitcher->Hide(tab.key);
        const auto& prizes = topSwitcher->advancedPanel.panel;
        // This runs on every load, so the count keeps the prizes panel from being listed twice.
        if (WeeklyAwardsInfo::WeeklyAwards(tab.key).empty() &&
            std::ranges::count(tab.hideOnOpen, prizes) == 0)
            tab.hideOnOpen.push_back(prizes);
    }
}

// --- Showing them

ScoresController::PageKeys ScoresController::GetPreferredScoresPage() const {
    // With the default of 5, place 5 still counts as the top and place 6 is behind. An unnumbered
    // row, at place 0, is not behind.
    const auto isBehind = [this](const ScoresItem& row) { return row.Place() > minPlaceForNextPanelSwitch; };
    const auto clans = std::ranges::find(topSwitcher->panels, kClans, &PanelSwitch::PanelOpts::key);
    // A clan decides it whatever its place is, provided its tab is visible. The empty time keeps
    // the current one.
    if (profile->Clan() && clans != topSwitcher->panels.end() && !clans->isHidden) return {"", clans->key};
    // Friends come next, before any board of the server is looked at.
    if (const ScoresItem* own = friendsScores->HighlightedItem(); own && isBehind(*own))
        return {"", std::string(kFriends)};

    PageKeys keys;
    for (const auto& time : leftSwitcher->panels) {
        const auto* areas = time.isHidden ? nullptr : highlightedItemByAreaByTime.Find(time.key);
        for (const auto& area : topSwitcher->panels) {
            // Has is also true for a null row, so boards without the player remain candidates. The
            // clans' board is skipped for a player without a clan.
            if (!areas || area.isHidden || !areas->Has(area.key) || (area.key == kClans && !profile->Clan()))
                continue;
            // Remembers the last candidate. A player who is third on the first board and twelfth
            // on the second gets the second; one who is at the top everywhere gets the last. With
            // no candidate both keys stay empty.
            keys = {time.key, area.key};
            if (const ScoresItem* own = OwnRow(time.key, area.key); !own || isBehind(*own)) return keys;
        }
    }
    return keys;
}

void ScoresController::ShowCurrentPage() {
    if (!isScoresReceived) return;
    const std::string area = CurrentKey(*topSwitcher);
    // First, since it may change the time: then this runs again.
    for (const auto& time : leftSwitcher->panels) {
        // The friends page would be found for all times and so bring back tabs that were hidden;
        // it leaves the time tabs as they are.
        if (area != kFriends && FindPage(time.key, area)) leftSwitcher->Show(time.key);
    }
    for (const auto& time : leftSwitcher->panels) {
        if (!FindPage(time.key, area)) leftSwitcher->Hide(time.key);
    }

    if (m_currentPage) m_currentPage->GetObject().SetActive(false);
    // The time is read only now, because hiding and showing tabs above may have changed it.
    m_currentPage = FindPage(CurrentKey(*leftSwitcher), area);
    if (!m_currentPage) return engine::LogError("Current score page is null!");
    m_currentPage->GetObject().SetActive(true);
    engine::UIRect& content = engine::UIRect::Of(*m_currentPage);
    // A movement still under way was meant for the old content.
    scrollRect->StopMoveRoutine();
    scrollRect->SetContent(&content);
    // In a closed window the page is chosen but not scrolled. OnEnable runs this method again when
    // the window opens.
    if (!scrollRect->GetObject().IsActiveInTree()) return;
    // Scrolling depends on the rows' positions, so the layout comes first. Without an own row the
    // page stays at position 1.
    content.RebuildLayout();
    scrollRect->SetVerticalNormalizedPos(1);
    if (const ScoresItem* own = m_currentPage->HighlightedItem())
        scrollRect->FocusOn(engine::UIRect::Of(*own));
}

// --- The weekly tournament

void ScoresController::ScoresWeeklyBonus(EventId, EventInfo*) {
    // Signed, so an end in the past gives a negative number: end 1000 and time 1010 make -10,
    // which triggers the request and is shown as 0.
    const std::int64_t secondsLeft =
        GameData::weeklyTournamentEndTime - static_cast<std::int64_t>(GameData::CorrectedCurrentTimeStamp());
    if (secondsLeft <= 0 && isScoresReceived) RequestTournamentEnd();
    const engine::Culture& culture = engine::Culture::Invariant();
    const std::string timer = Clock::GetTimerString(std::max<std::int64_t>(secondsLeft, 0), false);
    timerLabel->SetText(culture.Upper(timer));
    // Without leagues the label is left alone. With them a player who is in none on this area sees
    // "-".
    if (const League league = leagues->LeagueOn(CurrentKey(*topSwitcher)); Leagues::Enabled)
        leagueLabel->SetText(league == League::None ? "-" : culture.Upper(Leagues::NameOf(league)) + ": ");
    // An open prizes window shows the same countdown, so both change on the same tick.
    if (WeeklyAwardsInfo::Instance && WeeklyAwardsInfo::Instance->IsRunning())
        WeeklyAwardsInfo::Instance->lblTimer->SetText(timer);
}

void ScoresController::RequestTournamentEnd() {
    // The countdown calls this on every tick after the end; the flag lets one request through at a
    // time. It is cleared with the response, so a failure is tried again on a later tick.
    if (std::exchange(isTournamentEndRequested, true)) return;
    // The handle is checked because the window may be gone when the response comes. The end time
    // is global and is stored even then.
    const auto finish = [self = engine::Handle(this)](Http::IResponse& response) {
        if (self) self->isTournamentEndRequested = false;
        if (response.HaveErrors()) return engine::LogError("Failed to get weeklyTournamentEndTime");
        const std::int64_t end = response.Prefs().ValueLong("endTime");
        // With 1000 stored and 605800 received the week is new and the scores are sent; receiving
        // 1000 again sends nothing.
        const bool isNewWeek = std::exchange(GameData::weeklyTournamentEndTime, end) != end;
        if (isNewWeek && self) self->scoresManager->SaveScoresToServer();  // its boards begin anew
    };
    // The same function handles success and failure, which is why it checks for errors itself.
    http->StartAsyncRequest(http->CreateRequest("/tournament/info"), finish, finish);
}

void ScoresController::ShowOwnWeeklyAwards() {
    // No league is passed when leagues are off, so that the competes check below goes by score
    // alone.
    ShowWeeklyAwardsInfoPage(Leagues::Enabled ? std::optional(leagues->LeagueOn(CurrentKey(*topSwitcher)))
                                              : std::nullopt);
}

void ScoresController::ShowWeeklyAwardsInfoPage(std::optional<League> league) {
    // Prizes belong to the weekly boards, so at any other time the call does nothing.
    if (CurrentKey(*leftSwitcher) != kWeek || !WeeklyAwardsInfo::Instance) return;
    const PanelSwitch::PanelOpts& area = *topSwitcher->CurrentPanel();
    const ScoresItem* own = OwnRow(kWeek, area.key);
    const bool hasScored = own && own->Score().value_or(0) > 0;  // nobody else wins a prize
    // The place is passed on just for the player's own league. Opened from another league's
    // header, the page shows that league's prizes without a place.
    const bool competes = hasScored && (!Leagues::Enabled || league == leagues->LeagueOn(area.key));
    WeeklyAwardsInfo::Instance->ShowWeeklyAwardsInfoPage(
        competes ? std::optional(own->Place()) : std::nullopt, area.key, area.secondLabel, league);
    // Fills the timer of the page just opened without waiting for a tick.
    ScoresWeeklyBonus();
}

void ScoresController::OpenLinkAccountPage() {
    hangarController->OpenLinkAccountPage();
}
