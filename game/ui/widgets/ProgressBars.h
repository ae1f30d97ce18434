// More ways to draw the Progress of a SimpleProgressBar.
#pragma once

#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "game/ui/widgets/ObjectList.h"
#include "game/ui/widgets/SimpleProgressBar.h"
#include "game/util/MiscTools.h"

/// Sets the fill amount of the target's image.
class SimpleFilledProgressBar : public SimpleProgressBar {
    ENGINE_CLASS(SimpleFilledProgressBar)
protected:
    void UpdateScale() override;
};

/// Moves the right anchor of the target's rectangle, so that a nine-sliced image keeps its borders.
class SimpleRectProgressBar : public SimpleProgressBar {
    ENGINE_CLASS(SimpleRectProgressBar)
protected:
    void UpdateScale() override;
    void SetRightAnchor(float fraction);

private:
    bool useColorInterpolation = false;  // from emptyBarColor to the image's own colour
    engine::Color emptyBarColor, fullBarColor;
    bool isInited = false;
};

/// Fills up from zero each time it gets a value, then shows its finishing effects.
class SmoothRectProgressBar : public SimpleRectProgressBar {
    ENGINE_CLASS(SmoothRectProgressBar)
public:
    void ShowEffect(bool show) { MiscTools::SetObjectsActivity(finishEffects, show); }

protected:
    void UpdateScale() override;
    void OnFrame() override;

private:
    float transitionSpeed = 5;  // fraction of the remaining distance per second
    ObjectList finishEffects;
    float animProgress = 0;
    bool isAnimating = false;
};

/// Compares two values, such as a parameter before and after an upgrade: the bar shows the first, an animated
/// segment and a signed label their difference.
class SimpleDeltaProgressBar : public SimpleRectProgressBar {
    ENGINE_CLASS(SimpleDeltaProgressBar)
public:
    /// The larger maximum is the whole bar.
    void SetValues(float primaryValue, float secondaryValue, float primaryMax, float secondaryMax);
    void ShowEffect(bool show) { MiscTools::SetObjectsActivity(finishEffects, show); }

protected:
    void OnFrame() override;

private:
    void ShowDelta();

    engine::Handle<engine::UIImage> positiveRect, negativeRect;  // the segments
    engine::Handle<engine::TextGraphic> lblDelta, lblValue;
    engine::Color lblPositiveColor, lblNegativeColor;
    int decimalDigits = 0;
    std::string valueSuffix;
    float transitionSpeed = 5;  // fraction of the remaining distance per second
    ObjectList finishEffects;

    engine::Handle<engine::UIImage> activeImage;  // the segment, while it is animated
    float targetDeltaValue = 0, targetDeltaSize = 0;
    float shownFraction = 0;  // fraction of the difference, 0..1
};
