/*
 * Declares the statistics page, whose labels and buttons are filled in from the template and whose
 * services come from the container. Two events change the buttons while it lives: one renames the
 * clan button, the other hides those of the game service.
 */
#pragma once

#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"
#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"

class Achievements;
class LabelLocalizationAgent;
class IBattleStatistics;
class IClansManager;
class IProfile;

/// The page with the player's overall battle statistics and the buttons for achievements, leaderboard and clan.
class Statistics : public engine::Component {
    ENGINE_CLASS(Statistics)
public:
    void OpenClanPage();
    void ShowMyAchievements();
    void ShowMyLeaderboard();

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void ShowStatistics();
    void OnClanChanged(EventId, EventInfo*) { NameClanButton(); }
    void OnGameCenterDisabled(EventId, EventInfo*) { ShowServiceButtons(false); }
    void ShowServiceButtons(bool show);
    void NameClanButton();
    void WatchClan();
    void RequestChanges();

    engine::Handle<engine::Label> battlesCount, givenDamage, shoots, hits, accuracy, frags, deaths, mileage;
    engine::Handle<engine::Button> btnAchievements, btnClans, btnRating;
    // May be empty; NameClanButton gives the same text to each agent in it.
    std::vector<engine::Handle<LabelLocalizationAgent>> btnClansAgents;
    // Set by OpenClanPage and not reset, so OnEnable can resume the polling after the page was
    // hidden.
    bool hasOpenedClanPage = false;
    IClansManager* clansManager = nullptr;
    IProfile* profile = nullptr;
    Achievements* achievements = nullptr;
    IBattleStatistics* battleStatistics = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
