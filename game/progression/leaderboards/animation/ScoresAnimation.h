// The two ways to show a climb on a leaderboard page.
#pragma once

#include "game/progression/leaderboards/ScoresPage.h"
#include "game/progression/leaderboards/animation/LeaderboardDelta.h"

class AdvancedScrollRect;
namespace engine {
class UIRect;
}

namespace Vequor::Scores::Animation {

/// Lifts the player's row out of the list, lets the subclass change it, and drops it back.
class ScoresAnimation : public engine::Component {
    ENGINE_CLASS(ScoresAnimation)
public:
    /// Makes the page look as it did before the climb.
    virtual void Setup(AdvancedScrollRect& scroll, ScoresPage& page, const LeaderboardDelta& change,
                       ScoresItem& row);
    /// Runs as a routine of the window. When it is cut short, the row is left outside of the page.
    engine::Routine Show();

protected:
    /// While the row floats above the gap that the placeholder keeps.
    virtual engine::Routine Play(engine::UIRect& /*placeholder*/) { co_return; }
    /// Calls `step` once a frame with the progress, from 0 to 1.
    static engine::Routine Animate(float seconds, std::function<void(float)> step);
    /// From its normal size to the lifted one or back, for a progress of 0 to 1.
    void Scale(float progress, bool invert) const;
    /// Between the old and the new value, by smoothstep.
    int PlaceAt(float progress) const;
    int ScoreAt(float progress) const;

    float scaleMultiplier = 1.1f;
    LeaderboardDelta delta;
    engine::Handle<ScoresPage> scoresPage;
    engine::Handle<ScoresItem> scoresItemToMove;
    engine::Handle<AdvancedScrollRect> scrollRect;

private:
    engine::Routine MoveScrollToItem(engine::UIRect& target);
    engine::UIRect& CreatePlaceHolder(const engine::UIRect& target) const;
    void OnItemFocused() { isFocused = true; }

    bool isFocused = false;
};

/// The row glides up past those that it has overtaken.
class PlaceChange : public ScoresAnimation {
    ENGINE_CLASS(PlaceChange)
public:
    void Setup(AdvancedScrollRect& scroll, ScoresPage& page, const LeaderboardDelta& change,
               ScoresItem& row) override;

private:
    engine::Routine Play(engine::UIRect& placeholder) override;
    void UpdatePlaces(int place);

    float placeChangeAnimationDuration = 3, scaleUpDuration = 2, scaleDownDuration = 3;  // seconds
    int finalSiblingIndex = 0;
};

/// The row stays where it is while its place and score roll.
class NumbersTransition : public ScoresAnimation {
    ENGINE_CLASS(NumbersTransition)
private:
    engine::Routine Play(engine::UIRect& placeholder) override;

    float transitionNumbersAnimationDuration = 5;  // seconds
};

}  // namespace Vequor::Scores::Animation
