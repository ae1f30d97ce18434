/*
 * Reads the target number from the label, then overwrites the label with intermediate values until
 * the target is reached. The last text written is kept in shownText, and a label that differs from
 * it has been changed by someone else, which ends the count and leaves the new text alone.
 */
#include "game/ui/tweens/TweenCounter.h"

#include "game/ui/widgets/NumberText.h"

ENGINE_MEMBERS(TweenCounter, TweenBase) {
    members.Field("initialValue", &TweenCounter::initialValue);
    members.Field("counterSpeed", &TweenCounter::counterSpeed);
    members.Field("acceleration", &TweenCounter::acceleration);
    members.Field("format", &TweenCounter::format);
    members.Operation("Reset", &TweenCounter::Reset);
}

bool TweenCounter::IsParametersValid() {
    if (!label || counterSpeed <= 0) return false;
    if (IsTweenInProgress() && !HasOtherText()) return true;  // an intermediate value, not the target
    const auto number = engine::Culture::Device().ParseNumber(label->GetText());
    if (!number || *number != std::trunc(*number) || *number == initialValue) return false;
    // Checking also stores the target, since Animate will soon overwrite the text it was read
    // from.
    targetValue = *number;
    return true;
}

engine::Routine TweenCounter::Animate() {
    if (acceleration) {
        for (double value = initialValue; std::abs(targetValue - value) > 0.1;
             value += (targetValue - value) * engine::Clamp01(FrameTime() * counterSpeed)) {
            Show(value);
            co_await engine::NextFrame();
            if (HasOtherText()) co_return;
        }
    } else {
        for (double fraction = 0; fraction < 1; fraction += FrameTime() * counterSpeed) {
            Show(initialValue + (targetValue - initialValue) * fraction);
            co_await engine::NextFrame();
            if (HasOtherText()) co_return;
        }
    }
    Show(targetValue);
}

void TweenCounter::Show(double value) {
    shownText = NumberText(std::trunc(value), format);
    label->SetText(shownText);
}

void TweenCounter::Reset() {
    if (IsTweenInProgress() && label && !HasOtherText()) Show(targetValue);
}

void TweenCounter::Stop() {
    // Has to come first: Reset acts only while the tween is in progress, and the base class clears
    // that.
    Reset();
    TweenBase::Stop();
}
