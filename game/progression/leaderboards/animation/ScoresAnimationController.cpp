/*
 * Runs the window that replays a climb of the player. Each time it is enabled, Show waits a frame,
 * takes the delta from ScoresAnimationManager and lets Init build a page of its own from the
 * leaderboards already received. Init also prepares one of the two animations, which Show then
 * plays with the input switched off. If there is nothing to play, the window closes itself.
 * OnDisable destroys the page, so the next activation starts from a new one.
 */
#include "game/progression/leaderboards/animation/ScoresAnimationController.h"

#include "engine/base/Log.h"
#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"
#include "game/hangar/HangarController.h"
#include "game/ports/ISocialSettings.h"
#include "game/progression/awards/WeeklyAward.h"
#include "game/progression/leaderboards/ScoresController.h"
#include "game/progression/leaderboards/ScoresMenuBehaviour.h"
#include "game/progression/leaderboards/animation/ScoresAnimationManager.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/social/friends/FriendsManager.h"
#include "game/ui/localization/LabelLocalizationAgent.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/widgets/controls/AdvancedScrollRect.h"
#include "game/ui/windows/UIScreenController.h"

using engine::Value;

ENGINE_MEMBERS(Vequor::Scores::Animation::ScoresAnimationController, engine::Component) {
    using Self = ScoresAnimationController;
    members.Required("scoresPagePlayersTemplate", &Self::scoresPagePlayersTemplate);
    members.Required("scoresPageClanTemplate", &Self::scoresPageClanTemplate);
    members.Required("scrollRect", &Self::scrollRect);
    members.Required("lblPlaceIncrease", &Self::lblPlaceIncrease);
    members.Required("changingPlaceAnimation", &Self::changingPlaceAnimation);
    members.Required("transitionNumbersAnimation", &Self::transitionNumbersAnimation);
    members.Required("leaderboardArea", &Self::leaderboardArea);
    // Not required: without this label, ShowTitle puts the name of the place under the title
    // instead.
    members.Field("regionLabel", &Self::regionLabel);
    members.Field("playerMenuBehaviour", &Self::playerMenuBehaviour);
    members.Field("clanMenuBehaviour", &Self::clanMenuBehaviour);
    members.Required("btnOk", &Self::btnOk);
    members.Required("btnShare", &Self::btnShare);
    members.Operation("OnShareButtonClick", &Self::OnShareButtonClick);
    members.Service(&Self::leagues);
    members.Service(&Self::scoresPageFactory);
    members.Service(&Self::hangarController);
    members.Service(&Self::socialSettings);
}

