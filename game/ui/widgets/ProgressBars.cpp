/*
 * Draws progress as a fill amount, as the right anchor of a rectangle, as an animated fill, or as
 * a bar with a segment for a difference. SetProgress stores the clamped value and calls the
 * virtual UpdateScale, where the variants differ; the delta bar inherits it from the rectangle
 * bar. The two animated bars only note their goal when a value arrives. OnFrame then moves them
 * towards it and shows the finishing effects once it is reached.
 */
#include "game/ui/widgets/ProgressBars.h"

#include "engine/scene/World.h"
#include "game/ui/widgets/NumberText.h"

using engine::UIImage;
using engine::UIRect;

ENGINE_MEMBERS(SimpleFilledProgressBar, SimpleProgressBar) {}

ENGINE_MEMBERS(SimpleRectProgressBar, SimpleProgressBar) {
    members.Field("useColorInterpolation", &SimpleRectProgressBar::useColorInterpolation);
    members.Field("emptyBarColor", &SimpleRectProgressBar::emptyBarColor);
}

ENGINE_MEMBERS(SmoothRectProgressBar, SimpleRectProgressBar) {
    members.Field("transitionSpeed", &SmoothRectProgressBar::transitionSpeed);
    members.Field("finishEffects", &SmoothRectProgressBar::finishEffects);
}

ENGINE_MEMBERS(SimpleDeltaProgressBar, SimpleRectProgressBar) {
    using Self = SimpleDeltaProgressBar;
    members.Required("positiveRect", &Self::positiveRect);
    members.Required("negativeRect", &Self::negativeRect);
    members.Required("lblDelta", &Self::lblDelta);
    members.Required("lblValue", &Self::lblValue);
    members.Field("lblPositiveColor", &Self::lblPositiveColor);
    members.Field("lblNegativeColor", &Self::lblNegativeColor);
    members.Field("decimalDigits", &Self::decimalDigits);
    members.Field("valueSuffix", &Self::valueSuffix);
    members.Field("transitionSpeed", &Self::transitionSpeed);
    members.Field("finishEffects", &Self::finishEffects);
}

namespace {

bool IsNearZero(float value) {
    return std::abs(value) < 1e-6f;
}

/// One frame of an exponential approach.
float Approach(float value, float target, float speed) {
    // At speed 5 and 0.02 seconds per frame a tenth of the remaining distance is covered: from 0
    // to 1 the steps are 0.1, 0.19, 0.271.
    return engine::Lerp(value, target, speed * engine::World::Current().DeltaTime());
}

}  // namespace

void SimpleFilledProgressBar::UpdateScale() {
    if (UIImage* image = target ? target->Get<UIImage>() : nullptr) image->SetFillAmount(Progress());
}

void SimpleRectProgressBar::SetRightAnchor(float fraction) {
    if (UIRect* rect = target ? UIRect::Of(*target) : nullptr)
        rect->SetAnchorMax({fraction, rect->AnchorMax().y});
}

void SimpleRectProgressBar::UpdateScale() {
    SetRightAnchor(Progress());
    UIImage* image = useColorInterpolation && target ? target->Get<UIImage>() : nullptr;
    if (!image) return;
    // The image's own colour must be read before the first tint. Read later, it would be an
    // already blended colour.
    if (!std::exchange(isInited, true)) fullBarColor = image->GetColor();
    image->SetColor(engine::Lerp(emptyBarColor, fullBarColor, Progress()));
}

void SmoothRectProgressBar::UpdateScale() {
    // An empty bar hides its target and doesn't animate.
    isAnimating = Progress() > 0;
    if (target) target->SetActive(isAnimating);
    if (!isAnimating) return;
    // Starts over from zero even when the new value equals the last one.
    animProgress = 0;
    SetRightAnchor(0);
    ShowEffect(false);
}

void SmoothRectProgressBar::OnFrame() {
    if (!isAnimating) return;
    constexpr float kCloseEnough = 0.001f;  // an exponential approach never reaches its target
    animProgress = Approach(animProgress, Progress(), transitionSpeed);
    // Since each run starts at zero, the bar comes from below and a signed difference is enough.
    // With a goal of 0.8 it jumps to the end from 0.799 on.
    if (Progress() - animProgress <= kCloseEnough) {
        animProgress = Progress();
        isAnimating = false;
        ShowEffect(true);
    }
    SetRightAnchor(animProgress);
}

// Going from 30 (maximum 100) to 45 (maximum 120) makes 120 the whole bar: it fills to 0.25, and
// the segment grows by 0.125 to end at 0.375.
void SimpleDeltaProgressBar::SetValues(float primaryValue, float secondaryValue, float primaryMax,
                                       float secondaryMax) {
    lblValue->SetText(NumberText(RoundToDigits(secondaryValue, decimalDigits)) + valueSuffix);
    const float scale = std::max(primaryMax, secondaryMax);
    // Must come before ShowDelta, which places the segment from Progress. Two maxima of zero give
    // an empty bar instead of a division by zero.
    SetProgress(IsNearZero(scale) ? 0 : primaryValue / scale);
    const float before = std::exchange(targetDeltaValue, secondaryValue - primaryValue);
    targetDeltaSize = IsNearZero(scale) ? 0 : targetDeltaValue / scale;

    const bool differs = !IsNearZero(targetDeltaValue), isGain = targetDeltaValue > 0;
    lblDelta->GetObject().SetActive(differs);
    positiveRect->GetObject().SetActive(differs && isGain);
    negativeRect->GetObject().SetActive(differs && !isGain);
    // A null segment also tells OnFrame that there is nothing to animate.
    activeImage = nullptr;
    if (!differs) return;

    activeImage = isGain ? positiveRect : negativeRect;
    lblDelta->SetColor(isGain ? lblPositiveColor : lblNegativeColor);
    // A repeated difference keeps the fraction reached, so a running animation goes on instead of
    // starting again.
    if (targetDeltaValue != before) {  // else it is on display already
        shownFraction = 0;
        ShowEffect(false);
    }
    ShowDelta();
}

void SimpleDeltaProgressBar::OnFrame() {
    if (!activeImage) return;
    const float minDelta = std::pow(10.0f, static_cast<float>(-decimalDigits));
    // Ends when less than one unit of the last shown digit is missing. Without decimals, a
    // difference of 15 is finished as soon as more than 14 of it shows.
    const bool isFinished = std::abs(targetDeltaValue) * (1 - shownFraction) < minDelta;
    shownFraction = isFinished ? 1 : Approach(shownFraction, 1, transitionSpeed);
    ShowDelta();
    if (!isFinished) return;
    activeImage = nullptr;
    ShowEffect(true);
}

void SimpleDeltaProgressBar::ShowDelta() {
    const double shown = RoundToDigits(std::abs(targetDeltaValue * shownFraction), decimalDigits);
    // The number is a magnitude, so the sign comes from the difference itself.
    lblDelta->SetText((targetDeltaValue > 0 ? "+ " : "- ") +
                      NumberText(shown, "F" + std::to_string(decimalDigits)));
    activeImage->SetOpacity(shownFraction);
    // A loss has a negative size, so its end lies left of the bar's. From 0.375 down to 0.25 the
    // two must be swapped to keep the left anchor the smaller one.
    const float end = Progress() + targetDeltaSize * shownFraction;
    UIRect& segment = activeImage->GetRect();
    segment.SetAnchors({std::min(Progress(), end), segment.AnchorMin().y},
                       {std::max(Progress(), end), segment.AnchorMax().y});
}
