#pragma once

#include "engine/scene/Component.h"

class TweenBase;

/// The sale's button in the main menu, which pulses while it is shown.
class FlashSaleButton : public engine::Component {
    ENGINE_CLASS(FlashSaleButton)
public:
    bool IsActive() const { return GetObject().IsActive(); }
    void SetActive(bool isFlashSaleStarted);

private:
    engine::Handle<TweenBase> tween;
};