namespace Vequor::Scores::Animation {

void ScoresAnimationController::OnEnable() {
    StartRoutine(Show());
}

void ScoresAnimationController::OnDisable() {
    if (scoresItemToMove) scoresItemToMove->GetObject().Destroy();  // it may be floating outside of the page
    if (scoresPage) scoresPage->GetObject().Destroy();
}

engine::Routine ScoresAnimationController::Show() {
    // The window frame activates a window once when it creates it, and hides it at once.
    co_await engine::NextFrame();
    const auto& manager = ScoresAnimationManager::Instance;
    const bool hasClimb = manager && manager->DeltaToShow() && ScoresController::Instance;
    // A copy, so that the animation and the later share text do not depend on what the manager
    // holds by then.
    if (hasClimb) delta = *manager->DeltaToShow();
    ScoresAnimation* animation =
        hasClimb ? Init(ScoresController::Instance->ScoresData(), FriendsManager::FriendsScoresData())
                 : nullptr;
    // Covers both the lack of a climb and an Init that found no list or no row to move.
    if (!animation) {
        GetObject().Get<WindowController>()->UI_Close();
        co_return;
    }
    ScoresAnimationManager::Trace("ScoresAnimationController.Show({0});", delta.ToString());
    // Only possible after Init, since it goes through the rows of the new page.
    SetInputEnabled(false);
    co_await animation->Show();
    co_await engine::Seconds(0.1f);
    SetInputEnabled(true);
}

// Returns the animation ready to play, or null. It relies on ScoresController::Instance, which
// Show has checked, and on `delta` being set.
ScoresAnimation* ScoresAnimationController::Init(const Value& scoresData, const Value& friendsScoresData) {
    const Value& board = scoresData[delta.time][delta.area];
    const bool isFriends = delta.area == "friends", isClans = delta.area == "clans";
    Value rows = isFriends ? friendsScoresData : board["leaderBoard"];
    // A table here holds one list per league, of which the player's own league in this area is
    // taken. A plain list is used as it is. The entry is copied into a new Value first, because it
    // lives inside the one being assigned.
    if (rows.IsTable()) rows = Value(rows[VQ::Models::WireKey(leagues->LeagueOn(delta.area))]);
    // Leaves before anything has been created.
    if (!rows.IsList()) return nullptr;

    const ScoresController& window = *ScoresController::Instance;
    const std::string pageKey = delta.time + "_" + delta.area;
    ScoresAnimationManager::Trace("ScoresAnimationController.Init() pageName: {0}", pageKey);
    scoresPage = &scoresPageFactory->Create(
        pageKey, isClans ? *scoresPageClanTemplate : *scoresPagePlayersTemplate,
        isClans ? window.ClanItemTemplate() : window.PlayerItemTemplate(),
        (isClans ? clanMenuBehaviour : playerMenuBehaviour).Get(), scrollRect->Viewport()->GetObject());
    // Must be set before the rows are added, since player rows get their country code only when it
    // is "world".
    scoresPage->PlaceKey = delta.area;
    scrollRect->SetContent(&engine::UIRect::Of(*scoresPage));
    for (const Value& row : rows.Items())
        scoresPage->AddItem(row);
    // Has to wait for all rows, as it numbers them by position and looks for the player's own
    // among them.
    scoresItemToMove = scoresPage->Reposition();
    if (!scoresItemToMove) {
        engine::LogWarning("ScoresAnimationController.Init: scoresPage.HighlightedItem == null");
        if (ScoresAnimationManager::Dbg()) scoresItemToMove = RowAtNewPlace();
        // The page built so far stays behind for OnDisable to destroy.
        if (!scoresItemToMove) return nullptr;
    }

    // These three areas are fully described by the title, so only the others show the board's own
    // name.
    ShowTitle(isFriends || isClans || delta.area == "world" ? ""
                                                            : std::string(board["name"].ToText("Unknown")));
    lblPlaceIncrease->SetParameter(std::to_string(delta.PlaceDelta()));
    // Any value but ChangePlace, an empty one included, rolls the numbers.
    ScoresAnimation& animation =
        delta.animation == Animation::ChangePlace ? *changingPlaceAnimation : *transitionNumbersAnimation;
    animation.Setup(*scrollRect, *scoresPage, delta, *scoresItemToMove);
    // Setup may have changed the order of the rows, so their positions have to be worked out again
    // before Show scrolls to one of them.
    engine::UIRect::Of(*scoresPage).RebuildLayout();
    scrollRect->SetVerticalNormalizedPos(1);
    return &animation;
}

/// Lets a developer watch the animation on a board that he is not on.
ScoresItem* ScoresAnimationController::RowAtNewPlace() const {
    for (const auto& row : scoresPage->PageItems()) {
        // The first row with that place is taken.
        if (row->Place() != delta.newLeaderboardItem.place) continue;
        ScoresAnimationManager::Trace("Animating the row at place {0} instead", row->Place());
        return row.Get();
    }
    ScoresAnimationManager::Trace("There is no row at place {0} either", delta.newLeaderboardItem.place);
    return nullptr;
}

void ScoresAnimationController::ShowTitle(const std::string& placeName) {
    const std::string title = delta.area == "friends" ? Localizer::GetText("lblStatsFriends")
                                                      : VQ::Models::WeeklyAreaTitle(delta.area);
    // The name goes on a second line only when there is no label for it. An empty name adds no
    // line break.
    leaderboardArea->SetText(title + (regionLabel || placeName.empty() ? "" : "\n" + placeName));
    if (regionLabel) regionLabel->SetText(placeName);
}

void ScoresAnimationController::SetInputEnabled(bool isEnabled) {
    btnOk->SetInteractable(isEnabled);
    btnShare->SetInteractable(isEnabled);
    scrollRect->SetEnabled(isEnabled);
    // The lifted row is still in PageItems while it floats outside of the page, so it is switched
    // along with the rest. Each row has to carry a Button.
    for (const auto& row : scoresPage->PageItems())
        row->GetObject().Get<engine::Button>()->SetEnabled(isEnabled);
}

void ScoresAnimationController::OnShareButtonClick() {
    // A player who is not logged in is led to account linking instead; nothing is shared or logged
    // for him.
    if (!ISocialSettings::IsLoggedIn()) return hangarController->OpenLinkAccountPage();
    socialSettings->ShareScreenshot(Localizer::GetText("textSharePlaceIncrease", delta.PlaceDelta()));
    // Logged as soon as the share call returns, without looking at an outcome.
    AnalyticsWrapper::LogSocialPost(ISocialSettings::Platform,
                                    AnalyticsEnums::SocialPostCategory::NewRecordExperience);
}

}  // namespace Vequor::Scores::Animation
