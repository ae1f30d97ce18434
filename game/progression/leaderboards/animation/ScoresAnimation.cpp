/*
 * Plays a climb on a page that already has its rows, by moving the player's row or by rolling its
 * numbers. Setup comes first and puts the old values back. Show then scrolls to the row, leaves a
 * placeholder in its stead, lifts it out and awaits the subclass's Play, after which the row takes
 * the placeholder's position in the list. Everything that moves does so through Animate, which
 * turns frame times into a progress.
 */
#include "game/progression/leaderboards/animation/ScoresAnimation.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/interface/Layout.h"
#include "engine/scene/World.h"
#include "game/progression/leaderboards/animation/ScoresAnimationManager.h"
#include "game/ui/widgets/controls/AdvancedScrollRect.h"

using engine::Routine;
using engine::UIRect;

ENGINE_MEMBERS(Vequor::Scores::Animation::ScoresAnimation, engine::Component) {
    members.Field("scaleMultiplier", &ScoresAnimation::scaleMultiplier);
}

ENGINE_MEMBERS(Vequor::Scores::Animation::PlaceChange, Vequor::Scores::Animation::ScoresAnimation) {
    members.Field("placeChangeAnimationDuration", &PlaceChange::placeChangeAnimationDuration);
    members.Field("scaleUpDuration", &PlaceChange::scaleUpDuration);
    members.Field("scaleDownDuration", &PlaceChange::scaleDownDuration);
}

ENGINE_MEMBERS(Vequor::Scores::Animation::NumbersTransition, Vequor::Scores::Animation::ScoresAnimation) {
    members.Field("transitionNumbersAnimationDuration",
                  &NumbersTransition::transitionNumbersAnimationDuration);
}

