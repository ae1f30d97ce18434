#pragma once

#include "engine/interface/Label.h"
#include "game/ui/tweens/TweenBase.h"

/// Counts from `initialValue` up to the integer in the label on the same object.
class TweenCounter : public TweenBase {
    ENGINE_CLASS(TweenCounter)
public:
    void Stop() override;
    /// Shows the target of the count that is running.
    void Reset();

protected:
    void OnInit() override { label = GetObject().Get<engine::TextGraphic>(); }
    bool IsParametersValid() override;
    engine::Routine Animate() override;

private:
    void Show(double value);
    /// The label has got a new text during the count, which ends it.
    bool HasOtherText() const { return label->GetText() != shownText; }

    int initialValue = 0;
    float counterSpeed = 0.5f;  // counts per second; with acceleration, the fraction of the remainder
    bool acceleration = false;  // it slows down towards the end
    std::string format = "N0";

    engine::Handle<engine::TextGraphic> label;
    double targetValue = 0;
    std::string shownText;  // the last text it wrote
};
