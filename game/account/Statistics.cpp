/*
 * Fills the statistics page whenever it is enabled and keeps the label of its clan button up to
 * date. Clans are managed on a web page outside the game, so once the player has opened it, the
 * profile is saved every few seconds while this page is enabled. A response may bring a clan
 * change, which arrives here as the ClanChanged event and renames the button.
 */
#include "game/account/Statistics.h"

#include "engine/scene/SceneObject.h"
#include "game/model/IProfile.h"
#include "game/ports/IBattleStatistics.h"
#include "game/ports/IClansManager.h"
#include "game/progression/achievements/Achievements.h"
#include "game/ui/localization/LabelLocalizationAgent.h"

ENGINE_MEMBERS(Statistics, engine::Component) {
    members.Field("battlesCount", &Statistics::battlesCount);
    members.Field("givenDamage", &Statistics::givenDamage);
    members.Field("shoots", &Statistics::shoots);
    members.Field("hits", &Statistics::hits);
    members.Field("accuracy", &Statistics::accuracy);
    members.Field("frags", &Statistics::frags);
    members.Field("deaths", &Statistics::deaths);
    members.Field("mileage", &Statistics::mileage);
    members.Field("btnAchievements", &Statistics::btnAchievements);
    members.Field("btnClans", &Statistics::btnClans);
    members.Field("btnRating", &Statistics::btnRating);
    members.Field("btnClansAgents", &Statistics::btnClansAgents);
    members.Service(&Statistics::clansManager);
    members.Service(&Statistics::profile);
    members.Service(&Statistics::achievements);
    members.Service(&Statistics::battleStatistics);
    members.Operation("OpenClanPage", &Statistics::OpenClanPage);
    members.Operation("ShowMyAchievements", &Statistics::ShowMyAchievements);
    members.Operation("ShowMyLeaderboard", &Statistics::ShowMyLeaderboard);
}

void Statistics::OnCreate() {
    subscriptions.Add(EventId::ClanChanged, {this, &Statistics::OnClanChanged});
    subscriptions.Add(EventId::GameCenterDisabled, {this, &Statistics::OnGameCenterDisabled});
}

void Statistics::OnEnable() {
    ShowStatistics();
    // Resumes the polling that OnDisable has stopped, but only for a player who has been to the
    // clan page.
    if (hasOpenedClanPage) WatchClan();
}
void Statistics::OnDisable() {
    CancelCall({this, &Statistics::RequestChanges});
}

void Statistics::ShowStatistics() {
    // The first element is a std::pair, which settles the type for the braced ones after it. A new
    // label needs a row here besides its entry in the member table.
    for (const auto& [label, key] : {std::pair(battlesCount, "BattlesCount"),
                                     {givenDamage, "TotalGivenDamage"},
                                     {shoots, "TotalShoots"},
                                     {hits, "TotalHits"},
                                     {accuracy, "OverralAccuracy"},
                                     {frags, "TotalFrags"},
                                     {mileage, "TotalMileage"},
                                     {deaths, "TotalDeaths"}})
        label->SetText(battleStatistics->GetOverallBattleStatStringSafely(key));
    // Brings back the buttons that GameCenterDisabled has hidden, so that event holds until the
    // page is next enabled.
    ShowServiceButtons(true);
    // Depends on the profile, so a player who gains this right sees the button when the page is
    // enabled again.
    btnClans->GetObject().SetActive(profile->CanManageAccount());
    NameClanButton();
}

void Statistics::ShowServiceButtons(bool show) {
    btnAchievements->GetObject().SetActive(show);
    btnRating->GetObject().SetActive(show);
}
void Statistics::NameClanButton() {
    for (const auto& component : btnClansAgents) {
        // Entries without an agent are skipped.
        if (auto* agent = component.Get()) {
            agent->SetKey(profile->Clan() ? "lblClan" : "lblClanJoin");
            agent->LocalizeLabel();
        }
    }
}

/// On the page he may found, join or leave a clan, of which the next response tells.
void Statistics::OpenClanPage() {
    clansManager->OpenClansWebPage();
    hasOpenedClanPage = true;
    WatchClan();
}
void Statistics::WatchClan() {
    constexpr float kRefreshSeconds = 5;
    // Ends the earlier series first, so that opening the clan page twice doesn't leave two of them
    // running.
    CancelCall({this, &Statistics::RequestChanges});
    // The first request has no delay, the next ones follow at 5-second intervals.
    CallEvery({this, &Statistics::RequestChanges}, 0, kRefreshSeconds);
}
void Statistics::RequestChanges() {
    // Saving is the way to ask: the server's response to it carries the changes of the profile.
    profile->SaveToServer();
}
void Statistics::ShowMyAchievements() {
    achievements->ShowMyAchievements();
}
void Statistics::ShowMyLeaderboard() {
    achievements->ShowMyLeaderboard();
}