namespace Vequor::Scores::Animation {
namespace {

constexpr float kMaxScrollSeconds = 2;  // the scroll view reports nothing when it need not move

// Fast at first and slow towards the end: a progress of 0.5 gives about 0.71.
float EaseOutSine(float progress) {
    return std::sin(progress * std::numbers::pi_v<float> / 2);
}

// The cast cuts off the fraction, so from 10 to 5 at half progress 7.5 shows as 7. The
// interpolation is done in double because float cannot hold every integer above 16,777,216.
int Between(int from, int to, float progress) {
    return static_cast<int>(std::lerp(from, to, static_cast<double>(engine::SmoothStep(progress))));
}

}  // namespace

void ScoresAnimation::Setup(AdvancedScrollRect& scroll, ScoresPage& page, const LeaderboardDelta& change,
                            ScoresItem& row) {
    scrollRect = &scroll;
    scoresPage = &page;
    scoresItemToMove = &row;
    delta = change;
    ScoresAnimationManager::Trace("ScoresAnimation.Setup(), delta: {0}", delta.ToString());
    row.ShowDelta(delta.PlaceDelta());
    // The row goes back to the old values here, and the last step of Play brings it to the new
    // ones.
    row.SetPlace(delta.oldLeaderboardItem.place);
    row.SetScore(delta.oldLeaderboardItem.score);
}

Routine ScoresAnimation::Show() {
    engine::SceneObject &row = scoresItemToMove->GetObject(), &page = scoresPage->GetObject();
    co_await MoveScrollToItem(*UIRect::Of(row));
    // Made while the row is still in the page, since it copies the row's size and sibling index.
    // It keeps the list from closing up when the row leaves.
    UIRect& placeholder = CreatePlaceHolder(*UIRect::Of(row));
    row.SetParent(page.Parent()->Parent());  // out of the viewport's mask too

    co_await Play(placeholder);

    row.SetParent(&page);
    // Play may have moved the placeholder, so its index is read now, before it is destroyed, and
    // the row lands where the gap ended up.
    row.SetSiblingIndex(placeholder.GetObject().SiblingIndex());
    placeholder.GetObject().DestroyNow();
}

Routine ScoresAnimation::MoveScrollToItem(UIRect& target) {
    isFocused = false;
    // Subscribed before FocusOn, so that a report made during that call is not missed.
    scrollRect->OnItemFocused.Add(this, &ScoresAnimation::OnItemFocused);
    scrollRect->FocusOn(target);
    for (float waited = 0; !isFocused && waited < kMaxScrollSeconds;
         waited += engine::World::Current().DeltaTime())
        co_await engine::NextFrame();
    scrollRect->OnItemFocused.Remove(this, &ScoresAnimation::OnItemFocused);
}

UIRect& ScoresAnimation::CreatePlaceHolder(const UIRect& target) const {
    UIRect& placeholder = UIRect::Create("Placeholder", UIRect::Of(*scoresPage));
    // With the same pivot, equal positions mean that the row covers the gap exactly, which
    // PlaceChange relies on when it moves the row there.
    placeholder.SetPivot(target.Pivot());
    placeholder.GetObject().Add<engine::LayoutElement>().SetPreferred(target.Size());
    placeholder.GetObject().SetSiblingIndex(target.GetObject().SiblingIndex());
    return placeholder;
}

Routine ScoresAnimation::Animate(float seconds, std::function<void(float)> step) {
    // A duration of 0 skips the loop, and with it the division.
    for (float time = 0; time < seconds; time += engine::World::Current().DeltaTime()) {
        step(time / seconds);
        co_await engine::NextFrame();
    }
    // The frames seldom hit the end exactly, so the final state is set here. No frame is awaited
    // afterwards, and the next phase can start at once.
    step(1);
}

void ScoresAnimation::Scale(float progress, bool invert) const {
    // With a multiplier of 1.1, the scale runs from 1 to 1.1, or from 1.1 to 1 when inverted, so a
    // phase down starts at the size where a phase up ended.
    const float scale =
        std::lerp(1.0f, scaleMultiplier, invert ? 1 - EaseOutSine(progress) : EaseOutSine(progress));
    scoresItemToMove->GetObject().SetLocalScale({scale, scale, 1});
}

int ScoresAnimation::PlaceAt(float progress) const {
    return Between(delta.oldLeaderboardItem.place, delta.newLeaderboardItem.place, progress);
}

int ScoresAnimation::ScoreAt(float progress) const {
    return Between(delta.oldLeaderboardItem.score, delta.newLeaderboardItem.score, progress);
}

// --- PlaceChange

void PlaceChange::Setup(AdvancedScrollRect& scroll, ScoresPage& page, const LeaderboardDelta& change,
                        ScoresItem& row) {
    ScoresAnimationManager::Trace("PlaceChange.Setup(), scoresItemToMove.name: {0}", row.GetObject().Name());
    // The overtaken rows get their earlier places back, and the player's goes below them.
    finalSiblingIndex = row.GetObject().SiblingIndex();
    // For a climb from 5 to 3, the rows now at 4 and 5 go back to 3 and 4. The player's row takes
    // the index of each in turn, which pushes that one up, and so ends below them all.
    for (const auto& other : page.PageItems()) {
        if (other->Place() <= change.newLeaderboardItem.place ||
            other->Place() > change.oldLeaderboardItem.place)
            continue;
        other->SetPlace(other->Place() - 1);
        row.GetObject().SetSiblingIndex(other->GetObject().SiblingIndex());
    }
    // Comes last because it sets the row's old place. With that place the row would itself fall
    // into the range of the loop above.
    ScoresAnimation::Setup(scroll, page, change, row);
}

Routine PlaceChange::Play(UIRect& placeholder) {
    co_await Animate(scaleUpDuration, [this](float progress) { Scale(progress, false); });

    engine::SceneObject &row = scoresItemToMove->GetObject(), &gap = placeholder.GetObject();
    const engine::Vector2 size = placeholder.Size();
    // The gap jumps to its final index while the row still floats. The layout is rebuilt at once,
    // so that the scrolling and the first frame work with the gap's new position.
    gap.SetSiblingIndex(finalSiblingIndex);
    UIRect::Of(*scoresPage).RebuildLayout();
    scrollRect->FocusOn(placeholder);
    co_await Animate(placeChangeAnimationDuration, [&](float progress) {
        gap.Get<engine::LayoutElement>()->SetPreferred({size.x, size.y * EaseOutSine(progress)});
        // Starts from the row's present position and reads the gap's anew each frame, because the
        // list scrolls and the gap grows meanwhile. At progress 1 the row is exactly on the gap.
        row.SetPosition(engine::Lerp(row.Position(), gap.Position(), engine::SmoothStep(progress)));
        scoresItemToMove->SetScore(ScoreAt(progress));
        UpdatePlaces(PlaceAt(progress));
    });

    co_await Animate(scaleDownDuration, [this](float progress) { Scale(progress, true); });
}

/// Each row that the player's passes moves down one place.
void PlaceChange::UpdatePlaces(int place) {
    // The places may jump by several in one frame. From 5 to 3, the rows at 3 and 4 become 4 and
    // 5, which undoes what Setup did to them. When the place has not changed, the range is empty.
    const int lastPlace = scoresItemToMove->Place();
    for (const auto& other : scoresPage->PageItems()) {
        if (other != scoresItemToMove && other->Place() >= place && other->Place() < lastPlace)
            other->SetPlace(other->Place() + 1);
    }
    if (place != lastPlace) scoresItemToMove->SetPlace(place);
}

// --- NumbersTransition

Routine NumbersTransition::Play(UIRect&) {
    ScoresAnimationManager::Trace("NumbersTransition.Setup(): scoresPage.HighlightedItem.name: {0}",
                                  scoresItemToMove->GetObject().Name());
    constexpr float kScaleDownSeconds = 0.3f;
    // The row grows for as long as its numbers roll. They are final after the last step, so the
    // phase below only scales it back.
    co_await Animate(transitionNumbersAnimationDuration, [this](float progress) {
        Scale(progress, false);
        scoresItemToMove->SetScore(ScoreAt(progress));
        scoresItemToMove->SetPlace(PlaceAt(progress));
    });
    co_await Animate(kScaleDownSeconds, [this](float progress) { Scale(progress, true); });
}

}  // namespace Vequor::Scores::Animation
