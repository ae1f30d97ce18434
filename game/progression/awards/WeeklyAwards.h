// The two windows of the weekly tournament: what the player has won, and what there is to win.
#pragma once

#include "engine/base/ActionList.h"
#include "game/app/Dispatcher.h"
#include "game/progression/awards/WeeklyAward.h"
#include "game/progression/leaderboards/Leagues.h"

class ISocialSettings;
class UIFrame;
namespace engine {
class Graphic;
class Label;
}  // namespace engine

/// Opens itself in the hangar while the profile has won awards that the player hasn't seen, and shows them one after the other.
/// They are paid already.
class WeeklyAwards : public engine::Component {
    ENGINE_CLASS(WeeklyAwards)
public:
    void OnTakeAwardClick();
    void OnShareClick();

protected:
    void OnCreate() override;

private:
    void AfterHangarInit(EventId, EventInfo*);
    void Announce(EventId = {}, EventInfo* = nullptr);
    std::optional<VQ::Models::WeeklyAward> NextAward() const;
    void ShowWeeklyAwardPage();

    engine::Handle<engine::Label> lblAward, lblRegion;
    VQ::Models::AwardForPlace awardForPlace;
    std::optional<VQ::Models::WeeklyAward> shown;  // or waiting for the windows before it
    IProfile* profile = nullptr;
    ISocialSettings* socialSettings = nullptr;
    UIFrame* uiFrame = nullptr;
    Dispatcher::Subscriptions subscriptions;
};

/// The prizes of one area and league; a page of the leaderboard window.
class WeeklyAwardsInfo : public engine::Component {
    ENGINE_CLASS(WeeklyAwardsInfo)
public:
    inline static engine::Handle<WeeklyAwardsInfo> Instance;

    /// By its name in any case; none for a key such as "friends".
    static std::optional<VQ::Models::WeeklyAwardsArea> WeeklyAwardAreaFromKey(std::string_view key);
    /// The tournament's prizes for the area of that key, in the order of their rows.
    static std::vector<VQ::Models::WeeklyAward> WeeklyAwards(std::string_view areaKey);

    /// Fills the page and shows it. Nothing happens for an area without prizes, or without a league while leagues are on.
    void ShowWeeklyAwardsInfoPage(std::optional<int> place, std::string_view area,
                                  const std::string& areaName, std::optional<League> league);
    void OnShareButtonClick();
    void OnOKButtonClick();

    engine::Handle<engine::Label> lblTimer;  // the leaderboard window keeps it up to date
    engine::ActionList<> onProceedToLinkAccount;

protected:
    void OnCreate() override;
    void OnDisable() override { OnOKButtonClick(); }  // else it would come back with its window

private:
    void FillRows(const std::vector<VQ::Models::WeeklyAward>& awards, League league);

    engine::Handle<engine::Label> lblLeague, lblArea, lblRegion;
    engine::Handle<LabelLocalizationAgent> playerPlace;
    std::vector<engine::Handle<engine::Graphic>> objectsToPaint;
    std::vector<VQ::Models::AwardForPlace> awardsForPlaces;
    std::optional<VQ::Models::WeeklyAwardsArea> weeklyAwardsAreaKey;
    const Leagues::Settings* leaguesSettings = nullptr;
    IProfile* profile = nullptr;
    ISocialSettings* socialSettings = nullptr;
};
